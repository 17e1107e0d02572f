/*
 * Lists the reports in a grid, with the data sets and filters of one report as details below it,
 * and runs the commands that work on a report. Simple fields are edited in the rows; creating,
 * deleting, translating, importing and the dialogs go past them. Such commands first have pending
 * edits settled, check the right where an existing report is changed, and then reload the lists
 * and the report panel. A template file that was picked waits in file_ until its row is posted and
 * the transaction has succeeded. Work started from a grid or data set event is often put off with
 * Later(), so that the event can end first.
 */
#include "reports/designer/reports_page.h"
#include "admin/select_params.h"
#include "base/formats.h"
#include "base/system.h"
#include "controls/edit_kinds.h"
#include "controls/tree_popup_edit.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/forms.h"
#include "forms/translation.h"
#include "reports/designer/designer.h"
#include "reports/designer/import_workbooks.h"
#include "reports/designer/report_folders.h"
#include "reports/designer/report_texts.h"
#include "reports/designer/wizard.h"
#include "reports/manager/file_report.h"
#include "reports/manager/report_definitions.h"
#include "reports/manager/report_texts.h"
#include "reports/printing/rep_manager.h"
#include "reports/printing/sort_groups_editor.h"
#include "shell/guard.h"
#include <QFileInfo>
#include <QKeyEvent>
#include <QMenu>

namespace {

constexpr char kNoRight[] = "Nemáte právo upravovat aktuální sestavu.";

QString SelectReports()
{
    // repTempl only tells whether there is a template: null without one, 0 with one. Its content
    // isn't fetched for the list, and AskAboutFile() needs no more than this. The inner join on
    // _LangText leaves out a report that has no name in the current language.
    return QStringLiteral(
        "SELECT R.repID,R.rep_rptID,R.rep_otgID,R.rep_frmID,R.rep_folID,R.repExtInfo,R.repAvoidEditExport,CASE WHEN R.repTemplate IS NULL "
        "THEN NULL ELSE 0 END AS repTempl,rep_sqcID,R.repNote,R.repCreated,R.repCrtUser,R.repModified,R.repModUser,R.rep_pkgID,"
        "R.repDelUser,R.repLastUpdated,L.*,F.*,RT.rptName FROM [_Forms] F INNER JOIN [_Reports] R ON F.frmID=R.rep_frmID INNER JOIN "
        "[_ReportType] RT ON RT.rptID=R.rep_rptID INNER JOIN [_LangText] L ON F.frmID=L.lntObjectID WHERE L.lnt_obtID=%1 AND "
        "L.lnt_lngID=%2 AND R.repValid<>0 AND F.frmValid<>0")
        .arg(obt::kForm)
        .arg(GetApp().GetLanguageID());
}

QString SelectFilters()
{
    // The macro repID has to be set before this is read; ShowDetails() does so for the report that
    // is opened.
    return QStringLiteral("SELECT FLE.*,lntShortText,fltFilter,fltDefault,fltPublic,fltObjectID FROM _FilterExt FLE INNER JOIN _Filters ON "
                          "fltID=fleID INNER JOIN _LangText ON fltID=lntObjectID AND lnt_obtID=%1 AND lnt_lngID=%2 WHERE fltType=2 AND "
                          "fltValid<>0 AND fltObjectID=#repID# ORDER BY fleOrder,lntShortText")
        .arg(obt::kFilter)
        .arg(GetApp().GetLanguageID());
}

void Fix(TfwGridView& view, std::initializer_list<const char*> fields) // they tell, and are changed elsewhere
{
    // The columns are looked up by field and used unchecked, so they must have been added to the
    // view before.
    for (const char* const field : fields) view.GetColumnByFieldName(QString::fromLatin1(field))->Options.Editing = false;
}

bool EditSortGroups(const QString& repID) { return TfrmRepOrderBy(repID).Execute(); }

}

