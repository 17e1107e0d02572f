// What happens to a record on its way: values filled in, numbers, stamps, checks, texts and statements that belong to it.
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db.h"
#include "core/fw_data_set.h"

void TfwDataSet::HookEvents()
{
    IfwDEO& ds = *ds_;
    ds.BeforeOpenFirst = [this](DataSet&) {
        RefreshLookups(false);
        if (!lookups_.empty()) PrepareFields();
        return true;
    };
    ds.AfterOpenFirst = [this](DataSet&) {
        HideFields();
        if (ds_->IsEmpty()) ReopenExtenders(); // else they follow the first record
    };
    ds.BeforeInsertFirst = [this](DataSet&) {
        BeforeInsert();
        return true;
    };
    ds.NewRecordFirst = [this](DataSet&) { OnNewRecord(); };
    ds.BeforePostFirst = [this](DataSet&) { return BeforePost(); };
    ds.AfterPostFirst = [this](DataSet&) { AfterPost(); };
    ds.BeforeDeleteFirst = [this](DataSet&) {
        BeforeDelete();
        return true;
    };
    ds.AfterDeleteFirst = [this](DataSet&) { AfterDelete(); };
    ds.AfterScrollFirst = [this](DataSet&) { ReopenExtenders(); };
    ds.AfterTransaction = [this](bool done) {
        for (IfwEntityExtender* extender : extenders_) extender->TransactionEnded(done);
    };
    ds.AfterCancelFirst = [this](DataSet&) { ReopenExtenders(); };
    ds.AfterCloseFirst = [this](DataSet&) {
        for (IfwEntityExtender* extender : extenders_) extender->Close();
    };
    ds.OnFieldChange = [this](Field& field) {
        if (!ds_->IsEditing()) return;
        for (IfwEntityExtender* extender : extenders_) extender->MasterFieldChanged(field);
    };
}

void TfwDataSet::ReopenExtenders()
{
    if (extenders_.empty() || ds_->IsEditing() || !ds_->Active()) return;
    const Field* key = ds_->FindField(keyField_);
    for (IfwEntityExtender* extender : extenders_) extender->Open(key && !ds_->IsEmpty() ? key->AsString() : QString());
}

void TfwDataSet::BeforeInsert()
{
    if (InsertForbidden) throw Error(QStringLiteral("Zakládání záznamů není povolené."));
    lastValues_.clear();
    for (int i = 0; i < ds_->FieldCount() && !ds_->IsEmpty(); ++i)
        lastValues_.emplace_back(ds_->GetField(i).Name(), ds_->GetField(i).Value());
    for (IfwEntityExtender* extender : extenders_) extender->SaveLastValues();
}

void TfwDataSet::OnNewRecord()
{
    ApplyDefaultValues(false);
    for (IfwEntityExtender* extender : extenders_) extender->AppendDefaults();
    ApplyAutoFill();
    StampAudit();
}

void TfwDataSet::ApplyDefaultValues(bool force)
{
    const auto lastValue = [this](const QString& name) {
        for (const auto& [field, value] : lastValues_)
            if (field.compare(name, Qt::CaseInsensitive) == 0) return value;
        return Variant();
    };
    for (const TfwDefValue& rule : ds_->DefaultValues) {
        Field* field = ds_->FindField(rule.field);
        if (!field || (!force && !field->IsNull())) continue;
        const auto is = [&](const char* expression) { return rule.value.compare(QLatin1StringView(expression), Qt::CaseInsensitive) == 0; };
        field->SetValue(is("Date()") ? Variant(QDate::currentDate())
                : is("Now()")        ? Variant(DateTime::Now())
                : is("Year()")       ? Variant(QDate::currentDate().year())
                : is("Copy()")       ? lastValue(rule.field)
                                     : Variant(rule.value));
    }
}

void TfwDataSet::ApplyAutoFill()
{
    for (const AutoFillRule& rule : autoFill_) {
        Field* field = ds_->FindField(rule.field);
        const bool always = rule.kind == AutoFill::CopyOfField || rule.kind == AutoFill::AlwaysNow;
        if (!field || (!always && !field->IsNull())) continue;
        switch (rule.kind) {
        case AutoFill::NewKey: field->SetValue(CreateGuidID()); break;
        case AutoFill::Value: field->SetValue(rule.value); break;
        case AutoFill::CopyOfField: field->SetValue(ds_->Value(rule.value.ToText())); break;
        case AutoFill::Language: field->SetValue(GetApp().GetLanguageID()); break;
        case AutoFill::Now:
        case AutoFill::AlwaysNow: field->SetValue(DateTime::Now()); break;
        case AutoFill::Today: field->SetValue(QDate::currentDate()); break;
        }
    }
}

