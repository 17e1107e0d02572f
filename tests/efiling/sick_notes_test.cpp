/*
 * Follows sick notes from the office's XML to the documents in mdNemDav. A file added by hand or
 * an answer fetched from the gateway belongs to a run, ImportSickNotes turns the run into rows of
 * sszDZDPN with an employment where one is found, and TransferSickNote makes or completes a
 * document from one such row. So a run has to be logged before its answer is fetched, and a note
 * imported before it is transferred. The steps share their state through the database, where the
 * helpers read it back.
 */
#include "../exports/calculated_month.h"
#include "efiling/documents/sick_note_question.h"
#include "efiling/documents/sick_notes.h"
#include "efiling/signing.h"
#include "filing_session.h"

struct SickNotesTest : FilingSession {
    const QByteArray notes = ReadFile(kit::source("tests/efiling/data/sick_notes.xml"));

    static QStringList Imported()
    {
        // The newest row of each notification counts, so rows left by an earlier import don't show
        // twice; 0 stands for no employment.
        return Rows("SELECT dpnIdNotifikace, ISNULL(dpn_kdaId, 0) FROM sszDZDPN WHERE dpnId IN (SELECT MAX(dpnId) FROM sszDZDPN GROUP BY "
                    "dpnIdNotifikace) "
                    "ORDER BY dpnIdNotifikace");
    }
    static void Transfer(const char* note, int code = 6900)
    {
        // Takes the newest row too. The code is handed over as a function, which TransferSickNote
        // can call when it needs an answer.
        const int id = int(Value(QStringLiteral("SELECT MAX(dpnId) FROM sszDZDPN WHERE dpnIdNotifikace='%1'").arg(note)).ToInt());
        EXPECT_TRUE(TransferSickNote(id, [&] { return code; })) << note;
    }
    static QStringList Documents()
    {
        return Rows("SELECT mdn_kdaId, mdn_mdkodId, mdnCisDok, mdnNemocenOd, mdnNemocenDo, mdnKlVyp, mdnOdchNeplOd FROM mdNemDav WHERE "
                    "mdnZmeKdo LIKE "
                    "'%(import)' ORDER BY mdnId");
    }
};

TEST_F(SickNotesTest, NotificationsFindTheirEmployment)
{
    // She also works on an agreement that began later, with another activity.
    GetDB().Run("INSERT INTO kdaPracPom (kda_kdoId, kdaDatVZPV, kdaDruhCinSoz_cisId) SELECT 1045, '2026-02-01', MAX(cisId) FROM cisCisel "
                "WHERE cis_tcId=(SELECT cis_tcId FROM cisCisel INNER JOIN kdaPracPom ON cisId=kdaDruhCinSoz_cisId WHERE kdaId=1045) AND "
                "cisKod<>'1'");
    const QStringList expected{
        "N0001|1045", "N0002|1045", "N0003|1045", "N0004|1046", "N0005|1027", "N0006|1059", "N0007|0", "N0008|0", "N0009|1052"};
    for (int time = 1; time <= 2; ++time) {
        const ImportedNotes result = ImportSickNotes(AddSickNoteFile("květen.xml", notes));
        EXPECT_EQ(result.imported, 9);
        EXPECT_EQ(Imported(), expected);
        EXPECT_EQ(Value("SELECT COUNT(*) FROM sszDPNPolozka"), 9) << "read again, nothing doubles";
        EXPECT_EQ(GetDB().Run(SickNotesSQL(SickNotesShown::All)).sets[0].Rows(), 9);
    }
    // What a clerk found out stays known
    GetDB().Run("UPDATE sszDZDPN SET dpn_kdoId=1001, dpn_kdaId=1001 WHERE dpnIdNotifikace='N0008'");
    ImportSickNotes(AddSickNoteFile("květen.xml", notes));
    EXPECT_EQ(Imported()[7], "N0008|1001");

    // One of them can't be read, the others can
    const ImportedNotes broken =
        ImportSickNotes(AddSickNoteFile("chyba.xml", QByteArray(notes).replace("<NeschopenDo>2026-05-29", "<NeschopenDo>2026-05-32")));
    // Both numbers in one check: 8 imported and 1 failed give 8 * 10 + 1 = 81.
    EXPECT_EQ(broken.imported * 10 + broken.failed, 81);
    EXPECT_EQ(Rows("SELECT dpnIdNotifikace, poloChybaPopis FROM sszDPNPolozka WHERE poloNaimportovano=0"),
        QStringList{"N0003|NeschopenDo: \"2026-05-32\" není datum"});
    EXPECT_THROW(AddSickNoteFile("jiný.xml", "<a/>"), Error);
    EXPECT_THROW(AddSickNoteFile("obrázek.png", "PNG"), Error);
}

