/*
 * Shows the text items of the current report in a grid, where they can be renamed, added, deleted
 * and translated. The reports page supplies both the report and the right to change it, so Enter()
 * loads the items anew: another report may have become current since. What is typed goes through
 * the hooks of the rows, which refuse edits without the right and stamp the report after a post or
 * a deletion. The dialogs write past the rows, so pending edits are settled before them and
 * Changed() reads the codes and rows again after them.
 */
#include "reports/designer/report_texts.h"
#include "base/formats.h"
#include "core/db.h"
#include "forms/forms.h"
#include "forms/translation.h"
#include "reports/designer/reports_page.h"
#include "reports/manager/report_definitions.h"
#include "reports/manager/report_texts.h"
#include "reports/printing/text_editors.h"

ReportTextsPage::ReportTextsPage(TfwMDIForm& form, CatalogueLists& lists, ReportsPage& reports)
    : CataloguePage("tabLang", InLanguage("Jazyky", "Languages"), form, lists)
    , reports_(reports)
    , grid_(new TfwGrid(this))
{
    grid_->setObjectName("grdFormControls");
    layout()->addWidget(grid_);
    rows_.data = std::make_unique<TextItems>(TextItemsOf::Report);
    IfwDEO& items = rows_.Rows();
    items.setObjectName("dstReportTexts");
    items.BeforeEdit = items.BeforeInsert = items.BeforeDelete = [this](DataSet&) { return reports_.MayChangeReport(); };
    items.AfterPost = items.AfterDelete = [this](DataSet&) { StampReport(reports_.Report()); };
    rows_.source.SetDataSet(&items);

    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdFormControlsView");
    rows_.view = &view;
    AddColumns(view,
        {{"ShortText", "Text", "Text", 200}, {"lntShortText", "Popisek", "Caption", 330},
            {"frcFieldName", "Název prvku", "Field Name", 220}, {"frc_iryLook", "Sdílený popisek", "Repository", 180},
            {"frcVisible", "Viditelný", "Visible", 70, "TfwCheckBoxProperties"}});
    view.GetColumnByFieldName("ShortText")->SetVisible(false); // only sorts: the caption that is being typed stays in its row
    view.GetColumnByFieldName("ShortText")->SetSortOrder(SortOrder::Ascending);
    view.GetColumnByFieldName("lntShortText")->Options.Sorting = false;
    view.OptionsSelection.MultiSelect = true;
    view.OptionsData.Appending = true;
    Items().SetUp(view, form);
    // Wraps the handler that SetUp() has just installed, so this has to come after SetUp().
    // Without the right each cell is passed over; with it the earlier handler decides.
    view.OnGetCellUse = [this, use = view.OnGetCellUse](TfwGridView& shown, TfwGridColumn& cell, int record) {
        return reports_.MayChangeReport() ? use(shown, cell, record) : CellUse::Passed;
    };
    view.DataController.SetDataSource(&rows_.source);
}

ReportTextsPage::~ReportTextsPage()
{
    delete grid_; // before the rows that it shows
}

void ReportTextsPage::Enter()
{
    // The items hang on the key of the report's form, rep_frmID, not on repID. TranslatePanel()
    // filters by the same key.
    Items().Load(reports_.Value("rep_frmID"));
    rows_.view->Controller.GoToFirst();
}

void ReportTextsPage::UpdateActions()
{
    const bool mayChange = reports_.MayChangeReport(), hasItem = mayChange && rows_.HasRecord();
    const bool isSettled = hasItem && !rows_.Rows().IsEditing();
    Offer("actNew", mayChange);
    Offer("actSave", mayChange);
    Offer("actCancel", IsEditing());
    Offer("actDelete", hasItem);
    // A row with IsRtl set opens the editor for long texts whatever its code; another row only
    // when frcIryCode is null, that is when it doesn't take its caption from the repository.
    Offer("actEditLangText", isSettled && (rows_.Rows().Value("IsRtl").ToBool() || rows_.Rows().Value("frcIryCode").IsNull()));
    Offer("actTranslatePanel", isSettled);
    Offer("actRepLocalization", mayChange);
    Offer("actSwitchToRepository", isSettled);
}

bool ReportTextsPage::Run(const QString& action)
{
    const auto is = [&](const char* name) { return action.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0; };
    if (!is("actRepLocalization") && !is("actSwitchToRepository")) return false;
    // Returns true although nothing was run: the action is this page's own and has been dealt
    // with, while false means that it isn't known here.
    if (!form_.CheckPendingChanges(true) || !reports_.MayChangeReport()) return true;
    if (is("actSwitchToRepository"))
        SwitchSelected();
    else if (AskAndLocalizeReport(reports_.Report()))
        Changed();
    return true;
}

