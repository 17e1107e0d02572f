// The list of payment orders for the bank, by sheets.
#include "../manager/report_test.h"

namespace {

struct OrdersInFront : ReportCaller {
    QString form = "TfrmPrikazy";
    std::map<QString, Variant> values{{"SQLPRI", "SELECT * FROM vhpPriBanka WHERE vhp_obdId=202605"}, {"POCRAD", 20},
        {"DATUM", DateTime(QDateTime(QDate(2026, 6, 12), QTime(9, 30)))}};
    QString FormClass() const override { return form; }
    Variant Value(const QString& name) const override
    {
        const auto found = values.find(name);
        return found == values.end() ? Variant() : found->second;
    }
};

}

TEST_F(ReportTest, MarkedOrdersStandOnSheets)
{
    for (int i = 1; i <= 46; ++i)
        GetDB().Run(
            "INSERT INTO vhpPriBanka (vhp_obdId,vhpTyp,vhpSubject,vhpUcet1,vhpUcet2,vhpBanka,vhpCastka,vhpVariabilni,vhpKOdeslani) VALUES "
            "(202605,12,'Osoba',@prefix,@account,'0100',@amount,'202605',@marked)",
            {{"prefix", i == 1 ? "19" : ""}, {"account", QString::number(1000 + i)}, {"amount", i * 1000.5}, {"marked", i < 46}});
    OrdersInFront screen;
    const auto print = [&] { return manager.MakeReport({.code = "pamHromadnyPrikaz"}, {.caller = &screen}); };
    const auto report = print();
    const QStringList sheets = Values(*report, "Prijemce", "List").split(' ');
    EXPECT_EQ(QList({sheets.count("1"), sheets.count("2"), sheets.count("3")}), QList<qsizetype>({20, 20, 5}));
    EXPECT_TRUE(Values(*report, "Prijemce", "Ucet").startsWith("19-1001 1002 "));
    const ReportPages pages = report->Pages();
    EXPECT_EQ(pages.pages.size(), 3u);
    QStringList first;
    for (const PageItem& item : pages.pages[0].items)
        if (item.kind == PageItem::Text) first.append(item.text);
    EXPECT_TRUE(first.contains("210\u00A0105,00")) << first.join('|').toStdString(); // the sheet's sum

    EXPECT_TRUE(first.contains("Datum splatnosti: 12.06.2026")) << first.join('|').toStdString();

    screen.values["POCRAD"] = -1;
    EXPECT_FALSE(Values(*print(), "Prijemce", "List").contains('2'));
    screen.form = "TfrmSestavy"; // nothing says which orders are meant
    EXPECT_EQ(Values(*print(), "Prijemce", "List"), "no set");
}

// A foreign account has neither number nor bank.
TEST_F(ReportTest, ForeignAccountsArePrinted)
{
    const QString iban = "SK3112000000198742637541";
    GetDB().Run("UPDATE cisUcet SET cucIBAN=@iban,cucUcet1=NULL,cucUcet2=NULL,cuc_banId=NULL WHERE cuc_subId=(SELECT subId FROM cisSubject "
                "WHERE sub_kdoId=1015) INSERT INTO vhpPriBanka (vhp_obdId,vhpTyp,vhpZaloha,vhpKPrenosu,vhpKOdeslani,vhpIBAN,vhpCastka) "
                "VALUES (202605,12,0,1,1,@iban,100)",
        {{"iban", iban}});
    OrdersInFront screen;
    EXPECT_EQ(Values(*manager.MakeReport({.code = "pamHromadnyPrikaz"}, {.caller = &screen}), "Prijemce", "Ucet"), iban);
    EXPECT_EQ(Found("pam783", {{"OBDOBI", 202605}}, "Opis", "", "Ucet"), iban);
    EXPECT_EQ(Found("pam604", {{"OBDOBI", 202604}}, "Srazky", "CisPrac=1015;Kod=7900 doplatek na účet", "Ucet"), iban);
    EXPECT_EQ(Found("pam777", {{"OBDOBI_DO", 202604}}, "Vyplata", "kds_kdoId=1015", "Ucet"), iban);
    EXPECT_EQ(
        Rows("SELECT AdresaUcet FROM acvMzdovePolozky WHERE vpa_obdId=202604 AND vpa_mdkodId=7903 AND vpa_kdaId=1015").join(' '), iban);
}

// Payees are named always, people only if the clerk wants that.
TEST_F(ReportTest, ACopyOfOrdersNamesWhomTheClerkWants)
{
    GetDB().Run(R"(
        INSERT INTO vhpPriBanka (vhp_obdId,vhpTyp,vhpZaloha,vhpKPrenosu,vhp_mdkodId,vhp_kdoId,vhp_subId,vhpSubject,vhpCastka)
          SELECT 202605, 12, 0, 1, 7903, kdoId, NULL, 'Pechánek', 100 FROM kdOsoba WHERE kdoOsCis=1001
          UNION ALL SELECT TOP 1 202605, 10, 0, 1, 7820, NULL, subId, 'Pechánek,Lacinková', 200 FROM cisSubject WHERE subPojKod='111')");
    const auto copy = [&](bool withNames) {
        const auto report = manager.MakeReport({.code = "pam783", .parameters = {{"OBDOBI", 202605}, {"TISK_JMENA", withNames}}});
        return Values(*report, "Opis", "vhpSubject") + '|' + Values(*report, "OpisSum", "CastkaSum");
    };
    EXPECT_EQ(copy(false), " Pechánek,Lacinková|200 100");
    EXPECT_EQ(copy(true), "Pechánek Pechánek,Lacinková|200 100");
    GetDB().Run(
        "INSERT INTO vhpPriBanka (vhp_obdId,vhpTyp,vhpZaloha,vhpKPrenosu,vhpSubject,vhpCastka) VALUES (202605,99,0,1,'Pojišťovna',300)");
    EXPECT_EQ(copy(false), " Pechánek,Lacinková |300 200 100") << "typed without a wage code";
    SeeOnlyCentre("300");
    EXPECT_THROW(copy(true), Error) << "the bank gets them whole";
}
