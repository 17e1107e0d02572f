// Payslips of the sample company's closed April, sent by e-mail: who gets whose, and what is known of it afterwards.
#include "../engine/kit.h"
#include "../manager/report_test.h"
#include "reports/mailing/payslip_lists.h"
#include "reports/mailing/payslip_run.h"
#include "reports/mailing/pdf_passwords.h"

// Runs SendPayslips on the sample company's data, with Post in place of the mail server and of the
// person watching the run. Tests look at both ends: the messages that Post collected, whose PDF
// files are opened with pdftotext, and the batches stored in eiParams and eiServed, which Marks
// reads back through the recipients' query. A run therefore has to be sent before its marks are
// asked for. The fixture gives each person who is to get payslips a password made of "tajné" and
// the person's number, on which the PDF checks rely.
constexpr int kPeriod = 202604;

// One object plays both the channel and the observer. Tests steer it through its flags before a
// run and read its lists afterwards; the lists grow from run to run unless a test clears them.
struct Post final : PayslipChannel, PayslipRunObserver {
    struct Message {
        TGetInfo4VPBase to;
        QString subject;
        QList<MailFile> files;
    };
    std::vector<Message> messages;
    QStringList protocol, refused, problems;
    bool isReachable = true, stops = false;
    // The number of collected messages is compared with this before each one is taken, so -1 never
    // matches and 2 lets two through and breaks at the third.
    int breaksAfter = -1; // then the program dies

    void Connect() override
    {
        if (!isReachable) throw Error(QStringLiteral("Nepřipojeno"));
    }
    void SendPayslipMessage(const TGetInfo4VPBase& to, const QString& subject, const QList<MailFile>& files) override
    {
        // Not an Error, unlike a refused address, so that it passes through the run instead of
        // being counted as one unsent message.
        if (int(messages.size()) == breaksAfter) throw std::runtime_error("power cut");
        if (refused.contains(to.people)) throw Error(QStringLiteral("Adresa neexistuje"));
        messages.push_back({to, subject, files});
    }
    void Log(const QString& line) override { protocol.append(line); }
    void Progress(int, int) override { }
    bool AskStop(const QString& error) override
    {
        problems.append(error);
        return stops;
    }
    // Gives one entry per message, in the order of sending. A common message is a single entry
    // that holds several numbers, such as "0,1001,1002".
    QString Served() const
    {
        QStringList people;
        for (const Message& message : messages) people.append(message.to.people);
        return people.join(' ');
    }
};

static PayslipRun Payslips(const QStringList& people) { return {.payslips = true, .period = kPeriod, .type = "pam7931", .people = people}; }

struct PayslipMailTest : ReportTest {
    Post post;

    PayslipMailTest()
    {
        for (const QString& person : Rows("SELECT kdoId FROM kdOsoba WHERE kdoVPSend=1"))
            GetDB().Run("UPDATE kdOsoba SET kdoHeslo4PDF=@password WHERE kdoId=@id",
                {{"password", StoredPdfPassword("tajné " + person)}, {"id", person}});
    }
    // The same Post is handed over twice, once for each of its roles.
    PayslipRunResult Send(const PayslipRun& run) { return SendPayslips(run, manager, post, post); }
    // The file is closed before pdftotext starts, or bytes still in the buffer could be missing.
    // With a wrong password the result is the tool's complaint, which a test looks for.
    QString PdfText(const MailFile& file, const QString& password) const
    {
        QFile pdf(folder.filePath("slip.pdf"));
        EXPECT_TRUE(pdf.open(QIODevice::WriteOnly) && pdf.write(file.bytes) == file.bytes.size());
        pdf.close();
        return OutputOf("pdftotext", {"-layout", "-upw", password, pdf.fileName(), "-"});
    }
    // "1001:PH 1002:- ..": what the list of recipients says was sent to whom
    static QString Marks(const QString& join = "INNER", int period = kPeriod)
    {
        ReadServedPeople();
        const QString sql =
            PayslipRecipientsSQL().replace("#OBDOBI#", QString::number(period)).replace("#JOIN#", join).replace("#FILTER#", kReadyForMail);
        const ResultSet rows = GetDB().Run(sql).sets.at(0);
        QStringList marks;
        for (int row = 0; row < rows.Rows(); ++row) {
            const auto is = [&](const char* column) { return rows.At(row, rows.Find(column)).ToBool(); };
            marks.append(rows.At(row, rows.Find("kdoId")).ToText() + ':' + (is("POdeslano") ? "P" : "") + (is("HOdeslano") ? "H" : ""));
        }
        marks.sort();
        return marks.join(' ');
    }
};

