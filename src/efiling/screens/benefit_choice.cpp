#include "efiling/screens/benefit_choice.h"
#include "controls/button.h"
#include "core/db.h"
#include "efiling/filing.h"
#include "payroll/monthly/choice_bar.h"
#include "shell/guard.h"
#include <QBoxLayout>

namespace {

QString PeriodsSQL(int from)
{
    return QStringLiteral(
        "SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE obdStav>0 AND obdId>=%1 ORDER BY "
        "obdId DESC")
        .arg(from);
}

}

TfrmCSSZNemPriVpnVyber::TfrmCSSZNemPriVpnVyber(const FilingType& type, int from)
    : TfrmShdSelectGrid("frmCSSZNemPriVpnVyber")
    , type_(type)
    , periods_(PeriodsSQL(FirstChoosablePeriod(type, from)), {.keyField = "obdId", .editable = false})
    , benefits_({}, {.keyField = "vpnId", .editable = false})
{
    setWindowTitle(QStringLiteral("Výběr dávky NP"));
    periods_.Refresh();
    srcPeriods_.SetDataSet(&periods_.GetDataSet());
    new QVBoxLayout(&ParamsPanel());
    ChoiceBar bar(ParamsPanel(), [this](const QString&) { return &srcPeriods_; });
    cboObdobi_ = bar.Add("Od období", Lookup("cboObdobi", {}, "periods", "obdId", "Obdobi"), 90);
    bar.Finish();
    ParamsPanel().show();
    DataSet& periods = periods_.GetDataSet();
    periods.Last();
    cboObdobi_->SetEditValue(periods.IsEmpty() ? Variant() : periods.Value("obdId"));
    cboObdobi_->OwnProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { ApplyPeriod(); }); };
    benefits_.HideKeyField = false;
    srcVyber.SetDataSet(&benefits_.GetDataSet());
    ApplyPeriod();
    const bool tellsEnd = qstrcmp(type.code, "HZUPN") == 0;
    Columns = {{"vpnId", {}, true}, {"kdoInternalName", QStringLiteral("Příjmení a jméno, titul")},
        {"mdkodNazev", QStringLiteral("Druh dávky")}, {"vpnCisDokl", QStringLiteral("Dokl.č.")},
        {"vpnCisRozhod", QStringLiteral("Číslo rozhodnutí")},
        tellsEnd ? Column{"vpnNemocDo", "Nemoc do"} : Column{"vpnCSSZDatumOd", QStringLiteral("ČSSZ od")},
        {"vpn_obdId", QStringLiteral("Období")}};
    SetColumns();
}

TfrmCSSZNemPriVpnVyber::~TfrmCSSZNemPriVpnVyber()
{
    srcVyber.SetDataSet(nullptr);
    delete cboObdobi_; // it reads the months
}

void TfrmCSSZNemPriVpnVyber::ApplyPeriod()
{
    const CursorGuard busy;
    benefits_.Close();
    benefits_.SetSQL(UntoldBenefitsSQL(type_, int(cboObdobi_->EditValue().ToInt()), GetDB().GetServerDay().Date()));
    benefits_.Refresh();
    View().Controller.GoToFirst();
    RequireControl(*this, "btnOk").setEnabled(!benefits_.GetDataSet().IsEmpty());
}

int BuildFromChosenBenefits(const FilingType& type, int from, const std::function<BuiltFilings(const QStringList& benefits)>& build)
{
    TfrmCSSZNemPriVpnVyber dialog(type, from);
    const QStringList benefits = dialog.Execute() ? dialog.SelectedValues("vpnId") : QStringList();
    if (benefits.isEmpty()) return 0;
    BuiltFilings built;
    {
        const CursorGuard busy;
        built = build(benefits);
    }
    if (!built.leftOut.isEmpty())
        FwMessageDlg(QStringLiteral("Vynecháno, záznam už sestavil někdo jiný:\r\n") + built.leftOut.join("\r\n"), DialogType::Information);
    return built.made.empty() ? 0 : built.made.front();
}
