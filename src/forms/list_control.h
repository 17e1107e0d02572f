// What a screen, its toolbar and its stored layouts ask of the control that shows the records, whatever kind it is. A new kind
// (tree list, pivot, chart) gets a class here and a line in MakeListControl.
#pragma once
#include "controls/grid.h"
#include <memory>

class QPagedPaintDevice;

class ListControl {
public:
    enum class Move { First, Prior, Next, Last };
    struct Position {
        int record = 0; // from 1; 0: none
        int count = 0; // of those loaded
    };

    virtual ~ListControl() = default;
    virtual QWidget& Widget() const = 0;
    virtual DataSource* GetDataSource() const = 0; // of what is in front
    DataSet* GetDataSet() const { return GetDataSource() ? GetDataSource()->GetDataSet() : nullptr; }
    virtual std::vector<DataSet*> GetDataSets() const = 0; // of all views, masters first
    virtual std::vector<TfwGridView*> GetViews() const { return {}; } // masters first; a tree list has one
    virtual void LayPaper(QPagedPaintDevice&) const { } // as the list needs it, before anybody has chosen his
    // What is in front; `origin` says whose list it is and of when.
    virtual void Print(QPagedPaintDevice& device, const QString& title, const QString& origin) const = 0;

    virtual void SetEditing(bool) { } // when off, typing searches
    virtual bool PostEditing() { return true; } // the editor in a cell hands over its value; false: it was refused
    virtual bool Go(Move) { return false; }
    virtual Position GetPosition() const = 0;
    virtual bool HasRecordInHand() const { return true; } // the focused one, or several that are selected
    virtual bool CanExpand() const { return false; }
    virtual void ExpandAll(bool) { }
    virtual void ClearFilter() { }
    virtual bool IsTree() const { return false; }

    // Puts focus and scrolling back after the records were read again.
    virtual std::function<void()> SavePosition()
    {
        return [] {};
    }
    // Called after another record got the focus, rows came or went, or a node was opened or closed; empty: none.
    virtual void SetHook(std::function<void()> /*changed*/) { }
};

// nullptr when the control shows no records.
std::unique_ptr<ListControl> MakeListControl(QWidget* control);

void WidenColumns(TfwGridView& view, bool isTree); // as the loaded rows need it, never below the usual width
