/*
 * Tests the monthly overview of insurance premiums from the stored row to the XML.
 * BuildPremiumOverview sums up a month, Accept plays the office's answer, and only then can
 * BuildFurtherOverview make a correction (Z) or a cancellation (S) that refers to the accepted
 * one. The second test moves one set of results through several years and compares the figures of
 * the document version valid in each. Both read the XML through Document, and mostly in the
 * shortened form of Figures.
 */
#include "../exports/calculated_month.h"
#include "efiling/checks.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/premium_overview.h"
#include "filing_session.h"
#include <QRegularExpression>
#include <schemas.h>

struct PremiumOverviewTest : FilingSession {
    const FilingType& type = LookupFilingType("PVPOJ");

    PremiumOverviewTest() { CalculateMonth(); }
    QString Document(int record) const
    {
        // Carriage returns are removed so that the expected texts can be written with plain line
        // feeds.
        FilingRecords records(type, {record});
        XmlText xml;
        type.write(xml, records, {});
        return QString(xml.Text()).remove('\r');
    }
    // What stands behind the employer's address, in one line: "poznamka=chyba"
    QString Figures(int record) const
    {
        QStringList parts;
        // The fill-in date changes with the day of the test, so it goes; '.' doesn't match a line
        // feed, so only the rest of its own line is removed with it.
        const QString document = Document(record).section("</zamestnavatel>", 1).remove(QRegularExpression("<datumVyplneni>.*"));
        // Matches only elements with text of their own on one line; containers and empty elements
        // are skipped.
        static const QRegularExpression element("<(\\w+)>([^<\\n]+)</");
        for (auto match = element.globalMatch(document); match.hasNext();) {
            const QRegularExpressionMatch found = match.next();
            parts.append(found.captured(1) + '=' + found.captured(2));
        }
        // The account is the same in the documents that have one, and dropping it keeps the
        // expected strings short. The pattern begins with a blank, so it would stay if it were the
        // first figure.
        return parts.join(' ').remove(" bankaCisloUctu=2651314432/0100");
    }
    void Accept(int record, const char* identifier) const
    {
        // The batch has to be bound first, because the update reaches the identifier's row through
        // the record's pvpoj_eipId. The period given is 202605 whatever month the record is for.
        EXPECT_TRUE(BindFilingBatch(type, 202605, {record}, GetDB().GetServerDay().Date()));
        GetDB().Run("UPDATE eiParams SET eipHodnS2=@identifier WHERE eipId=(SELECT pvpoj_eipId FROM sszPVPoj WHERE pvpojId=@record)",
            {{"identifier", identifier}, {"record", record}});
    }
};

