/*
 * Keeps one employment's open month on the screen: the typed rows, piece work and unplanned
 * absence on input pages, then what the check or the payroll run makes of them. OpenMesic takes
 * the employment from the container and hands it to each part; employment_ holds it for the
 * buttons, and 0 means that there is none. The check, the run, the top-up, the protocol and the
 * notes start only after CheckPendingChanges, which stores the absence too, so they work from what
 * is in the database.
 */
#include "payroll/monthly/employment_month.h"
#include "controls/button.h"
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/screen_controls.h"
#include "payroll/registers/hours_top_up.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/payroll_run.h"
#include "payroll/screens/wage_history.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QScopedValueRollback>

namespace {

constexpr char kNotesAction[] = "actMdaPoznamkaVP", kNotesForm[] = "frmPelgarZpravyVP";

// Asks the database only if the parameter is on. The tens of the profession's code decide: 34 / 10
// floors to 3 and counts, 27 gives 2 and doesn't.
bool IsPieceWorkUsed()
{
    return GetPayrollParameter(payroll::parameter::pieceWork).ToBool()
        && GetDB().Exists("saaProfese P, cisCisel C WHERE P.saaZv_cisId=C.cisId AND FLOOR(C.cisNumKod/10) IN (1,3)");
}

}

TfrmPracPomerMesData::TfrmPracPomerMesData(const FormCreation& creation)
    : TfrmUVPDetailBase(creation)
    , inputs_(*this)
    , pieceWork_(*this)
{
}

// Making it

bool TfrmPracPomerMesData::InitForm(const TfwParams& params)
{
    // MakeInputPages reads both flags, so they are settled before the base's InitForm.
    hasPieceWork_ = IsPieceWorkUsed();
    hasAbsencePanel_ = ShdGlob().Customer().loyaltyBonus && GetPayrollParameter(payroll::parameter::loyaltyBonusLimit).ToDouble() > 0;
    return TfrmUVPDetailBase::InitForm(params);
}

void TfrmPracPomerMesData::MakeInputPages()
{
    auto* const content = new QWidget(this);
    auto* const rows = new QVBoxLayout(content);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    if (hasAbsencePanel_) rows->addWidget(&MakeAbsencePanel());
    inputs_.MakeGrid(*content);
    rows->addWidget(inputs_.GetGrid());
    // OpenMesic and TopUpHours come back to index 0 for typing, so this page has to stay the
    // first.
    AddPage("tabMDA", "Pořizování dat", *content);
    RegisterGrids({inputs_.GetGrid()});
    inputs_.FitColumns();
    // Without piece work its grid is never made; OpenMesic and FormClosing ask the same flag
    // before they touch its rows.
    if (hasPieceWork_) {
        pieceWork_.MakeGrid(Pages());
        AddPage("tabMDU", "Úkolové výdělky", *pieceWork_.GetGrid());
        RegisterGrids({pieceWork_.GetGrid()});
        pieceWork_.FitColumns();
    }
    MakeButtons();
}

// Beside the tabs: they work on every page, and take no room from the rows.
void TfrmPracPomerMesData::MakeButtons()
{
    auto* const bar = new QWidget(&Pages());
    auto* const buttons = new QHBoxLayout(bar);
    buttons->setContentsMargins(0, 0, 4, 1);
    buttons->setSpacing(4);
    const auto add = [&](const char* name, const char* caption, void (TfrmPracPomerMesData::*work)()) {
        auto* const button = new TfwButton(QString::fromUtf8(caption), bar);
        button->setObjectName(name);
        button->setFocusPolicy(Qt::NoFocus); // the cell that is being typed into keeps it
        // An exception must not leave a Qt slot, so the work runs inside Guarded.
        connect(button, &QAbstractButton::clicked, this, [this, work] { Guarded([&] { (this->*work)(); }); });
        buttons->addWidget(button);
    };
    add("btnKontrola", "&Kontrola", &TfrmPracPomerMesData::Check);
    add("btnVypocet", "&Výpočet", &TfrmPracPomerMesData::Calculate);
    // ShowProtocol calls ShowRunProtocol without asking again whether it is set; this condition is
    // what keeps it from being reached by the button otherwise.
    if (ShowRunProtocol) add("btnProtokol", "&Protokol (pam652)", &TfrmPracPomerMesData::ShowProtocol);
    if (ShdGlob().Customer().topsUpHours) add("btnMorvik", "&Dopočet hodin", &TfrmPracPomerMesData::TopUpHours);
    if (ShdGlob().Customer().hasPayHistory || GetApp().IsDeveloperMode())
        add("btnUVPHistorie", "&Historie", &TfrmPracPomerMesData::ShowHistory);
    Pages().setCornerWidget(bar);
}