ReportsPage::ReportsPage(TfwMDIForm& form, CatalogueLists& lists)
    : CataloguePage("tabRep", InLanguage("Sestavy", "Reports"), form, lists)
    , grid_(new TfwGrid(this))
{
    grid_->setObjectName("grdRepMan");
    layout()->addWidget(grid_);
    // Has to come first: the views of the data sets and filters are hung below the grid's active
    // level, which is the one of the reports.
    MakeReports();
    dataSets_.SetUp(grid_->AddView("TfwGridDBTableView", "grdRepManDataSets", grid_->ActiveLevel()), lists_);
    dataSets_.view->Level()->Caption = InLanguage("Datové množiny", "Data sets");
    dataSets_.OnSaved = [this] { lists_.dataSets.data->Refresh(); };
    MakeFilters();
}

ReportsPage::~ReportsPage()
{
    delete grid_; // before the rows that it shows
}

// The lists

void ReportsPage::MakeReports()
{
    reports_.data = std::make_unique<TfwDataSet>(SelectReports(), TfwDataSetOptions{.table = "_Reports", .keyField = "repID"});
    reports_.data->InsertForbidden = reports_.data->DeleteForbidden = true; // more belongs to it than a row
    reports_.data->AddAutoFill("repLastUpdated", AutoFill::AlwaysNow, true);
    reports_.data->PrepareFields();
    IfwDEO& rows = reports_.Rows();
    rows.setObjectName("dstReports");
    rows.BeforeEdit = [](DataSet& report) { return ReadToEdit(report, "rep_otgID"); };
    reports_.data->BeforePostHook = [this](DataSet& report) { return BeforePost(report); };
    // A waiting file is stored under the name in repExtInfo, which LoadFile() has put into the
    // same row. Without one the report is merely stamped.
    rows.AfterPost = [this](DataSet& report) {
        const QString repID = report.Value("repID").ToText();
        file_ ? SaveTemplateFile(repID, report.Value("repExtInfo").ToText(), *file_) : StampReport(repID);
    };
    // Keeps the handler that was there and calls it first. After a failed transaction file_ stays,
    // so that another post can still store it. After a successful one it is dropped, and the rows
    // are read again later, unless the user is already editing by then.
    rows.AfterTransaction = [this, before = rows.AfterTransaction](bool done) {
        if (before) before(done);
        if (!done) return;
        file_.reset();
        Later(this, [this] {
            Guarded([this] {
                if (!reports_.Rows().IsEditing()) reports_.Rows().RefreshRecords(); // it may have got its first file
                ReloadReportPanel();
            });
        });
    };
    // Otherwise the file of the cancelled edit would be stored with the next report that is
    // posted.
    rows.AfterCancel = [this](DataSet&) { file_.reset(); };
    command_ = std::make_unique<CommandColumn>(rows, "repID", "rep_sqcID", "rep_otgID", qdKeyOptional);
    reports_.source.SetDataSet(&rows);

    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdRepManView");
    reports_.view = &view;
    AddColumns(view,
        {{"frmName", "Interní název", "Internal name", 120}, {"lntShortText", "Název", "User name", 270},
            {"rptName", "Druh", "Report type", 90}, {"rep_otgID", "Skupina", "Group", 80},
            {"repExtInfo", "Soubor", "Ext info", 130, "TfwMaskEditProperties"}, {"rep_folID", "Složka", "Folder", 130},
            {"rep_sqcID", "Příkaz SQL", "SQL Command", 100}, {"repNote", "Poznámka", "Note", 150},
            {"repAvoidEditExport", "Jen neměnné exporty", "Avoid Edit Export", 130, "TfwCheckBoxProperties"},
            {"rep_pkgID", "Balíček", "Package", 70, "TfwMaskEditProperties"}, {"repCreated", "Vytvořeno", "Created date", 120},
            {"repCrtUser", "Vytvořil", "Created by user", 130}, {"repModified", "Změněno", "Modified date", 120},
            {"repModUser", "Změnil", "Modified by user", 130}, {"repLastUpdated", "Poslední změna", "Last Updated", 120},
            {"rep_rptID", "Číslo druhu", "Type", 70}});
    view.GetColumnByFieldName("rep_rptID")->SetVisible(false);
    view.GetColumnByFieldName("lntShortText")->SetSortOrder(SortOrder::Ascending);
    Fix(view, {"frmName", "rptName", "rep_rptID", "repCreated", "repCrtUser", "repModified", "repModUser", "repLastUpdated"});
    SetLookup(*view.GetColumnByFieldName("rep_otgID"), lists_.objectGroups.source, "otgID", "otgName");
    view.GetColumnByFieldName("rep_otgID")->Options.Editing = MayChangeGroups();

    TfwGridColumn& folder = *view.GetColumnByFieldName("rep_folID");
    folder.SetPropertiesClass("TfwTreePopupEditProperties");
    auto& tree = dynamic_cast<TfwTreePopupEditProperties&>(folder.GetProperties());
    tree.ListSource = &lists_.folders.source;
    tree.KeyFieldNames = QStringLiteral("folID");
    tree.ListFieldNames = QStringLiteral("lntShortText");
    tree.ListParentFieldName = QStringLiteral("folParent_folID");
    tree.ClearKey = Qt::Key_Delete;
    tree.PopupWidth = 300;
    tree.PopupHeight = 300;

    fileButton_ = CreateEditProperties("TfwButtonEditProperties");
    fileButton_->ReadOnly = true;
    // Put off until the click has been handled, as loading a file changes the very cell whose
    // button was pressed.
    fileButton_->OnButtonClick = [this](CustomEdit&, int) { Later(this, [this] { Guarded([this] { AskAboutFile(); }); }); };
    view.GetColumnByFieldName("repExtInfo")->Options.ShowEditButtons = ShowEditButtons::Always;
    view.GetColumnByFieldName("repExtInfo")->OnGetProperties = [this](TfwGridColumn&, int record) {
        return IsFile(record) ? fileButton_.get() : nullptr;
    };
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int record) {
        // The SQL command and the file cell of a workbook or document stay usable without the
        // right: a file may still be saved to disk, and LoadFile() checks the right itself. The
        // other cells need the right for the group of their own record. The file cell of another
        // kind of report is passed over even with the right.
        if (cell.FieldName() == "rep_sqcID" || (cell.FieldName() == "repExtInfo" && IsFile(record))) return CellUse::Typed;
        return cell.FieldName() != "repExtInfo" && MayChange(reports_.Rows(), "rep_otgID", record) ? CellUse::Typed : CellUse::Passed;
    };
    view.OnCellDblClick = [this](TfwGridView&, const GridCell&) {
        Later(this, [this] { Guarded([this] { Build(); }); });
        return true;
    };
    view.OnDetailExpanding = [this](TfwGridView&, int) { return ShowDetails(); };
    FollowMasters(view);
    view.DataController.SetDataSource(&reports_.source);
    view.Controller.SetFocusedItem(view.GetColumnByFieldName("lntShortText")); // what may be typed in shipped reports is far to the right
}

