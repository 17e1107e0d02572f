/*
 * A window that offers reports in a tree, shows the parameters of the focused one beside it, and
 * previews, prints or exports it. A second page sets which reports are offered; a saved change
 * there raises isOfferChanged_, and the tree is filled again on return to the first page.
 * ReportChosen reads the parameters of the focused report into card_ and sets the buttons by them.
 * Each way of running posts the card first, then sets output_, then takes a PreparedRun, which
 * copies both.
 */
#include "reports/printing/report_list.h"
#include "controls/button.h"
#include "controls/edit_kinds.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/page_control.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/forms.h"
#include "forms/forms_sys.h"
#include "forms/screen_controls.h"
#include "payroll/screens/month_detail.h"
#include "reports/manager/report_manager.h"
#include "reports/manager/tax_office_file.h"
#include "reports/printing/data_preview.h"
#include "shell/guard.h"
#include <QMenu>
#include <QVBoxLayout>

namespace {

constexpr char kCode[] = "Cislo", kName[] = "Text", kPeriod[] = "Obdobi", kIsOffered[] = "sesVyber";
constexpr int kHalf = 1000; // of whatever width there is
constexpr GridColumn kOfferColumns[] = {{"ses_repId", "Sestava", 135}, {"DocName", "Název", 285}, {"skNazev", "Skupina", 130}};

// What a tree's node shows in a column; the columns have their names.
TfwGridColumn& Column(const TfwTreeList& tree, const char* name)
{
    // The loop has no other end than a match, so the name must be one that MakeTree gave to a
    // column.
    for (int i = 0;; ++i)
        if (TfwGridColumn& column = tree.View().Items(i); column.objectName() == name) return column;
}

QBoxLayout& FillFrom(QWidget& place)
{
    auto* const rows = new QVBoxLayout(&place);
    rows->setContentsMargins(0, 0, 0, 0);
    return *rows;
}

}

TfrmSestavyBase::~TfrmSestavyBase()
{
    card_.reset(); // before the editors that its lines are painted with
    // The source is detached before the members, offered_ among them, are destroyed after this
    // body.
    source_.SetDataSet(nullptr);
    delete pages_; // its list reads the offer
}

ReportOffer TfrmSestavy::GetOffer() const { return GetApp().IsAdmin() ? ReportOffer::Everybody : ReportOffer::Own; }

// Making it

bool TfrmSestavyBase::InitForm(const TfwParams&)
{
    // The query also returns reports that aren't offered, which FillTree leaves out for ordinary
    // users. Somebody who has switched all of them off therefore still gets in and reaches the
    // second page.
    if (GetDB().Run(OfferedReportsSQL(GetOffer())).sets.at(0).Rows() == 0) {
        FwMessageDlg(QStringLiteral("Žádná sestava v seznamu!"), DialogType::Warning);
        return false;
    }
    auto* const halves = new TfwSplitter(&Client());
    FillFrom(Client()).addWidget(halves);
    pages_ = new TfwPageControl(halves);
    panel_ = new QWidget(halves);
    const auto add = [&](const char* name, const char* caption) -> QWidget& {
        auto* const page = new TfwTabSheet(pages_);
        page->setObjectName(name);
        page->SetCaption(QString::fromUtf8(caption));
        page->SetPageControl(pages_);
        return *page;
    };
    MakeTree(add("tabNabidka", "Nabídka sestav"));
    MakeOffer(add("tabVyber", "Výběr sestav"));
    MakeParameters(*panel_);
    for (const int half : {0, 1}) halves->setStretchFactor(half, 1);
    halves->setSizes({kHalf, kHalf});
    // False keeps the page. Leaving the offer has to wait until its pending changes are settled,
    // while leaving the tree needs no question.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return !ShowsOffer() || CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    // Comes last, because it ends in ReportChosen, which needs the card and the buttons from
    // MakeParameters.
    FillTree();
    return true;
}

