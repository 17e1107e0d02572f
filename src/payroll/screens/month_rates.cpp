#include "payroll/screens/month_rates.h"
#include "controls/grid.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/monthly_rates.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/rate_types.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"

namespace {

constexpr char kRateCode[] = "MdkodNazevLook", kRateCodeHolds[] = "MdkodPlatiLook", kRateTypeField[] = "MdkodKlKdmTypLook";
constexpr char kTwoDecimals[] = "0.00;-0.00; ";

constexpr size_t kDateColumns = 4; // in front, with their band
constexpr EditColumn kRateGridColumns[] = {
    ValidityBand(),
    {"kdmDatZac", "od"},
    {"kdmDatKonec", "do"},
    EditColumn{"Plati", "Platné"}.ReadOnly(),
    Band(""),
    EditColumn{"x_mdkodID", ""}.Hidden(),
    EditColumn{kRateTypeField, ""}.Picks("x_mdkodID", "rateCodes", "mdkodKl_kdmTyp").Hidden(),
    EditColumn{kRateCodeHolds, ""}.Picks("x_mdkodID", "rateCodes", "mdkodPlati").Hidden(),
    EditColumn{kRateCode, "Položka", 260}.Picks("x_mdkodID", "rateCodes", "NazevKod;mdkodKod"),
    Band("Tarif"),
    {"xSkupPraci", "skupina prací", 90},
    {"xTarifStupen", "tarifní stupeň", 90},
    {"xTarifTrida", "tarifní třída", 90},
    Band("Sazba"),
    EditColumn{"xProcento", "%"}.Format(kTwoDecimals).AtMost(9999.99),
    EditColumn{"xSazbaHod", "Kč/hod"}.Format(kTwoDecimals).AtMost(99999.99),
    EditColumn{"xSazbaMes", "Kč/měs", 90}.AtMost(9999999.99),
    {"xParametr", "", 85},
};

const TfwStyle kEndedRateCode{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};

}

void OfferFixedWage(IfwToolBar& toolbar, int wageCode)
{
    IfwAction* const fixedWage = toolbar.FindAction("actPrumerKontoPd");
    if (!fixedWage) return;
    const bool hasAccounts = HasWorkingTimeAccount();
    fixedWage->SetVisible(hasAccounts);
    fixedWage->SetEnabled(hasAccounts && wageCode == payroll::codes::kAccountPay);
}

TfrmEditList::Setup TfrmMesSazbyBase::GetSetup() const { return {"MesSazby", "kdMesSazby", "xID", kRateGridColumns}; }

std::span<const EditColumn> TfrmMesSazbyBase::ColumnsWithoutDates() { return std::span(kRateGridColumns).subspan(kDateColumns); }

void TfrmMesSazbyBase::MakeLists() { AddList("rateCodes", RateCodesSQL(), "mdkodId"); }

bool TfrmMesSazbyBase::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    FwRows().SetAutoCreateUpdateUser({}, {}, "kdmZmeKdo", "kdmZmeKdy");
    View().OnCellDblClick = [this](TfwGridView&, const GridCell& cell) {
        if (!cell.item || !GetForms()->HasFormCallForControl(cell.item)) return false;
        Guarded([&] { GetForms()->CallFormFromControl(*this, cell.item, true); });
        return true;
    };
    return true;
}

bool TfrmMesSazbyBase::ApplyCallParams(const TfwParams& params, bool repeated)
{
    GetList("rateCodes").Refresh();
    return TfrmEditList::ApplyCallParams(params, repeated);
}

FieldUse TfrmMesSazbyBase::UseOf(const QString& field, int record) const
{
    return RateType(ValueAt(record, kRateTypeField).ToText()).Uses(field) ? FieldUse::Edited : FieldUse::None;
}

void TfrmMesSazbyBase::ApplyRowRules()
{
    const RateType type(ValueAt(CurrentRecord(), kRateTypeField).ToText());
    for (int i = 0; i < View().ItemCount(); ++i)
        if (const QString caption = type.CaptionOf(View().Items(i).FieldName()); !caption.isEmpty()) View().Items(i).Caption = caption;
}

bool TfrmMesSazbyBase::CheckBeforePost(DataSet& rate)
{
    return rate.Value("x_mdkodID").ToInt() != 0 || Refuse(QStringLiteral("Položka Položka musí být vyplněna!"), "x_mdkodID");
}

const TfwStyle* TfrmMesSazbyBase::StyleOf(int record, const TfwGridColumn& column) const
{
    if (column.FieldName() != kRateCode) return nullptr;
    const Variant holds = ValueAt(record, kRateCodeHolds);
    return holds.IsNull() || holds.ToBool() ? nullptr : &kEndedRateCode;
}

bool TfrmMesSazbyRO::InitForm(const TfwParams& params)
{
    if (!TfrmMesSazbyBase::InitForm(params)) return false;
    if (IsReadOnly()) View().OptionsData.Editing = false;
    return true;
}

void TfrmMesSazbyRO::TreeStateChanged()
{
    if (!IsReadOnly()) TfrmMesSazbyBase::TreeStateChanged();
}

// Of an employment

QString TfrmPracPomerMesSazby::GetRatesSQL(const QString& ownerKey) const
{
    return EmploymentRatesSQL(ShdGlob().CurrentPeriod().obdId) + " WHERE kdm_kdaId=" + ownerKey;
}

bool TfrmPracPomerMesSazby::CheckBeforePost(DataSet& rate)
{
    MoveFormerRatesEnd(rate, rate.Value("xID"));
    return TfrmMesSazbyRO::CheckBeforePost(rate);
}

bool TfrmPracPomerMesSazby::DeleteCurrentRecord()
{
    if (!IsInserting()) LetFormerRateHold(Rows().Value("xID"));
    return TfrmMesSazbyRO::DeleteCurrentRecord();
}

void TfrmPracPomerMesSazby::UpdateActionStates()
{
    TfrmMesSazbyRO::UpdateActionStates();
    OfferFixedWage(ToolBar(), int(ValueAt(CurrentRecord(), "x_mdkodID").ToInt()));
}
