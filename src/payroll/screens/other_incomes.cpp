#include "payroll/screens/other_incomes.h"
#include "core/factory.h"

namespace {

constexpr EditColumn kOtherIncomeColumns[] = {
    Band("Zaměstnání"),
    EditColumn{"rda_rokId", "Rok", 50}.Format("0").ReadOnly(),
    {"rdaZamestnanOd", "Od"},
    {"rdaZamestnanDo", "Do"},
    {"rdaPopis", "Organizace", 170},
    Band("Úhrn"),
    {"rdaPrijCelk", "příjmů"},
    {"rdaOdpPoj", "pojistného"},
    {"rdaDanZal", "sražených záloh na daň", 160},
    {"rdaBonusVyplac", "vyplacených bonusů", 140},
    Band("Slevy na dani"),
    {"rdaDanSnizInvC", "částečná invalidita", 130},
    {"rdaDanSnizInvP", "plná invalidita", 100},
    {"rdaDanSnizInvT", "ZTP/P", 60},
    {"rdaDanSnizZaci", "žák/student"},
};

void Follow(const payroll::AnnualTaxRow& before, const payroll::AnnualTaxRow& after)
{
    const int year = before.rdaKlZapocteno ? before.rda_rokId : after.rda_rokId;
    OnDatabase([&](Database& database) { FollowEnteredRow(database, payroll::ReadAnnualTaxLimits(database, year), before, after); });
}

}

void OnDatabase(const std::function<void(Database&)>& work)
{
    static_cast<TfwDSFactory&>(*GetDBSys().GetDefaultFactory()).With([&](Database& database) { work(database); });
}

void FollowChangedIncome(DataSet& income)
{
    payroll::AnnualTaxRow before;
    for (const auto& column : payroll::RowInfo<payroll::AnnualTaxRow>::columns)
        payroll::AssignColumn(before, column, income.FieldByName(column.name).OldValue());
    const auto after = RowOf<payroll::AnnualTaxRow>(income);
    if (before.rdaKlZapocteno && after.rda_rokId != before.rda_rokId) {
        Follow(before, {});
        income.SetValue("rdaKlZapocteno", false);
        before = {};
    }
    Follow(before, after);
}

void FollowDeletedIncome(const DataSet& income)
{
    if (income.Value("rdaKlZapocteno").ToBool()) Follow(RowOf<payroll::AnnualTaxRow>(income), {});
}

bool TfrmOsobaPodklRVD::InitForm(const TfwParams& params)
{
    if (!TfrmOwnedList::InitForm(params)) return false;
    Rows().BeforeDeleteLast = [](DataSet& income) {
        FollowDeletedIncome(income);
        return true;
    };
    return true;
}

TfrmOwnedList::Setup TfrmOsobaPodklRVD::GetSetup() const { return {"PodklRVD", "rdaRokVyrDan", "rdaId", kOtherIncomeColumns}; }

QString TfrmOsobaPodklRVD::GetSQL() const
{
    return QStringLiteral("SELECT * FROM rdaRokVyrDan WHERE rdaTyp=%1 AND rda_kdoId=%2")
        .arg(int(payroll::kEntered))
        .arg(KeyText(GetPersonKey()));
}

void TfrmOsobaPodklRVD::InitNewRow(DataSet& income)
{
    income.SetValue("rda_kdoId", GetPersonKey());
    income.SetValue("rdaTyp", int(payroll::kEntered));
}

bool TfrmOsobaPodklRVD::CheckBeforePost(DataSet& income)
{
    const QDate from = income.Value("rdaZamestnanOd").ToDate(), to = income.Value("rdaZamestnanDo").ToDate();
    if (!from.isValid() || !to.isValid() || from.year() != to.year())
        return Refuse(QStringLiteral("Chybné období!"), from.isValid() ? "rdaZamestnanDo" : "rdaZamestnanOd");
    if (income.Value("rda_rokId").ToInt() != from.year()) income.SetValue("rda_rokId", from.year());
    FollowChangedIncome(income);
    return true;
}
