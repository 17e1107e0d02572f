// The dialog where every export begins: what it proposes, what it refuses, what the batch keeps.
#include "controls/check_box.h"
#include "exports/screens/export_parameters.h"
#include "exports/screens/package.h"
#include "exports/submissions.h"
#include <QRegularExpression>
#include <payroll_test.h>

namespace {

// Opens the export dialog with AskExportParameters, plays the clerk through a list of steps, and
// compares the returned choice with the row stored in eiParams. The fixture first sets up known
// accounts, a fund and two payments, so that the proposed values can be foretold. A refused or
// cancelled export must leave no batch. For submissions a substitute service supplies certificates
// and gateways, and these decide whether the data leave by gateway or as a file.
constexpr int kMay = 202605;

// The day is read once, so names and dates expected in a test all start from the same one. payer
// and fund are row ids known only after the inserts.
struct ExportParametersTest : PayrollTest {
    const QDate today = QDate::currentDate();
    int payer = 0, fund = 0;

    ExportParametersTest()
        : PayrollTest({ExportsPart()})
    {
        OpenMainWindow();
        // Other accounts of the employer would make the proposed payer uncertain. Of the two added
        // below, the default one is expected.
        GetDB().Run("DELETE cisUcet WHERE cuc_subId IN (SELECT subId FROM cisSubject WHERE sub_tsId=0)");
        payer = AddAccount("0710", "1234567", true);
        AddAccount("2600", "7654321", false);
        // The name comes back in two shapes: "NAŠE FIRMA" for MC_DP and "Našefirma" for CS_NF.
        GetDB().Run("UPDATE sysOrganiz SET orgZkracNazev='Naše firma'");
        fund = int(GetDB()
                       .Run("INSERT INTO cisSubject (sub_tsId,subZkracNazev,subICO,subPojKod) VALUES (120,'Fond','123','111')")
                       .identity.ToInt());
        // The first payment is the one CS_NF finds: its symbol 7123 is stored as 07123 and its id
        // as eipFkId.
        GetDB().Run("INSERT INTO vhpPriBanka (vhp_obdId,vhpTyp,vhp_mdkodId,vhp_subId,vhpUcet1,vhpUcet2,vhpBanka,vhpVariabilni) VALUES "
                    "(202605,20,8611,0,'0','123456789','0800','7123'),(202605,131,8104,@fund,'','1','0100','1')",
            {{"fund", fund}});
    }
    // Returns the id of the new account. The bank is looked up by its code, so an unknown code
    // would insert no row.
    static int AddAccount(const char* bank, const char* number, bool isDefault)
    {
        return int(GetDB()
                       .Run("INSERT INTO cisUcet (cuc_subId,cuc_banId,cucUcet2,cucDefault) SELECT (SELECT subId FROM cisSubject WHERE "
                            "sub_tsId=0),banId,@number,@default FROM cisBanka WHERE banKod=@bank",
                           {{"bank", bank}, {"number", number}, {"default", isDefault}})
                       .identity.ToInt());
    }
    // Puts a step in front that waits until the dialog is there, so the caller's steps can reach
    // its editors at once. The steps have to be ready before the call, which returns only when the
    // dialog has closed.
    ExportChoice Ask(const ExportRequest& request, std::vector<std::function<bool()>> user)
    {
        user.insert(user.begin(), [&] { return IsInDialog() || Shown("frmExportParams"); });
        const Steps steps(std::move(user));
        return AskExportParameters(request);
    }
    // Only the name is compared, as the proposed folder may differ between computers.
    static QString File() { return QFileInfo(Shown<CustomEdit>("btnFileName")->Text()).fileName(); }
    static void Picture(const QString& name)
    {
        Work();
        kit::picture(Shown("frmExportParams"), name);
    }
    // One line with seven values. Null becomes "-" or -1, so a text or number that wasn't asked
    // for differs from an empty one or 0; for the two ticks null and 0 look the same. An unknown
    // batch gives an empty string.
    static QString Stored(int batch)
    {
        return Rows(
            "SELECT ISNULL(eipHodnS1,'-'),ISNULL(eipHodnS2,'-'),ISNULL(eipHodnI1,-1),ISNULL(eipHodnI2,-1),CONVERT(int,ISNULL(eipHodnB1,0)),"
            "CONVERT(int,ISNULL(eipHodnB2,0)),eipFkId FROM eiParams WHERE eipId="
            + QString::number(batch))
            .value(0);
    }
};

TEST_F(ExportParametersTest, EachFormatAsksForItsOwn)
{
    // The eight digits after the month change with the moment of export, so only their count is
    // checked.
    const QString time = today.toString("yyyyMM") + "\\d{8}", none = "-|-|-1|-1|0|0|";
    // Week, day and the number 1 in one figure, with Sunday as day 1. A Wednesday in week 20 gives
    // 20 * 100 + (3 % 7 + 1) * 10 + 1 = 2041; a Sunday gives 7 % 7 + 1 = 1 for the day.
    const int week = today.weekNumber() * 100 + (today.dayOfWeek() % 7 + 1) * 10 + 1;
    GetDB().Run(
        "INSERT INTO eiFormats (eifSkupina,eifPodSkup,eifFormat,eifPopis,eifSqlOri) VALUES ('PLATBY','HPU','API','API','SELECT #EIPID#'),"
        "('STATIS','ISPV','ISPV','ISPV',NULL),('ZDRPOJ','HOZ','HOZ_XML','XML',NULL)");
    // A null file means that the format writes none, an empty one that the dialog proposes no
    // name. The words payer, fund and collecting in the stored line are replaced by ids before the
    // comparison.
    const struct {
        const char *group, *subgroup, *format;
        QString file, stored;
        const char* tick = nullptr;
    } cases[] = {
        {"PLATBY", "HPU", "ABO", "ABO" + time + "\\.kpc", "-|-|1|-1|0|0|payer"},
        {"PLATBY", "HPU", "MC_DP", "MC" + time + "\\.cfd", "NAŠE FIRMA|X|-1|-1|1|0|payer"},
        {"PLATBY", "HPU", "CTB_LCY", "LCY-0001234567-" + today.toString("yyyyMMdd") + "-001\\.txt", "-|-|1|-1|0|0|payer"},
        {"PLATBY", "HPU", "GEMINI", "GEMINI" + time + "\\.txt", none + "payer"},
        {"PLATBY", "HPU", "API", {}, none + "payer"},
        {"PLATBY", "CS", "CS_NF", "01234567\\.89A", QStringLiteral("Našefirma|07123|%1|65|1|0|collecting").arg(week)},
        {"POJIST", "PRISP", "APF", "Fond-" + today.toString("yyyyMM") + "\\.csv", "-|-|" + today.toString("yyyyMM") + "|1|0|1|fund",
            "ckbUcastnici"},
        {"POJIST", "PRISP", "ZPCP", "", none + "fund"},
        {"UCTO", "UCT", "AV20", "IPAM", none + "0"},
        {"UCTO", "UCT", "ZZSOFT", "UCTDOK202605\\.txt", none + "0"},
        {"STATIS", "ISPV", "ISPV", "ISPVDATA_202605\\.XML", none + "0"},
        {"ZDRPOJ", "HOZ", "HOZ_TXT", ShdGlob().Employer().orgICO + "\\.00", "-|-|0|-1|1|0|fund"},
        {"ZDRPOJ", "HOZ", "HOZ_XML", "HOZ_111_202605_" + time + "\\.XML", none + "fund"},
        {"ZDRPOJ", "PPZ", "PPZ_TXT", ShdGlob().Employer().orgICO + "\\.00p", "-|-|0|-1|1|0|fund"},
    };
    const QString collecting = Value("SELECT vhpId FROM vhpPriBanka WHERE vhp_mdkodId=8611").ToText();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.format);
        // Insurance exports are asked for on behalf of a fund. The others pass 0, and for payments
        // the dialog itself fills in the payer or the collecting order.
        const bool isForFund = QLatin1StringView(c.group) == "POJIST" || QLatin1StringView(c.group) == "ZDRPOJ";
        const ExportRequest request{.group = c.group, .subgroup = c.subgroup, .period = kMay, .fkId = isForFund ? fund : 0};
        const int format = int(Value(QStringLiteral("SELECT eifId FROM eiFormats WHERE eifFormat='%1'").arg(c.format)).ToInt());
        const ExportChoice choice = Ask(request, {[&] {
            Shown<CustomEdit>("cboFormat")->SetEditValue(format);
            Work();
            if (c.tick) Shown<CustomEdit>(c.tick)->SetEditValue(true);
            const bool writesFile = !c.file.isNull();
            EXPECT_EQ(Shown("btnFileName") != nullptr, writesFile);
            EXPECT_TRUE(!writesFile || QRegularExpression('^' + c.file + '$').match(File()).hasMatch()) << File().toStdString();
            // This format proposes no name, and without one the export would be refused.
            if (QLatin1StringView(c.format) == "ZPCP") TypeInto("btnFileName", folder.filePath("x.cbd"));
            Picture(c.format);
            return Press("btnExport");
        }});
        // A cancelled dialog gives 0.
        ASSERT_GT(choice.batchId, 0);
        QString expected = c.stored;
        expected.replace("payer", QString::number(payer)).replace("fund", QString::number(fund)).replace("collecting", collecting);
        EXPECT_EQ(Stored(choice.batchId), expected);
    }

    // A day's second file has a number and a name of its own, unless the first one failed.
    const int numbered = int(Value("SELECT eifId FROM eiFormats WHERE eifFormat='CTB_LCY'").ToInt());
    // The batch from the table above also had number 1, but its eipPocExp was not set, so 1 is
    // proposed again. The update at the end of the round marks the batches as exported, and the
    // next one gets 2.
    for (const char* number : {"1", "2"}) {
        const ExportChoice choice = Ask({.group = "PLATBY", .subgroup = "HPU", .period = kMay}, {[&] {
            Shown<CustomEdit>("cboFormat")->SetEditValue(numbered);
            Work();
            EXPECT_TRUE(File().endsWith(QStringLiteral("-00%1.txt").arg(number))) << File().toStdString();
            return Press("btnExport");
        }});
        EXPECT_EQ(Stored(choice.batchId).section('|', 2, 2), number);
        GetDB().Run("UPDATE eiParams SET eipPocExp=5");
    }
    // API keeps its query in place of a file, with #EIPID# replaced by the batch's own id: batch 5
    // holds "SELECT 5".
    EXPECT_EQ(
        Value("SELECT COUNT(*) FROM eiParams WHERE eipFileName='API' AND eipFileContains='SELECT '+CONVERT(varchar(9),eipId)").ToInt(), 1);
}