TEST_F(SickNotesTest, DocumentsFollowTheNotes)
{
    ImportSickNotes(AddSickNoteFile("květen.xml", notes));
    Transfer("N0001");
    Transfer("N0002");
    // N0002 adds to the document of N0001 instead of making a second: its 28.05.2026 goes to
    // mdnOdchNeplOd.
    EXPECT_EQ(Documents(), QStringList{"1045|6900|2605005|13.05.2026|||28.05.2026"});
    Transfer("N0003");
    Transfer("N0002"); // late: the end is known, and nothing is kept back
    Transfer("N0004");
    Transfer("N0005");
    // N0003 has set the end and emptied mdnOdchNeplOd, and the late N0002 doesn't bring it back.
    // The codes 6903 and 6905 come out although Transfer offers 6900, so the offered code isn't
    // used for those two notes.
    EXPECT_EQ(Documents(),
        (QStringList{"1045|6900|2605005|13.05.2026|29.05.2026||", "1046|6903|2605006|20.05.2026|||", "1027|6905|2605007|21.05.2026||1|"}));
    EXPECT_THROW(Transfer("N0001"), Error) << "it is there already";
    EXPECT_THROW(Transfer("N0008"), Error) << "nobody's";

    // What a clerk typed stays, and a closed month leaves no second document behind
    GetDB().Run("UPDATE mdNemDav SET mdnOdchNeplOd='2026-05-20' WHERE mdn_kdaId=1045");
    // The same note that emptied the field above now leaves the date typed there.
    Transfer("N0003");
    EXPECT_TRUE(Documents()[0].endsWith("|20.05.2026"));
    CalculateMonth();
    // With the document still there, Transfer would throw for that reason alone; once it is gone,
    // the refusal comes from the calculated month.
    GetDB().Run("DELETE FROM mdNemDav WHERE mdn_kdaId=1045");
    EXPECT_THROW(Transfer("N0001"), Error);
}

