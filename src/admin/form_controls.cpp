#include "admin/form_controls.h"
#include "admin/admin_lists.h"
#include "admin/form_records.h"
#include "admin/form_view_edit.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr char kSwitch[] = "actSwitchToRepository", kCopyRows[] = "actCopyRows", kPasteRows[] = "actPasteRows";
constexpr char kMasterMoved[] = "fc_AfterMasterSeek";

void Offer(const char* action, bool enabled)
{
    if (IfwAction* const entry = GetMainFormIntf()->Actions().GetAction(QString::fromLatin1(action), true)) {
        entry->SetVisible(true);
        entry->SetEnabled(enabled);
    }
}

}

TfrmFormControls::~TfrmFormControls()
{
    delete grid_; // before the rows that it shows
    delete views_;
}

// Making it

bool TfrmFormControls::InitForm(const TfwParams&)
{
    viewList_ = std::make_unique<TfwDataSet>(
        QStringLiteral(
            "SELECT frvID,COALESCE(dbo.ObjectText(%1,frvID,%2),CASE WHEN frvID=frv_frmID THEN '(1) Default' ELSE frvID END) AS "
            "Name FROM _FormView WHERE frvValid<>0 AND frv_frmID=#form# ORDER BY CASE WHEN frvID=frv_frmID THEN 0 ELSE 1 END,Name")
            .arg(obt::kFormView)
            .arg(GetApp().GetLanguageID()),
        TfwDataSetOptions{.keyField = "frvID", .editable = false});
    viewSource_.SetDataSet(&viewList_->GetDataSet());
    items_ = std::make_unique<TextItems>(TextItemsOf::Form);
    source_.SetDataSet(&Rows());
    Rows().setObjectName("dstFormControls");
    Rows().AfterPost = [this](DataSet&) { TellChanged(); };

    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    auto* const head = new QHBoxLayout;
    head->setContentsMargins(4, 3, 4, 0);
    auto* const label = new QLabel(InLanguage("Po&hled:", "&View:"), &Client());
    views_ = new TfwLookupComboBox(&Client());
    views_->setObjectName("cboViews");
    views_->setFixedWidth(fontMetrics().height() * 20);
    TfwLookupComboBoxProperties& list = views_->GetProperties();
    list.ListSource = &viewSource_;
    list.KeyFieldNames = QStringLiteral("frvID");
    list.ListFieldNames = QStringLiteral("Name");
    list.ImmediatePost = true;
    list.ClearKey = 0;
    list.OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ShowView(); }); };
    label->setBuddy(views_->Input());
    isDefault_ = new QLabel(InLanguage("Výchozí", "Default"), &Client());
    head->addWidget(label);
    head->addWidget(views_);
    head->addWidget(isDefault_);
    head->addStretch(1);
    rows->addLayout(head);

    grid_ = new TfwGrid(&Client());
    grid_->setObjectName("grdFormControls");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdFormControlsView");
    view.DataController.SetDataSource(&source_);
    AddColumns(view,
        {{"frcParentGrid", "Seznam", "Grid Name", 130}, {"frcParentForm", "Část formuláře", "Form Name", 110},
            {"frcFieldName", "Pole", "Field Name", 140}, {"lntShortText", "Text", "Text", 180}, {"lntShortcut", "Zkratka", "Shortcut", 80},
            {"frc_iryLook", "Sdílený popisek", "Repository", 120}, {"frcVisible", "Viditelný", "V", 65, "TfwCheckBoxProperties"},
            {"frcEditable", "Upravovat", "E", 70, "TfwCheckBoxProperties"}, {"frcMandatory", "Povinný", "M", 60, "TfwCheckBoxProperties"},
            {"frcMassUpdate", "Hromadně", "MU", 70, "TfwCheckBoxProperties"},
            {"frcDefValue", "Výchozí hodnota", "Default Value", 110, "TfwComboBoxProperties"},
            {"frcValidation", "Podmínka platnosti", "Validation Phrase", 130}, {"frcRecordType", "Typy záznamů", "Record Types", 90},
            {"frcDefault", "Výchozí popis", "Def", 85, "TfwCheckBoxProperties"}});
    auto& values = dynamic_cast<TfwComboBoxProperties&>(view.GetColumnByFieldName("frcDefValue")->GetProperties());
    values.Items = std::vector<ComboItem>{"Copy()", "Date()", "Now()", "Year()"};
    items_->SetUp(view, *this);
    rows->addWidget(grid_, 1);
    RegisterGrids({grid_});
    view.OptionsSelection.MultiSelect = true;
    view.OptionsData.Appending = true;
    return true;
}

