// What data stand behind any control: an editor, a grid or one of its columns.
#pragma once
#include "data/data_source.h"

class EditProperties;
class TfwGridColumn;

TfwGridColumn* GetControlColumn(QObject* control); // itself, of a cell's editor its own, of a grid the focused one; nullptr: none
Field* GetControlField(QObject* control); // of a grid the focused column's; nullptr: none
QString GetControlFieldName(QObject* control); // also while the data set is closed
DataSource* GetControlDataSource(QObject* control); // of a grid its active view's
DataSet* GetControlDataSet(QObject* control);
EditProperties* GetControlProperties(QObject* control); // in effect

// Everything that hangs on the source can't be changed, or can again; its editors look so.
void SetDataSourceReadOnly(DataSource& source, bool readOnly);

// All objects of a class below an object, the nearest first. For classes without a meta object of their own.
template <typename Class> std::vector<Class*> DescendantsOf(const QObject& owner)
{
    std::vector<Class*> found;
    std::vector<const QObject*> level{&owner};
    while (!level.empty()) {
        std::vector<const QObject*> next;
        for (const QObject* parent : level)
            for (QObject* child : parent->children()) {
                if (auto* wanted = dynamic_cast<Class*>(child)) found.push_back(wanted);
                next.push_back(child);
            }
        level = std::move(next);
    }
    return found;
}
