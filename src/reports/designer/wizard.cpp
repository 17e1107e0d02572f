#include "reports/designer/wizard.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "controls/lists.h"
#include "controls/mask_edit.h"
#include "controls/page_control.h"
#include "controls/tree_list.h"
#include "controls/tree_popup_edit.h"
#include "core/app.h"
#include "core/fw_data_set.h"
#include "forms/modal_form.h"
#include "forms/query_def.h"
#include "reports/designer/data_set_rows.h"
#include "reports/manager/file_report.h"
#include "reports/manager/report_definitions.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr char kName[] = "frmName", kKind[] = "rep_rptID", kGroup[] = "rep_otgID";
const QColor kGroupColor(0xF6, 0xF6, 0xF6);

// Letters and digits only; what else stood in a name before stays.
class InternalNameProperties : public TfwMaskEditProperties {
public:
    bool CheckTyping(QString& text, int& caret, int inserted) const override
    {
        const QStringView typed = QStringView(text).mid(std::max(0, caret - inserted), inserted);
        return std::all_of(typed.begin(), typed.end(), [](QChar c) { return c.unicode() < 128 && c.isLetterOrNumber(); });
    }
    QString PasteError() const override { return InLanguage("Interní jméno tvoří písmena A-Z a číslice.", "Only letters A-Z and digits."); }
};

// Data sets with a box each: empty, ticked, or the one that is special. Parents have none.
class SetTree {
public:
    SetTree(const char* name, QWidget& parent)
        : tree(new TfwTreeList(&parent))
    {
        tree->setObjectName(name);
        name_ = &tree->CreateColumn("dstName");
        key_ = &tree->CreateColumn("dstID");
        key_->SetVisible(false);
        ShowToChooseFrom(tree->View());
        tree->SetMarks([](TfwTreeListNode) { return CheckState::Unchecked; }, [this](TfwTreeListNode node) { Click(node); });
        tree->SetOnGetNodeImage([this](TfwTreeListNode node) { return Picture(node); });
    }

    // Rows of dstID, name, and the name of what it hangs below. Sets that are listed still keep their boxes.
    void Load(const ResultSet& rows)
    {
        TfwGridView& view = tree->View();
        view.BeginUpdate();
        tree->Clear();
        TfwTreeListNode parent;
        QHash<QString, ReportLink> links;
        for (int row = 0; row < rows.Rows(); ++row) {
            const QString id = rows.At(row, 0).ToText().trimmed(), above = rows.At(row, 2).ToText();
            if (!above.isEmpty() && (!parent || parent.Value(*name_).ToText() != above)) {
                parent = tree->Add();
                parent.SetValue(*name_, above);
            }
            const TfwTreeListNode node = tree->Add(parent);
            node.SetValue(*name_, rows.At(row, 1));
            node.SetValue(*key_, id);
            links.insert(id, links_.value(id, ReportLink::None));
        }
        links_ = links;
        view.EndUpdate();
        whenEmpty->setVisible(rows.Rows() == 0);
        ShowLinked();
        view.Controller.GoToFirst();
    }

    void SetLinks(const std::vector<std::pair<QString, ReportLink>>& links)
    {
        for (ReportLink& link : links_) link = ReportLink::None;
        for (const auto& [set, link] : links)
            if (links_.contains(set)) links_[set] = link;
        ShowLinked();
    }
    const QHash<QString, ReportLink>& Links() const { return links_; } // of all sets in the list

    TfwTreeList* const tree;
    QLabel* whenEmpty = nullptr; // says what to do

private:
    QString KeyOf(TfwTreeListNode node) const { return node ? node.Value(*key_).ToText() : QString(); }

    void Click(TfwTreeListNode node)
    {
        const auto link = links_.find(KeyOf(node));
        if (link == links_.end())
            node.SetExpanded(!node.Expanded());
        else
            *link = *link == ReportLink::None ? ReportLink::Linked : *link == ReportLink::Linked ? ReportLink::Default : ReportLink::None;
    }