// Whose views

QString TfrmFormControls::MasterFormID() const
{
    return IsInDetailContainer() ? Container()->GetMasterFieldValue("frmID").ToText() : QString();
}

bool TfrmFormControls::ApplyCallParams(const TfwParams&, bool)
{
    if (IsInDetailContainer()) Container()->Params().AddCallback(kMasterMoved, this, &TfrmFormControls::FollowMaster);
    Variant none;
    FollowMaster(none);
    return true;
}

void TfrmFormControls::FormClosing()
{
    if (IsInDetailContainer()) Container()->Params().RemoveCallback(kMasterMoved, this, &TfrmFormControls::FollowMaster);
    CheckPendingChanges(false);
    isOpen_ = false;
    if (items_) items_->Close();
    if (viewList_) viewList_->Close();
}

void TfrmFormControls::FollowMaster(Variant&)
{
    const QString form = MasterFormID();
    if (std::exchange(isOpen_, true) && form == formID_) return;
    formID_ = form;
    ReadViews({});
}

void TfrmFormControls::ReadViews(const QString& view)
{
    IfwDEO& list = viewList_->GetDataSet();
    list.SetMacro("form", GetDB().FormatString(formID_));
    viewList_->Refresh();
    shownView_.clear();
    const bool isThere = !view.isEmpty() && list.Locate("frvID", {view});
    if (!isThere) list.First();
    const Variant chosen = list.IsEmpty() ? Variant() : list.Value("frvID");
    if (!views_->EditValue().IsSame(chosen)) views_->SetEditValue(chosen);
    ShowView();
}

void TfrmFormControls::ShowView()
{
    if (Rows().Active() && View() == shownView_) return;
    if (!shownView_.isEmpty() && !CheckPendingChanges(true)) return views_->SetEditValue(shownView_);
    const std::function<void()> restorePosition = SavePosition();
    shownView_ = View();
    items_->Load(shownView_);
    isDefault_->setVisible(IsDefaultView());
    restorePosition();
    UpdateToolbar();
}

void TfrmFormControls::RefreshForm()
{
    if (CheckPendingChanges(true)) ReadViews(View());
}

void TfrmFormControls::ReadRows()
{
    const std::function<void()> restorePosition = SavePosition();
    items_->Load(shownView_); // with the codes, of which there may be more
    restorePosition();
}

void TfrmFormControls::TellChanged() const
{
    if (Container()) Container()->FireCallbacks("fc_DetailChanged");
}

// Actions

bool TfrmFormControls::IsOnViews() const { return views_ && views_->isAncestorOf(QApplication::focusWidget()); }

void TfrmFormControls::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    if (!items_) return;
    IfwToolBar& bar = ToolBar();
    const bool onViews = IsOnViews(), mayChange = !bar.IsReadOnly();
    const bool hasView = mayChange && !View().isEmpty(), hasRows = mayChange && !Rows().IsEmpty();
    bar.GetEditAction().SetVisible(onViews);
    for (IfwAction* const action : {&bar.GetEditLangTextAction(), &bar.GetSaveAction(), &bar.GetCancelAction()})
        action->SetVisible(!onViews);
    bar.GetTranslatePanelAction().SetVisible(false);
    bar.GetNewAction().SetEnabled(onViews ? mayChange && !formID_.isEmpty() : hasView);
    bar.GetEditAction().SetEnabled(hasView);
    bar.GetDeleteAction().SetEnabled(onViews ? hasView && !IsDefaultView() : hasRows);
    bar.GetEditLangTextAction().SetEnabled(hasRows && !Rows().IsEditing() && Rows().Value("frcIryCode").IsNull());
    if (IfwAction* const action = bar.FindAction(kSwitch)) {
        action->SetVisible(true);
        action->SetEnabled(hasRows && !Rows().IsEditing());
    }
}

QStringList TfrmFormControls::SelectedRows() const
{
    QStringList keys;
    const TfwGridDataController& data = grid_->ActiveView()->DataController;
    const int key = Rows().FieldByName("frcID").Index();
    for (const int record : data.SelectedRecords()) keys += Rows().ValueAt(record, key).ToText();
    if (keys.isEmpty() && !Rows().IsEmpty()) keys += Rows().Value("frcID").ToText();
    return keys;
}