TEST_F(PayslipMailTest, EverybodyCanOpenHisPayslipOnly)
{
    const PayslipRunResult result = Send(Payslips({"1003", "1001"}));
    EXPECT_EQ(result.sent, 2);
    EXPECT_EQ(post.Served(), "1003 1001") << "in the order in which they were chosen";
    EXPECT_EQ(post.messages[1].subject, "Výplatní páska za období 202604");
    ASSERT_EQ(post.messages[1].files.size(), 1);
    const MailFile& slip = post.messages[1].files[0];
    EXPECT_EQ(slip.name, "VP_202604_1001.pdf");
    // Somebody else's valid password must not open the file.
    EXPECT_TRUE(PdfText(slip, "tajné 1003").contains("Incorrect password"));
    const QString text = PdfText(slip, "tajné 1001");
    EXPECT_TRUE(text.contains("Pechánek Vladimír"));
    EXPECT_FALSE(text.contains("Dvořáníková"));

    // Each report that may be mailed is tried, as an ordinary and as a test run. The name has to
    // occur twice, once for each employment, and the test heading only in the test run.
    for (const QString& type : Rows("SELECT ses_repId FROM sesSestavy WHERE sesPDF2EMail=1")) {
        PayslipRun run = Payslips({"1011"}); // who has two employments
        run.type = type;
        for (const bool test : {false, true}) {
            run.test = test;
            Send(run);
            const QString slips = PdfText(post.messages.back().files[0], "tajné 1011");
            EXPECT_EQ(slips.count("Nekolný"), 2) << type.toStdString();
            EXPECT_EQ(slips.contains("Testovací výplatní páska"), test) << type.toStdString();
        }
    }
}

TEST_F(PayslipMailTest, MarksTellWhoWasServed)
{
    const QString nobody = Marks();
    // Nine spaces separate ten people, none of whom has been served yet.
    EXPECT_EQ(nobody.count(' '), 9);
    Send({.passwords = true, .people = {"1001", "1002", "1003"}});
    Send(Payslips({"1001", "1004"}));
    // A test run does send its message, but 1005 must stay without a mark below.
    PayslipRun test = Payslips({"1005"});
    test.test = true;
    Send(test);
    EXPECT_TRUE(PdfText(post.messages.back().files[0], "tajné 1005").contains("Testovací výplatní páska"));
    // The password sent to 1002 was "tajné 1002". Once another one is stored, the H mark has to
    // vanish.
    GetDB().Run("UPDATE kdOsoba SET kdoHeslo4PDF=@password WHERE kdoId=1002", {{"password", StoredPdfPassword("jiné")}});
    EXPECT_EQ(Marks(), "1001:PH 1002: 1003:H 1004:P 1005: 1007: 1008: 1009: 1010: 1011:") << "1002 doesn't know the new password";
    // Payslip marks belong to one period, password marks don't: for March 1001 keeps H and loses
    // P, and 1004 has nothing left.
    EXPECT_EQ(Marks("INNER", 202603).section(' ', 0, 3), "1001:H 1002: 1003:H 1004:");
    EXPECT_EQ(Value("SELECT COUNT(*) FROM eiParams WHERE eipHodnS1='T' AND eipObdobi IS NULL AND eipPocExp=1").ToInt(), 1);

    // Batches of earlier years hold the passwords themselves, which were stored as they were typed.
    GetDB().Run("UPDATE eiParams SET eipRetMessage='1002 Lacinková Klára a@b.cz moje heslo: OK'+CHAR(13)+CHAR(10) WHERE eipHodnS1='H'");
    // Stored as typed, this equals the words between the address and ": OK" in the batch's
    // protocol, so 1002 gets H. 1001 and 1003 lose theirs, as the changed protocol no longer names
    // them.
    GetDB().Run("UPDATE kdOsoba SET kdoHeslo4PDF='moje heslo' WHERE kdoId=1002");
    EXPECT_EQ(Marks().section(' ', 0, 2), "1001:P 1002:H 1003:");

    // With the batch its marks go too: 1001 loses P, while H of 1002 rests on another batch and
    // stays.
    EXPECT_TRUE(DeletePayslipBatch(Value("SELECT eipId FROM eiParams WHERE eipHodnS1='P'")));
    EXPECT_EQ(Marks().section(' ', 0, 2), "1001: 1002:H 1003:");
}

