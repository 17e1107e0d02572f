#include "admin/tools/staff_report.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/trace_sql.h"
#include "forms/screen_controls.h"
#include "payroll/calc/parameters.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace codes = payroll::codes;
namespace parameter = payroll::parameter;

namespace {

constexpr char kNumber[] = ",0.##", kShare[] = "0.00", kPercent[] = "0.00##";

constexpr GridColumn kStaffColumns[] = {
    {"Rok", "Year", 45, "", "0"},
    {"Mes", "Month", 50, "", "0"},
    {"Lokalita", "Location", 75},
    {"kdoOsCis", "Personal No.", 85},
    {"kdoPrijmeni", "Surname", 110},
    {"kdoJmeno", "First Name", 90},
    {"kdoPohlavi", "Gender", 55},
    {"kdaDatVzPV", "Entry Date", 80},
    {"hsCislo", "Cost Centre", 80},
    {"pwpName", "Job Title", 140},
    {"Oddeleni", "Function", 140},
    {"NeAktivni", "Inactive", 60},
    {"Klasifikace", "Classification", 90},
    {"TypZam", "Employee Type", 110},
    {"Uvazek", "FTE", 50, "", kShare},
    {"PDTyden", "Hours per Week", 115, "", kNumber},
    {"DobaZam", "Years of Service", 105, "", kShare},
    {"MzdTrida", "Pay Grade", 75, "", kNumber},
    {"Plat", "Salary", 80, "", kNumber},
    {"KoefRok", "Annual Factor", 105, "", kNumber},
    {"PlatRok", "Annual Salary", 95, "", kNumber},
    {"Bonus", "Bonus", 75, "", kNumber},
    {"BonusRok", "Annual Bonus", 90, "", kNumber},
    {"Stravne", "Meal Allowance", 100, "", kNumber},
    {"Poukazky", "Vouchers", 70, "", kNumber},
    {"Penze", "Pension", 75, "", kNumber},
    {"Pojist", "Life Insurance", 90, "", kNumber},
    {"MedicalCare", "Medical Care", 100, "", kNumber},
    {"OstBenefit", "Other Benefits", 95, "", kNumber},
    {"Prescasy", "Overtime", 65},
    {"Smennost", "Shift Work", 75},
    {"ZaAuto", "Company Car", 100},
    {"VZP", "Health Insurance %", 145, "", kPercent},
    {"SOZ", "Social Insurance %", 145, "", kPercent},
    {"ZPO", "Liability Insurance", 120, "", "0.0000"},
    {"PojNezamest", "Unemployment Insurance", 180, "", kNumber},
    {"IntLek", "Company Doctor", 125, "", kNumber},
    {"OstSoc", "Other Social Costs", 140, "", kNumber},
    {"ProcNakl", "Total Costs %", 95, "", kPercent},
};

struct LineSum {
    const char *name, *column;
    CodeList codes;
};
constexpr LineSum kLineSums[] = {{"Pocet", "vpaPocet", "920"}, {"Bonus", "vpaPen", "1401 4008 4050"}, {"BonusRok", "vpaPen", "4002"},
    {"Stravne", "vpaPen", "7793"}, {"Penze", "vpaPen", "8102 8104 8132"}, {"Pojist", "vpaPen", "8003"}};

// #P# is the month. A salary's parts stand in the wage sheet, the rest in the payslip's lines.
constexpr char kStaffSQL[] = R"(
SELECT kdaId, obd_rokId AS Rok, obd_mesId AS Mes, 'Kalindo' AS Lokalita, kdoOsCis, kdoPrijmeni, kdoJmeno, kdoPohlavi, kdaDatVzPV, hsCislo,
  pwpName, F.cisPopis AS Oddeleni,
  CASE WHEN Pocet=1 AND NOT EXISTS (SELECT 1 FROM vpnDavkyNP WHERE vpn_obdId=obdId AND vpn_kdaId=kdaId AND NOT #Pregnancy# AND vpnNemocenDo>=obdDatKon AND vpnKdCelk>42) THEN '' ELSE 'X' END AS NeAktivni,
  CASE WHEN K.cisKod>='F' THEN 'Salaried' WHEN K.cisKod='A' THEN 'Direct' ELSE 'Indirect' END AS Klasifikace,
  CASE WHEN eitCode='xCORP' THEN 'C' ELSE 'P' END AS TypZam,
  CASE WHEN kdaPdSkut>kdaPdZakon THEN 1 ELSE kdaPdSkut/NULLIF(kdaPdZakon,0) END AS Uvazek,
  kdaPdSkut*kdaPdRozvrh AS PDTyden, ROUND(DATEDIFF(day, kdaDatVzPV, obdDatKon)/365.25, 2) AS DobaZam,
  pwpTarif AS MzdTrida, Plat, pwpPlanCosts AS KoefRok, Plat*pwpPlanCosts AS PlatRok,
  Bonus, BonusRok, Stravne, 0 AS Poukazky, Penze, Pojist, 0 AS MedicalCare, 0 AS OstBenefit,
  CASE WHEN Z.cisNumKod<60 THEN 'Yes' ELSE 'No' END AS Prescasy,
  CASE WHEN ISNULL(S.cisNumKod,1)=1 THEN 'No' ELSE 'Yes' END AS Smennost,
  CASE WHEN kdaPrimarniPP=1 AND EXISTS (SELECT 1 FROM zkdSrazky WHERE kds_obdId=obdId AND kds_kdoId=kdoId AND #CompanyCar#
    AND dbo.acfPlati4Obdobi(kdsDatZac, kdsDatKonec, obdId)=1) THEN 'Yes' ELSE 'No' END AS ZaAuto,
  VZP, SOZ, Promile/1000 AS ZPO, 0 AS PojNezamest, 0 AS IntLek, 0 AS OstSoc, VZP+SOZ+Promile/10 AS ProcNakl
FROM (SELECT obdId, obd_rokId, obd_mesId, obdDatKon, #Health# AS VZP, #Social# AS SOZ, #Liability# AS Promile FROM cisObdobi WHERE obdId=#P#) O
INNER JOIN zkdaPracPom ON kda_obdId=obdId
INNER JOIN zkdOsoba ON kdo_obdId=obdId AND kdoId=kda_kdoId
INNER JOIN cisCisel D ON D.cisId=kdaPPVDruh_cisId AND D.cis_tcId=140 AND D.cisNumKod=1
LEFT JOIN (SELECT vkd_kdaId, ISNULL(vkdPenSoz,0)-ISNULL(vkdPripSoz,0) AS Plat FROM vkdMzdList WHERE vkd_obdId=#P#) M ON vkd_kdaId=kdaId
LEFT JOIN (SELECT vpa_kdaId#Sums#
  FROM vpaVyplPaska WHERE vpa_obdId=#P# GROUP BY vpa_kdaId) L ON vpa_kdaId=kdaId
LEFT JOIN cisStred ON hsId=kdaHs_hsId
LEFT JOIN zsaaProfese ON saa_obdId=obdId AND saaId=kda_saaId
LEFT JOIN cisCisel K ON K.cisId=saaKateg_cisId
LEFT JOIN cisCisel Z ON Z.cisId=saaZv_cisId
LEFT JOIN cisCisel F ON F.cisId=kdaFunkce_cisId
LEFT JOIN cisCisel S ON S.cisId=kdaSmeny_cisId
LEFT JOIN pWorkPlace ON pwpId=kda_pwpId
LEFT JOIN EntityItem ON eitID=pwp_eitID
WHERE dbo.acfPlati4Obdobi(kdaDatVzPV, kdaDatKonPV, obdId)=1#Visible#
ORDER BY kdoPrijmeni, kdoJmeno, kdaId)";

// A payroll parameter that held in the month.
QString ParameterThen(int type)
{
    return QStringLiteral("(SELECT parValNum FROM mzdParams WHERE parId=dbo.ParameterRow(%1, #P#))").arg(type);
}

}

QString StaffReportSQL(int obdId)
{
    QString sql = QString::fromUtf8(kStaffSQL).trimmed();
    QString sums;
    for (const LineSum& sum : kLineSums)
        sums += QStringLiteral(", SUM(CASE WHEN %1 THEN %2 END) AS %3").arg(sum.codes.In(), sum.column, sum.name);
    sql.replace("#Sums#", sums)
        .replace("#Pregnancy#", codes::kPregnancyAllowance.In("vpn_mdkodId"))
        .replace("#CompanyCar#", CodeList("8000").In("kds_mdkodId"));
    sql.replace("#Health#", ParameterThen(parameter::employerHealth))
        .replace("#Social#", ParameterThen(parameter::employerSocial))
        .replace("#Liability#", ParameterThen(parameter::liabilityRate));
    return sql.replace("#Visible#", OfVisibleEmployments("kdaId")).replace("#P#", QString::number(obdId));
}

TfrmKalindoReportHR1::~TfrmKalindoReportHR1()
{
    source_.SetDataSet(nullptr);
    delete grid_; // its columns read the rows
}

bool TfrmKalindoReportHR1::InitForm(const TfwParams&)
{
    rows_ = std::make_unique<TfwDataSet>(StaffReportSQL(0), TfwDataSetOptions{.keyField = "kdaId", .editable = false});
    rows_->GetDataSet().setObjectName("dstKalindo1");
    source_.SetDataSet(&rows_->GetDataSet());
    rows_->PrepareFields();
    grid_ = new TfwGrid(&Client());
    grid_->setObjectName("grdKalindo1");
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdKalindo1View");
    AddGridColumns(view, kStaffColumns);
    view.DataController.SetDataSource(&source_);
    auto* const client = new QVBoxLayout(&Client());
    client->setContentsMargins(0, 0, 0, 0);
    client->addWidget(grid_, 1);
    MakeBar();
    RegisterGrids({grid_});
    view.OptionsData.Editing = false;
    return true;
}

void TfrmKalindoReportHR1::MakeBar()
{
    ShdGlob().Lists().Refresh("usedPeriods");
    DataSet& periods = ShdGlob().Lists().Get("usedPeriods").GetDataSet();
    ChoiceBar bar(Client(), [](const QString& list) { return ShdGlob().Lists().Source(list); });
    cboObdobi_ = bar.Add("Období", Lookup("cboObdobi", {}, "usedPeriods", "obdId", "Obdobi"), 100);
    btnNacist_ = new TfwButton(QStringLiteral("&Načíst"), &Client());
    btnNacist_->setObjectName("btnNacist");
    btnNacist_->setAutoDefault(true); // Enter presses it
    connect(btnNacist_, &QPushButton::clicked, this, [this] { Guarded([this] { Load(); }); });
    bar.Add(*btnNacist_);
    if (GetApp().IsBuiltInAdmin()) {
        ckbSql_ = bar.Add("", Check("ckbSql", "Zapsat Sql"), 100);
        ckbSql_->SetEditValue(false);
    }
    bar.Finish();
    cboObdobi_->OwnProperties().ImmediatePost = true;
    cboObdobi_->OwnProperties().OnEditValueChanged = [this](CustomEdit& period) { btnNacist_->setEnabled(!period.EditValue().IsEmpty()); };
    if (periods.RecordCount() > 0) cboObdobi_->SetEditValue(periods.ValueAt(0, periods.FieldByName("obdId").Index()));
    btnNacist_->setEnabled(!cboObdobi_->EditValue().IsEmpty());
}

void TfrmKalindoReportHR1::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    cboObdobi_->Input()->setFocus();
}

void TfrmKalindoReportHR1::Load()
{
    if (!cboObdobi_->PostEditValue() || cboObdobi_->EditValue().IsEmpty()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const QString sql = StaffReportSQL(int(cboObdobi_->EditValue().ToInt()));
    const bool isLoaded = rows_->GetDataSet().Active() && rows_->GetDataSet().GetBaseSQL() == sql;
    if (ckbSql_ && ckbSql_->EditValue().ToBool() && !isLoaded) SaveSQLToFile(sql, "KalindoHR1.sql");
    rows_->Close();
    rows_->SetSQL(sql);
    rows_->Refresh(false);
    grid_->ActiveView()->Controller.GoToFirst();
    grid_->setFocus();
}

void TfrmKalindoReportHR1::FormClosing()
{
    if (rows_) rows_->Close();
}

void TfrmKalindoReportHR1::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    for (const char* name : {"actNew", "actSave", "actCancel", "actDelete"}) {
        ToolBar().GetAction(name).SetVisible(false);
        ToolBar().GetAction(name).SetEnabled(false);
    }
}
