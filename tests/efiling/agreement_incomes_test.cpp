/*
 * Follows agreement statements from the missing ones, through building, checking and sending, to
 * their acceptance. Statements are rows of sszVPDPP, batches are rows of eiParams, and vpdpp_eipId
 * links a statement to its batch. The tests begin by building the statements of a period or by
 * opening a batch, and then compare both tables after each event. What the gateway answers and
 * what colleagues do in the meantime is set through members of the fixture, which keep their value
 * until the test changes them.
 */
#include "efiling/attachments.h"
#include "efiling/checks.h"
#include "efiling/documents/agreement_incomes.h"
#include "efiling/documents/filing_types.h"
#include "filing_session.h"

struct AgreementIncomesTest : FilingSession {
    const FilingType& type = LookupFilingType("vpdpp");

    // MissingStatementsSQL() gives a query and not a result, so it is wrapped here to get the ids
    // in a fixed order.
    static QStringList Missing(AgreementStatement kind, int period)
    {
        return Rows("SELECT kdaId FROM (" + MissingStatementsSQL(kind, period) + ") M ORDER BY kdaId");
    }
    // Builds an income statement for whoever still lacks one and returns the ids of the new rows.
    // Nobody is missing afterwards, so a second call for the same period would have nothing to
    // build.
    static std::vector<int> BuildIncomes(int period)
    {
        return BuildAgreementStatements(AgreementStatement::Income, period, Missing(AgreementStatement::Income, period));
    }
    // Describes the batches in the order they were made, with "|" between columns. The address is
    // replaced because it belongs to the running gateway, and the message is cut to seven letters,
    // enough to tell "Odpověď" from "<GovTal".
    QString Batches() const
    {
        return Rows("SELECT eipFileName, eipPocExp, eipHodnI5, eipHodnS1, eipHodnS2, LEFT(eipRetMessage, 7) FROM eiParams ORDER BY eipId")
            .join(' ')
            .replace(gateway.Address(), "gateway");
    }
    // Shows for each statement its batch and its mark for sending, with 0 for NULL, so two states
    // can be compared as texts.
    static QString Carried()
    {
        return Rows("SELECT ISNULL(vpdpp_eipId, 0), ISNULL(vpdppKOdeslani, 0) FROM sszVPDPP ORDER BY vpdppId").join(' ');
    }
};

TEST_F(AgreementIncomesTest, EachIncomeIsReportedOnce)
{
    EXPECT_EQ(Missing(AgreementStatement::Income, 202604), (QStringList{"1008", "1056", "1057", "1060", "1061"}));
    const std::vector<int> made = BuildIncomes(202604);
    EXPECT_EQ(Value("SELECT SUM(vpdppPrijmyZuctovane) FROM sszVPDPP"), 40450);
    EXPECT_EQ(
        Rows("SELECT vpdppPrijmyZuctovane, vpdppCorrect, vpdppZMR, vpdppPrijemPoSkonceni, vpdppKodZP FROM sszVPDPP WHERE vpdpp_kdaId=1057"),
        QStringList{"13650|True|False|False|111"});
    EXPECT_TRUE(Missing(AgreementStatement::Income, 202604).isEmpty());
    // The statement for 1057 exists by now, so building it from an outdated list has to fail
    // instead of making a second one.
    EXPECT_THROW(BuildAgreementStatements(AgreementStatement::Income, 202604, {"1057"}), Error) << "somebody else was faster";
    // Income statements don't count as statements of a beginning, so the same five are still
    // missing there.
    EXPECT_EQ(Missing(AgreementStatement::Beginning, 202603), (QStringList{"1008", "1056", "1057", "1060", "1061"}));

    // What is missing, by kind
    GetDB().Run("UPDATE sszVPDPP SET vpdppJmeno=' ', vpdppPrijmyZuctovane=NULL WHERE vpdppId=@id", {{"id", made[0]}});
    CheckFilings(type, made);
    const QString findings = "SELECT zprZprava FROM infProtokol WHERE zprUloha='VPDPP' ORDER BY zprId";
    EXPECT_EQ(Rows(findings), (QStringList{"Není uveden povinný údaj 'Jméno'", "Není uveden povinný údaj 'Zúčtované příjmy'"}));
    EXPECT_EQ(Rows("SELECT vpdppId FROM sszVPDPP WHERE vpdppCorrect=0"), QStringList{QString::number(made[0])});
    CopyAgreementStatement(made[0], AgreementStatement::Cancellation);
    // The copy takes over the blank name and is checked as it is made. The first two findings are
    // those from before.
    EXPECT_EQ(Rows(findings).mid(2), QStringList{"Není uveden povinný údaj 'Jméno'"}) << "it needs no income";
}

