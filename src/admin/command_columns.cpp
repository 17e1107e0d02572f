#include "admin/command_columns.h"
#include "admin/admin_lists.h"
#include "core/pump.h"
#include "forms/query_def.h"
#include "shell/guard.h"

CommandColumns::CommandColumns(const char* keyField, unsigned flags)
    : keyField_(keyField)
    , flags_(flags)
    , commands_(SharedCommands(), {.keyField = "sqcID", .editable = false})
{
    source_.SetDataSet(&commands_.GetDataSet());
}

void CommandColumns::SetUp(TfwGridColumn& column, IfwDEO& rows)
{
    LookupProperties& list = SetLookup(column, source_, "sqcID", "name");
    list.Buttons = {EditButton(EditButton::Kind::DropDown), EditButton(EditButton::Kind::Ellipsis)};
    list.OnButtonClick = [this, &rows, field = column.FieldName()](CustomEdit&, int button) {
        if (button == 1) Later(this, [this, &rows, field] { Guarded([&] { Choose(rows, field); }); });
    };
}

void CommandColumns::Choose(IfwDEO& rows, const QString& field)
{
    if (!rows.Active() || rows.IsEmpty()) return;
    TfwQueryDefHelper command;
    command.Load(rows.Value(field), rows.Value(keyField_));
    const bool chosen = command.Edit(flags_);
    Refresh();
    if (edited) edited();
    if (chosen && (rows.IsEditing() || rows.Edit())) rows.SetValue(field, command.CommandID);
}
