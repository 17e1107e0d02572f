#include "payroll/registers/benefits.h"
#include "payroll/registers/people_rows.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr PeopleTable kBenefits{"rdnBenefity", "rdnbId", "rdnb_kdoId"};

}

QString BenefitsSQL()
{
    return "SELECT * FROM rdnBenefity LEFT JOIN acvOsobaIdent ON rdnb_kdoId=kdoId WHERE 1=1" + VisiblePersonsCondition()
        + " ORDER BY rdnbId";
}

int EnterBenefits(const NewBenefit& benefit, const QStringList& persons)
{
    const double amount = benefit.amount.ToDouble() != 0 ? benefit.amount.ToDouble() : benefit.count.ToDouble() * benefit.rate.ToDouble();
    return EnterForPeople(kBenefits,
        {{"rdnb_mdkodId", benefit.mdkodId}, {"rdnb_obdId", benefit.obdId}, {"rdnbPocet", benefit.count}, {"rdnbSazba", benefit.rate},
            {"rdnbPen", amount}},
        persons);
}

void DeleteBenefits(const QStringList& rows) { DeleteOfPeople(kBenefits, rows); }
