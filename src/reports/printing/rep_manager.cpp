/*
 * Offers the reports in a tree, with the choices for the focused one below it, and runs that
 * report. The choices panel holds the current report: printing, the SQL editor and the designer
 * all take their run from it. ContextChanged follows the program's forms and swaps the branch of
 * reports that belong to the current list, while contexts_ remembers which report was focused for
 * each list. During such rebuilding busy_ mutes the tree's focus events, so FocusChanged has to be
 * called afterwards.
 */
#include "reports/printing/rep_manager.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/tree_popup_edit.h"
#include "core/tools.h"
#include "forms/forms_sys.h"
#include "forms/mdi_form.h"
#include "reports/manager/file_report.h"
#include "reports/printing/program_reports.h"
#include "reports/printing/report_choices_panel.h"
#include "reports/printing/report_selection.h"
#include "reports/printing/sql_editor.h"
#include "reports/procedures/matrix_payslips.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QBoxLayout>
#include <QMenu>
#include <QMouseEvent>
#include <QScopedValueRollback>
#include <QShortcut>
#include <QSplitter>

namespace {

constexpr char kPanelName[] = "frmRepManager", kHeightKey[] = "RepManagerPnlBottomHeight", kAdministration[] = "frmRepMan";
constexpr int kUsualHeight = 300;

QIcon PictureOfKind(int kind)
{
    return GetPicture(kind == kWorkbookReport ? "actExport2XLS" : kind == kDocumentReport ? "actMdkod" : "actReportsMan");
}

// The way by which the free functions below reach the form. It turns null when the form is
// destroyed, and they then do nothing.
QPointer<TfwRepManagerForm> panel;

// Without a main form the answer is no.
bool MayAdminister() { return GetMainFormIntf() && GetMainFormIntf()->Actions().GetAction("actReportsMan", true); }

}

TfwRepManagerForm::TfwRepManagerForm(TfwReportManager& manager, QWidget* parent)
    : QWidget(parent)
    , manager_(manager)
    , print_("actPrint", [this] { RunFocusedReport(false); })
    , parts_(new QSplitter(Qt::Vertical, this))
    , RepTree(new TfwTreeList(parts_))
{
    setObjectName(kPanelName);
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(4, 0, 4, 4);
    rows->addWidget(parts_, 1);
    parts_->setChildrenCollapsible(false);
    BuildTree();
    choices_ = new ReportChoicesPanel(
        [this](const QString& code) {
            // The code is mapped to its procedure, which is passed on only if a handler is
            // registered for it or it is a matrix payslip; otherwise the panel gets an empty
            // string.
            const QString procedure = manager_.ProcedureOf(code);
            return manager_.FindReportHandler(procedure) || IsMatrixPayslip(procedure) ? procedure : QString();
        },
        parts_);
    choices_->OnLanguageChanged = [this] { ShowPrintAction(); };
    parts_->setStretchFactor(0, 1);
    parts_->setStretchFactor(1, 0);
    // The tree's 300 is just a starting size: the stretch factors give it the extra height, while
    // the choices keep the remembered one.
    parts_->setSizes({kUsualHeight, int(GetTools().ReadIniValue(kPanelName, kHeightKey, kUsualHeight).ToInt(kUsualHeight))});

    // Set only when the splitter is dragged, so the destructor doesn't write a height that the
    // user never chose.
    connect(parts_, &QSplitter::splitterMoved, this, [this] { bottomHeight_ = choices_->height(); });

    btnPrint = new TfwButton(this);
    btnPrint->setObjectName("btnPrint");
    connect(btnPrint, &QPushButton::clicked, this, [this] { Guarded([this] { RunFocusedReport(false); }); });
    rows->addWidget(btnPrint);
    // Kept aside because ShowPrintAction builds each tool tip from this bare text.
    if (print_.Action()) printHint_ = print_.Action()->statusTip();

    auto* const showSQL = new QShortcut(QKeySequence("Ctrl+Shift+F8"), this);
    // The keys work in whichever window of the program is active; the right to use them is checked
    // at each press.
    showSQL->setContext(Qt::ApplicationShortcut);
    connect(showSQL, &QShortcut::activated, this, [this] {
        if (MayAdminister()) Guarded([this] { ShowSQL(); });
    });
    // Has to follow the making of choices_ and btnPrint, since it ends in ShowPrintAction, which
    // uses both.
    ReloadTree();
    panel = this;
    GetFormsSys().ContextChanged = [this](TfwMDIForm& form, bool closing) { ContextChanged(form, closing); };
}