TEST_F(PayslipMailTest, WhatFailsIsNotSent)
{
    // Each of the first four people fails for a different reason: no password, no address, no
    // payslip, a refused address. 1005 has to be served all the same.
    GetDB().Run("UPDATE kdOsoba SET kdoHeslo4PDF=NULL WHERE kdoId=1001 UPDATE kdOsoba SET kdoVPEmail=NULL WHERE kdoId=1002");
    GetDB().Run("DELETE FROM vpaVyplPaska WHERE vpa_kdoId=1003 AND vpa_obdId=@period", {{"period", kPeriod}});
    post.refused = {"1004"};
    const PayslipRunResult result = Send(Payslips({"1001", "1002", "1003", "1004", "1005"}));
    EXPECT_EQ(post.Served(), "1005");
    EXPECT_EQ(result.sent, 1);
    EXPECT_EQ(result.unsent, 4);
    // Four people fail but only two questions are asked. A missing password or address goes to the
    // protocol without one.
    EXPECT_EQ(post.problems, QStringList({"V období 202604 nemá výplatní pásku.", "Adresa neexistuje"}));
    ASSERT_EQ(post.protocol.size(), 5);
    EXPECT_TRUE(post.protocol[0].endsWith("Není uvedeno heslo pro PDF soubor!"));
    EXPECT_TRUE(post.protocol[1].endsWith("Není uvedena e-mailová adresa!"));
    EXPECT_TRUE(post.protocol[2].contains("Příloha \"VP_202604_1003.pdf\" se nevytvořila"));
    EXPECT_TRUE(post.protocol[3].endsWith("Adresa neexistuje"));
    EXPECT_TRUE(post.protocol[4].endsWith(": OK"));
    EXPECT_FALSE(post.protocol.join(' ').contains("tajné"));
    // The batch keeps the same lines as the observer saw, each ended by CR and LF.
    EXPECT_EQ(Value("SELECT eipRetMessage FROM eiParams").ToText(), post.protocol.join("\r\n") + "\r\n");

    post.refused = {"1007", "1008"};
    post.stops = true;
    // 1007 is refused and the answer is to stop, so 1009 isn't served although its address would
    // be accepted. One question is added to the two from before.
    EXPECT_EQ(Send(Payslips({"1007", "1008", "1009"})).sent, 0);
    EXPECT_EQ(post.problems.size(), 3) << "he stopped at the first one";
    EXPECT_EQ(Value("SELECT COUNT(*) FROM eiParams").ToInt(), 1) << "nobody was served";

    post.isReachable = false;
    EXPECT_EQ(Send(Payslips({"1008"})).sent, 0);
    // A failed connection is shown as a message and not asked about through AskStop.
    EXPECT_EQ(observer.messages, QStringList("Nepřipojeno"));
}

TEST_F(PayslipMailTest, AfterACrashTheRestCanBeSent)
{
    post.breaksAfter = 2;
    EXPECT_THROW(Send(Payslips({"1001", "1002", "1003"})), std::runtime_error);
    // The marks of the two delivered messages must be stored before the third is tried, otherwise
    // they would be lost with the run.
    EXPECT_EQ(Marks().section(' ', 0, 2), "1001:P 1002:P 1003:");
}

