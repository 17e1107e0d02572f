#include "payroll/screens/payroll_data.h"
#include "controls/control_data.h"
#include "core/app.h"
#include "core/app_status_controller.h"
#include "core/db.h"
#include "core/services.h"
#include "forms/mdi_form.h"
#include "payroll/corrections/system_adjustments.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/registers/wage_code_rules.h"
#include "payroll/screens/adjustment_window.h"
#include "payroll/screens/month_detail.h"
#include "payroll/screens/package.h"
#include "payroll/screens/payroll_run.h"
#include "payroll/screens/shared_package.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QMdiArea>

namespace parameter = payroll::parameter;

namespace {

constexpr int kMonthsOfAnnualTax = 3; // settled from January to March
constexpr int kPlant = 1, kHeadquarters = 2; // where an enterprise's plants calculate on their own

struct CodeListField {
    const char* field; // with "_" in front: the end of its name
    int type; // 0: chosen from another list
};
constexpr CodeListField kCodeListFields[] = {
    {"_banId", 1},
    {"_kzamKod", 2},
    {"_icseKod", 3},
    {"_ckspKod", 4},
    {"_kkovId", 5},
    {"_nutsKod", 6},
    {"_okecId", 7},
    {"_pfmId", 8},
    {"_fikId", 9},
    {"_czemKod", 10},
    {"_pscKod", 11},
    {"kdoNarod_cisId", 270},
    {"kdoRodStav_cisId", 130},
    {"kdoVzdelani_cisId", 190},
    {"kdsZvPrisp_cisId", 350},
    {"orgKolSml_cisId", 260},
    {"saaKateg_cisId", 100},
    {"saaZv_cisId", 110},
    {"kdoCisloZP_subId", 10},
    {"kdzpCisloZP_subId", 10},
    {"kdoOdbory_subId", 20},
    {"kdaAgentura_subId", 1004},
    {"jmhr10093", 15},
    {"kdoVztahPpd_cisId", 240},
    {"kdoZvVzp_cisId", 410},
    {"kddKlDan_cisId", 210},
    {"kdzpKodVzp_cisId", 250},
    {"kdaDruhCinSoz_cisId", 431},
    {"kdaEsDruh_cisId", 171},
    {"kdeEvidStav_cisId", 170},
    {"kdaFunkce_cisId", 380},
    {"kdaRPVDuvod_cisId", 180},
    {"kdaPPVDruh_cisId", 140},
    {"kdaPPVDruhPuv_cisId", 140},
    {"kdaPPVDoba_cisId", 150},
    {"kdaPdDruh_cisId", 390},
    {"kdaSkupPrac_cisId", 160},
    {"kdaSmeny_cisId", 370},
    {"kdsZpOdes_cisId", 340},
    {"pieType_cisId", 1022},
    {"kds_subId", 120},
    {"etchPPVDruh_cisId", 140},
    {"etchPPVDoba_cisId", 150},
    {"etchEsDruh_cisId", 171},
    {"etchSmeny_cisId", 370},
    {"etchPdDruh_cisId", 390},
    {"etchRPVDuvod_cisId", 180},
    {"etchRPVProc_cisId", 1012},
    {"pphPPVDruh_cisID", 140},
    {"pphPPVDoba_cisID", 150},
    {"pphRPVDuvod_cisID", 180},
    {"pphRPVProc_cisID", 1012},
    {"pwpShift_cisID", 370},
    {"pwpRisk_cisID", 1021},
    {"zpeZkForma_cisId", 1019},
    {"zpoZkForma_cisId", 1019},
    {"zpeZkouska_cisId", 1020},
    {"zpoZkouska_cisId", 1020},
    {"zpoZpOrg_cisId", 1007},
    {"SUB_dodId", 1003},
    {"uboOrg_subId", 1003},
    {"kds_cucId", 0},
    {"kds_adrId", 0},
    {"kdaPracoviste_adrId", 0},
};

bool IsAdministrator() { return GetApp().IsBuiltInAdmin(); }
template <bool payroll::CustomerRules::*rule> bool CustomerHas() { return ShdGlob().Customer().*rule; }

using Rules = payroll::CustomerRules;
struct ActionRule {
    std::initializer_list<const char*> actions;
    bool (*isShown)();
};
const ActionRule kActionRules[] = {
    {{"actExportPodnikZpr"}, [] { return GetPayrollParameter(parameter::centralProcessing).ToInt() >= kPlant; }},
    {{"actPodnikZprac", "actPZOrganizace", "actPZSeznamZZ", "actPZSestavy", "actPZVpaVyber", "actPZExportHPU", "actPZExportISPV"},
        [] { return GetPayrollParameter(parameter::centralProcessing).ToInt() == kHeadquarters; }},
    {{"actKolektivVydelek"}, [] { return GetPayrollParameter(parameter::collectiveWage).ToBool(); }},
    {{"actFileStoreAll"}, [] { return IsAdministrator() || ShdGlob().HasDocumentStore(); }},
    {{"actDefiniceVetIFS"}, [] { return IsAdministrator() || HasAccountingInterface(); }},
    {{"actGribelPrescasy"}, CustomerHas<&Rules::withheldOvertime>},
    {{"actPrescasyTUMEK"}, CustomerHas<&Rules::overtimeBank>},
    {{"actPelgarZpravyVP"}, [] { return IsAdministrator() || ShdGlob().Customer().hasPayReports; }},
    {{"actKalindoReportHR1"}, CustomerHas<&Rules::hasStaffReport>},
    {{"actInfoCtrKatalogSkoleni"}, CustomerHas<&Rules::hasTrainingCatalogue>},
    {{"actVERBOSUbytovna", "actMdkodVERBOS"}, CustomerHas<&Rules::hasDormitory>},
    {{"actImportSyst", "actTables"}, IsAdministrator},
};
constexpr const char* kAdministratorsAction = "actKontrolaMesDat";
constexpr const char* kNeverShown[] = {"actMesPoriz", "actPerWorkPlaceTree", "actViewerMenu", "actPrehledyBrusmet1", "actPrehledyBrusmet2",
    "actPrehledyBrusmetOE", "actPrehledyBrusmetRZ", "actInfoRizikovePozice", "actGenerPersonQlf", "actPerTranQlfReq", "actPerTranQlfRec",
    "actPerTranOrder", "actPerTranAccept", "actPerConfig1", "actInfoPlanPozJmenny", "actInfoPlanPozSumarni"};

IfwAction* FindAction(const QString& name) { return GetMainFormIntf() ? GetMainFormIntf()->Actions().GetAction(name, true) : nullptr; }

void Show(const QString& name, bool shown)
{
    IfwAction* action = FindAction(name);
    if (!action) return;
    action->SetVisible(shown);
    action->SetEnabled(shown);
}

void ShowOnly(const QString& name, bool shown)
{
    if (IfwAction* action = FindAction(name)) action->SetVisible(shown);
}

// The year before this one is the last closed one, and its taxes can still be settled: by the calendar, or with the wages of the month that
// pays the refunds, which are often calculated after its end.
bool IsTimeOfAnnualTax()
{
    const qint64 year = GetDB().GetInt("SELECT MAX(rokId) FROM cisRok WHERE rokUzavreno=1") + 1;
    const QDate today = GetDB().GetServerDay().Date();
    const PayrollPeriod& period = ShdGlob().CurrentPeriod();
    return (today.month() <= kMonthsOfAnnualTax && today.year() == year)
        || (period.month == int(GetPayrollParameter(parameter::settlementMonth).ToDouble()) && period.year == year);
}

// What somebody is typing stays as it is.
void ShowNewMonth()
{
    const int before = ShdGlob().CurrentPeriod().obdId;
    ShdGlob().SetCurrentPeriod();
    ShdGlob().Lists().RefreshAll();
    UpdateAppCaption();
    TdmoAppGlob::UpdatePayrollActions();
    GetApp().NotifyPackages({}, kMonthChanged);
    for (TfwMDIForm* screen : DescendantsOf<TfwMDIForm>(GetMainFormIntf()->GetWorkArea())) {
        if (screen->HasUnsavedInput()) continue;
        screen->ActionNotify(kMonthChanged, before);
        screen->ShowOthers();
    }
}

// A program that was silent for a while doesn't keep others from closing the month. Under an open question its answer comes first.
void FollowCurrentMonth()
{
    if (!GetMainFormIntf() || QApplication::activeModalWidget() || QApplication::activePopupWidget()) return;
    const PayrollPeriod before = ShdGlob().CurrentPeriod();
    const qint64 now = GetDB().GetInt("SELECT MAX(obdId) FROM cisObdobi WHERE obdAktualni=1");
    if (now <= 0 || now == before.obdId) return;
    ShowNewMonth();
    const PayrollPeriod& period = ShdGlob().CurrentPeriod();
    FwMessageDlg(QStringLiteral("Období %1 / %2 mezitím někdo uzavřel. Otevřené je %3 / %4.\r\n\r\n"
                                "Zkontrolujte, co máte rozepsané: uloží se do otevřeného období.")
                     .arg(before.month)
                     .arg(before.year)
                     .arg(period.month)
                     .arg(period.year),
        DialogType::Warning);
}

// What the menu asks of the package.
constexpr PackageAction kPackageActions[] = {
    {kHeartbeat,
        [] {
            Guarded(ReleaseLeftLock);
            Guarded(FollowCurrentMonth);
        }},
    {"actKontrolaMesDat",
        [] {
            if (KontrolaMesicnichDat() == payroll::RunOutcome::Done) ReloadShownMonths();
        }},
    {"actVypocetDoplatkuMzdy",
        [] {
            if (VypocetMezd() == payroll::RunOutcome::Done) ReloadShownMonths();
        }},
    {"actUzaverkaMesObdobi",
        [] {
            if (!UzaverkaMesice()) return;
            ShowNewMonth();
            if (ShdGlob().Customer().premiumCriteria) RequestAdjustment(kKeptPremiumsAdjustment);
        }},
};

bool SameName(const QString& name, const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; }

}