void TfrmFormControls::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (!items_) return;
    if (name == "can_BeforePopup") {
        Offer(kCopyRows, !Rows().IsEmpty());
        Offer(kPasteRows, !copied_.isEmpty() && !View().isEmpty() && !ToolBar().IsReadOnly());
    } else if (name == kCopyRows) {
        if (CheckPendingChanges(true)) copied_ = SelectedRows();
    } else if (name == kPasteRows)
        PasteRows();
    else if (name == kSwitch && CheckPendingChanges(true) && SwitchToRepository(SelectedRows())) {
        TellChanged();
        ReadRows();
    }
}

void TfrmFormControls::PasteRows()
{
    if (copied_.isEmpty() || View().isEmpty() || !CheckPendingChanges(true)) return;
    CopyControls(std::exchange(copied_, {}), View(), CopiedTexts::All);
    TellChanged();
    ReadRows();
}

// Records

void TfrmFormControls::NewRecord()
{
    if (IsOnViews())
        EditView({});
    else
        TfwMDIForm::NewRecord();
}

void TfrmFormControls::EditRecord()
{
    if (IsOnViews() && !View().isEmpty()) EditView(View());
}

void TfrmFormControls::EditView(const QString& view)
{
    if (formID_.isEmpty() || ToolBar().IsReadOnly() || !CheckPendingChanges(true)) return;
    TfrmFormViewEdit dialog(formID_, view, View());
    if (!dialog.Execute()) return;
    ReadViews(dialog.View());
    TellChanged();
}

// Behind the last cell the next row begins: one that nobody touched isn't meant.
void TfrmFormControls::SaveRecord()
{
    if (Rows().State() == DataSetState::Insert && Rows().IsUntouched())
        Rows().Cancel();
    else
        TfwMDIForm::SaveRecord();
}

void TfrmFormControls::DeleteRecord()
{
    if (IsOnViews()) return DeleteView();
    const int before = Rows().RecordCount();
    TfwMDIForm::DeleteRecord();
    if (Rows().RecordCount() < before) TellChanged();
}

void TfrmFormControls::DeleteView()
{
    if (View().isEmpty() || IsDefaultView() || !CheckPendingChanges(true)
        || !ConfirmRisk(QStringLiteral("Pozor!\r\nMetadata aktuálního formuláře budou smazána.\r\nPokračovat?"), DialogType::Warning))
        return;
    const CursorGuard cursor(CursorKind::Hourglass);
    RemoveFormView(View());
    ReadViews({});
    TellChanged();
}

void TfrmFormControls::EditLangText()
{
    if (CheckPendingChanges(true) && !Rows().IsEmpty()
        && GetForms()->EditRowLangTexts(grid_->ActiveView()->DataController, obt::kFormControl, "frcID"))
        TellChanged();
}

// The controls of all forms

void TfrmFormControlsAllViewer::UpdateActionStates()
{
    TfwViewer::UpdateActionStates();
    if (IfwAction* const action = ToolBar().FindAction(kSwitch)) {
        action->SetVisible(true);
        action->SetEnabled(!IsDataEmpty() && !IsInserting() && !IsEditing() && CanSwitchSelection());
    }
}

bool TfrmFormControlsAllViewer::CanSwitchSelection() const
{
    const Field* const group = RootLevel().Data().FindField("frm_otgID");
    if (!group || !RootLevel().View()) return true;
    const std::vector<int>& selected = RootLevel().View()->DataController.SelectedRecords();
    const auto mayChange = [&](const Variant& owner) { return GetApp().CanModifyObjectGroup(owner.ToText()); };
    if (selected.size() < 2) return mayChange(group->Value());
    return std::ranges::all_of(selected, [&](int record) { return mayChange(RootLevel().Data().ValueAt(record, group->Index())); });
}

bool TfrmFormControlsAllViewer::HandleNotification(const QString& name, const std::any& data)
{
    if (name != kSwitch) return TfwViewer::HandleNotification(name, data);
    QStringList controls;
    for (const Variant& key : RootLevel().SelectedKeys()) controls += key.ToText();
    if (CanSwitchSelection() && SwitchToRepository(controls)) RefreshForm();
    return true;
}