// Opening

TfrmUVPDetailBase::MonthKeys TfrmPracPomerMesData::GetMonthKeys() const
{
    if (!Container()) throw Error(QStringLiteral("Formulář není FormContainer"));
    return {FieldValueOrNull(*Container(), "kdaId"), ShdGlob().CurrentPeriod().obdId};
}

bool TfrmPracPomerMesData::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // FormClosing removes the callback with the same name, object and method, so that the
    // container doesn't call a closed form.
    if (Container()) Container()->Params().AddCallback("AfterMasterChange", this, &TfrmPracPomerMesData::TakeDefaults);
    return TfrmUVPDetailBase::ApplyCallParams(params, repeated);
}

void TfrmPracPomerMesData::FormClosing()
{
    if (Container()) Container()->Params().RemoveCallback("AfterMasterChange", this, &TfrmPracPomerMesData::TakeDefaults);
    // Without a grid there is nothing to post or close. Otherwise posting comes first, as it needs
    // the rows open.
    if (inputs_.GetGrid()) {
        CheckPendingChanges(false);
        inputs_.FwRows().Close();
        if (hasPieceWork_) pieceWork_.FwRows().Close();
    }
    TfrmUVPDetailBase::FormClosing();
}

void TfrmPracPomerMesData::ActionNotify(const QString& name, const std::any& data)
{
    TfrmUVPDetailBase::ActionNotify(name, data);
    if (name == "can_AfterLocalize") inputs_.ApplyRowRules();
    if (name == kNotesAction) OpenNotes();
}

void TfrmPracPomerMesData::OpenMesic()
{
    if (!CheckPendingChanges(false)) return; // what was refused stays on the screen
    // Changes only after the pending ones are saved, because SaveAbsence writes to employment_.
    // Going from 12 to 15, the absence on the screen is stored for 12 before 15 is shown.
    const int before = std::exchange(employment_, int(GetMonthKeys().employment.ToInt()));
    // Turns the page only if a button's answer is still showing and the employment really changed;
    // PageShown clears the flag, and then the page stays as it is.
    if (before != employment_ && isAnswerShown_) Pages().setCurrentIndex(0); // the next one is typed
    inputs_.ShowEmployment(employment_);
    if (hasPieceWork_) pieceWork_.ShowEmployment(employment_);
    ShowAbsence();
    TfrmUVPDetailBase::OpenMesic();
}

void TfrmPracPomerMesData::TakeDefaults(Variant&)
{
    inputs_.TakeDefaults();
    pieceWork_.TakeDefaults();
}

// Whoever may only read the month changes nothing in it past the grids either.
void TfrmPracPomerMesData::UpdateActionStates()
{
    TfrmUVPDetailBase::UpdateActionStates();
    // Buttons and the panel that weren't made for this customer are not found and are passed over.
    // History and protocol are left out of the list, as they only show.
    for (const char* name : {"btnKontrola", "btnVypocet", "btnMorvik", "pnlNORDEMBonus"})
        if (QWidget* const control = FindControl(*this, name)) control->setEnabled(IsEditable());
    if (!ShdGlob().Customer().hasPayReports) return;
    ToolBar().GetAction(kNotesAction).SetVisible(true);
    ToolBar().GetAction(kNotesAction).SetEnabled(employment_ != 0);
}

void TfrmPracPomerMesData::PageShown()
{
    isAnswerShown_ = false;
    TfrmUVPDetailBase::PageShown();
}

// If the base refuses, the absence isn't written either.
bool TfrmPracPomerMesData::CheckPendingChanges(bool canStay) { return TfrmUVPDetailBase::CheckPendingChanges(canStay) && SaveAbsence(); }

// Who was away without notice gets no bonus

