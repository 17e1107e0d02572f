// Sheets by cost centre agree with the payslips and with each other.
#include "../manager/report_test.h"
#include <map>

namespace {

constexpr int kApril = 202604, kJanuary = 202601;

using Amounts = std::map<QString, double>; // by cost centre

// Where a sheet has an amount: the rows whose `key` is one of these. Without a value: in the column of all categories.
struct Place {
    const char *code, *set, *centre, *value, *key, *keys;
};

struct SheetTest : ReportTest {
    static Amounts Find(const Report& report, const Place& place)
    {
        const DataSet& data = *report.FindSet(place.set)->data;
        const auto text = [&](int row, const QString& column) { return data.ValueAt(row, data.FieldByName(column).Index()).ToText(); };
        QString value = place.value;
        if (value.isEmpty())
            for (int i = 1; report.FindSet("Hlavicka")->data->FindField("Kat" + QString::number(i)); ++i)
                if (Values(report, "Hlavicka", "Kat" + QString::number(i)) == "CELKEM") value = "Hodnota" + QString::number(i);
        Amounts amounts;
        for (int row = 0; row < data.RecordCount(); ++row)
            if (!*place.key
                || (QString(place.keys).split(' ').contains(text(row, place.key)) && (!data.FindField("Typ") || text(row, "Typ") != "h")))
                amounts[text(row, place.centre).section(' ', 0, 0)] += data.ValueAt(row, data.FieldByName(value).Index()).ToDouble();
        return amounts;
    }
};

}

TEST_F(SheetTest, AgreeWithThePayslips)
{
    const struct {
        const char* lines;
        std::vector<Place> places;
    } kSums[] = {
        {"vpaFond IN (1,2,3)",
            {{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "900"}, {"pam704", "SouhrnZuct", "HsCisNazev", "MzdyCelkem", "", ""},
                {"pam705", "CerpaniFondu", "HsCislo", "", "Kod", "100040"}, {"pam706", "Vstup", "HsCislo", "", "Kod", "33"},
                {"pam709", "Polozky", "hsCislo", "vpaPen", "KodTisk", "49995"},
                {"pmgribel705A", "CerpaniFondu", "HsCislo", "", "Kod", "100040"}, {"pmgribel706A", "Vstup", "HsCislo", "", "Kod", "33"},
                {"pmdrusov01", "Vstup", "HsCisNazev", "Hodnota2", "Kod", "340"}}},
        {"vpaFond=1", {{"pam708", "Prehled", "HsNazev", "RMzdaC", "", ""}, {"pam706", "Vstup", "HsCislo", "", "Kod", "29"}}},
        {"vpa_mdkodId<7000",
            {{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "1130"},
                {"pam704", "SouhrnZuct", "HsCisNazev", "PrijmyCelkem", "", ""},
                {"pam709", "Polozky", "hsCislo", "vpaPen", "KodTisk", "69996"}}},
        {"vpa_mdkodId/100=79",
            {{"pam703", "ZuctVyplMezd", "CisStred", "Pen", "UcRadek", "1530 1534 1536"},
                {"pam709", "Polozky", "hsCislo", "vpaPen", "KodTisk", "79995"}}},
        {"vpa_mdkodId/10=120", {{"pmwaltimo01", "Prescas", "HsCislo", "RPripl_C", "", ""}}},
    };
    for (const int from : {kApril, kJanuary})
        for (const auto& [lines, places] : kSums) {
            Amounts paid;
            const SqlResult rows = GetDB().Run(
                "SELECT hsCislo, SUM(vpaPen) FROM vpaVyplPaska JOIN cisStred ON hsId=vpa_hsId WHERE vpa_obdId BETWEEN @from AND @to AND "
                    + QString(lines) + " GROUP BY hsCislo HAVING SUM(vpaPen)<>0",
                {{"from", from}, {"to", kApril}});
            for (int i = 0; i < rows.sets.at(0).Rows(); ++i) paid[rows.sets.at(0).At(i, 0).ToText()] = rows.sets.at(0).At(i, 1).ToDouble();
            EXPECT_GT(paid.size(), 1U);
            for (const Place& place : places) {
                const auto report =
                    manager.MakeReport({.code = place.code, .parameters = {{"OBDOBI_OD", from}, {"OBDOBI_DO", kApril}, {"DETAIL", true}}});
                Amounts found = Find(*report, place);
                for (const auto& [centre, amount] : paid)
                    EXPECT_NEAR(found[centre], amount, 0.01)
                        << place.code << ' ' << place.keys << ' ' << centre.toStdString() << " since " << from;
            }
        }
}
