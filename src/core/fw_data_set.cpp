// Fields, lookups and rules of the data-set component.
#include "core/fw_data_set.h"
#include "core/db.h"
#include <algorithm>

namespace {

bool SameName(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

// Empty when the data set doesn't offer the interface.
QString KeyFieldOf(DataSet& dataSet)
{
    IfwDEO* const deo = GetDEOIntf(&dataSet, true);
    return deo ? deo->GetSQLIntf().GetKeyField() : QString();
}

}

TfwDataSet::TfwDataSet(const QString& sql, const TfwDataSetOptions& options, QObject* owner)
    : QObject(owner)
    , factory_(options.factory ? options.factory : GetDBSys().GetDefaultFactory())
{
    ds_ = factory_->CreateDS(sql, options.editable, options.clientCursor);
    // The way back from the inner data set, which DataSetToFwDataSet follows.
    ds_->OwnerDataSet = this;
    HookEvents();
    // Needs ds_ to exist, as it writes the key into its SQL interface and sets the visibility of
    // fields.
    SetKeyField(options.keyField, options.keyKind, options.table);
}

TfwDataSet::~TfwDataSet() { ds_.reset(); } // while the rules still stand

TfwDataSet* DataSetToFwDataSet(DataSet* dataSet)
{
    IfwDEO* const deo = GetDEOIntf(dataSet, true);
    return deo ? deo->OwnerDataSet : nullptr;
}

bool TfwDataSet::IsEmpty() const { return GetDB().IsDataSetEmpty(ds_.get()); }

// The old numbering rule is removed while table_ and keyField_ still name it; after they are
// overwritten it could no longer be found and would stay beside the new one.
void TfwDataSet::SetKeyField(const QString& keyField, KeyKind kind, const QString& table)
{
    if (keyKind_ == KeyKind::Numbered) RemoveAutoInc(table_, keyField_);
    if (kind == KeyKind::Numbered) AddAutoInc(table, keyField);
    table_ = table;
    keyField_ = keyField;
    keyKind_ = kind;
    ds_->GetSQLIntf().SetKeyField(keyField);
    HideFields();
}

void TfwDataSet::HideField(const QString& name)
{
    if (Field* field = ds_->FindField(name)) field->Visible = false;
}

// The order matters, since later steps win: a field that an auto-fill rule shows is still hidden
// when it is a lookup's key or stands in HiddenFields. Fields that don't exist are passed over, so
// this can run before they are made.
void TfwDataSet::HideFields()
{
    for (const AutoFillRule& rule : autoFill_)
        if (Field* field = ds_->FindField(rule.field)) field->Visible = rule.visible;
    if (Field* key = ds_->FindField(keyField_)) key->Visible = !HideKeyField;
    for (const Lookup& lookup : lookups_)
        for (const QString& name : lookup.keyFields.split(';')) HideField(name);
    for (const QString& name : HiddenFields.split(';', Qt::SkipEmptyParts)) HideField(name.trimmed());
}

// An open data set counts as prepared even if PrepareFields never ran.
bool TfwDataSet::FieldsPrepared() const { return fieldsPrepared_ || ds_->Active(); }

void TfwDataSet::PrepareFields()
{
    if (FieldsPrepared()) return;
    ds_->MakeFields();
    for (const TfwFieldExpression& expression : ds_->FieldExpressions)
        HideField(expression.expression); // another field that only serves for sorting
    for (int i = 0; i < ds_->FieldCount(); ++i)
        if (Field& field = ds_->GetField(i); field.Name().startsWith(QLatin1StringView("InterParse_"))) field.Visible = false;
    // Set after the fields are made and before the lookups join them; from here on AddLookup
    // creates its field at once.
    fieldsPrepared_ = true;
    for (const Lookup& lookup : lookups_) CreateLookupField(lookup);
    // Comes last, so that the visibility rules have the final word over the steps above.
    HideFields();
}

void TfwDataSet::ClearFields()
{
    ds_->ClearFields();
    // Lets the next PrepareFields make the fields again, with the lookups kept in lookups_.
    fieldsPrepared_ = false;
}

Field& TfwDataSet::AddField(FieldType type, const QString& name, int size)
{
    // The data set's own fields must be there before a calculated one is added to them.
    PrepareFields();
    return ds_->AddField({name, type, size}, FieldKind::Calculated);
}

// An empty result field or lookup key stands for the list's own key field, so the list's key
// should be set before this call. The list isn't copied: lookups work with the caller's data set.
void TfwDataSet::AddLookup(
    const QString& name, const QString& keyFields, const QString& resultField, DataSet& list, const QString& lookupKeys)
{
    const QString listKey = KeyFieldOf(list);
    lookups_.push_back(
        {name, keyFields, resultField.isEmpty() ? listKey : resultField, lookupKeys.isEmpty() ? listKey : lookupKeys, &list});
    // Before the fields are prepared the lookup is only noted down, and PrepareFields creates the
    // field later.
    if (fieldsPrepared_ && !ds_->Active()) CreateLookupField(lookups_.back());
}

void TfwDataSet::AddLookupEx(const QString& name, const QString& keyFields, const QString& resultField, DataSet& list,
    const QString& lookupKeys, const Variant& defaultValue)
{
    AddLookup(name, keyFields, resultField, list, lookupKeys);
    if (!defaultValue.IsNull()) AddAutoFill(keyFields, AutoFill::Value, false, defaultValue);
}

// The list has to be open, because the new field takes its type and size from the result field. An
// error while opening is thrown again with the lookup's name, as the user couldn't tell otherwise
// which list failed. The key fields are hidden, since the lookup field is shown in their place.
void TfwDataSet::CreateLookupField(const Lookup& lookup)
{
    if (!lookup.list) return;
    try {
        lookup.list->Open();
    } catch (const Error& error) {
        throw Error(QStringLiteral("Během otevírání lookup fieldu '%1' nastala chyba:\r\n%2").arg(lookup.name, error.Text()));
    }
    const Field& result = lookup.list->FieldByName(lookup.resultField);
    Field& field = ds_->AddField({lookup.name, result.Type(), result.Size}, FieldKind::Lookup);
    field.LookupDataSet = lookup.list;
    field.KeyFields = lookup.keyFields;
    field.LookupKeyFields = lookup.lookupKeys;
    field.ResultField = lookup.resultField;
    for (const QString& name : lookup.keyFields.split(';')) HideField(name);
}

void TfwDataSet::RefreshLookups(bool again)
{
    std::vector<DataSet*> done;
    for (const Lookup& lookup : lookups_) {
        // One list may serve several lookups; it is reopened once, not once for each.
        if (!lookup.list || std::find(done.begin(), done.end(), lookup.list) != done.end()) continue;
        done.push_back(lookup.list);
        if (IfwDS* ds = GetDSIntf(lookup.list, true))
            ds->Reopen(again);
        else
            lookup.list->Open();
    }
}

// There is one rule per field: a second one for "id" replaces that for "ID" and keeps its place in
// the order.
void TfwDataSet::AddAutoFill(const QString& field, AutoFill kind, bool visible, const Variant& value)
{
    const auto same =
        std::find_if(autoFill_.begin(), autoFill_.end(), [&](const AutoFillRule& rule) { return SameName(rule.field, field); });
    const AutoFillRule rule{field, kind, visible, value};
    if (same != autoFill_.end())
        *same = rule;
    else
        autoFill_.push_back(rule);
}

// The step is part of the identity, so rules for one field with steps 1 and 10 can stand side by
// side.
bool TfwDataSet::AutoIncRule::Is(const AutoIncRule& other) const
{
    return SameName(table, other.table) && SameName(field, other.field) && SameName(target, other.target) && step == other.step;
}

void TfwDataSet::AddAutoInc(const QString& table, const QString& field, int step, const QString& target)
{
    // Removing an equal rule first means that adding it twice leaves a single one.
    RemoveAutoInc(table, field, step, target);
    autoInc_.push_back({table, field, target.isEmpty() ? field : target, step});
}

void TfwDataSet::RemoveAutoInc(const QString& table, const QString& field, int step, const QString& target)
{
    // An empty target must become the field's name here just as in AddAutoInc, or the stored rule
    // wouldn't be recognized.
    const AutoIncRule rule{table, field, target.isEmpty() ? field : target, step};
    std::erase_if(autoInc_, [&](const AutoIncRule& other) { return other.Is(rule); });
}

void TfwDataSet::SetAutoCreateUpdateUser(
    const QString& whenInserted, const QString& whoInserted, const QString& whoUpdated, const QString& whenUpdated)
{
    // Each call adds another set of fields; earlier ones remain.
    audits_.push_back({whenInserted, whoInserted, whoUpdated, whenUpdated});
}

void TfwDataSet::SetEntityItem(const TfwAutoSetEntityItem& rule) { entityItems_.push_back(rule); }

void TfwDataSet::AddSubDataSet(SubKind kind, const QString& sql) { subStatements_.push_back({kind, sql, {}}); }

// Built from the ordinary rules: four auto-fill values and, if wanted, a statement that deletes
// the texts. A second call replaces the four values and the copying flag, but with deleteTexts it
// adds another delete statement.
void TfwDataSet::AddLangText(int objectType, const QString& objectField, bool copyToLanguages, bool deleteTexts)
{
    langTexts_ = true;
    copyLangTexts_ = copyToLanguages;
    AddAutoFill("lnt_obtID", AutoFill::Value, false, objectType);
    AddAutoFill("lnt_lngID", AutoFill::Language);
    AddAutoFill("lntLastUpdated", AutoFill::AlwaysNow);
    AddAutoFill("lntObjectID", AutoFill::CopyOfField, false, objectField);
    if (deleteTexts)
        AddSubDataSet(SubKind::BeforeDelete, "DELETE FROM [_LangText] WHERE lnt_obtID=#lnt_obtID# AND lntObjectID=#lntObjectID#");
}

void TfwDataSet::SetMasterDataSet(TfwDataSet* master, const QString& detailField)
{
    // A null master is passed on with an empty key. The master's key field is read now, so it must
    // be set before this call; a later change isn't carried over.
    ds_->SetMaster(master ? &master->GetDataSet() : nullptr, detailField, master ? master->GetKeyField() : QString());
}

// Only the pointer is kept and nothing here deletes it, so an extender must be removed before it
// is destroyed.
void TfwDataSet::AddEntityExtender(IfwEntityExtender* extender) { extenders_.push_back(extender); }

// Takes out every entry with this pointer, even if it was added twice; an unknown one changes
// nothing.
void TfwDataSet::RemoveEntityExtender(IfwEntityExtender* extender) { std::erase(extenders_, extender); }