void ReportsPage::MakeFilters()
{
    filters_.data = std::make_unique<TfwDataSet>(SelectFilters(), TfwDataSetOptions{.table = "_FilterExt", .keyField = "fleID"});
    filters_.data->InsertForbidden = filters_.data->DeleteForbidden = true;
    filters_.data->AddAutoFill("fleLastUpdated", AutoFill::AlwaysNow);
    filters_.Rows().setObjectName("dstFiltersOfReport");
    // A filter has no right of its own; the one for the report above it counts.
    filters_.Rows().BeforeEdit = [this](DataSet&) { return MayChangeReport(); };
    filters_.Rows().AfterPost = [this](DataSet& filter) {
        // The report is taken from the filter that was posted, so the stamp doesn't depend on
        // which report is current.
        StampReport(filter.Value("fltObjectID").ToText());
        Later(this, [] { Guarded([] { ReloadReportPanel(); }); });
    };
    filters_.source.SetDataSet(&filters_.Rows());

    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdRepManFilters", grid_->ActiveLevel());
    filters_.view = &view;
    view.Level()->Caption = InLanguage("Filtry", "Filters");
    AddColumns(view,
        {{"fleHidden", "Skrytý", "Hidden", 60, "TfwCheckBoxProperties"}, {"fleOrder", "Pořadí", "Order", 60},
            {"lntShortText", "Název", "Name", 200}, {"fltFilter", "Podmínka", "Condition", 320, "TfwMaskEditProperties"},
            {"fltDefault", "Výchozí", "Default", 70, "TfwCheckBoxProperties"},
            {"fltPublic", "Veřejný", "Public", 70, "TfwCheckBoxProperties"}});
    Fix(view, {"lntShortText", "fltFilter", "fltDefault", "fltPublic"});
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn&, int) { return MayChangeReport() ? CellUse::Typed : CellUse::Passed; };
    view.DataController.SetDataSource(&filters_.source);
}

