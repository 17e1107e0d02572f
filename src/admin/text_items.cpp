#include "admin/text_items.h"
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/lookup_edit.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "core/repository_items.h"
#include "forms/caller_form.h"

namespace {

QString SelectTextItems(TextItemsOf owner)
{
    const bool isReport = owner == TextItemsOf::Report;
    const QString hasReportTexts = "EXISTS(SELECT * FROM _ReportTextsLang WHERE rtl_frcID=FC.frcID AND rtlValid<>0)";
    const QString caption = "CASE " + (isReport ? "WHEN " + hasReportTexts + " THEN '[TEXT]' " : QString())
        + "WHEN FC.frcIryCode IS NULL THEN LF.lntShortText ELSE LI.lntShortText END";
    const QString language = QString::number(GetApp().GetLanguageID());
    return "SELECT FC.*," + caption + " AS ShortText," + caption
        + " AS lntShortText,CASE WHEN FC.frcIryCode IS NULL THEN LF.lntShortcut ELSE LI.lntShortcut END AS lntShortcut"
        + (isReport ? ",CONVERT(bit,CASE WHEN " + hasReportTexts
                    + " THEN 1 ELSE 0 END) AS IsRtl,CONVERT(bit,CASE WHEN FC.frcValidation='True' THEN 1 ELSE 0 END) AS IsRTF"
                    : QString())
        + " FROM _FormControls FC LEFT JOIN _LangText LF ON LF.lntObjectID=FC.frcID AND LF.lnt_obtID=4 AND LF.lnt_lngID=" + language
        + " LEFT JOIN _LangText LI ON LI.lntObjectID=" + RepositoryItemOf("FC.frcIryCode")
        + " AND LI.lnt_obtID=17 AND LI.lnt_lngID=" + language + " WHERE FC.frc_frvID=#view# AND FC.frcValid<>0";
}

QString SelectCodes()
{
    return QStringLiteral("SELECT DISTINCT iryCode FROM _ItemRepository INNER JOIN _ObjectGroup O ON iry_otgID=O.otgID WHERE iryValid<>0 "
                          "AND %1 ORDER BY iryCode")
        .arg(QLatin1StringView(kCountedGroup));
}

void DeleteOwnTexts(const Variant& item) { GetDB().Run("DELETE FROM _LangText WHERE lnt_obtID=4 AND lntObjectID=@item", {{"item", item}}); }

}

TextItems::TextItems(TextItemsOf owner)
    : TfwDataSet(SelectTextItems(owner), {.table = "_FormControls", .keyField = "frcID"})
    , owner_(owner)
    , codes_(SelectCodes(), {.keyField = "iryCode", .editable = false})
{
    AddRecordRules(*this, "frc");
    AddAutoFill("frcDefault", AutoFill::Value, true, true);
    AddAutoFill("frcVisible", AutoFill::Value, true, true);
    AddAutoFill("frcEditable", AutoFill::Value, true, owner == TextItemsOf::Form);
    AddLookup("frc_iryLook", "frcIryCode", "iryCode", codes_.GetDataSet());
    AddSubDataSet(SubKind::BeforeDelete, "DELETE FROM _LangText WHERE lnt_obtID=4 AND lntObjectID=#frcID#");
    if (owner == TextItemsOf::Report) AddSubDataSet(SubKind::BeforeDelete, "DELETE FROM _ReportTextsLang WHERE rtl_frcID=#frcID#");
    IfwDEO& items = GetDataSet();
    items.SetMacro("view", "''");
    PrepareFields();
    items.FieldByName("frcIryCode").OnChange = [this](Field&) { TakeRepositoryTexts(); };
    items.BeforePostLast = [this](DataSet&) {
        WriteTexts();
        return true;
    };
}

void TextItems::Load(const QString& view)
{
    GetDataSet().SetMacro("view", GetDB().FormatString(view));
    AddAutoFill("frc_frvID", AutoFill::Value, false, view);
    InsertForbidden = view.isEmpty();
    codes_.Refresh();
    Refresh();
}

