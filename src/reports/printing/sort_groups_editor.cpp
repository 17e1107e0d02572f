#include "reports/printing/sort_groups_editor.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/grid.h"
#include "core/pump.h"
#include "forms/forms_sys.h"
#include "forms/text_dialogs.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QBoxLayout>
#include <QLabel>
#include <algorithm>

TfrmRepOrderBy::TfrmRepOrderBy(const QString& repID)
    : TfwModalForm("frmRepOrderBy")
    , repID_(repID)
    , mayChangeReport_(GetFormsSys().GetFormRegInfo("frmRepMan").GetAccess().ToBool())
{
    setWindowTitle(InLanguage("Řazení sestavy", "OrderBy"));
    resize(fontMetrics().height() * 40, fontMetrics().height() * 24);
    auto* const rows = new QVBoxLayout(this);
    auto* const group = new QHBoxLayout;
    group->addWidget(new QLabel(InLanguage("Skupina řazení", "OrderBy group"), this));
    cboOrderBy = new TfwImageComboBox(this);
    cboOrderBy->setObjectName("cboOrderBy");
    TfwImageComboBoxProperties& list = cboOrderBy->GetProperties();
    list.DropDownListStyle = DropDownStyle::FixedList;
    list.ImmediatePost = true;
    list.OnInitPopup = [this](CustomEdit&) {
        if (!Settle()) Later(this, [this] { cboOrderBy->SetDroppedDown(false); });
    };
    list.OnEditValueChanged = [this](CustomEdit&) {
        if (!loading_) ShowItems();
    };
    group->addWidget(cboOrderBy, 1);
    const auto add = [&](const char* name, const QString& hint, const char* picture, void (TfrmRepOrderBy::*run)()) {
        TfwButton* const button = AddButton(*group, *this, name, {}, [this, run] { (this->*run)(); });
        button->setToolTip(hint);
        button->SetPngImage(GetPicture(picture));
        return button;
    };
    add("btnCreate", InLanguage("Nová skupina", "Create new"), "actNew", &TfrmRepOrderBy::CreateGroup);
    btnEdit = add("btnEdit", InLanguage("Upravit skupinu", "Edit current"), "actEdit", &TfrmRepOrderBy::EditGroup);
    btnDelete = add("btnDelete", InLanguage("Smazat skupinu", "Delete current"), "actDelete", &TfrmRepOrderBy::DeleteGroup);
    rows->addLayout(group);
    BuildGrid();
    rows->addWidget(grid_, 1);

    auto* const buttons = new QHBoxLayout;
    btnNewRow = AddButton(*buttons, *this, "btnNewRow", InLanguage("&Nový řádek", "&New row"), [this] { AddRow(); });
    btnDeleteRow = AddButton(*buttons, *this, "btnDeleteRow", InLanguage("&Smazat řádek", "&Delete row"), [this] { DeleteRow(); });
    buttons->addStretch(1);
    btnSave = AddButton(*buttons, *this, "btnSave", InLanguage("&Uložit", "&Save"), [this] { Save(); });
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });
    rows->addLayout(buttons);
    LoadGroups();
    ShowGroups({});
}

TfrmRepOrderBy::~TfrmRepOrderBy()
{
    delete grid_;
    source_.SetDataSet(nullptr);
}

void TfrmRepOrderBy::BuildGrid()
{
    constexpr int kKeyLength = 32, kNameLength = 128;
    dstOrderByRows.Define({{"obiID", FieldType::String, kKeyLength}, {"obiDataSet", FieldType::String, kNameLength},
        {"obiOrderBy", FieldType::Memo}, {"Changed", FieldType::Boolean}});
    dstOrderByRows.Open();
    dstOrderByRows.AfterEdit = [this](DataSet&) { SetModified(true); };
    dstOrderByRows.AfterDelete = [this](DataSet&) { SetModified(true); };
    dstOrderByRows.BeforePost = [](DataSet& row) {
        row.SetValue("Changed", true);
        return true;
    };
    source_.SetDataSet(&dstOrderByRows);

    grid_ = new TfwGrid(this);
    grid_->setObjectName("grdOrderBy");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdOrderByView");
    view.DataController.SetDataSource(&source_);
    TfwGridColumn &set = view.CreateColumn("obiDataSet"), &order = view.CreateColumn("obiOrderBy");
    set.Caption = InLanguage("Datová množina", "DataSet");
    set.Width = 180;
    set.SetPropertiesClass("TfwComboBoxProperties");
    std::vector<ComboItem> names;
    for (const QString& name : ReadSortableSets(repID_)) names.emplace_back(name);
    static_cast<TfwComboBoxProperties&>(set.GetProperties()).Items = names;
    order.Caption = InLanguage("Řadit podle", "OrderBy");
    order.Width = 300;
    order.SetPropertiesClass("TfwMaskEditProperties");
    GetForms()->SetupEditGrid(*grid_);
    view.OptionsView.ColumnAutoWidth = true;
    view.OptionsView.GroupByBox = false;
    view.OptionsData.Inserting = false;
    view.OptionsData.Appending = false;
    view.OptionsData.DeletingConfirmation = false;
}

// Groups

void TfrmRepOrderBy::LoadGroups() { groups_ = ReadSortGroupList(repID_); }

SortGroup* TfrmRepOrderBy::Current()
{
    const auto found =
        std::find_if(groups_.begin(), groups_.end(), [&](const SortGroup& group) { return cboOrderBy->EditValue() == Variant(group.id); });
    return found == groups_.end() ? nullptr : &*found;
}

bool TfrmRepOrderBy::MayChange(const SortGroup& group) const { return mayChangeReport_ || !group.isStored; }