QStringList ReportTextsPage::SelectedItems() const
{
    // The column is looked up once and the values are read by record number, so the current row
    // stays where it is.
    const int key = rows_.Rows().FieldByName("frcID").Index();
    QStringList items;
    for (const int record : rows_.view->DataController.SelectedRecords()) items.append(rows_.Rows().ValueAt(record, key).ToText());
    return items;
}

void ReportTextsPage::SwitchSelected()
{
    QStringList items = SelectedItems();
    // With nothing selected the current row counts as the selection. If there is no row either,
    // the list goes on empty.
    if (items.isEmpty() && rows_.HasRecord()) items.append(rows_.Rows().Value("frcID").ToText());
    if (!SwitchToRepository(items)) return;
    StampReport(reports_.Report());
    Changed();
}

void ReportTextsPage::Changed()
{
    Items().RefreshLookups(); // there may be new codes
    Items().Refresh();
    form_.UpdateToolbar();
}

void ReportTextsPage::NewRecord()
{
    grid_->setFocus();
    // The row being edited is settled before another is appended; if that fails, the user stays in
    // it.
    if (Settle(true) && reports_.MayChangeReport()) rows_.Rows().AppendRecord();
}

void ReportTextsPage::DeleteRecord()
{
    // The qualified name switches virtual dispatch off: TfwMDIForm's own deletion runs, not an
    // override in the class of the form.
    if (reports_.MayChangeReport()) form_.TfwMDIForm::DeleteRecord();
}

void ReportTextsPage::EditLangText()
{
    if (!form_.CheckPendingChanges(true) || !reports_.MayChangeReport() || !rows_.HasRecord()) return;
    // IsRtl picks the editor: long texts have one of their own, captions go through the general
    // one for language texts. Both tell whether to stamp and reload.
    const bool isChanged = rows_.Rows().Value("IsRtl").ToBool()
        ? EditLongTexts()
        : GetForms()->EditRowLangTexts(rows_.view->DataController, obt::kFormControl, "frcID");
    if (!isChanged) return;
    StampReport(reports_.Report());
    Changed();
}

bool ReportTextsPage::EditLongTexts()
{
    const QString item = rows_.Rows().Value("frcID").ToText();
    TfwRtfMultiLangEditor editor;
    editor.RichText = rows_.Rows().Value("IsRTF").ToBool();
    QMap<int, QString> texts = ReadLongTexts(item);
    for (auto text = texts.cbegin(); text != texts.cend(); ++text) editor.SetText(text.key(), text.value());
    if (!editor.Execute()) return false;
    // Emptied before it is filled from the editor, so a language that the editor no longer lists
    // isn't handed on with its old text.
    texts.clear();
    for (const TfwTextItem& text : editor.Items()) texts.insert(text.language, text.text);
    SaveLongTexts(item, texts);
    return true;
}

// Of several selected items, else of all. What they don't say themselves isn't translated here.
void ReportTextsPage::TranslatePanel()
{
    if (!form_.CheckPendingChanges(true) || !reports_.MayChangeReport()) return;
    QStringList selected;
    for (const QString& item : SelectedItems()) selected.append(GetDB().FormatString(item));
    // Takes valid items with neither a repository code nor long texts. The list of keys is added
    // from two selected rows on: with three selected only those three are offered, with one or
    // none the whole report is.
    const std::unique_ptr<IfwDEO> items =
        GetDB().CreateDS("SELECT frcID FROM _FormControls WHERE frcValid<>0 AND frcIryCode IS NULL AND NOT EXISTS(SELECT * FROM "
                         "_ReportTextsLang WHERE rtl_frcID=frcID) AND frc_frvID="
            + GetDB().FormatString(reports_.Value("rep_frmID"))
            + (selected.size() > 1 ? " AND frcID IN (" + selected.join(',') + ')' : QString()) + " ORDER BY frcFieldName");
    items->Open();
    if (!GetForms()->ShowTranslationPanel(*items, obt::kFormControl, TranslatedTexts::All, "frcID")) return;
    StampReport(reports_.Report());
    Changed();
}

bool AskAndLocalizeReport(const QString& repID)
{
    const QString question = QStringLiteral("Skutečně si přejete provést tuto akci?");
    if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return false;
    LocalizeReport(repID);
    FwMessageDlg(QStringLiteral("Akce úspěšně dokončena."), DialogType::Information);
    return true;
}