QWidget& TfrmPracPomerMesData::MakeAbsencePanel()
{
    auto* const panel = new QWidget(this);
    panel->setObjectName("pnlNORDEMBonus");
    auto* const line = new QHBoxLayout(panel);
    line->setContentsMargins(6, 4, 6, 4);
    // The fields get no data source: ShowAbsence fills them and SaveAbsence reads them back.
    FormBuilder builder([](const QString&) { return nullptr; });
    const auto add = [&](const Node& node, int stretch) {
        auto* const edit = dynamic_cast<CustomEdit*>(builder.Build(node.Free(), panel));
        line->addWidget(edit, stretch);
        return edit;
    };
    chkAbsence_ = add(::Check("chkAbsence", "Neplánovaná absence"), 0);
    edtReason_ = add(Text("edtReason", {}), 1);
    return *panel;
}

void TfrmPracPomerMesData::ShowAbsence()
{
    if (!hasAbsencePanel_) return;
    absence_ = ReadUnplannedAbsence(employment_);
    chkAbsence_->SetEditValue(absence_.happened);
    edtReason_->SetEditValue(absence_.reason);
}

// What can't be written stays on the screen.
bool TfrmPracPomerMesData::SaveAbsence()
{
    // Nothing to save counts as saved, or every caller would be stopped.
    if (!hasAbsencePanel_ || employment_ == 0) return true;
    // Stays false if an editor refuses its text or the writing throws inside Guarded, and
    // CheckPendingChanges then fails.
    bool saved = false;
    Guarded([&] {
        if (!chkAbsence_->PostEditValue() || !edtReason_->PostEditValue()) return;
        const UnplannedAbsence entered{chkAbsence_->EditValue().ToBool(), edtReason_->EditValue().ToText()};
        // Writes only a difference from what was read. Reading it again brings absence_ up to
        // date, so the next call finds nothing to write.
        if (entered != absence_) {
            WriteUnplannedAbsence(employment_, entered);
            ShowAbsence();
        }
        saved = true;
    });
    return saved;
}

// Buttons

std::vector<int> TfrmPracPomerMesData::Person() const { return {int(FieldValueOrNull(*Container(), "kda_kdoId").ToInt())}; }

// Results are read anew before they are shown. The flag is set last, because PageShown clears it
// and showing the result may turn the page.
void TfrmPracPomerMesData::Answer(ResultKind kind)
{
    ReadResults();
    ShowResult(kind);
    isAnswerShown_ = true;
}

void TfrmPracPomerMesData::Check()
{
    // The order matters: typed data is posted before the run, and an outcome other than Done
    // leaves the current page alone.
    if (employment_ != 0 && CheckPendingChanges(true) && KontrolaMesicnichDat(Person()) == payroll::RunOutcome::Done)
        Answer(ResultKind::RunLog);
}

void TfrmPracPomerMesData::Calculate()
{
    if (employment_ != 0 && CheckPendingChanges(true) && VypocetMezd(Person(), false) == payroll::RunOutcome::Done)
        Answer(ResultKind::Payslip);
}

void TfrmPracPomerMesData::ShowProtocol()
{
    // Needs no employment, as the protocol is asked for by period alone.
    if (CheckPendingChanges(true)) ShowRunProtocol(ShdGlob().CurrentPeriod().obdId);
}

void TfrmPracPomerMesData::ShowHistory() { ShowUVPHistorie(employment_, FieldValueOrNull(*Container(), "kdoInternalName").ToText()); }

void TfrmPracPomerMesData::OpenNotes()
{
    if (employment_ == 0 || !CheckPendingChanges(true)) return;
    TfwParams params;
    params.SetValue("LocateID", employment_);
    GetForms()->OpenForm(kNotesForm, params);
}

void TfrmPracPomerMesData::TopUpHours()
{
    if (employment_ == 0 || !CheckPendingChanges(true)) return;
    const std::unique_ptr<TdmoMorvikDopocetHodin> topUp = CreateMorvikDopocetHodin(employment_);
    if (!topUp) return;
    for (const TdmoMorvikDopocetHodin::Employment& employment : topUp->Employments()) topUp->Run(employment);
    // Those left out are reported even when no row was inserted; only inserted rows make the grid
    // worth reading again.
    if (!topUp->LeftOut().isEmpty()) FwMessageDlg(topUp->LeftOut().join('\n'), DialogType::Warning);
    if (topUp->InsertedRows() == 0) return;
    Pages().setCurrentIndex(0);
    inputs_.Rows().Reopen(true);
}