void ReportsPage::ArrangeColumns()
{
    for (int i = 0; i < reports_.view->ItemCount(); ++i) reports_.view->Items(i).HeaderAlignmentHorz = HeaderAlign::Left;
    command_->SetUp(*reports_.view);
    dataSets_.ShowCommandButtons();
}

bool ReportsPage::ShowDetails()
{
    // False keeps the details closed. Pending edits are settled first, since the details are read
    // from the database for the report that is current afterwards.
    if (!Settle(true) || !HasReport()) return false;
    const QString report = GetDB().FormatString(Report());
    // Both queries get the quoted key before they are read; a level left out here would go on
    // showing the report opened before.
    for (LevelRows* const level : std::initializer_list<LevelRows*>{&dataSets_, &filters_}) {
        level->Rows().SetMacro("repID", report);
        level->data->Refresh(false);
    }
    grid_->ActiveLevel()->SetActiveDetail(dataSets_.view->Level());
    Later(this, [this] { // the details are there once the grid has found room for them
        Later(this, [this] {
            if (TfwGridSite* const details = grid_->SiteOf(*dataSets_.view)) details->setFocus();
        });
    });
    return true;
}

// What they show

void ReportsPage::Open(const QString& repID)
{
    // The details belong to the report that was opened, so they are closed before the rows under
    // them are replaced.
    reports_.view->DataController.CloseDetail();
    reports_.data->Refresh();
    // Without a key, or when the report is no longer in the list, the first row becomes current.
    if (repID.isEmpty() || !reports_.Rows().Locate("repID", {repID})) reports_.view->Controller.GoToFirst();
}

void ReportsPage::Enter()
{
    reports_.view->DataController.CloseDetail();
    reports_.data->Refresh();
}

void ReportsPage::Reload()
{
    const std::unique_ptr<ListControl> list = MakeListControl(grid_);
    // The position has to be taken before the details are closed and the rows replaced; afterwards
    // there is nothing left to take it from.
    const std::function<void()> restorePosition = list->SavePosition();
    reports_.view->DataController.CloseDetail();
    reports_.data->Refresh();
    restorePosition();
    FocusGrid();
    ReloadReportPanel();
    form_.UpdateToolbar();
}

void ReportsPage::ReportChanged(const QString& repID)
{
    // Edits are posted only if they are in the report that was changed elsewhere. If a row is
    // still being edited after that, be it another report or a refused post, nothing is reloaded,
    // so what was typed isn't lost.
    if (Report() == repID) reports_.Rows().PostIfEditing();
    if (!reports_.Rows().Active() || reports_.Rows().IsEditing()) return;
    Reload();
}

// Records

bool ReportsPage::BeforePost(DataSet& report)
{
    // The row is still open for editing here, so these values are written by the same post. The
    // name comes from _LangText and has its own date, which moves only when the name itself was
    // changed.
    report.SetValue("repModUser", GetApp().GetUserName());
    report.SetValue("repModified", DateTime::Now());
    if (report.FieldByName("lntShortText").IsChanged()) report.SetValue("lntLastUpdated", DateTime::Now());
    command_->Save();
    return true;
}

void ReportsPage::Show(const QString& repID)
{
    // The general list of data sets comes first, because a new or imported report may have brought
    // some that the details look up.
    lists_.dataSets.data->Refresh();
    Open(repID);
    FocusGrid();
    ReloadReportPanel();
    form_.UpdateToolbar();
}

void ReportsPage::NewRecord()
{
    if (!form_.CheckPendingChanges(true)) return;
    const QString report = AddReport(Report());
    if (report.isEmpty()) return;
    Show(report);
    // Opens the designer at once for a report with a layout. For workbooks and the other kinds
    // Build() does nothing, and the new report just stays selected.
    Build();
}

void ReportsPage::EditRecord()
{
    // The conditions run from left to right: edits are settled, then the right is checked, and
    // only then does the dialog open. If it changes nothing, the lists aren't read again.
    if (form_.CheckPendingChanges(true) && MayChangeReport() && EditReport(Report())) Show(Report());
}