    QIcon Picture(TfwTreeListNode node) const
    {
        const auto link = links_.constFind(KeyOf(node));
        if (link == links_.cend()) return GetPicture("folder");
        return CheckStateIcon(*link == ReportLink::None ? CheckState::Unchecked
                : *link == ReportLink::Linked           ? CheckState::Checked
                                                        : CheckState::Grayed);
    }

    void ShowLinked()
    {
        for (const TfwTreeListNode& parent : tree->TopNodes())
            for (const TfwTreeListNode& node : parent.Children())
                if (links_.value(KeyOf(node)) != ReportLink::None) node.MakeVisible();
        tree->viewport()->update();
    }

    TfwGridColumn *name_, *key_;
    QHash<QString, ReportLink> links_;
};

class TfrmRepWizard final : public TfwModalForm {
public:
    enum class Mode { Create, Copy, Edit };
    TfrmRepWizard(const QString& current, Mode mode);
    ~TfrmRepWizard() override;
    const QString& RepID() const { return repID_; }

private:
    enum PageNumber { ModePage, DefinitionPage, ReportSetsPage, FormSetsPage };
    QVBoxLayout* AddPage(const char* name);
    void BuildModePage();
    void BuildDefinitionPage();
    std::unique_ptr<SetTree> BuildSetsPage(
        const char* name, const char* tree, const QString& caption, const QString& special, const QString& ticked);

    CustomEdit& Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }
    QString Text(const char* name) const { return Editor(name).EditValue().ToText().trimmed(); }
    void ModeChosen();
    void GoTo(int page);
    void Next();
    void Back();
    void LeaveModePage();
    bool LeaveDefinitionPage(); // false: something has to be mended there
    void LoadReportSets();
    void UpdateButtons();
    void Finish();

    const QString current_; // the report that is changed, or that can be copied
    ReportDefinition source_;
    Mode mode_;
    QString repID_, shownFor_; // what the boxes were set for
    TfwDataSet kinds_, groups_;
    DataSource kindSource_, groupSource_;
    TfwPageControl* pages_;
    TfwRadioButton *create_ = nullptr, *copy_ = nullptr;
    TfwCheckBox* copySets_ = nullptr;
    std::unique_ptr<SetTree> reportSets_, formSets_;
    TfwButton *back_, *next_;
};

TfrmRepWizard::TfrmRepWizard(const QString& current, Mode mode)
    : TfwModalForm("frmRepWizard")
    , current_(current)
    , mode_(mode)
    , kinds_("SELECT rptID,rptName FROM _ReportType ORDER BY rptID", {.keyField = "rptID", .editable = false})
    , groups_("SELECT otgID,otgName FROM _ObjectGroup ORDER BY otgName", {.keyField = "otgID", .editable = false})
    , pages_(new TfwPageControl(this))
{
    if (!current_.isEmpty()) source_ = ReadReportDefinition(current_);
    kinds_.Refresh();
    groups_.Refresh();
    kindSource_.SetDataSet(&kinds_.GetDataSet());
    groupSource_.SetDataSet(&groups_.GetDataSet());
    setWindowTitle(InLanguage("Průvodce sestavou", "Add report"));
    auto* const rows = new QVBoxLayout(this);
    pages_->setObjectName("pgcWizard");
    pages_->SetHideTabs(true);
    rows->addWidget(pages_, 1);
    BuildModePage();
    BuildDefinitionPage();
    reportSets_ = BuildSetsPage("tabReportSets", "treReportSets", InLanguage("Datové množiny sestavy:", "Report use dataset:"),
        InLanguage("Hlavní datová množina", "Master report dataset"), InLanguage("Další datové množiny", "Detail report datasets"));
    formSets_ = BuildSetsPage("tabFormSets", "treFormSets", InLanguage("Nabízet u seznamů:", "Join with form dataset:"),
        InLanguage("Výchozí sestava seznamu", "Default report for form"), InLanguage("Další nabízené sestavy", "Other allowed reports"));

    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    back_ = AddButton(*buttons, *this, "btnBack", InLanguage("<< &Zpět", "<< &Back"), [this] { Back(); });
    next_ = AddButton(*buttons, *this, "btnNext", {}, [this] { Next(); });
    next_->setDefault(true);
    AddButton(*buttons, *this, "btnClose", InLanguage("Za&vřít", "&Close"), [this] { reject(); });
    rows->addLayout(buttons);
    resize(fontMetrics().height() * 36, fontMetrics().height() * 28);

    const QString lists = "SELECT dstID,dstName,COALESCE(dbo.ObjectText(@type,frmID,@language),frmName) AS form FROM _DataSets INNER JOIN"
                          " _Forms ON frmID=dst_frmID WHERE dstType=1 AND dstValid<>0 AND frmValid<>0 AND frmType IN (0,3) ORDER BY form,"
                          "frmID,dstName";
    formSets_->Load(GetDB().Run(lists, {{"type", obt::kForm}, {"language", GetApp().GetLanguageID()}}).sets.at(0));
    if (mode_ == Mode::Edit) {
        Editor(kName).SetEditValue(source_.name);
        Editor(kKind).SetEditValue(source_.kind);
        Editor(kGroup).SetEditValue(source_.objectGroup);
    }
    GoTo(mode_ == Mode::Edit ? DefinitionPage : ModePage);
}