TEST_F(PayslipMailTest, ClerksOfACentreServeItsPeopleOnly)
{
    Send(Payslips({"1001", "1009"}));
    // The batch is made to look like another clerk's, sent for people of whom this one sees just
    // 1009.
    GetDB().Run("UPDATE eiParams SET eipUserName='Někdo jiný'");
    SeeOnlyCentre("200");
    EXPECT_EQ(Marks(), "1009:P 1010: 1011:");
    // SQL Server refuses ORDER BY in a derived table, so it is cut off before the query is
    // wrapped.
    EXPECT_EQ(Rows("SELECT oswId FROM (" + ServedPeopleSQL().section(" ORDER BY", 0, 0) + ") T"), QStringList("1009"));
    // The batch is listed with its count of two, but its protocol comes back empty, as it also
    // names a person she may not see.
    EXPECT_EQ(Rows("SELECT eipPocExp,eipRetMessage FROM (" + PayslipBatchesSQL().section(" ORDER BY", 0, 0) + ") T"), QStringList("2|"));
    EXPECT_FALSE(DeletePayslipBatch(Value("SELECT eipId FROM eiParams")));
    post.messages.clear();
    Send(Payslips({"1001", "1010"}));
    Send({.passwords = true, .people = {"1001", "1010"}});
    // 1001 is passed over in both runs. 1010 appears twice, for the payslip and for the password.
    EXPECT_EQ(post.Served(), "1010 1010");
    EXPECT_EQ(ProposeCommonMessage({"1001"}).email, "");
}

// Each clerk sends what she may see: the other payslip is still due.
TEST_F(PayslipMailTest, WhoWorksForTwoCentresIsServedByBothClerks)
{
    // One of the two employments of 1011 moves to centre 100 together with its payslips, so that
    // each centre's clerk sees a part of the same person.
    const Variant other = Value("SELECT MAX(kdaId) FROM kdaPracPom WHERE kda_kdoId=1011");
    const Variant centre = Value("SELECT hsId FROM cisStred WHERE hsCislo='100'");
    GetDB().Run("UPDATE kdaPracPom SET kdaHs_hsId=@centre WHERE kdaId=@job UPDATE vpaVyplPaska SET vpa_hsId=@centre WHERE vpa_kdaId=@job",
        {{"centre", centre}, {"job", other}});
    for (const int period : {kPeriod - 1, kPeriod}) // whoever had last month's is due again
        for (const char* const seen : {"200", "100"}) {
            GetDB().Run("DELETE FROM _Params WHERE paramCode=1010");
            SeeOnlyCentre(seen);
            const auto marks = [&] { return Marks("INNER", period); };
            // In the second pass the clerk of 200 has already sent hers, yet for the clerk of 100
            // the person must be listed without a mark.
            EXPECT_TRUE(marks().contains("1011:") && !marks().contains("1011:P")) << period << ' ' << seen;
            PayslipRun run = Payslips({"1011"});
            run.period = period;
            Send(run);
            EXPECT_TRUE(marks().contains("1011:P")) << period << ' ' << seen;
        }
    // Two periods for two centres make four messages.
    EXPECT_EQ(post.messages.size(), 4u);
    EXPECT_EQ(Value("SELECT eipFileContains FROM eiParams").ToText().trimmed(), "\"1011\"") << "as other programs read it";
    GetDB().Run("DELETE FROM eiServed"); // batches of earlier years
    // With eiServed empty, the mark has to be found from the batches in eiParams.
    EXPECT_TRUE(Marks().contains("1011:P"));
}

TEST_F(PayslipMailTest, OneMessageMayHoldThePayslipsOfAll)
{
    PayslipRun run = Payslips({"1001", "1002"});
    run.together = ProposeCommonMessage(run.people);
    EXPECT_EQ(run.together->number, "100");
    EXPECT_EQ(run.together->email + run.together->password, "") << "nobody gets everybody's pay unasked";
    // With one address common to both people, it is proposed for the message. The password is
    // still typed by the sender.
    GetDB().Run("UPDATE kdOsoba SET kdoVPEmail='ucetni@strojirna.example' WHERE kdoId IN (1001,1002)");
    run.together = ProposeCommonMessage(run.people);
    EXPECT_EQ(run.together->email, "ucetni@strojirna.example");
    run.together->password = "společné";
    Send(run);
    ASSERT_EQ(post.Served(), "0,1001,1002");
    // The common file opens with the message's password, not with that of either person.
    const QString text = PdfText(post.messages[0].files[0], "společné");
    EXPECT_TRUE(text.contains("Pechánek") && text.contains("Lacinková") && !text.contains("Dvořáníková"));
    // The first pass reads the marks as stored by the run. Then eiServed is emptied, and the
    // second must find both people in the batch itself.
    for (const bool isOlder : {false, true}) {
        EXPECT_TRUE(Marks().contains("1001:P") && Marks().contains("1002:P")) << isOlder;
        GetDB().Run("DELETE FROM eiServed");
    }
}
