/*
 * Runs the screen on which a quarter's survey is chosen, built, corrected, checked and exported.
 * InitForm makes the shared ShownSurvey, the three lists and the bar; ApplyCallParams then selects
 * the latest quarter, and only that reads rows. Building and checking first settle pending
 * changes, then work on the tables and end in ReadLists, which reads the lists, links the findings
 * and updates the buttons. Two flags keep the screen's own changes of the combo and of the focus
 * from being taken for the user's.
 */
#include "surveys/screens/earnings_survey.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/db.h"
#include "exports/export.h"
#include "exports/screens/parts.h"
#include "exports/survey_documents.h"
#include "forms/modal_form.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/screens/month_detail.h"
#include "shell/guard.h"
#include <QScopedValueRollback>

TfrmExportISPVBase::~TfrmExportISPVBase()
{
    // The entries are null when InitForm ended early because there were no data.
    for (EditedGrid* const list : Lists())
        if (list) delete list->GetGrid().data(); // they tell the screen, which is gone
}

// Making it

bool TfrmExportISPVBase::InitForm(const TfwParams&)
{
    // Has to come first: OfferQuarters reads its info and the lists keep references to it. The
    // quarter starts with last 0, which SelectQuarter takes as "none shown yet". The callback uses
    // findings_, made further down, but runs only after a row is saved.
    shown_ = std::make_unique<ShownSurvey>(ShownSurvey{.info = GetFormInfo(), .quarter = {}, .saved = [this] {
                                                           findings_->Rows().Reopen(true);
                                                           UpdateButtons();
                                                       }});
    if (!OfferQuarters()) {
        FwMessageDlg(QStringLiteral("Pro dané období nejsou žádná data"), DialogType::Information);
        return false;
    }
    employer_ = std::make_unique<SurveyRows>(*this, *shown_, SurveyRows::Kind::Employer);
    employees_ = std::make_unique<SurveyRows>(*this, *shown_, SurveyRows::Kind::Employees);
    // Must be set before MakePart is called for it, since MakePart recognizes the protocol's page
    // by comparing with findings_.
    findings_ = std::make_unique<SurveyFindings>(*this, *shown_);
    auto* const split = new TfwSplitter(&Client());
    split->setOrientation(Qt::Vertical);
    Filled(Client()).addWidget(split);
    split->addWidget(MakePart(*split, "tabMI", "Údaje o organizační jednotce (MI)", *employer_));
    split->addWidget(MakePart(*split, "tabMP", "Údaje o zaměstnancích (MP)", *employees_));
    split->addWidget(MakePart(*split, "tabProtokol", "Protokol o kontrole", *findings_));
    const int line = fontMetrics().height();
    // Heights are counted in lines of text: at 16 pixels a line an employer gets 96, 384 and 144.
    // The survey of plants has more employer rows, so its first part is twice as high. The stretch
    // factor gives any further room to the employees.
    split->setSizes({line * (shown_->info.Consolidated ? 12 : 6), line * 24, line * 9});
    split->setStretchFactor(1, 1);
    NestBands();
    MakeBar();
    return true;
}

// Besides filling quarters_, decides whether the screen opens at all. An employer also needs a
// payslip between the start of the year and the end of the latest quarter; the survey of plants
// does without.
bool TfrmExportISPVBase::OfferQuarters()
{
    quarters_ = ListQuarters();
    if (quarters_.empty()) return false;
    return shown_->info.Consolidated
        || GetDB().Exists("vpaVyplPaska WHERE vpa_obdId BETWEEN @from AND @to", {{"from", Latest().YearStart()}, {"to", Latest().last}});
}

QWidget* TfrmExportISPVBase::MakePart(QWidget& parent, const char* name, const char* caption, EditedGrid& list)
{
    // A page control with a single page serves as a frame with a caption.
    auto* const pages = new TfwPageControl(&parent);
    pages->tabBar()->setFocusPolicy(Qt::NoFocus); // there is one
    TfwTabSheet* const page = AddSheet(*pages, name, caption);
    list.MakeGrid(*page);
    list.FwRows().InsertForbidden = list.FwRows().DeleteForbidden = true;
    Filled(*page).addWidget(list.GetGrid());
    RegisterGrids({list.GetGrid()});
    if (&list == findings_.get()) tabProtocol_ = page;
    return pages;
}

// Round those with the figures of the whole year
void TfrmExportISPVBase::NestBands()
{
    constexpr int kFixedBands = 2, kFirstOfYear = 3;
    TfwGridBands& bands = employees_->View().Bands;
    // Taken before Add, the count is also the index of the band to be added. The employees have
    // bands 0 to 5, so the new one is 6 and takes in 3, 4 and 5; 0 and 1 stay fixed at the left,
    // and 2 keeps its place at the top level.
    const int ofYear = bands.Count();
    for (int i = 0; i < kFixedBands; ++i) bands.Items(i).FixedKind = FixedKind::Left;
    bands.Add().Caption = QStringLiteral("Údaje v kumulaci od počátku roku");
    for (int i = kFirstOfYear; i < ofYear; ++i) bands.Items(i).BandIndex = ofYear;
}

