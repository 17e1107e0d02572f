#include "admin/default_values_screen.h"
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "core/right_keys.h"
#include "core/row_writer.h"
#include "forms/default_values.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "forms/text_dialogs.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

QString OrderedBy(const char* column)
{
    return GetApp().GetCollationWrap(false) + QLatin1StringView(column) + GetApp().GetCollationWrap(true);
}

QString Users(const QString& condition = {})
{
    return "SELECT usgID,usgName FROM _UsersGroups WHERE usgID IN (SELECT ID FROM dbo.VisibleUsers(" + VarToQuotedStr(GetApp().GetUserID())
        + "))" + condition + " ORDER BY " + OrderedBy("usgName");
}

// Records of stored lists are filled in by their edit forms, which are among the others.
QString Views()
{
    const QString text = QStringLiteral("INNER JOIN _LangText %1 ON %1.lntObjectID=%2 AND %1.lnt_obtID=%3 AND %1.lnt_lngID=%4 ");
    const QString language = QString::number(GetApp().GetLanguageID());
    return "SELECT frvID,FL.lntShortText+' - '+L.lntShortText AS FormName,frmName FROM _Forms INNER JOIN _FormView ON frv_frmID=frmID "
        + text.arg("FL", "frmID", QString::number(obt::kForm), language) + text.arg("L", "frvID", QString::number(obt::kFormView), language)
        + "WHERE frmType IN (0,4) AND frmValid<>0 AND frvValid<>0 ORDER BY " + OrderedBy("FL.lntShortText") + ','
        + OrderedBy("L.lntShortText");
}

// Whoever has this right, or is an administrator, works with the values of everybody.
bool IsStandardUser(const QString& user) { return GetApp().GetUserRight(user, rights::kEditDefaults) != Right::None; }

QString PlainUsersBut(const QString& user)
{
    return Users(" AND usgID<>" + VarToQuotedStr(user)
        + " AND usgAdmin=0 AND NOT EXISTS (SELECT * FROM _UsrGrpRights WHERE ugr_rigID=" + VarToQuotedStr(rights::kEditDefaults)
        + " AND ugrValid<>0 AND (ugr_usgID=usgID OR ugr_usgID IN (SELECT u2g_usgID FROM _Users2Groups WHERE u2gUser_usgID=usgID AND "
          "u2gValid<>0)))");
}

void DeleteValues(const QString& owner, const QString& view) // without a view: of all
{
    QString sql = owner.isEmpty()
        ? QStringLiteral("UPDATE _FormView SET frvDefValues=NULL,frvLastUpdated=GETDATE() WHERE frvDefValues IS NOT NULL")
        : QStringLiteral("UPDATE _UserDefValues SET udvDefValues=NULL,udvLastNodeID=@node,udvLastUpdated=GETDATE() WHERE udv_usgID=@owner");
    if (!view.isEmpty()) sql += owner.isEmpty() ? " AND frvID=@view" : " AND udv_frvID=@view";
    GetDB().Run(sql, {{"owner", owner}, {"view", view}, {"node", GetApp().GetNodeID()}});
}

class TfrmChooseUser final : public TfwModalForm {
public:
    explicit TfrmChooseUser(const QString& source)
        : TfwModalForm("frmChooseUser")
        , users_(PlainUsersBut(source), {.keyField = "usgID", .editable = false})
    {
        setWindowTitle(InLanguage("Výběr uživatele", "Choose user"));
        users_.Refresh();
        source_.SetDataSet(&users_.GetDataSet());
        auto* const rows = new QVBoxLayout(this);
        const Node choice = Lookup("cboTarget", InLanguage("Uživatel", "User"), "users", "usgID", "usgName").Set("ImmediatePost", true);
        rows->addWidget(FormBuilder([this](const QString&) {
            return &source_;
        }).Build(Group("", InLanguage("Zkopírovat uživateli", "Copy to user"), {choice.Free().Wide()}), this));
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        TfwButton* const ok = AddButton(*buttons, *this, "btnOK", "&OK", [this] { accept(); });
        AddButton(*buttons, *this, "btnCancel", InLanguage("&Storno", "&Cancel"), [this] { reject(); });
        rows->addLayout(buttons);
        ok->setDefault(true);
        ok->setEnabled(false);
        Choice().OwnProperties().OnEditValueChanged = [ok](CustomEdit& edit) { ok->setEnabled(!edit.EditValue().IsNull()); };
        resize(fontMetrics().height() * 26, sizeHint().height());
    }
    QString User() const { return Choice().EditValue().ToText(); }

private:
    CustomEdit& Choice() const { return RequireControl<CustomEdit>(*this, "cboTarget"); }
    TfwDataSet users_;
    DataSource source_;
};

}

