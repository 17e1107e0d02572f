#include "admin/form_edit.h"
#include "admin/admin_lists.h"
#include "admin/form_records.h"
#include "base/formats.h"
#include "base/texts.h"
#include "controls/combo_edit.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "core/right_keys.h"
#include "forms/form_container.h"
#include "shell/guard.h"

namespace {

constexpr char kControlsPage[] = "frmFormControls", kLevelsPage[] = "frmViewerStructure";
constexpr char kIsShipped[] = "Okno %1 patří k programu, nelze je smazat ani přejmenovat. Můžete je zkopírovat.";
enum FormType { kScreen = 0, kReport = 1, kStoredList = 3, kOther = 4 };

}

TfrmFormsEdit::~TfrmFormsEdit() { objectGroupSource_.SetDataSet(nullptr); }

std::unique_ptr<TfwDataSet> TfrmFormsEdit::MakeDataSet()
{
    auto data = std::make_unique<TfwDataSet>(
        QStringLiteral("SELECT F.*,L.* FROM _Forms F LEFT JOIN _LangText L ON L.lntObjectID=F.frmID AND L.lnt_obtID=%1 AND L.lnt_lngID=%2 "
                       "WHERE F.frmID=#ID#")
            .arg(obt::kForm)
            .arg(GetApp().GetLanguageID()),
        TfwDataSetOptions{.table = "_Forms", .keyField = "frmID"});
    data->GetDataSet().SetMacro("ID", "NULL");
    AddRecordRules(*data, "frm");
    data->AddAutoFill("frmType", AutoFill::Value, true, kStoredList);
    data->AddAutoFill("frm_otgID", AutoFill::Value, true, GetApp().GetObjectGroupID());
    data->AddLangText(obt::kForm, "frmID", true, false); // its texts go with the form
    data->PrepareFields();
    data->GetDataSet().FieldByName("frmType").OnChange = [this](Field&) { ShowState(); };
    data->BeforePostHook = [this](DataSet& form) { return MayPost(form); };
    data->GetDataSet().AfterPost = [](DataSet& form) {
        if (GetDEOIntf(&form)->GetPostingNew()) AddDefaultView(form.Value("frmID").ToText());
    };
    return data;
}

DataSource* TfrmFormsEdit::FindSource(const QString&)
{
    if (!objectGroups_) {
        objectGroups_ = std::make_unique<TfwDataSet>(kObjectGroupsToChoose, TfwDataSetOptions{.keyField = "otgID", .editable = false});
        objectGroups_->Refresh();
        objectGroupSource_.SetDataSet(&objectGroups_->GetDataSet());
    }
    return &objectGroupSource_;
}

std::vector<Node> TfrmFormsEdit::MakePages()
{
    const Node type = Edit("TfwImageComboBoxProperties", "frmType", InLanguage("Typ", "Type")).With([](QWidget& control) {
        auto& settings = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
        settings.DropDownListStyle = DropDownStyle::EditFixedList;
        settings.ImmediatePost = true;
    });
    return {Page("tabForm", InLanguage("Formulář", "Form"),
        {Group("grpForm", InLanguage("Formulář", "Form"),
            {::Text("frmName", InLanguage("Interní název", "Internal name")).Max(128).Mandatory(), type,
                ::Text("lntShortText", InLanguage("Název", "Name")).Max(255),
                Lookup("frm_otgID", InLanguage("Skupina objektů", "Object group"), "objectGroups", "otgID", "otgName")
                    .Set("ImmediatePost", true),
                ::Text("frmNote", InLanguage("Poznámka", "Note")), ::Text("frm_pkgID", InLanguage("Balíček", "Package")).Max(4),
                ::Text("frmExtInfo", InLanguage("Třída seznamu", "Extra info")).Wide(),
                Button("btnOpen", InLanguage("Otevřít", "Open"), [this] { Guarded([this] { GetForms()->OpenForm(Text("frmName")); }); }),
                Button("btnGenerRights", InLanguage("Vytvořit právo", "Make rights"), [this] { Guarded([this] { MakeRight(); }); })})})};
}

bool TfrmFormsEdit::InitEditForm()
{
    if (!TfwRecordForm::InitEditForm()) return false;
    Data().OnEditStateChange = [this, tell = Data().OnEditStateChange](DataSet& form) {
        ShowState();
        tell(form);
    };
    if (TfwFormContainer* const container = Host().Container()) {
        container->Params().AddCallback("fc_DetailChanged", this, &TfrmFormsEdit::DetailChanged);
        container->Params().AddCallback("_SysEditSheetOpened_", this, &TfrmFormsEdit::DetailsOpened);
    }
    return true;
}

// What is shown

void TfrmFormsEdit::ShowState()
{
    if (!Data().Active()) return;
    const int type = int(GetFieldValue("frmType").ToInt());
    const bool isNew = IsInserting(), isForm = type == kScreen || type == kStoredList || type == kOther;
    const bool mayChange = GetApp().CanModifyObjectGroup(Text("frm_otgID"));
    std::vector<ImageComboItem> types = {{kScreen, InLanguage("Formulář", "Form")}, {kStoredList, InLanguage("Seznam", "Viewer")}};
    if (!isNew) types.push_back({kReport, InLanguage("Sestava", "Report")}); // never chosen
    RequireControl<TfwCustomImageComboBox>(*this, "grpFormfrmType").GetProperties().Items = types;
    Enable("grpFormfrmType", mayChange && isNew);
    Enable("grpFormfrm_otgID", mayChange && isForm && GetApp().GetObjectGroupID() == QLatin1StringView(kBaseObjectGroupID));
    const bool mayRename = mayChange && isForm && type != kOther;
    Enable("grpFormfrmName", mayRename && !IsShippedForm(Text("frmID")));
    Enable("grpFormfrm_pkgID", mayRename);
    Enable("grpFormfrmExtInfo", mayChange);
    for (const char* const control : {"grpFormfrmExtInfo", "lblgrpFormfrmExtInfo"})
        RequireControl(*this, control).setVisible(type == kStoredList);
    Enable("grpFormbtnGenerRights", isForm && !isNew);
    Enable("grpFormbtnOpen", !isNew && !IsEditing());
}