void TfrmExportISPVBase::MakeBar()
{
    ChoiceBar bar(Client(), [](const QString&) { return nullptr; });
    cboObdobi_ = bar.Add("Období", Edit("TfwImageComboBoxProperties", "cboObdobi", {}), 100);
    cboObdobi_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) {
        // SelectQuarter sets the combo itself; isLoading_ stops that from starting another
        // selection.
        if (!isLoading_) Guarded([this] { SelectQuarter(int(cboObdobi_->EditValue().ToInt())); });
    };
    ShowQuarters();
    QBoxLayout& line = bar.AddButtons();
    btnSestavit_ = AddButton(line, *this, "btnSestavit", "&Sestavit", [this] { Build(); });
    btnSestavit_->setAutoDefault(true); // Enter presses it
    // Both boxes are disabled and only tell what "Sestavit" builds: for plants just the MI part.
    for (const auto& [name, caption, isBuilt] :
        {std::tuple("ckbMI", "sestavit M&I", true), {"ckbMP", "sestavit M&P", !shown_->info.Consolidated}}) {
        // The global Check makes a check box; without the colons the name would mean this class's
        // own step.
        CustomEdit* const box = bar.Add("", ::Check(name, caption), 90);
        box->SetEditValue(isBuilt);
        box->setEnabled(false);
    }
    QBoxLayout& end = bar.AddButtons();
    btnKontrola_ = AddButton(end, *this, "btnKontrola", "&Kontrola", [this] { Check(); });
    btnExport_ = AddButton(end, *this, "btnExport", "&Export", [this] { Export(); });
    bar.Finish();
}

bool TfrmExportISPVBase::ApplyCallParams(const TfwParams&, bool repeated)
{
    // A repeated call leaves the chosen quarter and the rows as they are.
    if (repeated) return true;
    // Done before the first read, and only for a user who may edit.
    if (IsEditable()) PurgeEarlierYears(shown_->info, quarters_);
    SelectQuarter(Latest().last);
    return true;
}

void TfrmExportISPVBase::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    if (employees_->Rows().IsEmpty())
        btnSestavit_->setFocus();
    else
        employees_->GetGrid()->setFocus();
}

void TfrmExportISPVBase::FormClosing()
{
    for (EditedGrid* const list : Lists()) list->Rows().Close();
}

// What it shows

void TfrmExportISPVBase::ShowQuarters()
{
    std::vector<ImageComboItem> items;
    // The value of an item is the quarter's last month, the same number that SelectQuarter looks
    // for.
    for (const Quarter& quarter : quarters_) items.push_back({quarter.last, quarter.Text()});
    dynamic_cast<TfwCustomImageComboBox&>(*cboObdobi_).GetProperties().Items = std::move(items);
}

// Does nothing for a quarter that is not offered or is shown already. If the user stays with
// unsaved changes, the combo goes back: with 202603 shown and 202606 picked, it returns to 202603.
// The quarter must be set before ReadLists, as the lists take it into their SQL.
void TfrmExportISPVBase::SelectQuarter(int last)
{
    const auto chosen = std::ranges::find(quarters_, last, &Quarter::last);
    if (chosen == quarters_.end() || last == shown_->quarter.last) return;
    const QScopedValueRollback loading(isLoading_, true);
    // At the first selection there is nothing to save, so nobody is asked.
    const bool mayLeave = shown_->quarter.last == 0 || CheckPendingChanges(true);
    if (mayLeave) shown_->quarter = *chosen;
    cboObdobi_->SetEditValue(shown_->quarter.last);
    if (mayLeave) ReadLists();
}

void TfrmExportISPVBase::ReadLists()
{
    const CursorGuard busy(CursorKind::Hourglass);
    for (EditedGrid* const list : Lists()) list->Read();
    // Every read leads the findings back to the main list of the survey. The buttons come last
    // because they depend on which lists are empty.
    LinkProtocol(shown_->info.Consolidated ? *employer_ : *employees_);
    UpdateButtons();
}

// The toolbar works on the list that has the focus.
bool TfrmExportISPVBase::FocusEntered(QWidget& control)
{
    if (!TfwMDIForm::FocusEntered(control)) return false;
    // A focus change caused from within this method passes straight through.
    if (followsFocus_ || IsClosing()) return true;
    const QScopedValueRollback follows(followsFocus_, true); // a question may move it
    for (EditedGrid* const list : Lists()) {
        if (!list->GetGrid()->isAncestorOf(&control) || GetMainGrid() == list->GetGrid()) continue;
        // The toolbar may refuse to leave the present grid. Then the focus goes back there and
        // false is returned. Going into the findings does not change whose findings they are,
        // hence the test before LinkProtocol.
        const bool mayLeave = ToolBar().SetGrid(list->GetGrid());
        if (!mayLeave)
            GetMainGrid()->setFocus(); // to what is still being typed
        else if (list != findings_.get())
            LinkProtocol(static_cast<SurveyRows&>(*list));
        UpdateToolbar();
        return mayLeave;
    }
    return true;
}