void TfrmSestavyBase::MakeTree(QWidget& page)
{
    tree_ = new TfwTreeList(&page);
    tree_->setObjectName("treSestavy");
    FillFrom(page).addWidget(tree_);
    const auto add = [&](const char* name, const char* caption, int width) -> TfwGridColumn& {
        TfwGridColumn& column = tree_->CreateColumn({});
        column.setObjectName(name);
        column.Caption = QString::fromUtf8(caption);
        column.Width = width;
        return column;
    };
    add(kCode, "Číslo", 175); // groups have names
    add(kName, "Název", 330);
    add(kPeriod, "Období", 100);
    TfwGridColumn& offered = add(kIsOffered, "Nabízet", 60);
    offered.SetPropertiesClass("TfwCheckBoxProperties");
    // For others the column would tell nothing: their tree holds offered reports only.
    offered.SetVisible(GetApp().IsAdmin());
    // Groups stand at level 0 and get a plain text editor in place of a check box; nullptr leaves
    // a report with the column's own. The lambda shares ownership of noBox, so the editor lives as
    // long as the handler that returns it.
    offered.OnGetProperties = [this, noBox = std::shared_ptr(CreateEditProperties("TfwMaskEditProperties"))](
                                  TfwGridColumn&, int record) { return tree_->NodeOf(record).Level() == 0 ? noBox.get() : nullptr; };
    GetForms()->SetupBrowseGrid(*tree_);
    tree_->View().OptionsData.Editing = false;
    tree_->View().OptionsView.ColumnAutoWidth = true;
    tree_->View().OptionsSelection.CellSelect = false; // Left and Right close and open groups
    tree_->View().Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn*) -> const TfwStyle* {
        // Made at the first call and kept, since the grid is handed a pointer to it.
        static const TfwStyle kGroup = [] {
            TfwStyle bold;
            bold.Bold = true;
            return bold;
        }();
        return tree_->NodeOf(record).Level() == 0 ? &kGroup : nullptr;
    };
    tree_->OnFocusedNodeChanged = [this](TfwCustomTreeList&) { Guarded([this] { ReportChosen(); }); };
}

// Which reports the tree shows: administrators say it for everybody, others for themselves.
void TfrmSestavyBase::MakeOffer(QWidget& page)
{
    const char* const field = OfferField(GetOffer());
    offered_ = std::make_unique<TfwDataSet>(OfferedReportsSQL(GetOffer()), TfwDataSetOptions{.keyField = field});
    // Rows stand for existing reports, so the user can change the mark but neither add nor remove
    // a row.
    offered_->InsertForbidden = offered_->DeleteForbidden = true;
    offered_->GetDataSet().setObjectName("dstVyber");
    // Only noted here. PageChanged fills the tree once, however many rows were saved in the
    // meantime.
    offered_->GetDataSet().AfterPostLast = [this](DataSet&) { isOfferChanged_ = true; };
    source_.SetDataSet(&offered_->GetDataSet());
    offer_ = new TfwGrid(&page);
    offer_->setObjectName("grdVyber");
    FillFrom(page).addWidget(offer_);
    TfwGridView& view = offer_->AddView("TfwGridDBTableView", "grdVyberView");
    TfwGridColumn& isOffered = view.CreateColumn(field);
    isOffered.Caption = QStringLiteral("Nabízet");
    isOffered.Width = 60;
    isOffered.SetPropertiesClass("TfwCheckBoxProperties");
    AddGridColumns(view, kOfferColumns);
    view.DataController.SetDataSource(&source_);
    RegisterGrids({offer_});
    // Leaves the check box as the only column that can be edited; the rest describe the report.
    for (const GridColumn& column : kOfferColumns) view.GetColumnByFieldName(column.field)->Options.Editing = false;
}

void TfrmSestavyBase::MakeParameters(QWidget& panel)
{
    card_ = std::make_unique<ParameterCard>(panel);
    auto* const menu = new QMenu(&panel);
    const auto add = [&](const char* caption, void (TfrmSestavyBase::*run)()) {
        // The slot runs long after add has returned, so it copies the member pointer. The inner
        // lambda runs at once and may refer to that copy.
        connect(menu->addAction(QString::fromUtf8(caption)), &QAction::triggered, this, [this, run] { Guarded([&] { (this->*run)(); }); });
    };
    menu->setObjectName("PopupMenuParams");
    add("&Uložit parametry do souboru", &TfrmSestavyBase::SaveParameters);
    add("&Zrušit parametry v souboru", &TfrmSestavyBase::ForgetParameters);
    auto* const buttons = new QHBoxLayout;
    // The handler is empty because a click opens the menu set below.
    btnParams_ = AddButton(*buttons, panel, "btnParams", "&Parametry", [] {});
    btnParams_->setMenu(menu);
    buttons->addStretch(1);
    btnNahled_ = AddButton(*buttons, panel, "btnNahled", "&Náhled", [this] { ShowData(); });
    btnExport_ = AddButton(*buttons, panel, "btnExport", "&Export", [this] { Guarded([this] { Export(); }); });
    btnTisk_ = AddButton(*buttons, panel, "btnTisk", "&Tisk", [this] { Print(); });
    buttons->setContentsMargins(6, 6, 6, 6);
    auto& rows = FillFrom(panel);
    rows.addWidget(&card_->Grid(), 1);
    rows.addLayout(buttons);
}

