// Certificates, messages and a gateway as the office has them, made by the openssl command.
#include "base/error.h"
#include "base/system.h"
#include "efiling/certificates.h"
#include "efiling/gateway.h"
#include "efiling/signing.h"
#include <QDir>
#include <QProcess>
#include <filing_gateway.h>
#include <test_session.h>

static QString At(const QString& file) { return kit::FilingGateway::At(file); }

// Reads as "P Jana Účetní", one behind the other in the order of the alphabet.
static QString Names(const std::vector<TRecCert>& list)
{
    QStringList names;
    for (const TRecCert& one : list) names.append(one.kind + ' ' + one.CommonName());
    names.sort();
    return names.join('|');
}

TEST(Certificates, OnlyThoseThatHoldAreOffered)
{
    const QTemporaryDir folder;
    const CertificateFolders folders{folder.filePath("own"), folder.filePath("authorities")};
    for (const char* name : {"clerk.p12", "clerk-old.p12", "office.pem", "revoked.pem", "expired.pem", "lookalike.pem", "foreign.pem"}) {
        QByteArray file = ReadFile(At(name));
        // These two get their private keys, so that a missing key can't be why they are turned
        // down.
        if (QByteArray(name).startsWith("revoked") || QByteArray(name).startsWith("expired"))
            file += ReadFile(At(QString(name).replace(".pem", ".key")));
        AddCertificate(ImportCertificate(file, "heslo"), folders.own); // the clerk's two are one
    }
    const RevocationSource source = [&](const QString&) { return ReadFile(At("root.crl")); };
    const auto load = [&](const QString& kinds, const RevocationSource& revoked, QStringList& log) {
        std::vector<TRecCert> list;
        const QString status = LoadCertificates(kinds, folders, revoked, list, log);
        return status + ": " + Names(list);
    };
    QStringList log;
    // The status has a letter each for P and S, here P for both as no valid one was found; an A
    // below means that one was.
    EXPECT_EQ(load("PS", source, log), "PP: ") << "nobody vouches for them";
    EXPECT_TRUE(log.contains("P: NEPLATNÝ"));
    // A root in the authorities folder is what makes the certificates under it acceptable.
    QDir().mkpath(folders.authorities);
    QFile::copy(At("root.pem"), folders.authorities + "/root.cer");
    // The first load left revocation lists in the own folder. They have to go, or the next load
    // could use them and wouldn't depend on the source that throws.
    for (const QString& list : QDir(folders.own).entryList({"*.crl"})) QFile::remove(folders.own + '/' + list);
    EXPECT_EQ(load(
                  "PS", [](const QString&) -> QByteArray { throw Error("nobody there"); }, log),
        "PP: ")
        << "perhaps they were revoked";
    log.clear();
    EXPECT_EQ(load("PS", source, log), "AA: P Jana Účetní|S DIS.CSSZ.2026");
    const QString text = log.join('\n');
    for (const char* reason :
        {"not InRange(", "TIME_VALIDITY => not ok", "ONLINE_REVOCATION_STATUS => not ok (certificate revoked)", "COMPLETE_CHAIN => not ok"})
        EXPECT_TRUE(text.contains(reason)) << reason << '\n' << text.toStdString();
    // The source throws again, but this time the list fetched by the load before is still there,
    // so the result holds. Asking for K as well brings no third letter to the status.
    EXPECT_EQ(load(
                  "PSK", [](const QString&) -> QByteArray { throw Error("asked again"); }, log),
        "AA: K Jana Účetní|K Stranger|P Jana Účetní|S DIS.CSSZ.2026");
}

TEST(Certificates, KeysAreProtectedByTheirPassword)
{
    // Has CRLF line ends and letters outside ASCII, as the bytes must come back from encryption
    // unchanged.
    const QByteArray document = "<?xml version=\"1.0\"?>\r\n<a>Žluťoučký</a>\r\n";
    const QByteArray open = ReadFile(At("clerk.pem")) + ReadFile(At("clerk.key")); // a key that nothing protects
    for (const QByteArray& file : {ReadFile(At("clerk.p12")), open}) {
        EXPECT_TRUE(HoldsKey(file));
        // An empty password is refused even for the open key, since the stored key is to be
        // encrypted with it.
        EXPECT_THROW(ImportCertificate(file, ""), Error);
        const QByteArray clerk = ImportCertificate(file, "heslo");
        // The second text isn't part of the first, so both checks count: an encrypted key is
        // there, and no open one beside it.
        EXPECT_TRUE(clerk.contains("BEGIN ENCRYPTED PRIVATE KEY") && !clerk.contains("BEGIN PRIVATE KEY"));
        EXPECT_EQ(DecryptFilingData(EncryptFilingData(document, clerk), clerk, "heslo"), document);
        EXPECT_THROW(SignFilingData(document, clerk, "wrong"), Error);
        EXPECT_THROW(DecryptFilingData("AAAA", clerk, "heslo"), Error);
    }
    EXPECT_THROW(ImportCertificate(ReadFile(At("clerk.p12")), "wrong"), Error);
    EXPECT_THROW(ImportCertificate("no certificate", ""), Error);
}