TfrmDefaultValues::~TfrmDefaultValues()
{
    delete grid_; // before the rows that it shows
    for (const Picker* const picker : {&users_, &views_}) delete picker->edit;
}

// Making it

bool TfrmDefaultValues::InitForm(const TfwParams&)
{
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    MakeHead(*rows);
    MakeValues();
    rows->addWidget(grid_, 1);
    ToolBar().SetFilterVisible(false);
    QWidget* before = users_.edit; // Enter leads from what is chosen to its values, and then to the buttons
    for (QWidget* const next : std::initializer_list<QWidget*>{views_.edit, grid_, save_, copy_, resetForm_, resetAll_}) {
        setTabOrder(before, next);
        before = next;
    }
    return true;
}

TfrmDefaultValues::Picker& TfrmDefaultValues::MakePicker(
    Picker& picker, const char* name, const QString& sql, const char* key, const char* shown)
{
    constexpr int kWidth = 26; // in lines of text
    picker.data = std::make_unique<TfwDataSet>(sql, TfwDataSetOptions{.keyField = QString::fromLatin1(key), .editable = false});
    picker.source.SetDataSet(&picker.data->GetDataSet());
    picker.edit = new TfwLookupComboBox(&Client());
    picker.edit->setObjectName(name);
    picker.edit->setFixedWidth(fontMetrics().height() * kWidth);
    TfwLookupComboBoxProperties& list = picker.edit->GetProperties();
    list.ListSource = &picker.source;
    list.KeyFieldNames = QString::fromLatin1(key);
    list.ListFieldNames = QString::fromLatin1(shown);
    list.ImmediatePost = true;
    list.OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { Choose(); }); };
    return picker;
}

void TfrmDefaultValues::MakeHead(QBoxLayout& rows)
{
    const auto addRow = [&](const QString& caption, const Picker& picker) {
        auto* const row = new QHBoxLayout;
        row->setContentsMargins(4, 3, 4, 0);
        auto* const label = new QLabel(caption, &Client());
        label->setBuddy(picker.edit->Input());
        label->setMinimumWidth(fontMetrics().height() * 5);
        row->addWidget(label);
        row->addWidget(picker.edit);
        rows.addLayout(row);
        return row;
    };
    const auto addButton = [&](QBoxLayout& row, const char* name, const QString& caption, std::function<void()> click) {
        auto* const button = new TfwButton(caption, &Client());
        button->setObjectName(name);
        connect(button, &TfwButton::clicked, this, [click = std::move(click)] { Guarded(click); });
        row.addWidget(button);
        return button;
    };
    QBoxLayout& user = *addRow(InLanguage("&Uživatel:", "&User:"), MakePicker(users_, "cboUser", Users(), "usgID", "usgName"));
    resetAll_ = addButton(user, "btnResetAll", InLanguage("Smazat &vše", "&Reset all"), [this] { ResetValues(true); });
    isStandard_ = new QLabel(InLanguage("STANDARDNÍ UŽIVATEL", "STANDARD USER"), &Client());
    isStandard_->setObjectName("lblStandard");
    user.addWidget(isStandard_);
    user.addStretch(1);
    QBoxLayout& form = *addRow(InLanguage("&Formulář:", "&Form:"), MakePicker(views_, "cboForm", Views(), "frvID", "FormName"));
    resetForm_ = addButton(form, "btnResetForm", InLanguage("Smazat f&ormulář", "Reset f&orm"), [this] { ResetValues(false); });
    copy_ = addButton(form, "btnCopy", InLanguage("&Zkopírovat uživateli...", "&Copy form to user"), [this] { CopyToUser(); });
    save_ = addButton(form, "btnSave", InLanguage("Uložit &hodnoty", "&Save changes"), [this] { SaveValues(); });
    form.addStretch(1);
}