TfrmRepWizard::~TfrmRepWizard() { delete pages_; } // before the lists that its editors read

// Making it

QVBoxLayout* TfrmRepWizard::AddPage(const char* name)
{
    auto* const page = new TfwTabSheet(pages_);
    page->setObjectName(name);
    page->SetPageControl(pages_);
    return new QVBoxLayout(page);
}

void Colour(QWidget& group)
{
    QPalette colors = group.palette();
    colors.setColor(QPalette::Window, kGroupColor);
    group.setPalette(colors);
    group.setAutoFillBackground(true);
}

void TfrmRepWizard::BuildModePage()
{
    QVBoxLayout* const rows = AddPage("tabMode");
    auto* const group = new TfwGroupBox(this);
    group->SetCaption(InLanguage("Nová sestava", "New report"));
    Colour(*group);
    auto* const choices = new QVBoxLayout(group);
    create_ = new TfwRadioButton(InLanguage("Vytvořit &novou", "Cr&eate new"), group);
    create_->setObjectName("rbtCreate");
    copy_ = new TfwRadioButton(InLanguage("&Kopírovat označenou", "Copy from c&urrent"), group);
    copy_->setObjectName("rbtCopy");
    copy_->setEnabled(!current_.isEmpty());
    copySets_ = new TfwCheckBox(group);
    copySets_->setObjectName("chkCopyDatasets");
    copySets_->SetCaption(InLanguage("Kopírovat i datové množiny", "Copy datasets"));
    copySets_->GetProperties().ImmediatePost = true;
    copySets_->SetEditValue(mode_ != Mode::Edit && source_.objectGroup != GetApp().GetUserObjectGroupID());
    copySets_->setEnabled(GetApp().CanEditObjectGroup(source_.objectGroup));
    for (QWidget* const choice : std::initializer_list<QWidget*>{create_, copy_, copySets_}) choices->addWidget(choice);
    rows->addWidget(group);
    rows->addStretch(1);
    create_->setChecked(true);
    connect(copy_, &QRadioButton::toggled, this, [this] { ModeChosen(); });
    ModeChosen();
}

void TfrmRepWizard::ModeChosen()
{
    if (mode_ != Mode::Edit) mode_ = copy_->isChecked() ? Mode::Copy : Mode::Create;
    copySets_->setVisible(mode_ == Mode::Copy);
}