TEST_F(PremiumOverviewTest, TheMonthIsPaidToTheCrown)
{
    const int made = BuildPremiumOverview(202605);
    // What is to be paid is both premiums less both discounts: 519056 + 148134 - 2833 - 2197 =
    // 662160.
    EXPECT_EQ(Rows("SELECT pvpojUhrnVZFirmaA, pvpojUhrnVZFirmaC, pvpojUhrnPojFirmaCelk, pvpojUhrnPojZamestnanec, pvpojPocZamSlevaDuch, "
                   "pvpojUhrnPojSlevaDuch, pvpojPocZam, pvpojUhrnPojSleva, pvpojUhrnPojKUhrade, pvpojCorrect FROM sszPVPoj"),
        QStringList("2028560|57456|519056|148134|2|2833|1|2197|662160|True"));
    EXPECT_EQ(Rows("SELECT pvpojzs_kdaId, pvpojzsDuvodSlevy, pvpojzsPDTyden FROM sszPVPojZamSleva"), QStringList("1004|B|30"));
    EXPECT_THROW(BuildPremiumOverview(202605), Error) << "a colleague was faster";
    EXPECT_THROW(BuildFurtherOverview(made, "Z"), Error) << "the office doesn't have it";

    Accept(made, "C0FFEE1");
    GetDB().Run("UPDATE sszPVPoj SET pvpojKontJmeno='Jana', pvpojKontPrijmeni='Nová', pvpojKontEmail='jana@example.com'");
    // Both are made from the accepted original, not from each other, and each takes over the
    // contact that was typed into it.
    const int correction = BuildFurtherOverview(made, "Z"), cancellation = BuildFurtherOverview(made, "S");
    // Building checks the new record at once: neither has a note yet, which gives the same finding
    // twice.
    EXPECT_EQ(Rows("SELECT zprZprava FROM infProtokol WHERE zprUloha='PVPOJ'"),
        (QStringList{"Není uveden povinný údaj 'Poznamka'", "Není uveden povinný údaj 'Poznamka'"}));
    // The note is added to the two further overviews only; the original, of type N, needs none.
    GetDB().Run("UPDATE sszPVPoj SET pvpojPoznamka='chybný základ' WHERE pvpojTyp<>'N'");
    for (const int record : {made, correction, cancellation}) EXPECT_EQ(kit::SchemaProblem(Document(record).toUtf8()), "");
    EXPECT_TRUE(Document(correction).contains("<prehled verze=\"2025.0\" typPrehledu=\"Z\" corrIDStorna=\"C0FFEE1\">"));
    EXPECT_TRUE(Document(correction).contains("<email>jana@example.com</email>")) << "the last one who was named";
    // A cancellation carries the note and no amounts.
    EXPECT_EQ(Figures(cancellation), "poznamka=chybný základ");

    // What is missing, and what the office may not like
    GetDB().Run("UPDATE sszPVPoj SET pvpojOrgAdrMisto='', pvpojOrgAdrCislo='', pvpojKontTelefon='#1' WHERE pvpojId=@id", {{"id", made}});
    CheckFilings(type, {made, cancellation});
    // The log's zpr_kdaId holds the overview's id here, not an employment's. The empty house
    // number gives no finding of its own beside the missing town.
    EXPECT_EQ(Rows("SELECT zprZprava FROM infProtokol WHERE zprUloha='PVPOJ' AND zpr_kdaId=" + QString::number(made)),
        (QStringList{"Není uveden povinný údaj 'Adresa - obec'", "Nepovolený znak '#' v položce 'Kontaktní osoba - telefon'"}));
    // The correction was built without a note and isn't among the records checked again, so it
    // still counts as incorrect. The cancellation was checked after the note was added and passes;
    // the original fails by what was just spoilt.
    EXPECT_EQ(Rows("SELECT pvpojCorrect FROM sszPVPoj ORDER BY pvpojId"), (QStringList{"False", "False", "True"}));
}

