/*
 * Tests the registrations of employees with the office, from building them to the XML.
 * BuildRegistrations makes records without an action; Change then edits them as the page would,
 * CheckFilings writes its findings to the log, and Document renders the XML. The tests cover the
 * actions, the data for unemployment support, the choice of addresses and the fields that each
 * action requires.
 */
#include "../exports/calculated_month.h"
#include "efiling/checks.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/registrations.h"
#include "filing_session.h"
#include <schemas.h>

struct RegistrationsTest : FilingSession {
    const FilingType& type = LookupFilingType("ONZ");

    using Typed = std::vector<std::pair<const char*, Variant>>; // in the order in which somebody types

    // Changes a record as its page does.
    static void Change(int record, const Typed& values, bool fillsInfo = false)
    {
        // Edits one row through the same callbacks that the page's logic takes. The values are set
        // in the given order, since choosing an action runs ChangeAction, which can alter other
        // columns; what is typed after it has the last word.
        const std::unique_ptr<IfwDEO> row = GetDB().CreateDS("SELECT * FROM sszPrihlOdhl WHERE sszId=" + QString::number(record), true);
        const RecordValues value = [&](const char* column) { return row->Value(column); };
        const SetRecordValue set = [&](const char* column, const Variant& given) { row->SetValue(column, given); };
        row->Open();
        row->Edit();
        for (const auto& [column, given] : values) {
            set(column, given);
            if (QLatin1StringView(column) == "sszAkce") ChangeAction(value, set);
        }
        // Runs after the typed values because it derives its data from them, and before Post so
        // that its results are stored too.
        if (fillsInfo) FillUnemploymentInfo(value, set);
        row->Post();
    }
    QString Document(const std::vector<int>& made) const
    {
        FilingRecords records(type, made);
        XmlText xml;
        type.write(xml, records, "ONZ22");
        return QString(xml.Text()).remove('\r');
    }
    static QStringList Findings() { return Rows("SELECT zprZprava FROM infProtokol WHERE zprUloha='ONZ' ORDER BY zpr_kdaId, zprId"); }
};

TEST_F(RegistrationsTest, EachActionIsWhatTheOfficeTakes)
{
    CalculateMonth();
    const std::vector<int> left = BuildRegistrations({"1059"});
    // A new record has no action, and that is its one finding until somebody chooses.
    EXPECT_EQ(Findings(), QStringList{"Není uveden typ akce"});
    Change(left[0], {{"sszAkce", int(RegistrationAction::End)}}, true);
    // Ending the employment fills in the average earnings, the severance pay and the insured
    // periods. Only one period is known, so the second place stays empty.
    EXPECT_EQ(Rows("SELECT sszDatKonPV, sszNezamDruhZam, sszNezamPrumMesC, sszNezamOdstupneAno, sszNezamOdstupne1, sszNezamDuchPoj1Od, "
                   "sszNezamDuchPoj1Do, sszNezamDuchPoj2Od FROM sszPrihlOdhl"),
        QStringList{"15.05.2026|1|26568|True|3|01.01.2026|15.05.2026|"});
    // The ampersand and the accented name show that the attributes are escaped and encoded
    // properly further below.
    GetDB().Run(
        "INSERT INTO sszPrilohy (sszprilUloha, sszpril_ParentId, sszprilFileName, sszprilNote, sszprilBase64Data) VALUES ('ONZ', @id, "
        "'zápočtový list.pdf', 'a & b', 'b2JzYWg=')",
        {{"id", left[0]}});

    // A foreigner who was insured abroad, and one of each other kind
    const std::vector<int> others = BuildRegistrations({"1026", "1001", "1002", "1003", "1004", "1005"});
    // One action for each of the six employees above, matched by position; the loop runs over the
    // records, so there may not be more of them than actions.
    constexpr int kActions[] = {1, 3, 5, 6, 9, 10};
    std::vector<int> made = left;
    for (size_t i = 0; i < others.size(); ++i) {
        // The foreign insurance is typed into each record, whatever its action; the new variable
        // symbol only goes with action 6.
        Typed values{{"sszAkce", kActions[i]}, {"sszOpravaDne", QDate(2026, 5, 20)}, {"sszCiziPojSpecif", "P"},
            {"sszCiziPojNazev", "Sociálna poisťovňa"}, {"sszCiziPojAdrStat", "SK"}, {"sszCiziPojCisPoj", "9001011234"},
            {"sszJinePojNazevA", "Útvar sociálního zabezpečení"}};
        if (kActions[i] == 6) values.push_back({"sszNovyVS", "9876543210"});
        Change(others[i], values);
        made.push_back(others[i]);
    }
    CheckFilings(type, made);
    EXPECT_EQ(Findings(),
        QStringList{"Doba důchodového pojištění: chybí 5/2024 až 12/2025, mzdy program nemá. Byl-li tehdy pojištěn, doplňte ji"});
    // The second period ends the day before the first one begins, which closes the gap that the
    // check has reported.
    Change(left[0], {{"sszNezamDuchPoj2Od", QDate(2016, 3, 1)}, {"sszNezamDuchPoj2Do", QDate(2025, 12, 31)}});
    CheckFilings(type, made);
    EXPECT_EQ(Findings(), QStringList());
    const QString document = Document(made);
    EXPECT_EQ(kit::SchemaProblem(document.toUtf8()), "") << document.toStdString();
    // Only the one who left has the data for unemployment support, though seven records are in the
    // document.
    EXPECT_EQ(document.count("<unemplcomp"), 1);
    EXPECT_TRUE(document.contains("typeempl=\"1\" belong=\"A\" mltincomeZPA=\"3\" fullpay=\"N\" avgmonear=\"26568\" rsnterempl=\"15\">\n"
                                  "<pensionperiod fro=\"2026-01-01\" to=\"2026-05-15\"/>"));
    EXPECT_TRUE(document.contains("<attach name=\"zápočtový list.pdf\" desc=\"a &amp; b\" data=\"b2JzYWg=\"/>"));

    // With a reason for not giving the data, the element shrinks to that reason.
    Change(left[0], {{"sszNezamProcNe", 2}}, true);
    EXPECT_TRUE(Document(left).contains("<unemplcomp rsn=\"2\"/>"));
    // Records of different versions can't share one document, so one changed record makes the
    // whole of it fail.
    GetDB().Run("UPDATE sszPrihlOdhl SET sszVerze=2 WHERE sszId=@id", {{"id", left[0]}});
    EXPECT_THROW(Document(made), Error);
}

