/*
 * Proposes a fixed monthly wage for a working-time account from the wage sheets of past months.
 * ShowAccountWage takes the employment from the rates window in front and opens the dialog. There
 * Compute hands the chosen period and number of months to ComputeAccountWage and shows the two
 * results. The percentage is read once, when the dialog is made, and without a positive one
 * nothing is computed. The results are only shown, not stored.
 */
#include "admin/tools/account_wage.h"
#include "controls/button.h"
#include "controls/form_builder.h"
#include "controls/label_edit.h"
#include "core/db.h"
#include "payroll/calc/rounding.h"
#include "payroll/monthly/rates_by_code.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/periods.h"
#include "payroll/screens/month_rates.h"
#include <QBoxLayout>

namespace {

constexpr int kUsualMonths = 12, kMostMonths = 99;

void TellMissingPercent()
{
    FwMessageDlg(QStringLiteral("Pro aktuální období není uvedeno % pro přepočet průměru !"), DialogType::Warning);
}

}

// Both ends of the range count: with 12 months it starts 11 periods before `last`. For 160 hours,
// vkdPenZ 32000, vkdPdSkut 8 and a five-day week the query gives 32000*8*4.348*5/160 = 34784, and
// 90 percent of that is 31305.6 before rounding.
AccountWage ComputeAccountWage(int kdaId, int last, int months, double percent)
{
    // Where the working days per week changed, the latest ones count. A month has 4.348 weeks.
    const Variant average = GetDB().Value(
        "SELECT CASE WHEN hours<>0 THEN earnings*days/hours ELSE 0 END FROM (SELECT MAX(vkd_obdId) AS latest,CASE WHEN "
        "vkdPdRozvrh>0 THEN vkdPdRozvrh ELSE 5 END AS days,SUM(ISNULL(vkdHodOdprac,0)) AS hours,SUM(vkdPenZ*vkdPdSkut*4.348) AS earnings "
        "FROM vkdMzdList WHERE vkd_kdaId=@employment AND vkd_obdId BETWEEN @first AND @last GROUP BY vkdPdRozvrh) S ORDER BY latest DESC",
        {{"employment", kdaId}, {"first", IncObdobi(last, 1 - months)}, {"last", last}});
    AccountWage result{.average = payroll::ZaokrouhliNa(0, average.ToDouble())};
    // Taken from the rounded average, so the wage can be checked against the average shown above
    // it.
    result.wage = payroll::ZaokrouhliNa(0, result.average * percent / 100);
    return result;
}

TfrmPrumerKontoPd::TfrmPrumerKontoPd(int kdaId, const QString& whose)
    : TfwModalForm("frmPrumerKontoPd")
    , kdaId_(kdaId)
    , percent_(GetPayrollParameter(payroll::parameter::accountPercent).ToDouble())
{
    setWindowTitle(QStringLiteral("Stanovení stálé mzdy pro konto pracovní doby"));
    auto* const rows = new QVBoxLayout(this);
    // The layout keeps the dialog at the size its contents need, so it can't be resized.
    rows->setSizeConstraint(QLayout::SetFixedSize);
    auto* const heading = new TfwLabel(this);
    heading->setObjectName("lblCisloJmeno");
    heading->SetCaption(whose);
    heading->setMinimumWidth(fontMetrics().height() * 28); // for the window's title
    rows->addWidget(heading);
    FormBuilder builder([](const QString& list) { return ShdGlob().Lists().Source(list); });
    rows->addWidget(builder.Build(
        Group("", "Průměr",
            {Lookup("cboObdobi", "Poslední období", "usedPeriods", "obdId", "Obdobi").Set("ImmediatePost", true).Free().Wide(),
                Edit("TfwSpinEditProperties", "edMesicu", "Počet měsíců").Set("MinValue", 1).Set("MaxValue", kMostMonths).Free().Wide(),
                Money("edPrumer", "Průměr za období").Format(",0").Free().ReadOnly().Wide(),
                Money("edMzda", "Mzda pro konto PD").Format(",0").Free().ReadOnly().Wide()}),
        this));
    auto* const buttons = new QHBoxLayout;
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnVypocet", "&Výpočet", [this] { Compute(); })->setDefault(true);
    AddButton(*buttons, *this, "btnOk", "&OK", [this] { accept(); });
    rows->addLayout(buttons);
    // Leaves before the defaults are filled in; the dialog still opens, but with an empty period
    // and number of months.
    if (percent_ <= 0) {
        TellMissingPercent();
        return;
    }
    TfwDataSet& periods = ShdGlob().Lists().Get("usedPeriods");
    periods.Refresh(false);
    // Proposes the period on which the refreshed list stands. With an empty list the editor gets
    // no value.
    if (!periods.IsEmpty()) Editor("cboObdobi").SetEditValue(periods.GetDataSet().Value("obdId"));
    Editor("edMesicu").SetEditValue(kUsualMonths);
}

CustomEdit& TfrmPrumerKontoPd::Editor(const char* name) const { return RequireControl<CustomEdit>(*this, name); }

void TfrmPrumerKontoPd::Compute()
{
    if (percent_ <= 0) return TellMissingPercent();
    // Text still being typed is taken over first, or the old values would be used. If either
    // editor refuses its text, the former results stay.
    if (!Editor("cboObdobi").PostEditValue() || !Editor("edMesicu").PostEditValue()) return;
    const int last = int(Editor("cboObdobi").EditValue().ToInt()), months = int(Editor("edMesicu").EditValue().ToInt());
    if (last == 0 || months < 1) return;
    const AccountWage computed = ComputeAccountWage(kdaId_, last, months, percent_);
    Editor("edPrumer").SetEditValue(computed.average);
    Editor("edMzda").SetEditValue(computed.wage);
}

void ShowAccountWage()
{
    const TfwMDIForm* const rates = GetActiveMDIForm();
    // A cast of a null pointer gives null, so having no active window ends here too.
    if (!dynamic_cast<const TfrmPracPomerMesSazby*>(rates) && !dynamic_cast<const TfrmMesSazby*>(rates)) return;
    const int employment = int(rates->GetFieldValue("kdm_kdaId").ToInt());
    const Variant whose =
        GetDB().Value("SELECT ISNULL(CONVERT(varchar(10),kdaCisPrac),'XXXXX')+'  '+ISNULL(kdoInternalName,'XXXXXXXXXX') FROM "
                      "kdaPracPom LEFT JOIN kdOsoba ON kdoId=kda_kdoId WHERE kdaId=@id",
            {{"id", employment}});
    // The query replaces a missing number or name by X's, so an employment that exists always has
    // a text; null means there is nobody to compute for.
    if (!whose.IsNull()) TfrmPrumerKontoPd(employment, whose.ToText()).Execute();
}