TEST_F(AgreementIncomesTest, TheScreenKnowsWhatTheOfficeHas)
{
    const std::vector<int> made = BuildIncomes(202604);
    // Two statements are marked for sending, which is what send() takes when it gets no ids.
    GetDB().Run("UPDATE sszVPDPP SET vpdppKOdeslani=1, vpdppZMR=NULL WHERE vpdppId IN (@a, @b)", {{"a", made[0]}, {"b", made[1]}});
    const QString before = Carried();
    const auto send = [&](const std::vector<int>& records = {}) { return ExportFiling(type, "VPDPP24", 202605, records, false); };

    // A web page is no acknowledgement. The batch has to go and the statements stay marked, so
    // that they can be sent again.
    answer = {"<html/>"};
    EXPECT_FALSE(send());
    EXPECT_EQ(Carried() + Batches(), before) << "refused: nothing has changed";
    // Puts the first statement into a batch that counts as sent, while the export is already on
    // its way.
    meanwhile = [&] {
        GetDB().Run("UPDATE sszVPDPP SET vpdpp_eipId=(SELECT MAX(eipId) FROM eiParams) WHERE vpdppId=@id", {{"id", made[0]}});
        GetDB().Run("UPDATE eiParams SET eipHodnI5=1");
    };
    answer.reset();
    EXPECT_FALSE(send());
    // The one filing is the refused one from above, so the second attempt stopped before the
    // gateway.
    EXPECT_EQ(gateway.Filings().size(), 1) << "a colleague sent one of them meanwhile";
    meanwhile = {};
    GetDB().Run("UPDATE sszVPDPP SET vpdpp_eipId=NULL");

    // The gateway takes the filing but gives no reply. The batch has to stay, or the same
    // statements would go out once more.
    answer = {"", 200, kit::HttpServer::Answer::None};
    EXPECT_TRUE(send());
    EXPECT_EQ(Batches(), "gateway|2|1|Bez odpovědi||Odpověď") << "it may have arrived";
    observer.answer = DialogResult::No;
    // Of the two, made[0] is already in the unanswered batch. The user is asked and says no, so
    // made[2] isn't sent either.
    EXPECT_FALSE(send({made[0], made[2]}));
    EXPECT_TRUE(observer.messages.last().contains("1 z vybraných")) << "nothing is filed twice unasked";
    // A statement whose batch is gone counts as not sent: the next export goes through although
    // the observer would still say no.
    GetDB().Run("DELETE FROM eiParams");

    answer.reset();
    ASSERT_TRUE(send({made[0], made[1]})) << observer.messages.last().toStdString();
    EXPECT_TRUE(Batches().startsWith("gateway|2|1|Odesláno|C0FFEE3|<GovTal")) << Batches().toStdString();
    const QString document = Value("SELECT eipFileContains FROM eiParams").ToText();
    // What is kept in the database is exactly what went out.
    EXPECT_EQ(QString::fromUtf8(gateway.Filings().back().document), document);
    EXPECT_EQ(gateway.Filings().back().key, "1234567890");
    EXPECT_EQ(document.count("<formularVpdpp poradoveCislo="), 2);
    EXPECT_FALSE(document.contains("<zmr")) << "nothing was marked";
    observer.answer = DialogResult::Yes;
    // Writes the filing to a file in the folder instead of sending it.
    toGateway = false;
    ASSERT_TRUE(send({made[2]}));
    EXPECT_TRUE(ReadFile(folder.filePath("podání.xml"))
                    .startsWith("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\r\n<podaniVpdpp xmlns=\"http://schemas.cssz.cz/VPDPP/2024\">"));
}

TEST_F(AgreementIncomesTest, AColleagueDoesNotWaitForTheAnswer)
{
    const std::vector<int> made = BuildIncomes(202604);
    const auto send = [&] { return ExportFiling(type, "VPDPP24", 202605, {made[0]}, false); };
    // Runs while the answer is awaited and would be blocked if the export kept its rows locked.
    // The answer that arrives then replaces this state.
    elsewhere = "UPDATE eiParams SET eipHodnI5=3, eipHodnS1='Odmítnuto'";
    EXPECT_TRUE(send());
    EXPECT_EQ(Rows("SELECT eipHodnI5, eipHodnS1 FROM eiParams"), QStringList{"1|Odesláno"}) << "the office knows better";
    GetDB().Run("DELETE FROM eiParams");
    // With the batch gone there is no row to store the number in, so the user has to learn it from
    // the message.
    elsewhere = "DELETE FROM eiParams";
    EXPECT_TRUE(send());
    EXPECT_TRUE(observer.messages.last().contains("přijal pod číslem C0FFEE2")) << observer.messages.last().toStdString();
    // Links the statement to another batch, 77. A refused filing may undo its own link but not
    // this one.
    elsewhere = "UPDATE sszVPDPP SET vpdpp_eipId=77 WHERE vpdpp_eipId IS NOT NULL";
    answer = {"<html/>"};
    EXPECT_FALSE(send());
    EXPECT_TRUE(Carried().startsWith("77|")) << "sent again by somebody else: " << Carried().toStdString();
}

