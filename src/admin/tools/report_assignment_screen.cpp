#include "admin/tools/report_assignment_screen.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/edit_kinds.h"
#include "controls/form_builder.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "core/query_rows.h"
#include "forms/screen_controls.h"
#include "payroll/screens/select_ticked.h"
#include "shell/guard.h"
#include <QApplication>
#include <QBoxLayout>

namespace {

constexpr char kCopy[] = "actVyberSestavKopie", kIsOffered[] = "Vyber";

constexpr GridColumn kReportColumns[] = {
    {"Cislo", "Sestava -> Uživatel", 150},
    {"Nazev", "Název", 270},
    {"Obdobi", "Období", 60},
    {"Skup", "Skupina", 90},
    {kIsOffered, "V nabídce", 80, "", nullptr, "TfwCheckBoxProperties"},
};
constexpr GridColumn kUserColumns[] = {
    {"Cislo", "Uživatel -> Sestava", 150},
    {"Nazev", "Název", 230},
    {"sesObdobiOd", "Od", 50},
    {"sesObdobiDo", "Do", 50},
    {"Skup", "Skupina", 90},
    {kIsOffered, "V nabídce", 80, "", nullptr, "TfwCheckBoxProperties"},
};

std::vector<std::pair<QString, QString>> ReadUsers(const QString& sql)
{
    std::vector<std::pair<QString, QString>> users;
    for (QueryRows row(sql); row.Next();) users.emplace_back(row.Text("usgID"), row.Text("usgName"));
    return users;
}

}

Variant TfrmSestVyber::List::Value(TfwTreeListNode node, const char* field) const
{
    const DataSet& data = rows->GetDataSet();
    return node ? data.ValueAt(node.Record(), data.FieldByName(QString::fromLatin1(field)).Index()) : Variant();
}

TfwTreeListNode TfrmSestVyber::List::FocusedTop() const
{
    const TfwTreeListNode node = tree->FocusedNode();
    return node && node.Parent() ? node.Parent() : node;
}

std::vector<TfwTreeListNode> TfrmSestVyber::List::SelectedAssignments() const
{
    std::vector<TfwTreeListNode> nodes = tree->SelectedNodes();
    std::erase_if(nodes, [](TfwTreeListNode node) { return !node.Parent(); });
    return nodes;
}

// Making it

TfrmSestVyber::~TfrmSestVyber()
{
    for (const List& list : lists_) delete list.tree; // it reads the rows
}

bool TfrmSestVyber::InitForm(const TfwParams&)
{
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    auto* const halves = new TfwSplitter(&Client());
    rows->addWidget(halves);
    MakeList(AssignedBy::Report, "Sestavy", *halves);
    MakeList(AssignedBy::User, "Uzivatele", *halves);
    halves->setSizes({1000, 1000});
    for (const int half : {0, 1}) halves->setStretchFactor(half, 1);
    ToolBar().SetFilterVisible(false);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        for (const AssignedBy by : {AssignedBy::Report, AssignedBy::User})
            if (now && now == lists_[int(by)].tree && by != active_) Guarded([&] { ListEntered(by); });
    });
    return true;
}

void TfrmSestVyber::MakeList(AssignedBy by, const char* name, QWidget& parent)
{
    List& list = lists_[int(by)];
    list.rows = std::make_unique<TfwDataSet>(AssignmentTreeSQL(by), TfwDataSetOptions{.keyField = "Klic", .editable = false});
    list.rows->GetDataSet().setObjectName(QStringLiteral("dst") + name);
    list.source.SetDataSet(&list.rows->GetDataSet());
    list.tree = new TfwDBTreeList(&parent);
    list.tree->setObjectName(QStringLiteral("tre") + name);
    list.tree->Bind(&list.source, "Klic", "Parent");
    TfwGridView& view = list.tree->View();
    if (by == AssignedBy::Report)
        AddGridColumns(view, kReportColumns);
    else
        AddGridColumns(view, kUserColumns);
    view.GetColumnByFieldName(kIsOffered)->OnGetProperties =
        [&list, noBox = std::shared_ptr(CreateEditProperties("TfwMaskEditProperties"))](
            TfwGridColumn&, int record) { return list.tree->NodeOf(record).Parent() ? nullptr : noBox.get(); };
    RegisterGrids({list.tree});
    view.OptionsData.Editing = false;
    view.OptionsView.ColumnAutoWidth = true;
    view.OptionsSelection.MultiSelect = true;
    view.OptionsSelection.CellSelect = false; // Left and Right close and open
    view.Styles.OnGetContentStyle = [&list](TfwGridView&, int record, TfwGridColumn*) -> const TfwStyle* {
        static const TfwStyle kStyles[] = {{}, {.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}},
            {.Color = {}, .TextColor = {}, .Bold = true}, {.Color = {}, .TextColor = QColor(Qt::red), .Bold = true}};
        const TfwTreeListNode node = list.tree->NodeOf(record);
        return node ? &kStyles[(node.Parent() ? 0 : 2) + (list.Value(node, "Pravo").IsNull() ? 1 : 0)] : nullptr;
    };
    view.OnSelectionChanged = [this](TfwGridView&) { UpdateToolbar(); };
}