TfwRepManagerForm::~TfwRepManagerForm()
{
    // The hook captured this form and must not outlive it.
    if (GetForms()) GetFormsSys().ContextChanged = {};
    if (bottomHeight_ > 0) GetTools().WriteIniValue(kPanelName, kHeightKey, bottomHeight_);
    busy_ = true;
}

// The tree

void TfwRepManagerForm::BuildTree()
{
    RepTree->setObjectName("RepTree");
    TfwGridView& view = RepTree->View();
    const auto column = [&](const char* name, const char* field) {
        TfwGridColumn& item = RepTree->CreateColumn(field);
        item.setObjectName(name);
        // Only the name is seen. The hidden columns carry the report's data in the node, from
        // where ReportOf reads it back.
        item.SetVisible(name == QLatin1StringView("colName"));
        return &item;
    };
    colName = column("colName", "Name");
    colRepID = column("colRepID", "RepID");
    colRepName = column("colRepName", "RepName");
    colRepType = column("colRepType", "RepType");
    colRepSubType = column("colRepSubType", "RepSubType");
    ShowToChooseFrom(view);
    RepTree->SetOnGetNodeImage([this](TfwTreeListNode node) {
        // A node without a RepID is a folder.
        return node.Value(*colRepID).IsEmpty() ? GetPicture("folder") : PictureOfKind(int(node.Value(*colRepType).ToInt()));
    });
    RepTree->OnFocusedNodeChanged = [this](TfwCustomTreeList&) {
        if (!busy_) Guarded([this] { FocusChanged(); });
    };
    view.OnCellDblClick = [this](TfwGridView&, const GridCell&) {
        if (choices_->Report().repID.isEmpty()) return false; // a folder opens
        Guarded([this] { RunFocusedReport(false); });
        return true;
    };
    view.OnMouseUp = [this](TfwGridView&, QMouseEvent& event) {
        const TfwTreeListNode node = RepTree->NodeAt(event.position().toPoint());
        if (event.button() == Qt::RightButton) Guarded([&] { ShowPopup(node, event.globalPosition().toPoint()); });
    };
}

void TfwRepManagerForm::ReloadTree()
{
    // Remembered by its ID, because Clear destroys the nodes; the same report is looked up again
    // in the new tree.
    const QString focused = choices_->Report().repID;
    {
        const QScopedValueRollback busy(busy_, true);
        RepTree->View().BeginUpdate();
        RepTree->Clear();
        // The old handle points to a node that Clear has removed, and ContextChanged would try to
        // delete it.
        contextNode_ = {};
        root_ = RepTree->Add();
        root_.SetValue(*colName, InLanguage("Nekontextové sestavy", "General reports"));
        AddFolder(root_, ReadReportFolders());
        ShowContextReports();
        RepTree->View().EndUpdate();
        root_.SetExpanded(true);
        FocusReport(focused);
    }
    // Forced, since the report may have the same ID as before but newly read data.
    FocusChanged(true);
}

void ForgetReportAnswers()
{
    if (panel) panel->choices_->ForgetAnswers();
}

void RenewReportTimes()
{
    // The focused report hasn't changed, so without true the panel would not be shown again.
    if (panel) panel->FocusChanged(true);
}

void ReloadReportPanel()
{
    if (panel) panel->ReloadTree();
}

void TfwRepManagerForm::AddFolder(const TfwTreeListNode& node, const ReportFolder& folder)
{
    for (const ReportFolder& inner : folder.folders) {
        const TfwTreeListNode child = RepTree->Add(node);
        child.SetValue(*colName, inner.caption);
        // Goes down before the folder's own reports are added, so inner folders are added ahead of
        // them.
        AddFolder(child, inner);
    }
    AddReports(node, folder.reports);
}

void TfwRepManagerForm::AddReports(const TfwTreeListNode& node, const std::vector<OfferedReport>& reports)
{
    for (const OfferedReport& report : reports) {
        const TfwTreeListNode child = RepTree->Add(node);
        // These columns must match ReportOf: the caption is in colName, while colRepName holds the
        // code. The isDefault mark is not stored in the tree.
        child.SetValue(*colName, report.caption);
        child.SetValue(*colRepID, report.repID);
        child.SetValue(*colRepName, report.code);
        child.SetValue(*colRepType, report.kind);
        child.SetValue(*colRepSubType, report.extension);
    }
}