void TfrmFormsEdit::ShowDetails()
{
    TfwFormContainer* const container = Host().Container();
    if (!container || !Data().Active()) return;
    const bool hasLevels = !IsInserting() && GetFieldValue("frmType") == kStoredList;
    if (!hasLevels) container->ShowInnerForm(kControlsPage, false);
    container->SetInnerFormEnabled(kLevelsPage, hasLevels);
}

bool TfrmFormsEdit::LoadRecord(const TfwParams& params)
{
    if (!TfwRecordForm::LoadRecord(params)) {
        FwMessageDlg(InLanguage("Záznam nebyl nalezen.", "Editing record not found."), DialogType::Information);
        return false;
    }
    ShowState();
    ShowDetails();
    return true;
}

bool TfrmFormsEdit::NewRecord(const TfwParams& params)
{
    if (!TfwRecordForm::NewRecord(params)) return false;
    ShowState();
    ShowDetails();
    return true;
}

// Saving

bool TfrmFormsEdit::MayPost(DataSet& form)
{
    const auto refuse = [&](const QString& why) {
        Data().Refusal = why;
        form.FieldByName("frmName").FocusControl();
        return false;
    };
    const bool isNew = form.State() == DataSetState::Insert;
    const Field &name = form.FieldByName("frmName"), &group = form.FieldByName("frm_otgID");
    const QString id = form.Value("frmID").ToText();
    if (name.AsString().trimmed().isEmpty())
        return refuse(InLanguage("Položka Interní název musí být vyplněna!", "Fill in the internal name."));
    const bool isRenamed = !isNew && name.IsChanged(), isMoved = !isNew && group.IsChanged();
    if (isRenamed && IsShippedForm(id)) return refuse(QString::fromUtf8(kIsShipped).arg(name.OldValue().ToText()));
    if ((isNew || isRenamed) && TextToIdentifier(name.AsString()) != name.AsString()) // a dot parts a container from its forms
        return refuse(QStringLiteral("Chybné interní jméno okna."));
    if ((isNew || isRenamed || isMoved) && IsFormNameTaken(name.AsString(), group.AsString(), id))
        return refuse(QStringLiteral("Duplikované interní jméno okna."));
    if (isRenamed) RenameDataSets(id, name.OldValue().ToText(), name.AsString());
    if (isMoved)
        GetDB().Run("UPDATE _DataSets SET dst_otgID=@group,dstLastUpdated=GETDATE() WHERE dst_frmID=@form",
            {{"group", group.Value()}, {"form", id}});
    return true;
}

bool TfrmFormsEdit::SaveRecord(TfwSaveInfo& info)
{
    if (!PostFocusedEditor()) return false;
    const QString before = IsInserting() ? QString() : Data().FieldByName("frmName").OldValue().ToText();
    if (!TfwRecordForm::SaveRecord(info)) return false;
    for (const QString& name : {before, Text("frmName")}) GetFormsSys().ResetFormRegInfo(name);
    TfwParams saved;
    saved.SetValue("ID", Text("frmID"));
    return LoadRecord(saved); // by its key, also a new one: the pages below have it read again
}

// A page below changed what belongs to the form. The record is read again, or its next change would find another time there.
void TfrmFormsEdit::DetailChanged(Variant&)
{
    if (!Data().Active() || Data().IsEmpty() || IsInserting()) return;
    TouchForm(Text("frmID"));
    TfwParams same;
    same.SetValue("ID", GetKeyValue());
    if (!IsEditing()) TfwRecordForm::LoadRecord(same);
}

void TfrmFormsEdit::MakeRight()
{
    if (AddRightOn(obt::kForm, Text("frmID"), QString::fromLatin1(rights::kForms))) GetFormsSys().ResetFormRegInfo(Text("frmName"));
}

// Deleting

bool TfrmFormsEdit::PrepareDelete(const TfwParams& params)
{
    QueryRows form("SELECT frmName,frm_otgID FROM _Forms WHERE frmID=@id", {{"id", params.GetValue("ID")}});
    if (!form.Next()) return true;
    const bool mayChange = GetApp().CanModifyObjectGroup(form.Text("frm_otgID"));
    if (mayChange && !IsShippedForm(params.GetValue("ID").ToText())) return true;
    const QString reason = mayChange ? QString::fromUtf8(kIsShipped) : QStringLiteral("Nemáte právo smazat okno %1.");
    FwMessageDlg(reason.arg(form.Text("frmName")), DialogType::Warning);
    return false;
}

bool TfrmFormsEdit::DeleteRecord(const TfwParams& params)
{
    const Variant id = params.GetValue("ID");
    const Variant name = GetDB().Value("SELECT frmName FROM _Forms WHERE frmID=@id", {{"id", id}});
    if (!GetDBSys().DeleteForm(id.ToText())) return false;
    if (!name.IsNull()) GetFormsSys().ResetFormRegInfo(name.ToText()); // another one of that name may count now
    return true;
}