// Runs in the transaction that posts the record, which keeps others from taking the same number.
void TfwDataSet::ApplyAutoInc()
{
    for (const AutoIncRule& rule : autoInc_) {
        Field* target = ds_->FindField(rule.target);
        if (!target) continue;
        const QString sql =
            "SELECT MAX(" + factory_->QuoteName(rule.field) + ") FROM " + factory_->QuoteName(rule.table) + " WITH (TABLOCKX, HOLDLOCK)";
        target->SetValue(factory_->Value(sql).ToInt() + rule.step);
    }
}

void TfwDataSet::StampAudit()
{
    const auto stamp = [this](const QString& name, const Variant& value) {
        if (Field* field = ds_->FindField(name)) field->SetValue(value);
    };
    const Variant now = DateTime::Now(), user = GetApp().GetUserName();
    for (const TfwAutoCreateUpdateUser& audit : audits_) {
        if (ds_->State() == DataSetState::Insert) {
            stamp(audit.whenInserted, now);
            stamp(audit.whoInserted, user);
        }
        stamp(audit.whenUpdated, now);
        stamp(audit.whoUpdated, user);
    }
}

void TfwDataSet::WriteEntityItem()
{
    for (const TfwAutoSetEntityItem& rule : entityItems_) {
        const std::vector<SqlParameter> values = {
            {"id", ds_->Value(rule.keyField)}, {"entity", rule.entity}, {"user", GetApp().GetUserName()}};
        if (ds_->State() == DataSetState::Insert)
            factory_->Run(
                "INSERT INTO EntityItem(eitID,eit_entID,eitWhoInserted,eitWhenInserted) VALUES (@id,@entity,@user,GETDATE())", values);
        else
            factory_->Run("UPDATE EntityItem SET eitWhoUpdated=@user,eitWhenUpdated=GETDATE() WHERE eitID=@id", values);
    }
}

bool TfwDataSet::CheckMandatory()
{
    QStringList missing;
    Field* first = nullptr;
    for (const TfwMandatoryValue& mandatory : ds_->MandatoryFields) {
        if (RequiredFieldHook && !RequiredFieldHook(mandatory.field)) continue;
        Field* field = ds_->FindField(ds_->FindFieldExpression(mandatory.field));
        if (!field) field = ds_->FindField(mandatory.field);
        if (!field || !field->AsString().trimmed().isEmpty()) continue;
        missing.append(mandatory.caption);
        if (!first) first = field;
    }
    for (IfwEntityExtender* extender : extenders_) missing += extender->CheckMandatory();
    if (missing.isEmpty()) return true;
    if (first) first->FocusControl();
    ds_->Refusal = QStringLiteral("Tato databázová pole musí být vyplněna:") + '\n' + missing.join('\n');
    return false;
}

bool TfwDataSet::BeforePost()
{
    if (ds_->State() == DataSetState::Insert) ApplyAutoInc();
    ApplyAutoFill();
    StampAudit();
    for (int i = 0; i < ds_->FieldCount(); ++i)
        if (Field& field = ds_->GetField(i); field.Type() == FieldType::Boolean && field.Required && field.IsNull()) field.SetValue(false);
    if ((BeforePostHook && !BeforePostHook(*ds_)) || !CheckMandatory()) return false;
    WriteEntityItem();
    return true;
}

void TfwDataSet::AfterPost()
{
    if (langTexts_ && copyLangTexts_ && ds_->GetPostingNew()) CopyLangTexts();
    for (IfwEntityExtender* extender : extenders_) extender->Post();
}

void TfwDataSet::CopyLangTexts()
{
    const auto text = [this](const char* name) {
        const Field* field = ds_->FindField(name);
        return field ? field->AsString() : QString();
    };
    const TfwLangText own{GetApp().GetLanguageID(), text("lntShortcut"), text("lntShortText"), text("lntLongText")};
    if (!GetDB().GetLangTexts(int(ds_->Value("lnt_obtID").ToInt()), text("lntObjectID"), true, {own})) throw SilentAbort();
}

void TfwDataSet::BeforeDelete()
{
    if (DeleteForbidden) throw Error(QStringLiteral("Mazání záznamů není povolené."));
    ReopenExtenders(); // nobody told them where to while several records are deleted
    for (SubStatement& statement : subStatements_)
        statement.filled = ReplaceMacros(statement.sql, [this](const QString& name, QString& value) {
            const Field* field = ds_->FindField(name);
            if (field) value = factory_->FormatVariant(field->Value());
            return field != nullptr;
        });
    RunSubStatements(SubKind::BeforeDelete);
}

void TfwDataSet::AfterDelete()
{
    RunSubStatements(SubKind::AfterDelete);
    for (IfwEntityExtender* extender : extenders_) extender->Delete();
}

void TfwDataSet::RunSubStatements(SubKind kind)
{
    for (const SubStatement& statement : subStatements_)
        if (statement.kind == kind) factory_->Run(statement.filled);
}