// Searches depth first, each node before its children, and ignores case. The first match wins, so
// a report present both in a folder and among the context reports is found where the tree has it
// first.
TfwTreeListNode TfwRepManagerForm::Find(const std::vector<TfwTreeListNode>& nodes, const TfwGridColumn& column, const QString& value) const
{
    for (const TfwTreeListNode& node : nodes) {
        if (node.Value(column).ToText().compare(value, Qt::CaseInsensitive) == 0) return node;
        if (const TfwTreeListNode found = Find(node.Children(), column, value)) return found;
    }
    return {};
}

OfferedReport TfwRepManagerForm::ReportOf(const TfwTreeListNode& node) const
{
    // An empty report, known by its empty repID, stands for no report at all.
    if (!node) return {};
    const auto text = [&](const TfwGridColumn* column) { return node.Value(*column).ToText(); };
    return {text(colRepID), text(colRepName), text(colName), int(node.Value(*colRepType).ToInt()), text(colRepSubType)};
}

bool TfwRepManagerForm::LocateReport(const QString& code)
{
    const TfwTreeListNode node = Find(RepTree->TopNodes(), *colRepName, code);
    // False both when no report has this code and when its node can't be shown or focused.
    return node && node.MakeVisible() && node.Focus();
}

void TfwRepManagerForm::FocusReport(const QString& repID)
{
    // Folders have an empty RepID, so searching for an empty one would match a folder; that case
    // goes straight to the root.
    const TfwTreeListNode node = repID.isEmpty() ? TfwTreeListNode() : Find(RepTree->TopNodes(), *colRepID, repID);
    if (!node || !node.MakeVisible() || !node.Focus()) root_.Focus();
}

// Reports of the list in front

void TfwRepManagerForm::ContextChanged(TfwMDIForm& form, bool closing)
{
    // The report selection window never becomes a context. A closing form that isn't the current
    // context needs no work when nothing is remembered.
    if (dynamic_cast<TfrmRepManagerSelect*>(&form) || (closing && contextForm_ != &form && contexts_.empty())) return;
    QString focused = choices_->Report().repID;
    // Closing some other form leaves the tree alone and only drops what is remembered for it
    // further down.
    if (!closing || contextForm_ == &form) {
        const QScopedValueRollback busy(busy_, true);
        // Saved under the list being left: with report 12 focused on one list, going to a second
        // list and back focuses 12 again.
        if (!context_.isEmpty()) contexts_[context_].repID = focused;
        // A context report vanishes with its branch, so only a general report can stay focused.
        if (choices_->IsContextReport()) focused.clear();
        if (contextNode_) RepTree->Delete(contextNode_);
        contextNode_ = {};
        contextForm_ = closing ? nullptr : &form;
        const QString list = form.GetMainDataSetName().trimmed().toLower();
        // Forms with the same main data set share one memory, whatever the case of its name; a
        // form without one is known by its address.
        context_ = closing ? QString() : list.isEmpty() ? QString::number(quintptr(&form)) : list;
        if (!closing) {
            contexts_[context_].form = &form;
            ShowContextReports();
            // The remembered or usual report of the new list wins over a general one that was
            // focused. A list without either leaves the focus as it was.
            if (!contexts_[context_].repID.isEmpty()) focused = contexts_[context_].repID;
        }
        FocusReport(focused);
    }
    // An entry names the form that used it last, so closing an earlier form of the same list
    // doesn't erase it.
    if (closing) std::erase_if(contexts_, [&](const auto& context) { return context.second.form == &form; });
    FocusChanged();
}

void TfwRepManagerForm::ShowContextReports()
{
    if (!contextForm_) return;
    // Needs contextForm_ and context_ to be set already: the first picks the reports, the second
    // the entry where the choice is remembered.
    const std::vector<OfferedReport> reports = ReadContextReports(contextForm_->GetFormID(), contextForm_->GetMainDataSetName());
    if (reports.empty()) return;
    contextNode_ = RepTree->Add({}, root_);
    contextNode_.SetValue(*colName, InLanguage("Kontextové sestavy", "Reports of this list"));
    AddReports(contextNode_, reports);
    contextNode_.SetExpanded(true);
    QString& last = contexts_[context_].repID;
    if (!last.isEmpty()) return;
    // With nothing remembered yet, the report marked as default is taken, else the first one; the
    // list isn't empty here.
    const auto usual = std::find_if(reports.begin(), reports.end(), [](const OfferedReport& report) { return report.isDefault; });
    last = (usual == reports.end() ? reports.front() : *usual).repID;
}