bool TextItems::HasOwnTexts(int record) const
{
    const IfwDEO& items = GetDataSet();
    if (record < 0 || record >= items.RecordCount()) return false;
    const auto value = [&](const char* field) { return items.ValueAt(record, items.FieldByName(field).Index()); };
    return value("frcIryCode").IsNull() && !(owner_ == TextItemsOf::Report && value("IsRtl").ToBool());
}

// An item that lost its code keeps what it showed.
void TextItems::TakeRepositoryTexts()
{
    IfwDEO& item = GetDataSet();
    const Variant code = item.Value("frcIryCode");
    if (code.IsNull() || (owner_ == TextItemsOf::Report && item.Value("IsRtl").ToBool())) return;
    QueryRows texts("SELECT lntShortText,lntShortcut FROM _LangText WHERE lnt_obtID=17 AND lnt_lngID=@language AND "
                    "lntObjectID="
            + RepositoryItemOf("@code"),
        {{"language", GetApp().GetLanguageID()}, {"code", code}});
    const bool hasTexts = texts.Next();
    for (const char* const text : {"lntShortText", "lntShortcut"}) item.SetValue(text, hasTexts ? texts[text] : Variant());
}

// Runs in the transaction that posts the item.
void TextItems::WriteTexts()
{
    IfwDEO& item = GetDataSet();
    const Variant id = item.Value("frcID");
    const Variant codeBefore = item.FieldByName("frcIryCode").OldValue(); // null for a new one
    const bool isNew = item.State() == DataSetState::Insert;
    item.SetValue("ShortText", item.Value("lntShortText"));
    if (!item.Value("frcIryCode").IsNull()) {
        if (!isNew && codeBefore.IsNull()) DeleteOwnTexts(id);
        return;
    }
    if (!codeBefore.IsNull()) {
        DeleteOwnTexts(id);
        GetDB().Run("INSERT INTO _LangText (lntShortText,lntShortcut,lntLastUpdated,lnt_lngID,lnt_obtID,lntObjectID) SELECT "
                    "lntShortText,lntShortcut,GETDATE(),lnt_lngID,4,@item FROM _LangText WHERE lnt_obtID=17 AND lntObjectID="
                + RepositoryItemOf("@code"),
            {{"item", id}, {"code", codeBefore}});
    }
    const auto changed = [&](const char* field) { return item.FieldByName(field).IsChanged(); };
    if (isNew || changed("lntShortText") || changed("lntShortcut")) WriteCaption(id);
    // Without a text the control would have no caption in the other languages.
    if (isNew && owner_ == TextItemsOf::Form
        && !GetDB().GetLangTexts(obt::kFormControl, id.ToText(), true,
            {{GetApp().GetLanguageID(), item.Value("lntShortcut").ToText(), item.Value("lntShortText").ToText(), {}}}))
        throw SilentAbort();
}

void TextItems::WriteCaption(const Variant& id) const
{
    const IfwDEO& item = GetDataSet();
    if (owner_ == TextItemsOf::Report && item.Value("IsRtl").ToBool()) return;
    const std::vector<SqlParameter> values{{"item", id}, {"language", GetApp().GetLanguageID()}, {"caption", item.Value("lntShortText")},
        {"shortcut", item.Value("lntShortcut")}};
    if (GetDB()
            .Run("UPDATE _LangText SET lntShortText=@caption,lntShortcut=@shortcut,lntLastUpdated=GETDATE() WHERE lnt_obtID=4 AND "
                 "lnt_lngID=@language AND lntObjectID=@item",
                values)
            .affected
        == 0)
        GetDB().Run("INSERT INTO _LangText (lntShortText,lntShortcut,lntLastUpdated,lnt_lngID,lnt_obtID,lntObjectID) VALUES "
                    "(@caption,@shortcut,GETDATE(),@language,4,@item)",
            values);
}