// The same month's results, as if they were those of earlier years
TEST_F(PremiumOverviewTest, EachYearHasItsDocument)
{
    GetDB().Run("UPDATE vpaVyplPaska SET vpa_mdkodId=8523 WHERE vpa_obdId=202604 AND vpa_mdkodId=8502");
    int from = 202604;
    // The rows are moved, not copied, so each case works with the same results and the period
    // before is left empty. The variable from must follow, or the next move would find nothing.
    const auto moveTo = [&](int period) {
        for (const char* sql :
            {"UPDATE vkdMzdList SET vkd_obdId=@to WHERE vkd_obdId=@from", "UPDATE vpaVyplPaska SET vpa_obdId=@to WHERE vpa_obdId=@from"})
            GetDB().Run(sql, {{"from", from}, {"to", period}});
        from = period;
    };
    struct Case {
        int period;
        const char *schema, *figures;
    };
    // Collects the versions that have a schema; each case strikes off the one its overview was
    // stored with. A version added without a case remains in the list and fails the test at the
    // end.
    QStringList without; // a case below
    for (const OverviewVersion& version : OverviewVersions())
        if (version.schema) without.append(version.version);
    // The pay is the same throughout, so the differences come from the rules of the period.
    // Employer and employee together give 509140 + 150057 = 659197. March 2021 takes off 16734 and
    // leaves 642463; January 2023 takes off 2200 and leaves 656997; January 2025 takes off 2200
    // and 2935 and leaves 654062. June and July 2019 differ in the version alone.
    for (const Case& c : {
             Case{201906, "2016\">\n<prehled verze=\"2016.0\"",
                 "pojistneZamestnance=150057 pojistneZamestnavatele=509140 pojistneCelkem=659197"},
             Case{201907, "2016\">\n<prehled verze=\"2019.0\"",
                 "pojistneZamestnance=150057 pojistneZamestnavatele=509140 pojistneCelkem=659197"},
             Case{202007, "2020\">\n<prehled verze=\"2020.0\"",
                 "pojistneZamestnance=150057 uplatneniSnizeniVymerovacihoZakladu=A snizenyVymerovaciZakladZamestnavatele=1001000 "
                 "pojistneZamestnavatele=248248 pojistneCelkem=398305"},
             Case{202103, "2021\">\n<prehled verze=\"2021.0\"",
                 "uhrnVymerovacichZakladu=2113174 pojistneZamestnance=150057 pojistneZamestnavatele=509140 pojistneCelkem=659197 "
                 "pocetZamestnancu=2 uhrnOdecitanychKarantennichPrispevku=16734 pojistneUhrada=642463"},
             Case{202301, "2023\">\n<prehled verze=\"2023.0\"",
                 "uhrnVymerovacichZakladuBezni=2113174 pojistneZamestnavateleBezni=509140 pojistneZamestnavateleCelkem=509140 "
                 "pojistneZamestnance=150057 pojistneCelkem=659197 pocetZamestnancu=1 uhrnVymerovacichZakladu=44000 pojistneSleva=2200 "
                 "pojistneUhrada=656997 jmeno=Barbora prijmeni=Oharková rodneCislo=9051030989 datumNarozeni=1990-01-03 "
                 "vymerovaciZaklad=44000 duvodSlevy=B kratsiPracovniDoba=30"},
             Case{202501, "2025\">\n<prehled verze=\"2025.0\"",
                 "zakladZamestnavateleA=2052982 pojistneZamestnavateleA=509140 zakladZamestnavateleB=0 pojistneZamestnavateleB=0 "
                 "zakladZamestnavateleC=60192 pojistneZamestnavateleC=0 pojistneZamestnavateleCelkem=509140 pojistneZamestnance=150057 "
                 "pojistneCelkem=659197 pocetZamestnancu=1 uhrnVymerovacichZakladu=44000 pojistneSleva=2200 pocetZamestnancu=2 "
                 "uhrnVymerovacichZakladu=45136 pojistneSleva=2935 pojistneUhrada=654062 jmeno=Barbora prijmeni=Oharková "
                 "rodneCislo=9051030989 datumNarozeni=1990-01-03 vymerovaciZaklad=44000 duvodSlevy=B kratsiPracovniDoba=30"},
         }) {
        moveTo(c.period);
        const int made = BuildPremiumOverview(c.period);
        // The reduction isn't part of what is built; it is entered by hand as on the page. Both
        // inputs must be set before CompletePremiumOverview recomputes the row, and Post comes
        // last so that the results are stored: 248248 + 150057 = 398305.
        if (c.period == 202007) { // the employer claims the reduction
            const std::unique_ptr<IfwDEO> row = GetDB().CreateDS("SELECT * FROM sszPVPoj WHERE pvpojId=" + QString::number(made), true);
            row->Open();
            row->Edit();
            row->SetValue("pvpojSazba", "1");
            row->SetValue("pvpojUhrnVZDuch", 1001000.0);
            CompletePremiumOverview([&](const char* column) { return row->Value(column); },
                [&](const char* column, const Variant& value) { row->SetValue(column, value); });
            row->Post();
        }
        Accept(made, "ABC1");
        const QString document = Document(made);
        without.removeOne(Value("SELECT pvpojVerze FROM sszPVPoj WHERE pvpojId=" + QString::number(made)).ToText());
        EXPECT_TRUE(document.contains(c.schema)) << document.toStdString();
        EXPECT_EQ(Figures(made), c.figures) << c.period;
        const bool isSame = c.period != 202007; // else the reduction isn't claimed yet
        // A correction is built anew from the pay, so it has the original's figures unless
        // something was typed in afterwards.
        if (isSame) {
            EXPECT_EQ(Figures(BuildFurtherOverview(made, "Z")), c.figures) << c.period;
        }
        const QString cancellation = Document(BuildFurtherOverview(made, "S"));
        EXPECT_TRUE(cancellation.contains("typPrehledu=\"S\" corrIDStorna=\"ABC1\"") && !cancellation.contains("pojistne")) << c.period;
        // Cancellations have a fill-in date only in the versions after June 2019.
        EXPECT_EQ(cancellation.contains("datumVyplneni"), c.period > 201906);
    }
    EXPECT_EQ(without, QStringList()) << "what do these versions hold, and what is to be paid by them?";
    // Answers each column with a version that doesn't exist: the completion has to throw rather
    // than compute by the rules of some other year.
    const auto unknown = [](const char*) { return Variant("2099.0"); };
    EXPECT_THROW(CompletePremiumOverview(unknown, [](const char*, const Variant&) {}), Error);
}