void TfrmSestavyBase::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    tree_->setFocus(); // not the tabs
}

void TfrmSestavyBase::FormClosing()
{
    offered_->Close();
}

void TfrmSestavyBase::ActiveChanged(bool active)
{
    TfwMDIForm::ActiveChanged(active);
    if (active) RenewParameters();
}

void TfrmSestavyBase::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name == kMonthCalculated || name == kMonthChanged) RenewParameters();
}

// Another month may have been calculated meanwhile.
void TfrmSestavyBase::RenewParameters()
{
    // The window can be activated before InitForm has made the card, or while a group has the
    // focus and there is no report to renew.
    if (!card_ || card_->Parameters().report.isEmpty()) return;
    // A copy is renewed, and it replaces the card's parameters only when Renew reports a change.
    // Otherwise the card isn't touched, nor is anything being typed in it.
    ReportParameters parameters = card_->Parameters();
    if (!parameters.Renew()) return;
    btnTisk_->setEnabled(parameters.canRun);
    btnExport_->setEnabled(parameters.canRun);
    card_->Show(std::move(parameters));
}

bool TfrmSestavyBase::CloseQuery()
{
    // The previews are collected first, since closing them changes the list of open forms.
    // QPointer covers one that disappears while another is being closed.
    std::vector<QPointer<TfwAdvancedForm>> previews;
    for (TfwAdvancedForm* const form : GetFormsSys().GetOpenForms())
        if (dynamic_cast<TfrmRepDataPreview*>(form) && !form->IsClosing()) previews.emplace_back(form);
    if (!previews.empty()
        && FwMessageDlg(QStringLiteral("Uzavřít okno náhledu?"), DialogType::Confirmation, mbYes | mbNo) != DialogResult::Yes)
        return false;
    // A single preview that refuses to close keeps this window open too; those closed before it
    // stay closed.
    for (const QPointer<TfwAdvancedForm>& preview : previews)
        if (preview && !preview->CloseForm()) return false;
    return TfwMDIForm::CloseQuery();
}

// Choosing a report

bool TfrmSestavyBase::ShowsOffer() const { return pages_ && pages_->currentIndex() == 1; }

void TfrmSestavyBase::FillTree()
{
    const SqlResult found = GetDB().Run(OfferedReportsSQL(GetOffer()));
    const ResultSet& rows = found.sets.at(0);
    const auto value = [&](int row, const char* field) { return rows.At(row, rows.Find(QLatin1StringView(field))); };
    // Taken from the card, because Clear removes the nodes and the focus with them.
    const QString chosen = card_ ? card_->Parameters().report : QString();
    TfwTreeListNode group, again;
    QString groupName;
    tree_->View().BeginUpdate();
    tree_->Clear();
    for (int row = 0; row < rows.Rows(); ++row) {
        const bool isOffered = value(row, OfferField(GetOffer())).ToBool();
        if (!isOffered && GetOffer() != ReportOffer::Everybody) continue;
        // A new group starts whenever the name differs from the row before, so the rows must come
        // sorted by group: A, A, B gives two groups, but A, B, A would give three. The test of
        // group covers a first row whose name is empty.
        if (const QString name = value(row, "skNazev").ToText(); !group || name != groupName) {
            group = tree_->Add();
            group.SetValue(Column(*tree_, kCode), groupName = name);
        }
        const TfwTreeListNode report = tree_->Add(group);
        report.SetValue(Column(*tree_, kCode), value(row, "ses_repId"));
        report.SetValue(Column(*tree_, kName), value(row, "DocName"));
        report.SetValue(Column(*tree_, kPeriod), value(row, "sesObdobiText"));
        report.SetValue(Column(*tree_, kIsOffered), isOffered);
        if (value(row, "ses_repId").ToText() == chosen) again = report;
    }
    tree_->View().EndUpdate();
    // With a single group there is nothing to choose between, so it is opened at once.
    if (const auto groups = tree_->TopNodes(); groups.size() == 1) groups.front().SetExpanded(true);
    // Empty when the report shown before isn't offered any more.
    if (again && again.MakeVisible()) again.Focus();
    // With the same report focused again it returns early and leaves the card as it is; with none
    // it empties the card and disables the buttons.
    ReportChosen();
}

