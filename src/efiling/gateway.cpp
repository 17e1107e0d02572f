#include "efiling/gateway.h"
#include "base/system.h"
#include "base/texts.h"
#include "base/xml_nodes.h"
#include "base/xml_text.h"
#include "core/http_client.h"
#include "efiling/certificates.h"
#include <QUrl>

namespace {

constexpr char kEnvelope[] = "http://www.cssz.cz/XMLSchema/envelope";
constexpr char kMessage[] = "http://www.govtalk.gov.uk/CM/envelope";
constexpr char kDataTypes[] = "urn:schemas-microsoft-com:datatypes";
constexpr int kPatienceMs = 120'000;
constexpr int kMayHaveTaken[] = {500, 502, 504}; // it broke down meanwhile, or a server in between got no answer

struct KnownError {
    const char *number, *text;
};
constexpr KnownError kKnownErrors[] = {
    {"1046", "Ověření selhalo\r\n(Chybné přihlašovací jméno nebo heslo pro požadovanou službu apod.)"},
    {"12045", "Neplatný kořenový certifikát !!!\r\nNejde ověřit autorita certifikátu"},
};

QByteArray OneLine(const XmlText& xml) { return xml.Text().toUtf8().replace("\r\n", ""); }

QByteArray BuildGovTalk(
    const GatewayLogin& login, const QString& filingClass, const char* qualifier, const QString& correlationId, const QByteArray& body)
{
    XmlText xml;
    {
        const XmlText::Element message(xml, "GovTalkMessage", {{"xmlns", kMessage}});
        xml.Add("EnvelopeVersion", "2.0");
        {
            const XmlText::Element header(xml, "Header");
            {
                const XmlText::Element details(xml, "MessageDetails");
                xml.Add("Class", "CSSZ_" + filingClass);
                xml.Add("Qualifier", qualifier);
                xml.Add("Function", "submit");
                xml.Add("TransactionID");
                xml.Add("AuditID");
                xml.Add("CorrelationID", correlationId);
                xml.Add("ResponseEndPoint");
                xml.Add("Transformation", "XML");
            }
            const XmlText::Element sender(xml, "SenderDetails");
            const XmlText::Element identity(xml, "IDAuthentication");
            xml.Add("SenderID", login.user);
            const XmlText::Element proof(xml, "Authentication");
            xml.Add("Method", "clear");
            xml.AddSecret("Value", login.password);
        }
        {
            const XmlText::Element details(xml, "GovTalkDetails");
            const XmlText::Element keys(xml, "Keys");
            xml.Add("Key", login.key, {{"Type", "vars"}});
        }
        const XmlText::Element place(xml, "Body");
        if (!body.isEmpty()) xml.Insert(QString::fromUtf8(body));
    }
    return OneLine(xml);
}

// The first element of that name, wherever it stands.
QString Find(const pugi::xml_node& tree, const char* name)
{
    const pugi::xml_node found = tree.find_node([&](const pugi::xml_node& node) { return qstricmp(LocalName(node.name()), name) == 0; });
    return QString::fromUtf8(found.text().get()).trimmed();
}

GatewayAnswer ReadAnswer(const QByteArray& body)
{
    GatewayAnswer answer{.body = body};
    pugi::xml_document document;
    if (!document.load_buffer(body.constData(), size_t(body.size()))) {
        // A page for people means that nothing was taken. Nothing at all, or half a message, means nothing.
        if (body.trimmed().isEmpty() || body.contains("GovTalkMessage")) answer.kind = GatewayAnswer::Lost;
        return answer;
    }
    const QString qualifier = Find(document, "Qualifier").toLower();
    answer.correlationId = Find(document, "CorrelationID");
    answer.errorNumber = Find(document, "Number");
    answer.text = Find(document, "Text");
    for (const auto& [number, text] : kKnownErrors)
        if (answer.errorNumber == QLatin1StringView(number)) answer.text = QString::fromUtf8(text);
    if (!answer.errorNumber.isEmpty()) answer.text.prepend(QStringLiteral("Chyba č: %1\r\n").arg(answer.errorNumber));
    if (qualifier.isEmpty() || qualifier.contains("error") || !answer.errorNumber.isEmpty()) return answer;
    answer.kind = qualifier.contains("acknowledg") ? GatewayAnswer::Taken : GatewayAnswer::Data;
    return answer;
}

QUrl AddressOf(const GatewayLogin& login)
{
    QUrl url(login.address.contains("://") ? login.address : "https://" + login.address);
    url.setScheme("https");
    return url;
}

void WriteDown(const GatewayLogin& login, const char* path, const GatewayAnswer& answer)
{
    const QString name = TextToFileName(AddressOf(login).host()) + '_' + DateTimeToStamp(DateTime::Now());
    try {
        WriteFile(GetFilingFolder() + name + ".log",
            QByteArray("S3:\r\n") + path + "\r\nZpetnaZprava:\r\n" + answer.text.toUtf8() + "\r\n" + answer.body);
    } catch (const Error&) {
        // The user is told what the answer was; the file only helps those who look for the reason.
    }
}

GatewayAnswer Post(const GatewayLogin& login, const char* path, const QByteArray& request)
{
    GatewayAnswer answer;
    try {
        answer = ReadAnswer(SendHttp({.url = AddressOf(login).resolved(QUrl(path)).toString(),
            .contentType = "text/xml",
            .body = request,
            .headers = {{"User-Agent", "KORVAT"}},
            .trustedRoots = login.trustedRoots,
            .timeout = kPatienceMs}));
    } catch (const HttpRefusal& error) {
        answer = ReadAnswer(error.answer);
        const bool isRefusal = !answer.errorNumber.isEmpty() || !answer.text.isEmpty(); // in the gateway's own words
        const bool isUnknown = std::ranges::count(kMayHaveTaken, error.status) > 0 && !isRefusal;
        answer.kind = isUnknown ? GatewayAnswer::Lost : GatewayAnswer::Refused;
        if (answer.text.isEmpty()) answer.text = error.Text();
    } catch (const HttpAnswerLost& error) {
        answer = {.kind = GatewayAnswer::Lost, .text = error.Text()};
    } catch (const Error& error) {
        answer = {.kind = GatewayAnswer::Refused, .text = error.Text()};
    }
    return answer;
}

// What failed can be told, and looked into.
GatewayAnswer Checked(const GatewayLogin& login, const char* path, GatewayAnswer answer)
{
    if (answer.kind != GatewayAnswer::Refused && answer.kind != GatewayAnswer::Lost) return answer;
    if (answer.text.isEmpty())
        answer.text = (answer.kind == GatewayAnswer::Lost
                ? QStringLiteral("Odpověď serveru %1 není úplná.")
                : QStringLiteral("Spojení se nezdařilo - chyba na straně %1 !!!\r\nPodání zkuste znovu později !!!"))
                          .arg(AddressOf(login).host());
    WriteDown(login, path, answer);
    return answer;
}

constexpr char kSubmission[] = "/VREP/submission", kPoll[] = "/VREP/poll";

}