TEST_F(RegistrationsTest, AddressesAreFoundForForeigners)
{
    // Builds a new registration at each call and reads just that one, so the same employee can be
    // asked again after the addresses have changed. Empty columns are shown as '-'.
    const auto addresses = [] {
        const std::vector<int> made = BuildRegistrations({"1026"});
        return Rows("SELECT sszAdrStat, sszAdrMisto, ISNULL(sszAdrMistoCR, '-'), ISNULL(sszAdrMistoK, '-'), ISNULL(sszAdrStatK, '-') FROM "
                    "sszPrihlOdhl WHERE sszId="
            + QString::number(made[0]))[0];
    };
    EXPECT_EQ(addresses(), "CZ|Dolní Lhotka|-|-|-");
    GetDB().Run(
        "UPDATE cisAdresy SET adrDefault=CASE WHEN adr_czemKod='SK' THEN 1 ELSE 0 END, adrKontakt=CASE WHEN adr_czemKod='SK' THEN 0 "
        "ELSE 1 END WHERE adr_subId=(SELECT subId FROM cisSubject WHERE sub_kdoId=1026)");
    // The default address is now the Slovak one. The Czech address fills both the place of stay
    // and the contact, which were empty while it was the default itself.
    EXPECT_EQ(addresses(), "SK|Dolná Lehôtka|Dolní Lhotka|Dolní Lhotka|CZ") << "at home abroad, with a stay here";
}

// Every other month of two years: thirteen periods, for which the office has twelve places.
TEST_F(RegistrationsTest, InsuredPeriodsFillTheirPlaces)
{
    InsureEveryOtherMonth(1059);
    const std::vector<int> made = BuildRegistrations({"1059"});
    Change(made[0], {{"sszAkce", int(RegistrationAction::End)}}, true);
    // The places fill from the oldest period. With a step of two months, place 1 is May 2024 and
    // place 12 is March 2026, so the latest period, in May 2026, is left out.
    EXPECT_EQ(Rows("SELECT sszNezamDuchPoj1Od, sszNezamDuchPoj1Do, sszNezamDuchPoj12Od, sszNezamDuchPoj12Do FROM sszPrihlOdhl"),
        QStringList{"01.05.2024|31.05.2024|01.03.2026|31.03.2026"});
}

TEST_F(RegistrationsTest, WhatIsMissingDependsOnTheAction)
{
    const std::vector<int> made = BuildRegistrations({"1059"});
    // Works on one record throughout, so the values of earlier calls remain and the order of the
    // calls matters. The log holds only the findings of the last check.
    const auto find = [&](const Typed& values) {
        Change(made[0], values);
        CheckFilings(type, made);
        return Findings().join('|').remove("Není uveden povinný údaj ");
    };
    const Variant none;
    EXPECT_EQ(find({{"sszAkce", 4}}), "Není uveden typ akce");
    EXPECT_EQ(find({{"sszAkce", 1}, {"sszRodMisto", none}, {"sszRodCislo", none}}), "'Rodné číslo'|'Místo narození'");
    EXPECT_EQ(find({{"sszStObcan", "SK"}}), "'Místo narození'") << "foreigners may have no number yet";
    // The place of birth is still empty but isn't reported: action 2 asks for the end date
    // instead. The blank behind the birth number does no harm.
    EXPECT_EQ(find({{"sszAkce", 2}, {"sszDatKonPV", none}, {"sszRodCislo", "9001011234 "}}), "'Datum ukončení zaměstnání'");
    // The end date cleared in the call before is what makes the data for unemployment support a
    // finding here; the kind of pension in turn requires the day it was granted.
    EXPECT_EQ(find({{"sszAkce", 5}, {"sszNezamDruhZam", 1}, {"sszDuchDruh", "1"}}),
        "'Datum opravy/změny'|'Datum přiznání důchodu'|Jsou uvedeny údaje pro ÚP a není uvedeno datum ukončení PPV");
    EXPECT_EQ(find({{"sszAkce", 9}, {"sszOpravaDne", QDate(2026, 5, 1)}, {"sszDuchDruh", none}}),
        "'Cizozemské pojištění - specifikace'|'Cizozemské pojištění - název'|'Cizozemské pojištění - stát'");
    EXPECT_EQ(find({{"sszAkce", 3}, {"sszPrijmeni", "Nov#k"}}), "Nepovolený znak '#' v položce 'Příjmení'");
    // The check also stores its verdict in the record: false with a finding, and true again once
    // the surname is mended.
    EXPECT_EQ(Value("SELECT sszCorrect FROM sszPrihlOdhl"), false);
    EXPECT_EQ(find({{"sszPrijmeni", "Novák"}, {"sszAdrPsc", "586 01"}}), "") << "its blank is left out";
    EXPECT_TRUE(Document(made).contains("pnu=\"58601\""));
    EXPECT_EQ(Value("SELECT sszCorrect FROM sszPrihlOdhl"), true);
}
