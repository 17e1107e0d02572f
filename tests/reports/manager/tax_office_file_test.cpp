// Statements for the tax office, on data as their reports hand them over.
#include "base/code_pages.h"
#include "reports/manager/tax_office_file.h"
#include <QFile>
#include <test_session.h>

struct TaxStatement : DatabaseTest {
    std::vector<std::unique_ptr<IfwDEO>> data;
    Report report;

    void Add(const char* name, const QString& sql)
    {
        data.push_back(GetDB().CreateDS(sql));
        data.back()->Open();
        report.sets.push_back({.name = name, .data = data.back().get()});
    }
    QString Write(const QString& code, int from, int to)
    {
        report = {};
        const QString day = "DATEFROMPARTS(%1,%2,1)";
        Add("Sestava",
            QStringLiteral("SELECT '%5' AS Cislo, %1 AS ObdobiOd, %2 AS ObdobiDo, %3 AS ObdobiDatZac, EOMONTH(%4) AS ObdobiDatKon, 'Jana' "
                           "AS odpJmeno, "
                           "'Řeháková' AS odpPrijmeni, NULL AS odpTitul, '123' AS odpJobPhone, 'j@firma.cz' AS odpJobEmail")
                .arg(from)
                .arg(to)
                .arg(day.arg(from / 100).arg(from % 100), day.arg(to / 100).arg(to % 100), code));
        Add("Organizace",
            "SELECT 'Firma & spol.' AS orgNazev, 'CZ12345678' AS orgDIC, 3256 AS orgUFOKod, 'Jan' AS orgUFOOprJmeno, 'Novák' AS "
            "orgUFOOprPrijmeni, 'jednatel' AS orgUFOOprVztahKPO, 'Dlouhá' AS adrUlice, '12/3' AS adrCislo, 'Brno' AS adrMisto, '60200' AS "
            "adr_pscKod");
        Add("Vyuctovani",
            "SELECT 1 AS mesId, 1000.5E0 AS ZalDanSpocit, 1000.5E0 AS DanSpocit, 990E0 AS DanPen, 0E0 AS VracDan UNION ALL "
            "SELECT 2, 2000E0, 2000E0, NULL, 300E0");
        Add("Soucty",
            "SELECT 3000.5E0 AS ZalDanSpocit, 3000.5E0 AS DanSpocit, 7E0 AS DanPenRuc, 990E0 AS DanPen, 5 AS Zam1, 1 AS Mes, 55E0 AS "
            "vkdDuchSpor");
        Add("Priloha1", "SELECT '582786' AS adrKodZUJ, 'Brno' AS nutsUzemi, 5 AS pocet");
        Add("Nerezidenti",
            "SELECT 'Smith' AS kdoPrijmeni, CONVERT(datetime,'1980-05-04') AS kdoDatNar, 1 AS KlMesic01, 0 AS KlMesic02, 12E0 AS PrijDan");
        Add("Rozpis",
            "SELECT 1 AS vkd_kdoId, 'A' AS kdoPrijmeni, 10E0 AS vkdDuchSpor UNION ALL SELECT 1, 'A', 20E0 UNION ALL SELECT 2, 'B', 30E0");
        Add("Uhrn", "SELECT 60E0 AS vkdDuchSpor");
        const TaxOfficeFile file = WriteEpoXml(report);
        return "== " + file.name + '\n' + StringToWideCP(file.content, 1250).remove('\r');
    }
};

TEST_F(TaxStatement, EachYearHasItsForm)
{
    GetDB().Run(
        "INSERT INTO vhpPriBanka (vhp_obdId,vhp_mdkodId,vhpOdeslano,vhpUcet1,vhpUcet2,vhpBanka) VALUES (201103,7100,1,'713','77','0710'),"
        "(201104,7100,1,'713','77','0710'),(201105,7100,1,'721','77','0710'),(201103,7114,1,'7720','77','0710'),(201203,7114,1,'1','1','1'"
        ")");
    QString written;
    for (const auto& [code, from, to] :
        {std::tuple("pam8701", 201101, 201112), {"PAM871", 201101, 201112}, {"pam871", 201201, 201212}, {"pam8701", 201501, 201512},
            {"pam8701", 201601, 201612}, {"pam772", 201312, 201312}, {"pam772", 201401, 201401}, {"pam873", 201301, 201312}})
        written += Write(code, from, to);
    QFile reviewed(kit::source("tests/reports/manager/tax_statements.txt"));
    ASSERT_TRUE(reviewed.open(QIODevice::ReadOnly));
    EXPECT_EQ(written, QString::fromUtf8(reviewed.readAll()));
    for (const auto& [code, office] : {std::pair(2001, 451), {3256, 463}, {1999, 0}, {3456, 0}, {4000, 13}})
        EXPECT_EQ(FindTaxOffice(code), office);
    report.sets.pop_back();
    EXPECT_THROW(WriteEpoXml(report), Error);
}