void TextItems::SetUp(TfwGridView& view, IfwCallerForm& caller)
{
    const auto isTyped = [this](const TfwGridColumn& cell, int record) {
        const bool isText = cell.FieldName() == "lntShortText" || cell.FieldName() == "lntShortcut";
        return cell.FieldName() != "ShortText" && (!isText || HasOwnTexts(record));
    };
    view.OnGetCellUse = [isTyped](TfwGridView&, TfwGridColumn& cell, int record) {
        return isTyped(cell, record) ? CellUse::Typed : CellUse::Passed;
    };
    view.OnEditing = [isTyped](TfwGridView& shown, TfwGridColumn& cell) { // what was typed over a shared text would be lost
        const int record = shown.DataController.FocusedRecord();
        return record < 0 || isTyped(cell, record);
    };
    TfwGridColumn* const code = view.GetColumnByFieldName("frc_iryLook");
    if (!code) return;
    code->SetPropertiesClass("TfwLookupComboBoxProperties");
    EditProperties& list = code->GetProperties();
    list.Buttons = {EditButton(EditButton::Kind::DropDown), EditButton(EditButton::Kind::Ellipsis)};
    list.OnButtonClick = [&caller, code](CustomEdit&, int button) {
        if (button == 1) GetForms()->CallForm(caller, code, code->CanEdit(), "iryCode", "_iryID");
    };
}

QString FindRepositoryItem(const QString& code) { return GetDB().Value("SELECT " + RepositoryItemOf("@code"), {{"code", code}}).ToText(); }

namespace {

bool SwitchItem(const QString& item, const Variant& plainFormat)
{
    const std::vector<SqlParameter> key{{"item", item}};
    const ResultSet found = GetDB()
                                .Run("SELECT frcFieldName,COALESCE(rep_otgID,frm_otgID,(SELECT TOP 1 sogID FROM _Organization)) FROM "
                                     "_FormControls INNER JOIN _FormView ON frc_frvID=frvID INNER JOIN _Forms ON frv_frmID=frmID LEFT JOIN "
                                     "_Reports ON rep_frmID=frmID AND repValid<>0 WHERE frcID=@item AND frcIryCode IS NULL",
                                    key)
                                .sets.at(0);
    if (found.Rows() == 0 || found.At(0, 0).IsEmpty()) return false;
    const std::vector<SqlParameter> values{
        {"item", item}, {"code", found.At(0, 0)}, {"group", found.At(0, 1)}, {"format", plainFormat}, {"new", CreateGuidID()}};
    const auto run = [&](const char* sql) { return GetDB().Run(sql, values); };
    if (GetDB().Value("SELECT " + RepositoryItemOf("@code", "@group"), values).IsNull()) {
        run("INSERT INTO _ItemRepository (iryID,iryCode,iry_fryID,iry_otgID,iryLastUpdated) VALUES (@new,@code,@format,@group,GETDATE())");
        run("INSERT INTO _LangText (lntObjectID,lnt_obtID,lnt_lngID,lntShortText,lntShortcut,lntLongText,lntLastUpdated) SELECT "
            "@new,17,lnt_lngID,lntShortText,lntShortcut,lntLongText,GETDATE() FROM _LangText WHERE lntObjectID=@item AND lnt_obtID=4");
    }
    run("UPDATE _FormControls SET frcIryCode=@code,frcLastUpdated=GETDATE() WHERE frcID=@item");
    run("UPDATE _Forms SET frmLastUpdated=GETDATE() WHERE frmID=(SELECT frv_frmID FROM _FormView INNER JOIN _FormControls ON "
        "frc_frvID=frvID WHERE frcID=@item)");
    DeleteOwnTexts(item);
    return true;
}

}

bool SwitchToRepository(const QStringList& items)
{
    if (items.isEmpty()
        || FwMessageDlg(InLanguage("Opravdu převést označené na sdílené popisky?", "Are you sure to switch to repository?"),
               DialogType::Confirmation, mbYesNo)
            != DialogResult::Yes)
        return false;
    bool changed = false;
    try {
        const Variant plain = GetDB().Value("SELECT TOP 1 fryID FROM _FormatRepository WHERE fryType='PLAIN' AND fryValid<>0");
        if (plain.IsNull()) {
            FwMessageDlg(InLanguage("Prostý formát nebyl nalezen.\r\nZaložte ho v okně Formáty.",
                             "Plain format type not found.\r\nCreate new one in Format Repository."),
                DialogType::Information);
            return false;
        }
        for (const QString& item : items) changed |= GetDB().RunInTransaction([&] { return SwitchItem(item, plain); });
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
    }
    return changed;
}