// What is shown

bool TfrmSestVyber::ApplyCallParams(const TfwParams&, bool repeated)
{
    if (repeated) return true;
    if (IsEditable()) DeleteOrphanAssignments();
    RefreshData(false);
    for (const List& list : lists_) list.tree->ExpandAll(true);
    return true;
}

void TfrmSestVyber::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    lists_[0].tree->setFocus();
}

void TfrmSestVyber::FormClosing()
{
    for (const List& list : lists_)
        if (list.rows) list.rows->Close();
}

void TfrmSestVyber::ListEntered(AssignedBy by)
{
    TfwGridDataController& left = Active().tree->View().DataController;
    if (left.SelectedCount() > 1) left.GoToRow(left.FocusedRow());
    active_ = by;
    ToolBar().SetGrid(Active().tree);
    UpdateToolbar();
}

bool TfrmSestVyber::RefreshData(bool)
{
    for (const AssignedBy by : {AssignedBy::Report, AssignedBy::User}) {
        const List& list = lists_[int(by)];
        const auto keyOf = [&](TfwTreeListNode node) { return list.Value(node, "Klic").ToText(); };
        QStringList expanded;
        for (const TfwTreeListNode node : list.tree->TopNodes())
            if (node.Expanded()) expanded.append(keyOf(node));
        list.rows->SetSQL(AssignmentTreeSQL(by)); // there may be other users
        list.rows->Refresh();
        for (const TfwTreeListNode node : list.tree->TopNodes())
            if (expanded.contains(keyOf(node))) node.SetExpanded(true);
    }
    return true;
}

void TfrmSestVyber::ReadLists(AssignedBy focused, const QString& key)
{
    RefreshData(false);
    const List& list = lists_[int(focused)];
    if (!list.rows->GetDataSet().Locate("Klic", {key})) list.rows->GetDataSet().First();
    if (const TfwTreeListNode node = list.tree->FocusedNode()) {
        node.Focus();
        node.SetExpanded(true);
    }
    UpdateToolbar();
}

void TfrmSestVyber::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    IfwToolBar& bar = ToolBar();
    for (const char* const unused : {"actEdit", "actNewChild", "actSave", "actCancel", "actTreeState"})
        bar.GetAction(unused).SetVisible(false);
    bar.GetNewAction().SetEnabled(IsEditable() && bool(Active().tree->FocusedNode()));
    bar.GetDeleteAction().SetEnabled(IsEditable() && !Active().SelectedAssignments().empty());
    if (IfwAction* const copy = bar.FindAction(kCopy)) {
        copy->SetVisible(true);
        copy->SetEnabled(IsEditable() && !lists_[int(AssignedBy::User)].rows->IsEmpty());
    }
}

// Changing it

void TfrmSestVyber::NewRecord()
{
    const List& list = Active();
    const TfwTreeListNode top = list.FocusedTop();
    if (!top || !IsEditable()) return;
    const QString key = list.Value(top, "Klic").ToText(), name = list.Value(top, "Cislo").ToText();
    const bool isUser = active_ == AssignedBy::User;
    if (isUser && list.Value(top, "Pravo").IsNull()) {
        FwMessageDlg(QStringLiteral("Uživatel \"%1\" nemá právo k tiskovým sestavám!").arg(name), DialogType::Error);
        return;
    }
    try {
        TfrmHromVyber dialog(
            (isUser ? QStringLiteral("Výběr sestav pro uživatele ") : QStringLiteral("Výběr uživatelů pro sestavu ")) + name,
            OfferedForAssignmentSQL(active_, key) + " ORDER BY " + (isUser ? "Id" : "Text"));
        if (!dialog.Execute()) return;
        const CursorGuard busy(CursorKind::Hourglass);
        Assign(active_, key, dialog.Ids);
        ReadLists(active_, key);
    } catch (const Error& error) {
        FwMessageDlg("Chyba při vytváření formuláře \"FrmVyber\".\r\n" + error.Text(), DialogType::Error);
    }
}

void TfrmSestVyber::DeleteRecord()
{
    const List& list = Active();
    std::vector<Assignment> chosen;
    for (const TfwTreeListNode node : list.SelectedAssignments())
        chosen.push_back({list.Value(node, "srp_repId").ToText(), list.Value(node, "srp_usgId").ToText()});
    if (chosen.empty() || !IsEditable()) return;
    if (GetDB().GetConfirmDelete()
        && FwMessageDlg(QStringLiteral("Přejete si odstranit označené záznamy (%1)?").arg(chosen.size()), DialogType::Confirmation, mbYesNo)
            != DialogResult::Yes)
        return;
    const QString parent = list.Value(list.FocusedTop(), "Klic").ToText();
    const CursorGuard busy(CursorKind::Hourglass);
    DeleteAssignments(chosen);
    ReadLists(active_, parent);
}

