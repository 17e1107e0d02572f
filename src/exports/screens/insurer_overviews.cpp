#include "exports/screens/insurer_overviews.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "core/db.h"
#include "core/pump.h"
#include "exports/export.h"
#include "exports/insurer_overviews.h"
#include "exports/screens/parts.h"
#include "forms/input_dialogs.h"
#include "forms/modal_form.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/month_detail.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>
#include <QMenu>

namespace {

constexpr int kMonthsShown = 12;
constexpr char kComplete[] = "Přehled za vybrané období je kompletní";
constexpr char kOutdated[] = "Od nového výpočtu mezd se liší a \"Opravný\" potřebují: ";

constexpr EditColumn kOverviewColumns[] = {
    Band("Zdravotní pojišťovna"),
    EditColumn{"Obdobi", "Období", 60}.ReadOnly(),
    EditColumn{"subPojKod", "Kód", 40}.ReadOnly(),
    EditColumn{"subNazev", "Název", 380}.ReadOnly(),
    EditColumn{"ppzKodZP", "Kód ZP", 55}.ReadOnly(),
    Band("Parametry hlášení"),
    {"ppzPocPoj", "Počet poj.", 75},
    EditColumn{"ppzVymZaklad", "Vym.základ", 95}.Format(",0.##"),
    EditColumn{"ppzPojistne", "Pojistné", 85}.Format(",0.##"),
    {"ppzDatSplat", "Dt.splatnosti", 90},
    Band("Stav hlášení"),
    EditColumn{"ppzOprava", "Oprava", 60}.ReadOnly(),
    {"ppzDatOpravy", "Dt.opravy", 85},
    {"ppzOdeslano", "Odesláno", 70},
    {"ppzDtOdeslani", "Dt.Odeslaní", 90},
};

}

TfrmEditList::Setup TfrmZdrPojPPZ::GetSetup() const { return {"PPZ", "ppzZdrPoj", "ppzId", kOverviewColumns}; }

QString TfrmZdrPojPPZ::GetSQL() const
{
    return QStringLiteral("SELECT z.*, subNazev, subZkracNazev, subPojKod, dbo.acfGetObdText(ppz_obdId, 'RRRR/MM') AS Obdobi FROM "
                          "ppzZdrPoj z LEFT JOIN cisSubject ON ppz_subId=subId WHERE ppz_obdId>=%1 ORDER BY ppz_obdId DESC, subPojKod, "
                          "ppzId")
        .arg(from_);
}

// Making it

bool TfrmZdrPojPPZ::InitForm(const TfwParams& params)
{
    const Organisation& employer = ShdGlob().Employer();
    if (employer.orgICO.isEmpty() || employer.orgVOJ.isEmpty()) {
        FwMessageDlg(QStringLiteral("Chybí povinné údaje o organizaci (IČO, VOJ)"), DialogType::Warning);
        return false;
    }
    TfwDataSet& periods = ShdGlob().Lists().Get("periods");
    periods.Refresh();
    from_ = IncObdobi(ShdGlob().CurrentPeriod().obdId, -kMonthsShown);
    if (!periods.GetDataSet().Locate("obdId", {from_})) {
        periods.GetDataSet().Last();
        from_ = int(periods.GetDataSet().Value("obdId").ToInt());
    }
    if (!TfrmEditList::InitForm(params)) return false;
    FwRows().InsertForbidden = true;
    TfwGridColumn& period = *FindItem("Obdobi");
    period.SetGroupIndex(0);
    period.SetSortOrder(SortOrder::Descending);
    View().OptionsView.Footer = true;
    View().DataController.SetSummary(FindItem("subNazev")->Data(), SummaryKind::Count, false);
    View().OnFocusedRecordChanged = [this](TfwGridView&) { ApplyRowRules(); }; // a group is no overview
    MakeBar();
    return true;
}

void TfrmZdrPojPPZ::MakeBar()
{
    ChoiceBar bar(Client(), [](const QString& list) { return ShdGlob().Lists().Source(list); });
    cboObdobi_ = bar.Add("Od období", Lookup("cboObdobi", {}, "periods", "obdId", "Obdobi"), 90);
    cboObdobi_->SetEditValue(from_);
    cboObdobi_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ChooseFirstPeriod(); }); };
    QBoxLayout& line = bar.AddButtons();
    btnSestavit_ = AddButton(line, *this, "btnSestavit", "&Sestavit", [] {});
    btnSestavit_->setAutoDefault(true); // Enter presses it
    auto* const kinds = new QMenu(btnSestavit_);
    kinds->addAction(QStringLiteral("&Řádný"), this, [this] { Guarded([this] { Build(); }); });
    correct_ = kinds->addAction(QStringLiteral("&Opravný"), this, [this] { Guarded([this] { Correct(); }); });
    btnSestavit_->setMenu(kinds);
    btnExport_ = AddButton(line, *this, "btnExport", "&Export", [this] { Export(); });
    bar.Finish();
    outdated_ = new QLabel(&Client());
    outdated_->setObjectName("lblOpravit");
    outdated_->setWordWrap(true);
    Client().layout()->addWidget(outdated_);
}