void TfrmDefaultValues::MakeValues()
{
    constexpr int kNameLength = 250;
    values_.setObjectName("dstDefaultValues");
    values_.Define({{"ID", FieldType::String, kNameLength}, {"Cond", FieldType::String, kNameLength},
        {"Field", FieldType::String, kNameLength}, {"Value", FieldType::Memo}});
    values_.Open();
    values_.BeforeInsert = [this](DataSet&) { return HasChoice(); };
    values_.OnNewRecord = [this](DataSet& row) { // what the data of forms are called
        if (views_.data->GetDataSet().Locate("frvID", {view_}))
            row.SetValue("ID", "dst" + views_.data->GetDataSet().Value("frmName").ToText().mid(3));
    };
    values_.AfterPost = values_.AfterDelete = [this](DataSet&) { isChanged_ = true; };
    source_.SetDataSet(&values_);

    grid_ = new TfwGrid(&Client());
    grid_->setObjectName("grdDefaultValues");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdDefaultValuesView");
    view.DataController.SetDataSource(&source_);
    AddColumns(view,
        {{"ID", "Data", "Dataset", 200}, {"Cond", "Podmínka", "Cond", 130}, {"Field", "Pole", "Field", 200},
            {"Value", "Hodnota", "Value", 400, "TfwButtonEditProperties"}});
    TfwGridColumn& value = *view.GetColumnByFieldName("Value");
    value.Options.ShowEditButtons = ShowEditButtons::Always;
    value.GetProperties().OnButtonClick = [this](CustomEdit&, int) { Later(this, [this] { Guarded([this] { EditValue(); }); }); };
    RegisterGrids({grid_});
    view.OptionsData.Appending = true;
}

// What is shown

void TfrmDefaultValues::ReadLists()
{
    for (const Picker* const picker : {&users_, &views_}) picker->data->Refresh();
}

bool TfrmDefaultValues::ApplyCallParams(const TfwParams&, bool)
{
    ReadLists();
    ShowValues();
    return true;
}

void TfrmDefaultValues::CallInitialization(const TfwParams& params)
{
    if (CheckPendingChanges(true)) TfwMDIForm::CallInitialization(params);
}

void TfrmDefaultValues::Choose()
{
    if (users_.Key() == user_ && views_.Key() == view_) return;
    if (!CheckPendingChanges(true)) {
        users_.edit->SetEditValue(user_);
        views_.edit->SetEditValue(view_);
        return;
    }
    user_ = users_.Key();
    if (user_.isEmpty()) views_.edit->SetEditValue({});
    view_ = views_.Key();
    ShowValues();
}

Variant TfrmDefaultValues::ReadStored() const
{
    return HasChoice() ? TfwDefValuesStore::ReadImage(view_, owner_).value_or(Variant()) : Variant();
}

void TfrmDefaultValues::ShowValues()
{
    const bool isStandard = !user_.isEmpty() && IsStandardUser(user_);
    owner_ = isStandard ? QString() : user_;
    grid_->ActiveView()->MissingChoice = HasChoice() ? QString() : InLanguage("Vyberte uživatele a formulář.", "Choose a user and a form.");
    isStandard_->setVisible(isStandard);
    if (values_.IsEditing()) values_.Cancel();
    values_.SetUserFilter({});
    values_.EmptyTable();
    stored_ = ReadStored();
    if (HasChoice()) TfwDefValuesStore::ExportTable(values_, stored_);
    values_.First();
    isChanged_ = false;
    UpdateToolbar();
}