void TfrmSestavyBase::PageChanged()
{
    // The offer is read when its page is first opened, not with the window.
    if (ShowsOffer() && !offered_->GetDataSet().Active()) offered_->Refresh();
    if (!ShowsOffer() && std::exchange(isOfferChanged_, false)) FillTree();
    // The parameters and buttons belong to the report focused in the tree, which can't be seen
    // from the other page.
    panel_->setEnabled(!ShowsOffer());
    UpdateToolbar();
}

void TfrmSestavyBase::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    // Hidden on both pages; the actions below make sense only for the rows of the offer and are
    // disabled over the tree.
    for (const char* name : {"actNew", "actDelete"}) ToolBar().GetAction(name).SetVisible(false);
    if (ShowsOffer()) return;
    for (const char* name : {"actEdit", "actSave", "actCancel", "actRefresh", "actFirst", "actPrior", "actNext", "actLast"})
        ToolBar().GetAction(name).SetEnabled(false);
}

void TfrmSestavyBase::ReportChosen()
{
    // The tree's handler is set before MakeParameters has run, so a change of focus can arrive
    // while there is no card yet.
    if (!card_) return;
    const TfwTreeListNode node = tree_->FocusedNode();
    // A group shows its name in the same column, so the level has to be checked, or the name would
    // pass for a report's code.
    const QString report = node && node.Level() > 0 ? node.Value(Column(*tree_, kCode)).ToText() : QString();
    // Focusing the report already shown must not read it again, or values typed into the card
    // would be lost.
    if (!report.isEmpty() && report == card_->Parameters().report) return;
    ReportParameters parameters = report.isEmpty() ? ReportParameters{.canRun = false} : ReadReportParameters(report);
    // Brings back values stored by SaveParameters. ForgetParameters leaves this step out and shows
    // them as they were read.
    parameters.Load();
    const bool isPreviewed = GetDB().Exists("sesSestavy WHERE sesNahled=1 AND ses_repId=@report", {{"report", report}});
    output_ = QStringLiteral("Printer");
    btnParams_->setEnabled(parameters.IsAnyStorable());
    btnNahled_->setEnabled(isPreviewed);
    btnTisk_->setEnabled(parameters.canRun);
    btnExport_->setVisible(HasTaxOfficeFile(report));
    btnExport_->setEnabled(parameters.canRun);
    card_->Grid().setEnabled(!report.isEmpty());
    // Has to stay last: the parameters are moved away here, and the buttons above are set from
    // them.
    card_->Show(std::move(parameters));
}

void TfrmSestavyBase::SaveParameters()
{
    // Nothing is stored when Post refuses the value being typed.
    if (card_->Post()) card_->Parameters().Save();
}

void TfrmSestavyBase::ForgetParameters()
{
    // Copied, because Show replaces the parameters it is read from.
    const QString report = card_->Parameters().report;
    ReportParameters::Forget(report);
    card_->Show(ReadReportParameters(report));
}

// Running it

std::optional<ReportRun> TfrmSestavyBase::PreparedRun() const
{
    // Empty when no report is shown. The callers take value() without asking, which would throw
    // then; they rely on ReportChosen having disabled their buttons.
    if (!card_ || card_->Parameters().report.isEmpty()) return {};
    ReportRun run{.code = card_->Parameters().report, .output = output_};
    for (const ReportParameter& parameter : card_->Parameters().all) run.parameters.emplace_back(parameter.code, parameter.value);
    return run;
}

void TfrmSestavyBase::ShowData()
{
    if (!card_->Post()) return;
    // Set before PreparedRun, which copies output_ into the run. Unlike printing and export, the
    // preview leaves withStoredData at its default.
    output_ = QStringLiteral("Preview");
    ShowReportDataPreview(PreparedRun().value());
}

void TfrmSestavyBase::Print()
{
    if (!card_->Post()) return;
    output_ = QStringLiteral("Printer");
    ReportRun run = PreparedRun().value();
    run.withStoredData = false;
    GetApp().GetReportManager()->Run(run, nullptr, false);
}

void TfrmSestavyBase::Export()
{
    if (!card_->Post()) return;
    output_ = QStringLiteral("Export");
    ReportRun run = PreparedRun().value();
    run.withStoredData = false;
    // Makes just the data, without printing. When no report comes back, nothing is exported.
    const std::unique_ptr<Report> report = GetApp().GetReportManager()->MakeData(run, nullptr);
    if (report) RunEpoXmlReport(*report);
}