// What it shows

void TfrmZdrPojPPZ::TellOutdated()
{
    const QStringList overviews = OverviewsToCorrect(from_, kLastObdobi);
    outdated_->setVisible(!overviews.isEmpty());
    outdated_->setText("<font color='red'>" + QString::fromUtf8(kOutdated) + overviews.join(", ").toHtmlEscaped() + "</font>");
}

void TfrmZdrPojPPZ::RefreshFromMaster()
{
    TfrmEditList::RefreshFromMaster();
    TellOutdated();
    if (Rows().IsEmpty()) return;
    View().DataController.ExpandAll(false);
    View().DataController.SetExpanded(0, true);
    View().Controller.GoToFirst();
}

void TfrmZdrPojPPZ::DoAfterShow()
{
    TfrmEditList::DoAfterShow();
    if (Rows().IsEmpty())
        btnSestavit_->setFocus();
    else
        GetGrid()->setFocus();
}

void TfrmZdrPojPPZ::ChooseFirstPeriod()
{
    if (!TakePeriod(*cboObdobi_, from_, [this] { return CheckPendingChanges(true); })) return;
    RefreshFromMaster();
    UpdateToolbar();
}

bool TfrmZdrPojPPZ::HasFocusedRow() const { return Rows().Active() && View().DataController.FocusedRecord() >= 0; }

void TfrmZdrPojPPZ::ReadAgain()
{
    Rows().Reopen(true);
    TellOutdated();
    UpdateToolbar();
}

void TfrmZdrPojPPZ::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    ToolBar().GetNewAction().SetVisible(false);
    if (!btnSestavit_) return;
    const bool hasRow = IsEditable() && HasFocusedRow();
    btnSestavit_->setEnabled(IsEditable());
    correct_->setEnabled(hasRow);
    btnExport_->setEnabled(hasRow);
}

void TfrmZdrPojPPZ::ActionNotify(const QString& name, const std::any& data)
{
    TfrmEditList::ActionNotify(name, data);
    if (name == kMonthCalculated && !HasUnsavedInput()) ReadAgain(); // what wasn't sent is gone
}

void TfrmZdrPojPPZ::DeleteRecord()
{
    TfrmEditList::DeleteRecord();
    TellOutdated();
}

void TfrmZdrPojPPZ::ApplyRowRules()
{
    Later(this, [this] { UpdateToolbar(); }); // while rows are read again none has the focus
}

bool TfrmZdrPojPPZ::CheckBeforePost(DataSet& row)
{
    if (!row.Value("ppzOprava").ToBool())
        row.SetValue("ppzDatOpravy", {});
    else if (row.Value("ppzDatOpravy").IsNull())
        row.SetValue("ppzDatOpravy", GetDB().GetServerDay().Date());
    return true;
}

// Steps

void TfrmZdrPojPPZ::Build()
{
    if (!CheckPendingChanges(true)) return;
    Variant chosen = GetDB().Value("SELECT MAX(obdId) FROM cisObdobi WHERE obdStav > 0");
    const QString periods = QStringLiteral("SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE obdStav > 0 "
                                           "AND obdId >= %1 ORDER BY obdId DESC")
                                .arg(from_);
    if (!InputSelectDlg(QStringLiteral("Výběr parametru"), QStringLiteral("Období"), periods, "obdId", "Obdobi", chosen)) return;
    const int period = int(chosen.ToInt());
    if (period == ShdGlob().CurrentPeriod().obdId && !Asks(QStringLiteral("Sestavit za neuzavřené období?"))) return;
    const bool hasNew = BuildInsurerOverviews(period) > 0;
    if (const QStringList others = OverviewsToCorrect(period, period); !others.isEmpty())
        FwMessageDlg(kOutdated + others.join(", "), DialogType::Warning);
    else if (!hasNew)
        FwMessageDlg(QString::fromUtf8(kComplete), DialogType::Information);
    ReadAgain();
    if (Rows().Locate("ppz_obdId", {period}))
        View().DataController.MakeVisible(CurrentRecord());
    else
        View().DataController.Unfocus(); // a filter hides them: no other one is to be sent
    GetGrid()->setFocus();
}

void TfrmZdrPojPPZ::Correct()
{
    if (!CheckPendingChanges(true) || !HasFocusedRow()) return;
    if (CorrectInsurerOverview(int(Rows().Value("ppzId").ToInt())) > 0) {
        ShowNewRows(int(GetDB().GetMaxInt("ppzZdrPoj", "ppzId"))); // it is to be sent
        return TellOutdated();
    }
    FwMessageDlg(QString::fromUtf8(kComplete), DialogType::Information);
    ReadAgain();
}

void TfrmZdrPojPPZ::Export()
{
    if (!PostPending() || !HasFocusedRow()) return;
    const auto number = [this](const char* field) { return int(Rows().Value(field).ToInt()); };
    RunFormatExport(
        {.group = "ZDRPOJ", .subgroup = "PPZ", .period = number("ppz_obdId"), .ids = {number("ppzId")}, .fkId = number("ppz_subId")});
    ReadAgain();
}