TEST_F(ExportParametersTest, WrongAnswersKeepTheDialogOpen)
{
    const auto format = [](const char* code) {
        return int(Value(QStringLiteral("SELECT eifId FROM eiFormats WHERE eifFormat='%1'").arg(code)).ToInt());
    };
    const auto choose = [](const char* editor, const Variant& value) {
        Shown<CustomEdit>(editor)->SetEditValue(value);
        Work();
    };
    // Presses export, answers the message with the given button and checks its text. The result
    // tells whether the dialog is still open, as it must be after a refusal.
    const auto refused = [](const QString& text, const QString& button = "OK") {
        const QString told = kit::answer(button, [] { Press("btnExport"); });
        EXPECT_TRUE(told.contains(text)) << told.toStdString();
        return Shown("frmExportParams") != nullptr;
    };
    const ExportRequest payments{.group = "PLATBY", .subgroup = "HPU", .period = kMay};
    const ExportChoice choice = Ask(payments, {[&] {
        EXPECT_FALSE(Shown<QWidget>("btnExport")->isEnabled()) << "no format yet";
        choose("cboFormat", format("GE_GE"));
        // This one is a question, and "Ne" returns to the dialog.
        EXPECT_TRUE(refused("Banka plátce není kompatibilní", "Ne"));
        choose("cboFormat", format("MC_DP"));
        // Just outside both ends: yesterday and the 61st day are refused, while the 60th passes
        // below.
        for (const int days : {-1, 61}) {
            choose("datSplatnost", today.addDays(days));
            EXPECT_TRUE(refused("Datum splatnosti není v povoleném rozsahu!!!"));
        }
        choose("datSplatnost", today.addDays(60));
        // A lone space counts as not filled in.
        choose("edKI", " ");
        EXPECT_TRUE(refused("Nejsou zadány povinné parametry"));
        choose("edKI", "K");
        // A name without a folder and a folder that doesn't exist are refused alike.
        for (const QString& file : {QString("a.cfd"), folder.filePath("není/a.cfd")}) {
            choose("btnFileName", file);
            EXPECT_TRUE(refused("Cíl exportu je nedostupný!!!"));
        }
        choose("btnFileName", folder.path() + '/');
        EXPECT_TRUE(refused("Není uvedeno jméno souboru"));
        choose("btnFileName", folder.filePath("a.cfd"));
        // All the refusals so far must have stored nothing.
        EXPECT_EQ(Value("SELECT COUNT(*) FROM eiParams").ToInt(), 0);
        return Press("btnExport");
    }});
    const ExportBatch batch = ReadBatch(choice.batchId);
    EXPECT_EQ(batch.fileName, folder.filePath("a.cfd"));
    EXPECT_EQ(batch.Value("eipHodnD1").ToDate(), today.addDays(60));

    // The next time it begins with what was typed, in the same folder, with a new name.
    EXPECT_EQ(Ask(payments, {[&] {
        EXPECT_EQ(Shown<CustomEdit>("cboFormat")->EditValue().ToInt(), format("MC_DP"));
        EXPECT_EQ(Shown<CustomEdit>("edKI")->Text(), "K");
        EXPECT_TRUE(Shown<CustomEdit>("btnFileName")->Text().startsWith(folder.filePath("MC20")));
        // Cancelling returns batch 0 and stores no row, so the count below stays at one.
        return Press("btnStorno");
    }}).batchId,
        0);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM eiParams").ToInt(), 1);
}