QByteArray BuildFilingEnvelope(const QString& documentType, const QByteArray& signature, const QByteArray& enveloped)
{
    XmlText xml;
    {
        const XmlText::Element message(xml, "Message", {{"version", "1.2"}, {"etype", documentType.toUpper()}, {"xmlns", kEnvelope}});
        {
            const XmlText::Element header(xml, "Header");
            xml.Add("Signature", signature, {{"xmlns:dt", kDataTypes}, {"dt:dt", "bin.base64"}});
            xml.Add("Vendor", {}, {{"productName", "KORVAT"}, {"version", "1.0"}});
        }
        xml.Add("Body", enveloped, {{"encrypted", "yes"}, {"contentEncoding", "raw"}, {"xmlns:dt", kDataTypes}, {"dt:dt", "bin.base64"}});
    }
    return OneLine(xml);
}

QByteArray BuildGovTalkSubmit(const GatewayLogin& login, const QString& filingClass, const QByteArray& body)
{
    return BuildGovTalk(login, filingClass, "request", {}, body);
}

GatewayAnswer SubmitFiling(const GatewayLogin& login, const QString& filingClass, const QByteArray& envelope)
{
    GatewayAnswer answer = Post(login, kSubmission, BuildGovTalkSubmit(login, filingClass, envelope));
    const bool isTaken = answer.kind == GatewayAnswer::Taken && !answer.correlationId.isEmpty();
    if (!isTaken && answer.kind != GatewayAnswer::Refused) answer.kind = GatewayAnswer::Lost; // without a number nobody can ask for it
    return Checked(login, kSubmission, answer);
}

GatewayAnswer PollFiling(const GatewayLogin& login, const QString& filingClass, const QString& correlationId)
{
    return Checked(login, kPoll, Post(login, kPoll, BuildGovTalk(login, filingClass, "poll", correlationId, {})));
}