// Nobody else waits while the questions are read.
void ReportsPage::DeleteRecord()
{
    if (!form_.CheckPendingChanges(true) || !MayChangeReport()) return;
    const QString repID = Report();
    const bool isShipped = GetDB().Exists("_Shipped WHERE shpTable='_Reports' AND shpID=@id", {{"id", repID}});
    const QString sure = QStringLiteral("Skutečně si přejete smazat tuto položku?")
        + (isShipped ? InLanguage("\r\nSestava patří k programu a žádná nová verze ji nevrátí.",
               "\r\nThe report belongs to the program, and no new version brings it back.")
                     : QString());
    // A shipped report is asked about even when the setting for confirming deletions is off; one
    // of the user's own is then deleted without this question.
    if ((isShipped || GetDB().GetConfirmDelete()) && !ConfirmRisk(sure)) return;
    // Taken while the row still exists, to have a neighbour to go to after the deletion.
    const Variant next = reports_.KeyBeside();
    QStringList dataSets = ReadOwnDataSets(repID);
    const QString question = QStringLiteral("Některé datasety nejsou použity v žádné sestavě. Přejete si je smazat?");
    // A no here keeps the data sets only; the report itself is still deleted.
    if (!dataSets.isEmpty() && !ConfirmRisk(question)) dataSets.clear();
    {
        const CursorGuard cursor(CursorKind::Hourglass);
        DeleteReport(repID, dataSets);
        lists_.dataSets.data->Refresh();
    }
    Reload();
    // Comes after Reload(), which restores a position of its own and would undo the move.
    reports_.Rows().Locate("repID", {next});
}

void ReportsPage::EditLangText()
{
    if (!form_.CheckPendingChanges(true) || !MayChangeReport()) return;
    if (!GetForms()->EditRowLangTexts(reports_.view->DataController, obt::kForm, "rep_frmID")) return;
    StampReport(Report());
    Reload();
}

void ReportsPage::TranslatePanel()
{
    if (!form_.CheckPendingChanges(true) || !MayChangeReport()) return;
    const DataSet& rows = reports_.Rows();
    const int form = rows.FieldByName("rep_frmID").Index();
    MemTable changeable;
    changeable.Define({{"rep_frmID", FieldType::String, 32}});
    changeable.Open();
    // Only the reports whose group the user may change are offered for translation. They are
    // collected in a table in memory by record number, so the current report stays current.
    for (int row = 0; row < rows.RecordCount(); ++row)
        if (MayChange(rows, "rep_otgID", row)) changeable.AppendRow({rows.ValueAt(row, form)});
    changeable.Resync();
    GetForms()->ShowTranslationPanel(changeable, obt::kForm, TranslatedTexts::ShortcutAndName, "rep_frmID");
    Reload();
}

void ReportsPage::keyPressEvent(QKeyEvent* event)
{
    const TfwGridColumn* const cell = reports_.view->Controller.FocusedItem();
    // Delete empties the folder only in the list of reports, on the folder cell and without Shift,
    // Ctrl or the like. In all other cases the key goes on to the base class.
    const bool isFolder = FocusedRows() == &reports_ && cell && cell->FieldName() == "rep_folID" && cell->CanEdit();
    if (event->key() != Qt::Key_Delete || event->modifiers() != Qt::NoModifier || !isFolder || !MayChangeReport())
        return CataloguePage::keyPressEvent(event);
    Guarded([this] {
        // A row already being edited isn't opened again, and if Edit() is refused the folder stays
        // as it is.
        if (reports_.Rows().IsEditing() || reports_.Rows().Edit()) reports_.Rows().SetValue("rep_folID", {});
    });
}

// The files of workbooks and letters

bool ReportsPage::IsFile(int record) const
{
    const DataSet& rows = reports_.Rows();
    // Callers pass RecNo() - 1, which is -1 when RecNo() is 0, so a number outside the rows has to
    // give false rather than be read.
    if (record < 0 || record >= rows.RecordCount()) return false;
    const qint64 kind = rows.ValueAt(record, rows.FieldByName("rep_rptID").Index()).ToInt();
    return kind == kWorkbookReport || kind == kDocumentReport;
}