void TfrmSestVyber::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name.compare(QLatin1StringView(kCopy), Qt::CaseInsensitive) == 0) Guarded([this] { CopyReports(); });
}

void TfrmSestVyber::CopyReports()
{
    if (!IsEditable() || ReadUsers(UsersWithReportsSQL()).empty()) return;
    const List& users = lists_[int(AssignedBy::User)];
    TfrmSestVyberKopiePar dialog(users.Value(users.FocusedTop(), "Klic").ToText());
    if (!dialog.Execute()) return;
    const CursorGuard busy(CursorKind::Hourglass);
    QString last;
    QStringList problems;
    for (const auto& [user, name] : dialog.To) {
        try {
            CopyAssignments(dialog.From, user, dialog.Replaces);
            last = user;
        } catch (const Error& error) {
            problems.append(name + ": " + error.Text());
        }
    }
    if (!last.isEmpty()) ReadLists(AssignedBy::User, last);
    if (!problems.isEmpty()) FwMessageDlg(problems.join(QLatin1StringView("\r\n")), DialogType::Error);
}

// Whose reports are copied to whom

TfrmSestVyberKopiePar::TfrmSestVyberKopiePar(const QString& from)
    : TfwModalForm("frmSestVyberKopiePar")
    , users_(ReadUsers(UsersForReportsSQL()))
    , targets_(new TfwCheckListBox(this))
{
    setWindowTitle(QStringLiteral("Kopie práv k sestavám"));
    std::vector<ImageComboItem> sources;
    for (const auto& [key, name] : ReadUsers(UsersWithReportsSQL())) sources.push_back({key, name});
    const Node source = Edit("TfwImageComboBoxProperties", "cboPodle", "Podle uživatele").Free().Wide().With([&](QWidget& control) {
        auto& settings = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
        settings.Items = sources;
        settings.ImmediatePost = true;
        settings.OnEditValueChanged = [this](CustomEdit&) { ShowTargets(); };
        settings.OnInitPopup = [this](CustomEdit&) { targets_->hide(); };
        settings.OnCloseUp = [this](CustomEdit&) { targets_->show(); };
    });
    const Node way = Edit("TfwRadioGroupProperties", "rbtZpusob", {}).Free().Wide().With([](QWidget& control) {
        auto& settings = dynamic_cast<TfwCustomRadioGroup&>(control).GetProperties();
        settings.Items = std::vector<RadioItem>{{QStringLiteral("Nahradit"), 1}, {QStringLiteral("Přidat"), 0}};
        settings.Columns = 2;
        settings.ImmediatePost = true;
    });
    auto* const rows = new QVBoxLayout(this);
    rows->addWidget(FormBuilder({}).Build(Group("", "Kopírovat", {source, way}), this));
    auto* const label = new TfwLabel(this);
    label->SetCaption(QStringLiteral("Pro uživatele"));
    rows->addWidget(label);
    targets_->setObjectName("lstPro");
    targets_->OnClickCheck = [this](TfwCheckListBox&, int) { EnableOk(); };
    QSizePolicy kept = targets_->sizePolicy();
    kept.setRetainSizeWhenHidden(true);
    targets_->setSizePolicy(kept);
    rows->addWidget(targets_, 1);
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    TfwButton* const ok = AddButton(*buttons, *this, "btnPotvrdit", "&Potvrdit", [this] { accept(); });
    ok->setDefault(true);
    ok_ = ok;
    AddButton(*buttons, *this, "btnStorno", "&Storno", [this] { reject(); });
    rows->addLayout(buttons);
    const int unit = fontMetrics().height();
    resize(unit * 26, unit * 28);
    Editor("rbtZpusob").SetEditValue(1);
    const auto isIt = [&](const ImageComboItem& one) { return one.value.ToText() == from; };
    if (std::ranges::any_of(sources, isIt)) Editor("cboPodle").SetEditValue(from);
    ShowTargets();
}

CustomEdit& TfrmSestVyberKopiePar::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

void TfrmSestVyberKopiePar::ShowTargets()
{
    if (!ok_) return; // still being made
    From = Editor("cboPodle").EditValue().ToText();
    shown_.clear();
    targets_->clear();
    for (const auto& user : users_) {
        if (user.first == From) continue;
        shown_.push_back(user);
        targets_->AddItem(user.second);
    }
    Editor("rbtZpusob").setEnabled(!From.isEmpty());
    EnableOk();
}

void TfrmSestVyberKopiePar::EnableOk()
{
    To.clear();
    for (int row = 0; row < int(shown_.size()); ++row)
        if (targets_->Checked(row)) To.push_back(shown_[size_t(row)]);
    ok_->setEnabled(!From.isEmpty() && !To.empty());
}

void TfrmSestVyberKopiePar::accept()
{
    Replaces = Editor("rbtZpusob").EditValue().ToInt() != 0;
    TfwModalForm::accept();
}