void TfrmRepWizard::BuildDefinitionPage()
{
    QVBoxLayout* const rows = AddPage("tabDefinition");
    const auto setUpName = [this](QWidget& control) {
        auto properties = std::make_unique<InternalNameProperties>();
        properties->MaxLength = 128;
        properties->OnChange = [this](CustomEdit&) { UpdateButtons(); };
        dynamic_cast<CustomEdit&>(control).SetRepositoryItem(new EditRepositoryItem(std::move(properties), this));
    };
    FormBuilder builder([this](const QString& name) { return name == "kinds" ? &kindSource_ : &groupSource_; });
    QWidget* const group =
        builder.Build(Group("", InLanguage("Definice", "Definition"),
                          {::Text(kName, InLanguage("Interní jméno", "Internal name")).Free().Wide().With(setUpName),
                              Lookup(kKind, InLanguage("Typ sestavy", "Report type"), "kinds", "rptID", "rptName").Free().Wide(),
                              Lookup(kGroup, InLanguage("Skupina objektů", "Object group"), "groups", "otgID", "otgName").Free().Wide()}),
            this);
    Colour(*group);
    rows->addWidget(group);
    rows->addStretch(1);
    Editor(kKind).SetEditValue(kinds_.GetDataSet().ValueAt(0, 0));
    Editor(kGroup).SetEditValue(GetApp().GetUserObjectGroupID());
    Editor(kGroup).setEnabled(GetApp().GetUserObjectGroupID() == kBaseObjectGroupID);
}

std::unique_ptr<SetTree> TfrmRepWizard::BuildSetsPage(
    const char* name, const char* tree, const QString& caption, const QString& special, const QString& ticked)
{
    QVBoxLayout* const rows = AddPage(name);
    auto sets = std::make_unique<SetTree>(tree, *this);
    auto* const title = new QLabel(caption, this);
    title->setBuddy(sets->tree);
    rows->addWidget(title);
    rows->addWidget(sets->tree, 1);
    sets->whenEmpty = new QLabel(
        InLanguage("Zatím tu žádná není. Založte ji ve správě sestav na stránce „Datové množiny sestav“ a sestavě ji pak přidejte (F2).",
            "There is none yet. Make one in the report manager on the page \"Report Datasets\", then add it to the report (F2)."),
        this);
    sets->whenEmpty->setWordWrap(true);
    rows->addWidget(sets->whenEmpty);
    auto* const legend = new QHBoxLayout;
    for (const auto& [state, text] : {std::pair(CheckState::Grayed, special), {CheckState::Checked, ticked}}) {
        auto* const box = new QLabel(this);
        box->setPixmap(CheckStateIcon(state).pixmap(fontMetrics().height()));
        legend->addWidget(box);
        legend->addWidget(new QLabel(text, this));
        legend->addSpacing(fontMetrics().height());
    }
    legend->addStretch(1);
    rows->addLayout(legend);
    return sets;
}

// Going from page to page

void TfrmRepWizard::GoTo(int page)
{
    pages_->setCurrentIndex(page);
    UpdateButtons();
    QWidget* const first = page == ModePage ? (copy_->isChecked() ? copy_ : create_)
        : page == DefinitionPage            ? &Editor(kName)
                                            : static_cast<QWidget*>((page == ReportSetsPage ? reportSets_ : formSets_)->tree);
    first->setFocus();
}

void TfrmRepWizard::UpdateButtons()
{
    const int page = pages_->currentIndex();
    back_->setEnabled(page > (mode_ == Mode::Edit ? DefinitionPage : ModePage));
    next_->setText(page == FormSetsPage ? InLanguage("&Ukončit", "&Finish") : InLanguage("&Další >>", "&Next >>"));
    next_->setEnabled(page == ModePage || !Editor(kName).Text().trimmed().isEmpty());
}

void TfrmRepWizard::Back() { GoTo(pages_->currentIndex() - 1); }

void TfrmRepWizard::Next()
{
    switch (pages_->currentIndex()) {
    case ModePage: LeaveModePage(); break;
    case DefinitionPage:
        if (!LeaveDefinitionPage()) return;
        break;
    case FormSetsPage: return Finish();
    }
    GoTo(pages_->currentIndex() + 1);
}

void TfrmRepWizard::LeaveModePage()
{
    if (mode_ == Mode::Copy) {
        Editor(kName).SetEditValue(FreeReportName(source_.name));
        Editor(kKind).SetEditValue(source_.kind);
    }
    Editor(kKind).setEnabled(mode_ == Mode::Create);
}

