// How long a clerk waits for a month's payment orders, the bank's file and the accounting entries: payslips of 16 lines; orders and entries
// are made again once all was sent.
//   bench_payments [EMPLOYEES]
#include "bank_file.h"
#include "exports/accounting_entries.h"
#include "exports/payment_orders.h"
#include "payroll/registers/bank_details.h"
#include "sample_company.h"
#include <QCoreApplication>

namespace {

// Makes one month of payslips and times what is built from them. MakeEmployees puts ids and
// account numbers into #n, and the statements of kCompany spread them over the tables. main then
// builds the orders, writes the bank's file from them, builds the orders again and makes the
// accounting entries twice. After each step Measure counts the resulting rows in the database.
constexpr int kUsualSize = 10000, kFirst = 100001, kPeriod = 202605;

// Everybody has an account, every third one a deduction, every fifth one a contract with the pension company.
const char* const kCompany[] = {
    "INSERT INTO kdOsoba (kdoId,kdoOsCis,kdoInternalName,kdoRodCislo,kdo_ppsId) SELECT id,id,'Osoba '+CONVERT(varchar(10),id),id,1 FROM #n",
    "INSERT INTO zkdaPracPom (kda_obdId,kdaId,kdaArchiv,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaHs_hsId,kda_saaId) SELECT "
    "202605,id,0,id,id,1,(SELECT "
    "MIN(hsId) FROM cisStred),(SELECT MIN(saaId) FROM saaProfese) FROM #n",
    "SET IDENTITY_INSERT cisUcet ON INSERT INTO cisUcet (cucId,cuc_banId,cucUcet2) SELECT id,id%7+1,account FROM #n SET IDENTITY_INSERT "
    "cisUcet OFF",
    "INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkdSkupPrac_cisId) SELECT 202605,id,16001 FROM #n",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen,vpa_subId,vpa_hsId,vpa_saaId) SELECT "
    "202605,id,id,code,1000+id%1000,CASE WHEN code IN (7010,8510) THEN id%7+1 END,id%5+2,id%3+1 FROM #n CROSS JOIN (VALUES "
    "(1200),(1315),(1401),(1560),(3000),(3020),(4000),(5030),(7000),(7010),(7100),(7104),(8500),"
    "(8510)) C (code)",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen,vpaZpOdes_cisId,vpa_cucId) SELECT "
    "202605,id,id,7903,20000+id%9999,34003,"
    "id FROM #n",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen,vpaZpOdes_cisId,vpa_subId,vpaEvidCis1) SELECT "
    "202605,id,id,CASE WHEN "
    "id%5=0 THEN 8102 ELSE 7350 END,800,34003,CASE WHEN id%5=0 THEN 12 ELSE 9 END,id FROM #n WHERE id%3=0 OR id%5=0",
};

void MakeEmployees(int count)
{
    std::vector<Variant> cells;
    // The account number rises in each turn, the id just when the number passes the check. Numbers
    // that fail are skipped, and each employee gets a different one.
    for (int account = 10000019, id = kFirst; id < kFirst + count; ++account) {
        if (!IsAccountNumber(QString::number(account))) continue;
        cells.push_back(id++);
        cells.push_back(QString::number(account));
    }
    // SQL Server would otherwise give the column the collation of tempdb, which can clash with the
    // database's own columns.
    GetDB().Run("CREATE TABLE #n (id int NOT NULL PRIMARY KEY, account varchar(10) COLLATE DATABASE_DEFAULT)");
    // The cells form one flat list, two for each row in the order of the columns.
    GetDB().InsertRows("#n", {"id", "account"}, cells);
    GetDB().RunInTransaction([] {
        // Each employee gets 14 lines from the list of codes and one of 7903. The last statement
        // adds another where the id divides by 3 or 5: 100002 gets 7350, while 100005 divides by
        // both and gets just 8102.
        for (const char* const statement : kCompany) GetDB().Run(QString::fromUtf8(statement));
        return true;
    });
}

// `counted` says of which rows.
void Measure(const char* what, const std::function<void()>& build, const char* counted)
{
    // The text is put straight after FROM, so it can bring its own WHERE.
    MeasureRows(what, [&] {
        build();
        return GetDB().GetInt(QStringLiteral("SELECT COUNT(*) FROM %1").arg(counted));
    });
}

}

int main(int argc, char** argv)
{
    const QCoreApplication app(argc, argv);
    const SampleCompany company;
    company.LogIn();
    MakeEmployees(argc > 1 ? atoi(argv[1]) : kUsualSize);
    const auto orders = [] { BuildPaymentOrders({.period = kPeriod}); };
    const auto entries = [] { BuildAccountingEntries(kPeriod); };
    constexpr char kWaiting[] = "vhpPriBanka WHERE vhpKOdeslani=1 AND vhpTyp<130", kLinked[] = "vpaVyplPaska WHERE vpa_vucId>0";
    Measure("payment orders", orders, kWaiting);
    // Has to stand between the two builds of orders, as the second is to meet orders already sent.
    Measure(
        "written for the bank", [&] { WriteForBank(kPeriod, kFirst, company.PathOf("platby.kpc")); }, "vhpPriBanka WHERE vhpOdeslano=1");
    Measure("payment orders, all were sent", orders, kWaiting);
    Measure("accounting entries", entries, kLinked);
    // Now the payslip lines are already linked by the first build.
    Measure("accounting entries, again", entries, kLinked);
    return 0;
}