// The focused report

void TfwRepManagerForm::FocusChanged(bool again)
{
    const TfwTreeListNode node = RepTree->FocusedNode();
    const OfferedReport report = ReportOf(node);
    // Context reports hang directly under contextNode_. The place is compared as well as the ID,
    // because the same report in a general folder runs without the form's data.
    const bool isContext = contextNode_ && node.Parent() == contextNode_;
    if (again || report.repID != choices_->Report().repID || isContext != choices_->IsContextReport()) choices_->Show(report, isContext);
    ShowPrintAction();
}

void TfwRepManagerForm::ShowPrintAction()
{
    const OfferedReport& report = choices_->Report();
    const bool hasReport = !report.repID.isEmpty(), opensFile = IsFileReport(report.kind);
    print_.SetEnabled(hasReport);
    // The button is there only if the program has the print action, which also lends it its text
    // and picture unless the report opens a file.
    btnPrint->setVisible(print_.Action());
    btnPrint->setEnabled(hasReport);
    if (!print_.Action()) return;
    btnPrint->setText(opensFile ? InLanguage("Otevři", "Open") : print_.Action()->text());
    btnPrint->SetPngImage(opensFile ? PictureOfKind(report.kind) : print_.Action()->icon());
    print_.Action()->setToolTip(
        hasReport ? QStringLiteral("%1: %2 [%3]").arg(printHint_, report.caption, choices_->LanguageCode()) : printHint_);
}

void TfwRepManagerForm::RunFocusedReport(bool modal)
{
    // A value still being edited has to be posted first; if the panel refuses it, nothing runs.
    if (choices_->Report().repID.isEmpty() || !choices_->PostEditing()) return;
    // Only a context report gets the form as its source of parameters; a general one gets null.
    manager_.Run(choices_->MakeRun(), choices_->IsContextReport() ? contextForm_.data() : nullptr, modal);
}

void TfwRepManagerForm::ShowSQL()
{
    // Called from the editor, it takes the choices as they stand at that moment.
    TfrmSQLEditor(choices_->Report().repID, [this](const StoredQuery& query) {
        return manager_.FillSQL(
            query, choices_->Report().repID, choices_->MakeRun(), choices_->IsContextReport() ? contextForm_.data() : nullptr);
    }).Execute();
}

void TfwRepManagerForm::ShowPopup(const TfwTreeListNode& node, const QPoint& at)
{
    const OfferedReport report = ReportOf(node);
    // Focusing the node makes the clicked report the current one, which the commands below read
    // from choices_. Folders, and users who may not administer, get no menu.
    if (report.repID.isEmpty() || !MayAdminister() || !node.Focus()) return;
    QMenu menu;
    if (OpenReportDesigner) {
        QAction* const design = menu.addAction(InLanguage("Návrhář sestav...", "Report designer..."), this, [this] {
            Guarded([this] { OpenReportDesigner(choices_->MakeRun(), choices_->IsContextReport() ? contextForm_.data() : nullptr); });
        });
        design->setObjectName("tbiDesign");
        // Reports that open a file keep the item, but greyed out.
        design->setEnabled(!IsFileReport(report.kind));
    }
    if (GetFormsSys().GetFormRegInfo(kAdministration).IsAvailable())
        menu.addAction(InLanguage("Otevři editor reportu", "Open the report editor"), this,
                [&] {
                    TfwParams params;
                    params.SetValue("LocateID", report.repID);
                    GetForms()->OpenForm(kAdministration, params);
                })
            ->setObjectName("tbiShowRepMan");
    menu.addAction(InLanguage("Zobrazit SQL...", "Show SQL..."), this, [this] { Guarded([this] { ShowSQL(); }); })
        ->setObjectName("tbiShowSQL");
    // Blocks until the menu closes, so the local report captured by reference above is still there
    // when its command runs.
    menu.exec(at);
}