bool FindCodeListOfField(const QString& field, int& type)
{
    for (const CodeListField& known : kCodeListFields) {
        const QLatin1StringView name(known.field);
        if (!(known.field[0] == '_' ? field.endsWith(name, Qt::CaseInsensitive) : field.compare(name, Qt::CaseInsensitive) == 0)) continue;
        type = known.type;
        return true;
    }
    return false;
}

TdmoAppGlob::TdmoAppGlob(std::vector<PackagePart> parts)
    : parts_(std::move(parts))
{
}

TdmoAppGlob::~TdmoAppGlob()
{
    if (isStarted_) GetTools().UnregisterMacroResolver(this);
}

void TdmoAppGlob::Start()
{
    TdmoShdGlob& shared = ShdGlob();
    shared.SetCurrentPeriod(true);
    shared.LoadSettings();
    UpdateWageCodeVisibility(false);
    ReloadEmployer();
    if (!isStarted_) {
        GetTools().RegisterMacroResolver(this);
        GetForms()->AddCallHandler(this);
        GetForms()->SeesEverybody = [](bool silent) { return silent ? ShdGlob().SeesEverybody() : ShdGlob().RequireEverybody(); };
    }
    isStarted_ = true;
    RegisterPayrollForms();
    for (const PackagePart& part : parts_) part.registerForms();
    UpdatePayrollActions();
    RunPendingAdjustments(); // before the user works
}

