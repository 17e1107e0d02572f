// What forms need round one record: questions, fields, copies.
#include "core/db_impl.h"

namespace {

bool Names(const QStringList& names, const Field& field) { return names.contains(field.Name(), Qt::CaseInsensitive); }

}

// A data set that is missing or closed counts as empty.
bool TfwDBImpl::IsDataSetEmpty(const DataSet* dataSet) const { return !dataSet || !dataSet->Active() || dataSet->IsEmpty(); }

// OK means that there was nothing to save, Yes that the changes were saved and No that they were
// dropped. Cancel means that the caller has to stay on the record, because the user chose so or
// because Post or Cancel was refused. Without confirmSave_ changes are saved unasked.
DialogResult TfwDBImpl::AskSaveChanges(DataSet* dataSet, bool withCancel)
{
    if (!dataSet || !dataSet->IsEditing()) return DialogResult::OK;
    if (dataSet->IsUntouched()) return dataSet->Cancel() ? DialogResult::OK : DialogResult::Cancel; // nothing to ask about
    DialogResult answer = DialogResult::Yes;
    if (confirmSave_)
        answer = FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, withCancel ? mbYesNoCancel : mbYesNo);
    if (answer == DialogResult::Yes)
        return dataSet->Post() ? DialogResult::Yes : DialogResult::Cancel; // what was refused is still being edited
    // With a Cancel button only a plain No drops the changes. Without one, each answer other than
    // Yes does.
    if (answer != DialogResult::No && withCancel) return DialogResult::Cancel;
    return dataSet->Cancel() ? DialogResult::No : DialogResult::Cancel;
}

// Deletes nothing itself; true only permits it. A reason from WhyKept refuses the deletion before
// the question, even when `ask` is false.
bool TfwDBImpl::AskDelete(DataSet* dataSet, bool ask)
{
    if (IsDataSetEmpty(dataSet)) return false;
    // A record still being inserted has no stored row that could be kept, so WhyKept is not
    // consulted for it.
    const IfwDEO* const stored = dataSet->State() == DataSetState::Insert ? nullptr : GetDEOIntf(dataSet, true);
    if (const QString reason = stored && stored->WhyKept ? stored->WhyKept() : QString(); !reason.isEmpty()) {
        FwMessageDlg(reason, DialogType::Warning);
        return false;
    }
    return !ask || !confirmDelete_
        || FwMessageDlg(QStringLiteral("Skutečně si přejete smazat tuto položku?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
}

// True only when the changes are really gone. False covers a record that is not being edited, a
// user who keeps his changes and a Cancel that was refused.
bool TfwDBImpl::AskCancelChanges(DataSet* dataSet, bool ask)
{
    if (!dataSet || !dataSet->IsEditing()) return false;
    if (ask && FwMessageDlg(QStringLiteral("Přejete si zrušit změny?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
        return false;
    return dataSet->Cancel();
}

QString TfwDBImpl::GetFieldTextDef(const Field& field, const QString& fallback) const
{
    return field.IsNull() ? fallback : field.AsString();
}

void TfwDBImpl::SetFieldValueOrNull(Field& field, const Variant& value) { field.SetValue(value.IsEmpty() ? Variant() : value); }

bool TfwDBImpl::DeleteRecord(DataSet& dataSet)
{
    if (IfwDS* ds = GetDSIntf(&dataSet, true)) return ds->DeleteRecord(false, false);
    return dataSet.Delete();
}

// Fields are paired by name. The target has to be in editing already, or nothing is copied. Fields
// that are excluded, read-only or absent from the source keep what the target has in them.
void TfwDBImpl::CopyFieldValues(const DataSet& source, DataSet& target, const QStringList& excluded)
{
    if (!target.IsEditing()) return;
    for (Field* field : CollectFields(target, {}, excluded))
        if (const Field* from = source.FindField(field->Name()); from && !field->ReadOnly) field->SetValue(from->Value());
}

// With `names`, the fields come in the order of that list and `excluded` is ignored. Without it,
// all data fields come in the order of the data set, less the excluded ones. Unknown names and
// fields of another kind are left out silently.
std::vector<Field*> TfwDBImpl::CollectFields(const DataSet& dataSet, const QStringList& names, const QStringList& excluded)
{
    std::vector<Field*> fields;
    for (const QString& name : names)
        if (Field* field = dataSet.FindField(name); field && field->Kind() == FieldKind::Data) fields.push_back(field);
    // Tests the list of names and not the fields found, so names that match nothing give an empty
    // result instead of all fields.
    if (!names.isEmpty()) return fields;
    for (int i = 0; i < dataSet.FieldCount(); ++i)
        if (Field& field = dataSet.GetField(i); field.Kind() == FieldKind::Data && !Names(excluded, field)) fields.push_back(&field);
    return fields;
}

// Gives the assignments for the SET of an UPDATE. An empty `included` lets all fields in, and
// `excluded` wins over it. The text is empty when nothing has changed, so a caller has to test for
// that before it builds a statement.
QString TfwDBImpl::GetChangedFieldsSQL(const DataSet& dataSet, const QStringList& included, const QStringList& excluded)
{
    QStringList changes;
    for (const Field* field : CollectFields(dataSet, {}, excluded))
        if ((included.isEmpty() || Names(included, *field)) && field->IsChanged())
            changes.append(QuoteName(field->Name()) + '=' + FormatVariant(field->Value()));
    return changes.join(',');
}

// Starts at the row on which the source stands after Open. An empty source is a success; a failure
// ends the copying, and nothing here takes back the rows posted before it.
bool TfwDBImpl::AppendDataSet(DataSet& source, DataSet& target)
{
    if (!source.Open() || !target.Open()) return false;
    if (source.IsEmpty()) return true;
    do {
        if (!target.Append()) return false;
        CopyFieldValues(source, target, {});
        if (!target.Post()) return false;
    } while (source.Next());
    return true;
}

// The mask "ab*?" becomes "ab%_".
QString TfwDBImpl::MaskToLike(const QString& mask) const { return QString(mask).replace('*', '%').replace('?', '_'); }

Variant TfwDBImpl::NullToDefault(const Variant& value, FieldType type) const
{
    if (!value.IsNull()) return value;
    // Both Bcd types are kept from the number 0 and fall through to the empty text at the end.
    if (IsNumberType(type) && type != FieldType::Bcd && type != FieldType::FormattedBcd) return 0;
    if (type == FieldType::Boolean) return false;
    // Has to be tested before the general IsDateType, so that a plain date gets the day without a
    // time.
    if (type == FieldType::Date) return QDate::currentDate();
    if (IsDateType(type)) return DateTime::Now();
    return QString();
}

// Wraps the select as a subquery, so that its rows are counted after grouping: a GROUP BY that
// yields three groups gives 3, however many records they hold. Prefix and tail go outside the
// brackets.
qint64 TfwDBImpl::GetRecordCount(const QString& select)
{
    const TfwSelectParser parsed(select);
    return GetInt(parsed.GetPrefix() + "SELECT COUNT(*) FROM (" + parsed.GetSelect() + parsed.GetFrom() + parsed.GetWhere()
        + parsed.GetGroupBy() + "\r\n) X " + parsed.GetTail());
}
