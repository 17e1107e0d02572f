#include "forms/stored_list.h"
#include "controls/control_lookup.h"
#include "forms/query_def.h"
#include "shell/guard.h"

void StoredList::Open(const Query& query, IfwParamProvider* macros)
{
    const std::shared_ptr<IfwDSFactory> factory = query.connection.isEmpty() ? nullptr : GetDB().ConnectFactoryByID(query.connection);
    std::unique_ptr<IfwDEO> data = factory ? factory->CreateDS(query.sql) : GetDB().CreateDS(query.sql);
    data->MacroResolver = macros;
    data->Open();
    source_.SetDataSet(data.get());
    data_ = std::move(data);
    factory_ = factory;
    query_ = query;
}

bool StoredList::OpenCommand(const Variant& id, IfwParamProvider* macros)
{
    TfwSqlCommand command;
    if (!ReadCommand(id, command)) return false;
    Open({command.Command, command.ConnectionID.ToText(), command.KeyField, command.ListFields, command.ListWidths}, macros);
    return true;
}

void StoredList::SetUp(LookupProperties& editor)
{
    constexpr int kUsualWidth = 280, kUsualHeight = 240;
    editor.ListSource = &source_;
    editor.KeyFieldNames = query_.keyField;
    editor.ListFieldNames = query_.fields;
    if (editor.PopupWidth() == 0) editor.PopupWidth = kUsualWidth;
    if (editor.PopupHeight() == 0) editor.PopupHeight = kUsualHeight;
    if (!query_.widths.isEmpty()) SetLookupColumnWidths(editor, query_.widths);
    editor.OnInitPopup = [this](CustomEdit&) { Guarded([this] { data_->Reopen(true); }); };
}

void SetUpFieldList(const Field& field, DataSource& source, LookupProperties& editor)
{
    if (IfwDS* const stored = GetDSIntf(field.LookupDataSet, true)) stored->Reopen(true);
    source.SetDataSet(field.LookupDataSet);
    editor.ListSource = &source;
    editor.KeyFieldNames = field.LookupKeyFields;
    editor.ListFieldNames = field.ResultField;
}