bool ReportsPage::HasLayout() const
{
    constexpr int kLastKind = 3; // of those that are printed; the others are files and tables
    return HasReport() && reports_.Rows().Value("rep_rptID").ToInt() <= kLastKind;
}

void ReportsPage::AskAboutFile()
{
    if (!HasReport()) return;
    const bool isWorkbook = reports_.Rows().Value("rep_rptID") == kWorkbookReport;
    const QString load = isWorkbook ? InLanguage("Načíst soubor Excelu", "Load Excel file")
                                    : InLanguage("Načíst soubor Wordu", "Load Word file"),
                  save = isWorkbook ? InLanguage("Uložit soubor Excelu", "Save Excel file")
                                    : InLanguage("Uložit soubor Wordu", "Save Word file");
    QMenu menu;
    QAction* const loads = menu.addAction(load + "...");
    QAction* const saves = reports_.Rows().Value("repTempl").IsNull() ? nullptr : menu.addAction(save + "...");
    menu.setActiveAction(loads);
    // RecNo() counts from 1 and the grid from 0: the fifth record is record 4 there.
    const int record = reports_.Rows().RecNo() - 1;
    const QRect cell = grid_->Site()->CellRect(record, reports_.view->GetColumnByFieldName("repExtInfo"));
    const QAction* const chosen = menu.exec(grid_->Site()->viewport()->mapToGlobal(cell.bottomLeft()));
    if (chosen && chosen == loads) LoadFile(isWorkbook, load);
    // The test for null matters: without a stored template saves is null, and a dismissed menu
    // returns null too, so a mere comparison would take that for a choice to save.
    if (chosen && chosen == saves) SaveFile(isWorkbook, save);
}

namespace {
QString FilesOf(bool isWorkbook)
{
    return isWorkbook ? QStringLiteral("Excel (*.xls,*.xlsx,*.xlsm)|*.xls;*.xlsx;*.xlsm") : QStringLiteral("Word (*.docx)|*.docx");
}
}