// Stands in for the certificate store and the gateways. It registers itself when created and
// withdraws when destroyed, so a test keeps it as a local variable for as long as dialogs are
// opened.
struct Services : SubmissionServices {
    std::vector<FilingCertificate> certificates;
    std::vector<FilingCertificate> LoadCertificates(const QString&, QString&) override { return certificates; }
    std::vector<FilingGateway> GetGateways(QString&) override { return {{"test", true}, {"office", false}}; }
    // The number is a position in certificates, here the third one. The space before the password
    // belongs to it, so a dialog that trimmed the text would fail the test.
    bool OpensKey(int certificate, const QString& password) override { return certificate == 2 && password == " heslo"; }
    void AddCertificate(const QString&, const std::function<QString()>& askPassword) override
    {
        certificates.push_back({'S', askPassword()});
    }
    Services() { SetSubmissionServices(this); }
    ~Services() override { SetSubmissionServices(nullptr); }
};

// Nobody can send anything without certificates of both kinds.
TEST_F(ExportParametersTest, SubmissionsLeaveByGatewayOrAsFiles)
{
    Services services;
    const ExportRequest benefit{.group = "CSSZ", .subgroup = "NEMPRI", .period = kMay};
    const ExportRequest report{
        .group = "JMHZ", .subgroup = "MESZEC", .period = kMay, .fileName = "M.xml", .bundle = {2, 1, 30, 20, {"first", "second"}}};
    // Makes a step for the case without certificates, where the choice of channel is disabled and
    // a file is the only way out. The name is captured by value, because the step runs after this
    // function has returned.
    const auto toFile = [&](const char* name) {
        return [name] {
            EXPECT_FALSE(Shown<QWidget>("rbtKanal")->isEnabled());
            EXPECT_FALSE(Shown<QWidget>("cboNameSpace")->isEnabled());
            Picture(name);
            return Press("btnExport");
        };
    };
    ExportChoice choice = Ask(benefit, {toFile("CSSZ")});
    EXPECT_FALSE(choice.toGateway || choice.isSigned);
    EXPECT_TRUE(ReadBatch(choice.batchId).fileName.contains("/NEMPRI_20"));
    choice = Ask(report, {toFile("JMHZ")});
    // A request that brings its own file name keeps it; the one before got a name made from its
    // subgroup.
    EXPECT_TRUE(ReadBatch(choice.batchId).fileName.endsWith("/M.xml"));
    EXPECT_EQ(choice.bundle.references, QStringList("first"));
    EXPECT_EQ(choice.bundle.forms, 30);

    // Positions matter: 0 is the only one of kind S and is taken without asking, while 1 and 2 are
    // both of kind P, so the clerk has to choose.
    services.certificates = {{'S', "office's"}, {'P', "mine"}, {'P', "other"}};
    choice = Ask(benefit, {[&] {
        EXPECT_FALSE(Shown("btnFileName"));
        kit::answer("OK", [] { Press("btnExport"); }); // one of two certificates has to be chosen
        Shown<CustomEdit>("cboPodpisovy")->SetEditValue(2);
        TypeInto("edHeslo", "tajné");
        TypeInto("edHesloKlice", "heslo");
        EXPECT_TRUE(kit::answer("OK", [] { Press("btnExport"); }).contains("nesouhlasí"));
        TypeInto("edHesloKlice", " heslo");
        Picture("CSSZ2");
        return Press("btnExport");
    }});
    EXPECT_TRUE(choice.toGateway && choice.isSigned);
    // Both positions in one number: signing 2 and encryption 0 give 2 * 10 + 0 = 20.
    EXPECT_EQ(choice.signingCertificate * 10 + choice.encryptionCertificate, 20);
    EXPECT_EQ(choice.gatewayUser + '/' + choice.gatewayPassword, "SenderID/tajné");
    const QString stored =
        Rows("SELECT eipFileName,eipHodnS3,eipHodnS4,eipHodnI1 FROM eiParams WHERE eipId=" + QString::number(choice.batchId)).value(0);
    // The batch keeps the certificate by its name, not its position, and the gateway in place of a
    // file name. Developer mode takes the test gateway.
    EXPECT_EQ(stored, GetApp().IsDeveloperMode() ? "test|other|SenderID|0" : "office|other|SenderID|0");
    // The gateway password may travel in the choice but must not reach the table. CONCAT treats
    // null as empty text, so one null column doesn't hide the others.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM eiParams WHERE CONCAT(eipHodnS1,eipHodnS2,eipHodnS5,eipFileContains) LIKE '%tajné%'").ToInt(), 0);
    // The certificate is proposed from the last batch, but the password to its key has to be typed
    // again.
    choice = Ask(benefit, {[&] {
        TypeInto("edHesloKlice", " heslo");
        return Press("btnExport");
    }}); // now the certificate is known
    EXPECT_EQ(choice.signingCertificate, 2);
}

}