bool TfrmRepWizard::LeaveDefinitionPage()
{
    if (!IsReportNameFree(Text(kName), mode_ == Mode::Edit ? current_ : QString())) {
        FwMessageDlg(QStringLiteral("Interní jméno sestavy není jedinečné."), DialogType::Warning);
        Editor(kName).setFocus();
        return false;
    }
    LoadReportSets();
    return true;
}

// Those of the chosen group and those of the report. Boxes are set once for each way to the report; then they are the user's.
void TfrmRepWizard::LoadReportSets()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    reportSets_->Load(GetDB()
                          .Run("SELECT dstID,dstName,NULL FROM _DataSets WHERE dstType=2 AND dstValid<>0 AND (dst_otgID=@group OR dstID IN"
                               " (SELECT rep2dst_dstID FROM _Reports2DataSets WHERE rep2dst_repID=@report)) ORDER BY dstName",
                              {{"group", Text(kGroup)}, {"report", current_}})
                          .sets.at(0));
    const QString shown = mode_ == Mode::Create ? "new" : "current";
    if (shown == shownFor_) return;
    const auto links = mode_ == Mode::Create ? decltype(source_.links)() : source_.links;
    reportSets_->SetLinks(links);
    formSets_->SetLinks(links);
    shownFor_ = shown;
}

void TellOfPickedRecords(const QString& repID)
{
    const SqlResult found = GetDB().Run(
        "SELECT SUM(CASE WHEN dstType=1 THEN 1 ELSE 0 END),SUM(CASE WHEN dstType=2 THEN 1 ELSE 0 END),SUM(CASE WHEN sqcCommand LIKE "
        "'%#Filter#%' THEN 1 ELSE 0 END) FROM _Reports2DataSets INNER JOIN _DataSets ON dstID=rep2dst_dstID AND dstValid<>0 LEFT JOIN "
        "_SqlCommands ON sqcID=dst_sqcID WHERE rep2dst_repID=@report AND rep2dstValid<>0",
        {{"report", repID}});
    const auto count = [&](int column) { return found.sets.at(0).At(0, column).ToInt(); };
    const auto [lists, queries, picking] = std::tuple(count(0), count(1), count(2));
    if (lists == 0 || queries == 0 || picking > 0) return;
    FwMessageDlg(InLanguage("Sestava bude stejná, ať je v seznamu vybrán kdokoli: její dotazy nejmenují #Filter#.\r\n\r\n",
                     "The report will be the same whoever is selected in the list: its queries don't name #Filter#.\r\n\r\n")
            + PickedRecordsHint(),
        DialogType::Information);
}

void TfrmRepWizard::Finish()
{
    ReportDefinition definition{Text(kName), int(Editor(kKind).EditValue().ToInt()), Text(kGroup)};
    bool hasOwnSets = false;
    for (const SetTree* const tree : {reportSets_.get(), formSets_.get()})
        for (const auto& [set, link] : tree->Links().asKeyValueRange()) {
            if (link == ReportLink::None && mode_ != Mode::Edit) continue;
            definition.links.emplace_back(set, link);
            hasOwnSets = hasOwnSets || tree == reportSets_.get();
        }
    const bool copiesSets = mode_ == Mode::Copy && copySets_->EditValue().ToBool();
    {
        const CursorGuard cursor(CursorKind::Hourglass);
        if (mode_ == Mode::Edit) ChangeReport(current_, definition);
        repID_ = mode_ == Mode::Edit ? current_
            : mode_ == Mode::Copy    ? CopyReport(current_, definition, copiesSets)
                                     : CreateReport(definition);
    }
    if (copiesSets && hasOwnSets && (definition.kind == kWorkbookReport || definition.kind == kDocumentReport))
        FwMessageDlg(kCheckTemplate, DialogType::Information);
    TellOfPickedRecords(repID_);
    accept();
}

}

QString AddReport(const QString& current)
{
    TfrmRepWizard wizard(current, TfrmRepWizard::Mode::Create);
    return wizard.Execute() ? wizard.RepID() : QString();
}

bool EditReport(const QString& repID) { return TfrmRepWizard(repID, TfrmRepWizard::Mode::Edit).Execute(); }