void TdmoAppGlob::ActionNotify(const QString& name, const std::any&)
{
    if (SameName(name, "can_MainFrmCreated")) Start();
    const auto run = [&](const PackageAction& action) {
        if (SameName(name, action.name)) action.run();
    };
    std::ranges::for_each(kPackageActions, run);
    for (const PackagePart& part : parts_) std::ranges::for_each(part.actions, run);
}

bool TdmoAppGlob::GetParamValue(const QString& name, Variant& value)
{
    if (SameName(name, ":SQL")) return value = QStringLiteral("WHERE obdAktualni=1"), true;
    if (SameName(name, ":HSPRAVA")) return value = VisibleEmploymentsCondition(), true; // in queries on kdaPracPom
    if (SameName(name, ":Company")) return value = ShdGlob().Employer().orgNazev, true; // on printed lists
    return false;
}

bool TdmoAppGlob::PrepareCall(FormCall& call)
{
    int type = 0;
    if (!FindCodeListOfField(call.fieldName, type)) return true;
    if (type > 0) call.handler.SetMasterValue("TypCis", type);
    call.handled = true;
    return true;
}

void TdmoAppGlob::UpdatePayrollActions()
{
    for (const ActionRule& rule : kActionRules) {
        const bool shown = rule.isShown();
        for (const char* action : rule.actions) Show(action, shown);
    }
    ShowOnly(kAdministratorsAction, IsAdministrator());
    for (const char* action : kNeverShown) ShowOnly(action, false);
    for (const char* action : {"actArchivaceKD", "actRokVyrDan"}) UpdateActionState(action);
}

void TdmoAppGlob::UpdateActionState(const QString& action)
{
    if (SameName(action, "actKolektivVydelek")) Show(action, GetPayrollParameter(parameter::collectiveWage).ToBool());
    if (SameName(action, "actArchivaceKD")) Show(action, FindAction("actArchivKda") || FindAction("actArchivKdo"));
    if (IfwAction* annualTax = SameName(action, "actRokVyrDan") ? FindAction(action) : nullptr) {
        annualTax->SetVisible(true);
        annualTax->SetEnabled(IsTimeOfAnnualTax());
    }
}
