// Columns of a list whose records describe values of any type, as parameters and fields of one's own do: the shared SQL command that
// brings what can be chosen, and the usual value. That one is stored as text, whatever the type: 1 or 0 of a box, the number of a day, the
// key of a list's row.
#pragma once
#include "admin/command_columns.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "forms/stored_list.h"
#include <map>

enum class ValueKind { Text, Number, Box, Day, List, Tree };
inline bool IsChosen(ValueKind kind) { return kind == ValueKind::List || kind == ValueKind::Tree; }

class TypedValueColumns : public QObject {
public:
    struct Fields {
        const char *key, *type, *command, *value;
    };
    // `kinds`: of the types, from 1. `commandFlags`: how commands are edited (QueryDefFlag).
    TypedValueColumns(const Fields& fields, std::vector<ValueKind> kinds, unsigned commandFlags);
    ~TypedValueColumns() override;
    // Once the columns are there. `macros` is asked for those of the lists' queries.
    void SetUp(TfwGridView& view, IfwDEO& rows, IfwParamProvider& macros);
    // Another one with a shared command, for records of all types.
    void SetUpCommand(TfwGridColumn& column) { commands_.SetUp(column, *data_); }
    void Refresh(); // the names of commands, and the lists when they are next shown

private:
    struct List {
        StoredList rows;
        std::unique_ptr<EditProperties> editor = {};
    };
    Variant ValueOf(int record, const char* field) const;
    ValueKind KindOf(int record) const;
    EditProperties* ValueEditor(int record);
    EditProperties* ListEditor(const Variant& command, ValueKind kind);
    void OpenList(const Variant& command, ValueKind kind);

    const Fields fields_;
    const std::vector<ValueKind> kinds_;
    TfwGridView* view_ = nullptr;
    IfwDEO* data_ = nullptr;
    IfwParamProvider* macros_ = nullptr;
    CommandColumns commands_;
    TfwLookupComboBoxProperties noCommand_;
    std::unique_ptr<EditProperties> number_, box_, day_;
    std::map<std::pair<ValueKind, QString>, List> lists_; // by command
};