void TfrmDefaultValues::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    if (!save_) return;
    if (!HasChoice()) ToolBar().GetNewAction().SetEnabled(false);
    views_.edit->setEnabled(!user_.isEmpty());
    resetAll_->setEnabled(IsEditable() && !user_.isEmpty());
    resetForm_->setEnabled(IsEditable() && HasChoice());
    for (TfwButton* const button : {copy_, save_}) button->setEnabled(IsEditable() && HasChoice());
}

void TfrmDefaultValues::RefreshForm()
{
    if (!CheckPendingChanges(true)) return;
    ReadLists();
    ShowValues();
}

// Typing them

bool TfrmDefaultValues::PostRow()
{
    const bool isUntouched = values_.State() == DataSetState::Insert && values_.IsUntouched() && !grid_->Site()->Editor();
    return isUntouched ? values_.Cancel() : PostPending();
}

void TfrmDefaultValues::CancelRecord()
{
    grid_->Site()->CloseEditor(false);
    if (values_.IsEditing()) values_.Cancel();
}

void TfrmDefaultValues::EditValue()
{
    if (!grid_->Site()->HandOverInput() || values_.IsEmpty()) return;
    QString text = FromStoredLine(values_.Value("Value").ToText());
    if (EditNote(text) && (values_.IsEditing() || values_.Edit())) values_.SetValue("Value", ToStoredLine(text));
}

bool TfrmDefaultValues::CheckPendingChanges(bool canStay)
{
    if (GetMainFormIntf() && GetMainFormIntf()->IsConnectionLost()) return true;
    if (!PostRow()) return false;
    if (!isChanged_) return true;
    // What somebody else changed meanwhile can't be saved, only given up.
    const DialogResult answer = GetDB().GetConfirmSave() || !ReadStored().IsSame(stored_)
        ? FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, canStay ? mbYesNoCancel : mbYesNo)
        : DialogResult::Yes;
    if (answer == DialogResult::Yes) return SaveValues();
    if (answer == DialogResult::No) ShowValues();
    return answer == DialogResult::No;
}

// Storing them

bool TfrmDefaultValues::SaveValues()
{
    if (!HasChoice() || !PostRow()) return false;
    Guarded([&] {
        const CursorGuard cursor;
        values_.SetUserFilter({}); // what isn't shown is kept too
        GetDB().RunInTransaction([&] {
            if (!ReadStored().IsSame(stored_)) ThrowChangedByOthers();
            // Who has no values of his own gets those of everybody: an empty list that was empty before doesn't take them from him.
            if ((!stored_.IsNull() || !values_.IsEmpty())
                && !TfwDefValuesStore::WriteImage(view_, owner_, TfwDefValuesStore::ImportTable(values_)))
                ThrowChangedByOthers(); // the window's view is gone
            return true;
        });
        stored_ = ReadStored();
        isChanged_ = false;
    });
    return !isChanged_;
}

void TfrmDefaultValues::ResetValues(bool ofAllForms)
{
    const QString what = !ofAllForms
        ? InLanguage("Výchozí hodnoty formuláře %1 budou smazány!", "Default values of form %1 will be deleted!").arg(views_.edit->Text())
        : owner_.isEmpty()
        ? InLanguage("Všechny výchozí hodnoty budou smazány!", "All default values will be deleted!")
        : InLanguage("Výchozí hodnoty uživatele %1 budou smazány!", "Default values of user %1 will be deleted!").arg(users_.edit->Text());
    if (!ConfirmRisk(what + "\r\nSkutečně si přejete provést tuto akci?", DialogType::Warning)) return;
    DeleteValues(owner_, ofAllForms ? QString() : view_);
    ShowValues();
}

void TfrmDefaultValues::CopyToUser()
{
    if (!CheckPendingChanges(true)) return;
    TfrmChooseUser dialog(user_);
    if (!dialog.Execute()) return;
    if (const std::optional<Variant> stored = TfwDefValuesStore::ReadImage(view_, owner_))
        TfwDefValuesStore::WriteImage(view_, dialog.User(), *stored);
}