void TfrmRepOrderBy::ShowGroups(const QString& chosen)
{
    loading_ = true;
    std::vector<ImageComboItem> items;
    for (const SortGroup& group : groups_) items.push_back({group.id, group.ShownName()});
    cboOrderBy->GetProperties().Items = items;
    const bool isThere = std::any_of(groups_.begin(), groups_.end(), [&](const SortGroup& group) { return group.id == chosen; });
    cboOrderBy->SetEditValue(isThere ? Variant(chosen) : Variant());
    loading_ = false;
    ShowItems();
}

void TfrmRepOrderBy::ShowItems()
{
    const SortGroup* const group = Current();
    dstOrderByRows.EmptyTable();
    for (const SortGroupItem& item : group ? group->items : std::vector<SortGroupItem>())
        dstOrderByRows.AppendRow({item.id, item.dataSet, item.orderBy, item.isChanged});
    dstOrderByRows.Resync();
    const bool mayChange = group && MayChange(*group);
    for (TfwButton* button : {btnEdit, btnDelete, btnNewRow, btnDeleteRow}) button->setEnabled(mayChange);
    grid_->ActiveView()->OptionsData.Editing = mayChange;
    SetModified(false);
}

void TfrmRepOrderBy::SetModified(bool modified)
{
    modified_ = modified;
    btnSave->setEnabled(modified);
}

bool TfrmRepOrderBy::Settle()
{
    if (!grid_->Site()->HandOverInput()) return false;
    if (!modified_) return true;
    const DialogResult answer = FwMessageDlg(QStringLiteral("Přejete si uložit změny?"), DialogType::Confirmation, mbYesNoCancel);
    if (answer == DialogResult::Yes) return Save();
    if (answer != DialogResult::No) return false;
    const QString chosen = cboOrderBy->EditValue().ToText();
    LoadGroups();
    ShowGroups(chosen);
    return true;
}

bool TfrmRepOrderBy::AskNames(const QString& caption, SortGroup& group)
{
    TfrmMultilangAdd dialog(caption, group.names);
    auto* const isDefault = new TfwCheckBox(&dialog);
    isDefault->setObjectName("chkDefault");
    isDefault->SetCaption(InLanguage("Výchozí", "Default"));
    isDefault->SetChecked(group.isDefault);
    isDefault->setEnabled(mayChangeReport_); // it would order the report for everybody
    static_cast<QBoxLayout*>(dialog.layout())->insertWidget(1, isDefault);
    if (!dialog.Execute()) return false;
    group.isDefault = isDefault->Checked();
    group.names = dialog.GetTexts();
    for (TfwLangText& name : group.names) // without a name in his language nobody could choose it
        if (name.shortText.trimmed().isEmpty()) name.shortText = group.names.front().shortText;
    return true;
}

void TfrmRepOrderBy::CreateGroup()
{
    if (!Settle()) return;
    SortGroup group{.id = CreateGuidID()};
    if (!AskNames(InLanguage("Nová skupina řazení", "New order group"), group)) return;
    groups_.push_back(group);
    ShowGroups(group.id);
    SetModified(true);
}

void TfrmRepOrderBy::EditGroup()
{
    SortGroup* const group = Current();
    if (!group || !AskNames(InLanguage("Skupina řazení", "Order group"), *group)) return;
    std::vector<ImageComboItem> items = cboOrderBy->GetProperties().Items();
    for (ImageComboItem& item : items)
        if (item.value == Variant(group->id)) item.description = group->ShownName();
    cboOrderBy->GetProperties().Items = items;
    SetModified(true);
}

void TfrmRepOrderBy::DeleteGroup()
{
    const SortGroup* const group = Current();
    if (!group) return;
    const QString question = QStringLiteral("Skutečně si přejete smazat tuto položku?");
    if (GetDB().GetConfirmDelete() && FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    DeleteSortGroup(group->id);
    saved_ = true;
    groups_.erase(groups_.begin() + (group - groups_.data()));
    ShowGroups({});
}

// Items

void TfrmRepOrderBy::AddRow()
{
    if (!grid_->Site()->HandOverInput() || (dstOrderByRows.IsEditing() && !dstOrderByRows.Post())) return;
    const QString id = CreateGuidID();
    dstOrderByRows.AppendRow({id, {}, {}, false});
    dstOrderByRows.Resync();
    dstOrderByRows.Locate("obiID", {id});
    grid_->setFocus();
}

void TfrmRepOrderBy::DeleteRow()
{
    if (dstOrderByRows.IsEditing()) dstOrderByRows.Cancel();
    if (!dstOrderByRows.IsEmpty()) dstOrderByRows.Delete();
}

bool TfrmRepOrderBy::Save()
{
    if (!grid_->Site()->HandOverInput() || (dstOrderByRows.IsEditing() && !dstOrderByRows.Post())) return false;
    SortGroup* const group = Current();
    if (!group) return true;
    bool done = false;
    Guarded([&] {
        const CursorGuard cursor(CursorKind::Hourglass);
        SortGroup changed = *group;
        changed.items.clear();
        for (int row = 0; row < dstOrderByRows.RecordCount(); ++row) {
            const auto at = [&](int field) { return dstOrderByRows.ValueAt(row, field); };
            changed.items.push_back({at(0).ToText(), at(1).ToText(), at(2).ToText(), at(3).ToBool()});
        }
        SaveSortGroup(repID_, changed);
        done = saved_ = true;
    });
    if (!done) return false;
    const QString saved = group->id; // the group itself is read again
    LoadGroups();
    ShowGroups(saved);
    return true;
}

void TfrmRepOrderBy::reject()
{
    if (Settle()) done(saved_ ? Accepted : Rejected);
}
