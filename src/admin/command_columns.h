// Columns with a shared SQL command: chosen by its name, or in the window where commands are written.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"

class TfwGridColumn;

class CommandColumns : public QObject {
public:
    CommandColumns(const char* keyField, unsigned flags); // of the records; QueryDefFlag
    void SetUp(TfwGridColumn& column, IfwDEO& rows);
    void Refresh() { commands_.Refresh(); }
    std::function<void()> edited; // a command may have another name or query now

private:
    void Choose(IfwDEO& rows, const QString& field);

    const char* const keyField_;
    const unsigned flags_;
    TfwDataSet commands_;
    DataSource source_;
};
