#include "reports/designer/command_column.h"
#include "core/pump.h"
#include "reports/designer/catalogue_page.h"
#include "shell/guard.h"

CommandColumn::CommandColumn(IfwDEO& rows, const char* keyField, const char* field, const char* groupField, unsigned flags)
    : rows_(rows)
    , keyField_(keyField)
    , field_(field)
    , groupField_(groupField)
    , flags_(flags)
{
    rows_.AfterPostLast = [this](DataSet&) { command_.Delete(); };
    rows_.AfterCancelLast = [this](DataSet&) { command_.Clear(true); };
}

void CommandColumn::SetUp(TfwGridView& view)
{
    TfwGridColumn& column = *view.GetColumnByFieldName(QString::fromLatin1(field_));
    column.SetPropertiesClass("TfwButtonEditProperties");
    column.Options.ShowEditButtons = ShowEditButtons::Always;
    column.Options.Sorting = false;
    column.GetProperties().ReadOnly = true;
    column.GetProperties().OnButtonClick = [this](CustomEdit&, int) { Later(&rows_, [this] { Guarded([this] { Edit(); }); }); };
    if (Field* const key = rows_.FindField(QString::fromLatin1(field_)))
        key->OnGetText = [](const Field&, const Variant&, QString& text, bool) { text.clear(); }; // a button is all that is shown
}

void CommandColumn::Edit()
{
    if (!rows_.Active() || rows_.IsEmpty()) return;
    const Variant owner = rows_.Value(QString::fromLatin1(keyField_));
    if (!rows_.IsEditing() || !owner.IsSame(command_.OwnerKey)) {
        command_.Clear(true);
        command_.Load(rows_.Value(QString::fromLatin1(field_)), owner);
    }
    const bool isLocked = !MayChange(rows_, groupField_);
    if (!command_.Edit(isLocked ? flags_ | qdReadOnly : flags_) || isLocked) return;
    if (!rows_.IsEditing() && !rows_.Edit()) return command_.Clear(true);
    rows_.SetValue(QString::fromLatin1(field_), command_.CommandID);
    rows_.SetModified(); // also when the query has kept its key
}
