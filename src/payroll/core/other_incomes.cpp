#include "payroll/core/other_incomes.h"

namespace {

constexpr int kFromOtherEmployer = 2; // rdaTyp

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
    Band("Počet měsíců slev na dani"),
    {"rdaDanSnizInvC", "částečná invalidita", 130},
    {"rdaDanSnizInvP", "plná invalidita", 100},
    {"rdaDanSnizInvT", "ZTP/P", 60},
    {"rdaDanSnizZaci", "žák/student"},
};

}

TfrmEditList::Setup TfrmOsobaPodklRVD::GetSetup() const { return {"PodklRVD", "rdaRokVyrDan", "rdaId", kOtherIncomeColumns}; }

QString TfrmOsobaPodklRVD::GetSQL() const
{
    return QStringLiteral("SELECT * FROM rdaRokVyrDan WHERE rdaTyp=%1 AND rda_kdoId=%2")
        .arg(kFromOtherEmployer)
        .arg(KeyText(GetPersonKey()));
}

void TfrmOsobaPodklRVD::InitNewRow(DataSet& income)
{
    income.SetValue("rda_kdoId", GetPersonKey());
    income.SetValue("rdaTyp", kFromOtherEmployer);
}

bool TfrmOsobaPodklRVD::CheckBeforePost(DataSet& income)
{
    const QDate from = income.Value("rdaZamestnanOd").ToDate(), to = income.Value("rdaZamestnanDo").ToDate();
    if (!from.isValid() || !to.isValid() || from.year() != to.year())
        return Refuse(QStringLiteral("Chybné období!"), from.isValid() ? "rdaZamestnanDo" : "rdaZamestnanOd");
    if (income.Value("rda_rokId").ToInt() != from.year()) income.SetValue("rda_rokId", from.year());
    return true;
}