struct GatewayTest : DatabaseTest {
    // On Linux user data is looked for under this variable, so files kept for the user go to the
    // test's own folder.
    GatewayTest() { qputenv("XDG_DATA_HOME", folder.filePath("user").toUtf8()); }
};

TEST_F(GatewayTest, AFilingIsSentOnlyWhenTheOfficeSaysSo)
{
    using Answer = kit::HttpServer::Answer;
    static constexpr char kHead[] = "<GovTalkMessage xmlns='http://www.govtalk.gov.uk/CM/envelope'><Header><MessageDetails>";
    const auto message = [](const QByteArray& details) {
        return kHead + details + "</MessageDetails></Header><Body/></GovTalkMessage>" + QByteArray(3000, ' ');
    };
    const QByteArray error =
        message("<Qualifier>error</Qualifier><CorrelationID>0A1B</CorrelationID><Number>1046</Number><Text>Authentication Failure</Text>");
    // Taken needs an acknowledgement with a number. An error message or a page that is no message
    // at all gives Refused. Lost is for answers that don't tell whether the filing arrived: cut
    // short, empty, HTTP 500 or 504 without a message, or silence. An error message counts by its
    // body, so status 500 makes no difference to it. The last field is only the beginning of the
    // expected words.
    const struct {
        const char* what;
        Answer answer;
        GatewayAnswer::Kind expected;
        const char* text;
    } cases[] = {
        {"acknowledged", {message("<Qualifier>acknowledgement</Qualifier><CorrelationID>0A1B</CorrelationID>")}, GatewayAnswer::Taken, ""},
        {"without a number", {message("<Qualifier>acknowledgement</Qualifier><CorrelationID/>")}, GatewayAnswer::Lost,
            "Odpověď serveru localhost není úplná."},
        {"half a message", {QByteArray(kHead) + "<Qualifier>acknow"}, GatewayAnswer::Lost, "Odpověď serveru"},
        {"an empty answer", {""}, GatewayAnswer::Lost, "Odpověď serveru"},
        {"an error", {error}, GatewayAnswer::Refused, "Chyba č: 1046\r\nOvěření selhalo"},
        {"an error with its status", {error, 500}, GatewayAnswer::Refused, "Chyba č: 1046\r\nOvěření selhalo"},
        {"a page for people", {"<html><body>Údržba</body></html>"}, GatewayAnswer::Refused, "Spojení se nezdařilo"},
        {"HTTP 500", {"", 500}, GatewayAnswer::Lost, "localhost"},
        {"HTTP 504", {"", 504}, GatewayAnswer::Lost, "localhost"},
        {"silence", {"", 200, Answer::None}, GatewayAnswer::Lost, "localhost"},
    };
    Answer next;
    // Holds next by reference, so each case sets the answer just before it sends.
    kit::FilingGateway gateway([&](const kit::FilingGateway::Filing&, const QByteArray&) { return next; });
    const GatewayLogin login{gateway.Address(), "SenderID", "tajné", "1234567890", At("root.pem")};
    for (const auto& [what, answer, expected, text] : cases) {
        next = answer;
        const GatewayAnswer got = SubmitFiling(login, "PVPOJ", BuildFilingEnvelope("pvpoj25", "U0lH", "RU5W"));
        EXPECT_EQ(got.kind, expected) << what;
        // Every string starts with an empty one, so the second half is needed to prove that Taken
        // comes without words and the other kinds with some.
        EXPECT_TRUE(got.text.startsWith(QString(text)) && got.text.isEmpty() == (expected == GatewayAnswer::Taken))
            << what << got.text.toStdString();
    }
    const kit::FilingGateway::Filing sent = gateway.Filings().front();
    EXPECT_EQ(sent.filingClass + '|' + sent.documentType + '|' + sent.sender + '|' + sent.key, "PVPOJ|PVPOJ25|SenderID|1234567890");
    const QStringList logs = QDir(GetFilingFolder()).entryList({"localhost_*.log"});
    ASSERT_FALSE(logs.isEmpty());
    EXPECT_FALSE(ReadFile(GetFilingFolder() + logs.front()).contains("tajné"));

    GatewayLogin stranger = login;
    // With no trusted roots the connection breaks off at the server's certificate, before the
    // filing is sent, so it is Refused and not Lost.
    stranger.trustedRoots.clear();
    EXPECT_EQ(SubmitFiling(stranger, "PVPOJ", {}).kind, GatewayAnswer::Refused) << "nothing left this computer";
    // The qualifier response is what makes a poll return Data. The request that asked for it
    // carries the number of the filing and an empty body.
    next = {message("<Qualifier>response</Qualifier><CorrelationID>0A1B</CorrelationID>")};
    EXPECT_EQ(PollFiling(login, "PVPOJ", "0A1B").kind, GatewayAnswer::Data);
    const QByteArray poll = gateway.Filings().back().request;
    for (const char* part : {"<Qualifier>poll</Qualifier><Function>submit</Function>", "<CorrelationID>0A1B</CorrelationID>", "<Body/>"})
        EXPECT_TRUE(poll.contains(part)) << poll.constData();
}