void TfrmExportISPVBase::LinkProtocol(SurveyRows& list)
{
    // Also spares the second read of the findings when the focus returns to the same list.
    if (linked_ == &list) return;
    linked_ = &list;
    const auto* const page = dynamic_cast<const TfwTabSheet*>(list.GetGrid()->parentWidget());
    tabProtocol_->SetCaption(QStringLiteral("Protokol o kontrole - %1").arg(page->Caption()));
    // From here on the findings follow the current row of that list through zpr_kdaId.
    findings_->FwRows().SetMasterDataSet(&list.FwRows(), "zpr_kdaId");
    findings_->Rows().Reopen(false);
}

void TfrmExportISPVBase::RefreshForm()
{
    if (CheckPendingChanges(true)) ReadLists();
}

void TfrmExportISPVBase::UpdateButtons()
{
    const QString rows = QString(shown_->info.TableName);
    // An employer's survey needs no total, so the flag is simply true. For plants it takes the
    // employer row with ispv_gzzId 0 in the shown quarter. UpdateActionStates and Build rely on
    // it.
    hasTotal_ = !shown_->info.Consolidated
        || GetDB().Exists(rows + " WHERE ispvTyp='I' AND ispv_gzzId=0 AND ispv_obdId=@last", {{"last", shown_->quarter.last}});
    btnKontrola_->setVisible(shown_->info.Consolidated || GetDB().Exists(rows + " WHERE ispvCorrect IS NULL"));
    UpdateToolbar();
}

void TfrmExportISPVBase::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    ToolBar().GetNewAction().SetVisible(false);
    ToolBar().GetDeleteAction().SetVisible(false);
    btnSestavit_->setEnabled(IsEditable());
    btnKontrola_->setEnabled(IsEditable());
    // Export needs rows in both lists as well as the total.
    btnExport_->setEnabled(IsEditable() && hasTotal_ && !employer_->FwRows().IsEmpty() && !employees_->FwRows().IsEmpty());
}

// Whoever sees the latest quarter goes on to the new one.
void TfrmExportISPVBase::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    // With unsaved input the screen stays as it is, with the old choice of quarters.
    if ((name != kMonthCalculated && name != kMonthChanged) || HasUnsavedInput()) return;
    const int before = Latest().last;
    const std::vector<Quarter> now = ListQuarters();
    if (now.empty() || now.back().last == before) return;
    quarters_ = now;
    // When 202606 joins 202603, whoever sees 202603 moves on and whoever sees 202512 stays, unless
    // that quarter is no longer offered.
    const bool goesOn =
        shown_->quarter.last == before || std::ranges::find(quarters_, shown_->quarter.last, &Quarter::last) == quarters_.end();
    {
        const QScopedValueRollback loading(isLoading_, true);
        ShowQuarters();
    }
    if (goesOn) SelectQuarter(Latest().last);
}

// Steps

void TfrmExportISPVBase::Build()
{
    if (!CheckPendingChanges(true)) return;
    // Decides whether to ask before replacing. For plants only the total counts as built; an
    // employer's hasTotal_ is always true, so there the employees are looked at.
    const bool isThere = shown_->info.Consolidated ? hasTotal_ : !employees_->Rows().IsEmpty();
    if (isThere && !ConfirmDataAgain()) return;
    BuildIspvData(shown_->info, shown_->quarter);
    ReadLists();
    (shown_->info.Consolidated ? employer_->GetGrid() : employees_->GetGrid())->setFocus();
}

void TfrmExportISPVBase::Check()
{
    if (!CheckPendingChanges(true)) return;
    CompleteCheckProtocol(shown_->info, shown_->quarter);
    // The check changes rows and findings in the database, so the lists have to be read again.
    ReadLists();
    employer_->GetGrid()->setFocus();
}

void TfrmExportISPVBase::Export()
{
    if (!CheckPendingChanges(true)) return;
    // Can stop only the survey of plants.
    if (!hasTotal_) {
        FwMessageDlg(QStringLiteral("Nenalezena věta \"CELKEM\" v tabulce \"MI\"!"), DialogType::Error);
        return;
    }
    EarningsNamespace(shown_->quarter.last); // nothing can leave without it
    // Asks only when an older quarter than the latest is to be sent.
    if (shown_->quarter.last != Latest().last && !Asks(QStringLiteral("Exportovat data za %1 ?").arg(shown_->quarter.Text()))) return;
    const FinishedExport finished = RunFormatExport({.group = "STATIS",
        .subgroup = "ISPV",
        .period = shown_->quarter.last,
        .central = shown_->info.Consolidated,
        .describe = [](int records) { // one of them is the employer
            // 121 records are announced as 120.
            return FillText("Export úspěšně dokončen,\r\rpřevedeno %d záznamů MP.", {records - 1});
        }});
    // An unfinished export that already got a batch must not leave it behind.
    if (!finished && finished.batchId) RemoveBatch(finished.batchId);
}