// The office has it, and the database can't be written.
TEST_F(AgreementIncomesTest, AnAcknowledgementIsNeverLost)
{
    const ExportChoice choice = Answer({.group = "CSSZ", .subgroup = "VPDPP"});
    const ExportBatch batch = ReadBatch(choice.batchId);
    WrittenFiling filing{.count = 1};
    filing.document.Add("a");
    // The bind step does nothing, and taken fails in place of a database that can't be written
    // after the office has answered.
    const Submission submission{.type = type,
        .documentType = "VPDPP24",
        .bind = [](const WrittenFiling&, const ExportBatch&) { return [] {}; },
        .taken = [] { throw Error("disk full"); }};
    try {
        SendFiling(submission, filing, batch, GetChannel(choice, batch));
        ADD_FAILURE();
    } catch (const AnswerNotStored& error) {
        // The error has to carry the number of the acknowledgement as well as the reason, as the
        // number is stored nowhere else.
        EXPECT_TRUE(error.Text().contains("C0FFEE1") && error.Text().contains("disk full")) << error.Text().toStdString();
    }
    // The batch keeps the state it had before the answer and is not removed, since the filing did
    // arrive.
    EXPECT_EQ(Batches(), "gateway|1|1|Bez odpovědi||Odpověď");
}

TEST_F(AgreementIncomesTest, AttachmentsGoWithTheirRecord)
{
    const std::vector<int> made = BuildIncomes(202604);
    // Answers the question for a file with the path set before each call.
    struct Files : TestObserver {
        QString file;
        QString AskFile(const FileQuestion&) override { return file; }
    } files;
    for (const char* name : {"zpráva.pdf", "ZPRÁVA.PDF"}) {
        files.file = folder.filePath(name);
        WriteFile(files.file, "obsah");
        // The comparison minds the case, so the first file is expected to be added and the one
        // ending in PDF to be refused.
        EXPECT_EQ(AddFilingAttachment(type.code, made[0]), files.file.endsWith("pdf"));
    }
    EXPECT_EQ(files.messages, QStringList{"Nepodporovaný typ přílohy (.PDF)"});
    FilingRecords records(type, {made[0], made[1]});
    ASSERT_TRUE(records.Next());
    const std::vector<FilingAttachment> attached = records.Attachments();
    ASSERT_EQ(attached.size(), 1);
    EXPECT_EQ(attached[0].fileName + '|' + attached[0].mimeType + '|' + attached[0].base64, "zpráva.pdf|application/pdf|b2JzYWg=");
    // The second statement has no attachment, so the file is not carried over from the record
    // before.
    EXPECT_TRUE(records.Next() && records.Attachments().empty());
    // Puts the observer of the fixture back before files goes out of scope.
    SetObserver(&observer);
}

TEST_F(AgreementIncomesTest, AnAcceptanceCanBeTakenBack)
{
    const std::vector<int> made = BuildIncomes(202604);
    // Two batches, one with two statements and one with a single statement. made[3] is not sent at
    // all.
    ASSERT_TRUE(ExportFiling(type, "VPDPP24", 202605, {made[0], made[1]}, false));
    ASSERT_TRUE(ExportFiling(type, "VPDPP24", 202605, {made[2]}, false));
    const QString sent = Carried() + Batches();
    const std::vector<int> accepted{made[0], made[2], made[3]}; // of two batches, and one on paper
    // The day of the server and not of this machine, because the acceptance is compared with
    // GETDATE() below.
    const QDate today = GetDB().GetServerDay().Date();
    for (const int days : {-1, 1})
        EXPECT_FALSE(BindFilingBatch(type, 202605, accepted, today.addDays(days))) << "before it was sent, or never";
    for (int time = 0; time < 2; ++time) {
        EXPECT_TRUE(BindFilingBatch(type, 202605, accepted, today));
        // The accepted statements are split by the batch they were sent in: one from batch 1, one
        // from batch 2, and the one on paper with 0 and no number.
        EXPECT_EQ(Rows("SELECT eipFkId, eipPocExp, eipHodnS2 FROM sszVPDPP INNER JOIN eiParams ON eipId=vpdpp_eipId WHERE eipHodnI5=2 AND "
                       "eipHodnD1=CONVERT(date, GETDATE()) ORDER BY vpdppId"),
            (QStringList{"1|1|C0FFEE1", "2|1|C0FFEE2", "0|1|"}));
        // Two sent batches and three acceptances. The second round would give eight if it added to
        // the first.
        EXPECT_EQ(Value("SELECT COUNT(*) FROM eiParams"), 5) << "an earlier acceptance of the same records is gone";
        EXPECT_FALSE(BindFilingBatch(type, 202605, accepted, today.addDays(-1))) << "before it was sent";
    }
    // An empty date takes the acceptance back: the statements return to the batches they were sent
    // in, and the three extra batches are gone.
    EXPECT_TRUE(BindFilingBatch(type, 202605, accepted, {}));
    EXPECT_EQ(Carried() + Batches(), sent);
}