void ReportsPage::LoadFile(bool isWorkbook, const QString& title)
{
    if (!MayChangeReport()) return void(FwMessageDlg(kNoRight, DialogType::Warning));
    const QString name = GetObserver().AskFile({.filter = FilesOf(isWorkbook), .title = title});
    if (name.isEmpty()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const QByteArray content = ReadFile(name);
    // Checked before the row is touched: an exception from here leaves both the row and file_ as
    // they were.
    CheckTemplateFile(Report(), content);
    IfwDEO& report = reports_.Rows();
    if (!report.IsEditing() && !report.Edit()) return;
    report.SetValue("repExtInfo", QFileInfo(name).fileName());
    report.SetModified(); // also when the new file is called like the one before
    // Kept in memory only. The hook after the post writes it, and cancelling the edit drops it.
    file_ = content;
}

void ReportsPage::SaveFile(bool isWorkbook, const QString& title) const
{
    // Read before the dialog opens, because the stored name is proposed there. An empty answer
    // means that nothing is written.
    const TemplateFile stored = ReadTemplateFile(Report());
    const QString name = GetObserver().AskFile({.save = true, .filter = FilesOf(isWorkbook), .folder = stored.name, .title = title});
    if (!name.isEmpty()) WriteFile(name, stored.content);
}

// Actions

void ReportsPage::UpdateActions()
{
    const LevelRows* const focused = FocusedRows();
    // With no focused rows the page counts as being on the list of reports, so a new report can be
    // made even while the list is empty.
    const bool isOnList = !focused || focused == &reports_, mayChange = MayChangeReport();
    Offer("actNew", isOnList);
    Offer("actEdit", mayChange);
    Offer("actSave", true);
    Offer("actCancel", IsEditing());
    Offer("actDelete", mayChange && isOnList);
    Offer("actBuild", mayChange && HasLayout());
    for (const char* const action : {"actRepSelectParams", "actRepOrderBy", "actRepLocalization", "actEditLangText", "actTranslatePanel"})
        Offer(action, mayChange);
    for (const char* const action : {"actRepFolders", "actRepImportXls"}) Offer(action, true);
    Offer("actCopyAndReplaceDataset", mayChange && focused == &dataSets_ && dataSets_.HasRecord());
}

bool ReportsPage::Run(const QString& action)
{
    const auto is = [&](const char* name) { return action.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0; };
    if (is("actBuild"))
        Build();
    else if (is("actRepSelectParams"))
        RunDialog(SelectParams);
    else if (is("actRepOrderBy"))
        RunDialog(EditSortGroups);
    else if (is("actRepLocalization"))
        RunDialog(AskAndLocalizeReport);
    else if (is("actRepFolders"))
        EditFolders();
    else if (is("actRepImportXls"))
        Import();
    else if (is("actCopyAndReplaceDataset"))
        CopyAndReplaceDataSet();
    else
        return false;
    return true;
}

void ReportsPage::RunDialog(bool (*dialog)(const QString& repID))
{
    // The dialog gets nothing but the key and so works on what is stored; pending edits have to be
    // written first. False from it means no change, and then there is neither a stamp nor a
    // reload.
    if (!form_.CheckPendingChanges(true) || !MayChangeReport() || !dialog(Report())) return;
    StampReport(Report());
    Reload();
}

void ReportsPage::Build()
{
    if (HasLayout() && form_.CheckPendingChanges(true)) OpenDesigner(Value("frmName"));
}

void ReportsPage::EditFolders()
{
    if (!form_.CheckPendingChanges(true)) return;
    TfrmFolders dialog;
    dialog.Execute();
    // Asks the dialog itself, not the result of Execute(), whether folders were changed. Their
    // list is refreshed before the reports, whose folder column looks its names up there.
    if (!dialog.IsChanged()) return;
    lists_.folders.data->Refresh();
    Reload();
}

void ReportsPage::Import()
{
    if (!form_.CheckPendingChanges(true)) return;
    const QString imported = ImportWorkbooks();
    if (imported.isEmpty()) return;
    // The report is shown before its texts are made, so it is already in the list if the next step
    // fails.
    Show(imported);
    LocalizeReport(imported); // its queries may run on databases that aren't there now
}

void ReportsPage::CopyAndReplaceDataSet()
{
    if (!form_.CheckPendingChanges(true) || !MayChangeReport() || !dataSets_.HasRecord()) return;
    const QString set = dataSets_.Rows().Value("dstID").ToText(), report = Report();
    const QString name = AskDataSetName(FreeDataSetName(dataSets_.Rows().Value("dstName").ToText()));
    if (name.isEmpty()) return;
    QString copy;
    // Replacing and renaming share one transaction, so that a failed renaming doesn't leave the
    // copy in the report under another name. The key of the copy is needed again below to find its
    // row.
    GetDB().RunInTransaction([&] {
        copy = ReplaceDataSetByCopy(set, report);
        RenameDataSetInReport(copy, name, report);
        return true;
    });
    // The rows haven't been refreshed yet and still hold the old name, so this has to stay ahead
    // of the refresh below.
    FollowRenamedSet(dataSets_.Rows().Value("dstName").ToText(), name, report);
    // Looks for data sets of this report that still name the replaced one as their parent. If B
    // hangs on A and A is replaced by its copy, B may still point to A, which the report no longer
    // uses; the user is told to check such links.
    if (GetDB().Exists("_DataSets INNER JOIN _Reports2DataSets ON rep2dst_dstID=dstID WHERE "
                       "dstParent_dstID=@set AND rep2dst_repID=@report AND rep2dstValid<>0 AND dstValid<>0",
            {{"set", set}, {"report", report}}))
        FwMessageDlg(QStringLiteral("Zkontrolujte vazby datových množin použitých v sestavě.\r\nNěkteré z nich odkazují původní datové "
                                    "množiny, které již v sestavě nejsou používány."),
            DialogType::Warning);
    if (IsFile(reports_.Rows().RecNo() - 1)) FwMessageDlg(kCheckTemplate, DialogType::Warning);
    lists_.dataSets.data->Refresh();
    dataSets_.data->Refresh();
    // The refresh has read the rows anew, so the copy is looked up by its key to make it current
    // in place of the set it replaced.
    dataSets_.Rows().Locate("dstID", {copy});
    reports_.Rows().RefreshRecords();
}