// The office answers late, never or with rubbish: the log says so, and what came later can be fetched.
TEST_F(SickNotesTest, AnAnswerIsFetchedWhenItCame)
{
    std::vector<TRecCert> certificates;
    LoadCertificates("PSK", certificates);
    // P and K must have their private key, to sign and to decrypt; S is taken without one. The
    // result is dereferenced unchecked, so the session has to provide a certificate of each kind.
    const auto find = [&](QChar kind) {
        return *std::ranges::find_if(certificates, [&](const TRecCert& one) { return one.kind == kind && (kind == 'S' || one.hasKey); });
    };
    const SickNoteQuestion question{.from = {2026, 5, 1},
        .to = {2026, 5, 30},
        .symbol = "1234567890",
        .channel = {.login = {.address = gateway.Address(),
                        .user = "a",
                        .password = "b",
                        .key = "1234567890",
                        .trustedRoots = AuthoritiesFile(GetCertificateFolders().authorities)},
            .signer = {find('P'), find('S'), "heslo"}},
        .reader = find('K'),
        .readerPassword = "heslo"};
    const SickNotePatience patience{.all = 1000, .between = 100};
    const auto message = [](const QByteArray& qualifier, const QByteArray& body) {
        return kit::HttpServer::Answer{"<GovTalkMessage><Header><MessageDetails><Qualifier>" + qualifier
            + "</Qualifier><CorrelationID>C1</CorrelationID></MessageDetails></Header>" + body + "</GovTalkMessage>"};
    };
    // Reads as correlation number, error flag, čeká or hotovo, and error text; ISNULL keeps
    // missing values comparable.
    const auto log = [](int run) {
        return Rows("SELECT ISNULL(dpnVrepId, ''), ISNULL(dpnJeChyba, 0), CASE WHEN dpnDatHotovo IS NULL THEN 'čeká' ELSE 'hotovo' END, "
                    "ISNULL(dpnChybaPopis, '') FROM sszDPNLog WHERE dpnId="
            + QString::number(run))[0];
    };

    const int run = LogSickNoteQuestion(question);
    answer = message("acknowledgement", "");
    // Acknowledged, but no data within the patience: Late is no error, and the number C1 is kept
    // so that later calls can ask for the same run.
    EXPECT_EQ(FetchSickNotes(run, question, patience), SickNoteAnswer::Late);
    EXPECT_EQ(log(run), "C1|False|čeká|");
    EXPECT_TRUE(QString::fromUtf8(gateway.Filings().front().document).contains("<datumOd>2026-05-01</datumOd>"));
    EXPECT_EQ(gateway.Filings().front().documentType + gateway.Filings().front().filingClass, "DZDPN20-V2DZDPN");
    EXPECT_FALSE(WhyAskedTooSoon(question.from, question.to).isEmpty());
    EXPECT_TRUE(WhyAskedTooSoon(question.from, question.to.addDays(-1)).isEmpty());

    answer = message("response", "<Body><Message><Body encrypted=\"yes\">cnViYmlzaA==</Body></Message></Body>");
    // The attribute says encrypted but the content isn't. The error is logged, yet the run stays
    // at čeká, so that it can be fetched again.
    EXPECT_EQ(FetchSickNotes(run, question, patience), SickNoteAnswer::Failed);
    EXPECT_TRUE(log(run).startsWith("C1|True|čeká|Odpověď není zašifrovaná zpráva.")) << log(run).toStdString();
    GetDB().Run("UPDATE sszDPNLog SET dpnDatum='2026-05-30'");
    EXPECT_EQ(Rows(UnfinishedRunsSQL()), QStringList(QString::number(run)));

    answer = message("response", "<Body><Message>Služba je mimo provoz.</Message></Body>");
    EXPECT_EQ(FetchSickNotes(run, question, patience), SickNoteAnswer::Failed);
    EXPECT_TRUE(log(run).startsWith("C1|True|čeká|Odpověď úřadu neobsahuje neschopenky.")) << log(run).toStdString();

    answer = message(
        "response", "<Body><Message><Body encrypted=\"yes\">" + EncryptFilingData(notes, question.reader.pem) + "</Body></Message></Body>");
    EXPECT_EQ(FetchSickNotes(run, question, patience), SickNoteAnswer::Stored);
    EXPECT_EQ(Rows(UnfinishedRunsSQL()).size(), 1) << "not imported yet: the program ended in between";
    EXPECT_EQ(ImportSickNotes(run).imported, 9);
    EXPECT_TRUE(Rows(UnfinishedRunsSQL()).isEmpty());
    // The question reached to 30 May, which is also the dpnDatum set above, and the next one
    // starts the day after.
    EXPECT_EQ(FirstDayToAskFor({2026, 6, 20}), QDate(2026, 5, 31));

    // This answer brings no correlation number, so there is nothing to ask for later and the run
    // is closed with its error, unlike the failures above.
    answer = {"<html/>"};
    const int refused = LogSickNoteQuestion(question);
    EXPECT_EQ(FetchSickNotes(refused, question, patience), SickNoteAnswer::Failed);
    EXPECT_TRUE(log(refused).startsWith("|True|hotovo|Spojení se nezdařilo")) << log(refused).toStdString();
}
