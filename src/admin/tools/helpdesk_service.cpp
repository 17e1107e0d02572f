/*
 * Talks SOAP with the helpdesk. Each method of HelpDeskSoap creates a Call, which builds the
 * envelope, posts it and parses the answer in its constructor, so a Call that exists has found its
 * response element. ReadAll, NewMessage and GetFileContent then turn Call's Result into rows, a
 * message number or bytes. Failures the service explains, and answers that can't be used, become
 * Error. The nodes point into the document that the Call owns, so they have to be read while it
 * lives.
 */
#include "admin/tools/helpdesk_service.h"
#include "base/code_pages.h"
#include "base/texts.h"
#include "base/xml_nodes.h"
#include "core/observer.h"
#include "core/http_client.h"
#include <QUrl>

namespace {

constexpr char kNamespace[] = "PDV_HelpDesk";
constexpr int kSingleByteTexts = 1250; // code page
// Read takes everything behind this marker as the hash. Another parameter therefore has to go in
// front of it.
constexpr char kHashParameter[] = "&sh="; // at the end of the address

// A child of the operation's element.
struct Parameter {
    Parameter(const char* name, qint64 number)
        : name(name)
        , xml(QByteArray::number(number))
    {
    }
    Parameter(const char* name, const QString& text)
        : name(name)
        , xml(XmlEscape(text).toUtf8())
    {
    }
    Parameter(const char* name, const QByteArray& bytes)
        : name(name)
        , xml(bytes.toBase64())
    {
    }
    const char* name;
    QByteArray xml;
};

// The same text for those who read one byte for each character.
QByteArray Narrow(const QString& text) { return WideToStringCP(text, kSingleByteTexts, '?'); }

// Values are inserted as they are, because Parameter has already encoded them. The parameters
// inherit the operation's default namespace and need no prefix.
QByteArray Envelope(const QByteArray& operation, std::initializer_list<Parameter> parameters)
{
    QByteArray text = "<?xml version=\"1.0\" encoding=\"utf-8\"?><soap:Envelope xmlns:soap=\"http://schemas.xmlsoap.org/soap/envelope/\">"
                      "<soap:Body><"
        + operation + " xmlns=\"" + kNamespace + "\">";
    for (const Parameter& one : parameters) text += QByteArray("<") + one.name + '>' + one.xml + "</" + one.name + '>';
    return text + "</" + operation + "></soap:Body></soap:Envelope>";
}

// One call and its answer, which lives as long as this object.
class Call {
public:
    Call(const QString& address, const QByteArray& operation, std::initializer_list<Parameter> parameters)
    {
        const CursorGuard cursor;
        const HttpRequest request{.url = address,
            .contentType = "text/xml; charset=utf-8",
            .body = Envelope(operation, parameters),
            .headers = {{"SOAPAction", QByteArray("\"") + kNamespace + '/' + operation + '"'}}};
        // SOAP 1.1 sends its faults with an HTTP error status, so the body of a refusal is read
        // too. If it holds a fault, Read throws the service's reason. If not, the refusal itself
        // goes on to the caller.
        try {
            Read(SendHttp(request), address);
        } catch (const HttpRefusal& refusal) {
            Read(refusal.answer, address); // throws what it explains
            throw;
        }
        // For GetMessages the elements are GetMessagesResponse and, inside it, GetMessagesResult.
        // A missing response is an error, and so is an answer that couldn't be parsed, as body_ is
        // then empty. A missing result is left to the caller.
        const pugi::xml_node response = Child(body_, (operation + "Response").constData());
        if (!response) throw Error(QStringLiteral("Odpověď helpdesku nelze přečíst."));
        Result = Child(response, (operation + "Result").constData());
    }
    pugi::xml_node Result; // an empty node when the service gave none

private:
    void Read(const QByteArray& answer, const QString& address)
    {
        // Returns without an error, because the meaning depends on the caller: after a refusal the
        // refusal counts, after a normal answer the missing response does.
        if (!document_.load_buffer(answer.constData(), size_t(answer.size()))) return;
        body_ = Child(Child(document_, "Envelope"), "Body");
        const pugi::xml_node fault = Child(body_, "Fault");
        if (!fault) return;
        QString reason = QString::fromUtf8(Child(fault, "faultstring").child_value()).trimmed();
        const QString sent = address.section(QLatin1StringView(kHashParameter), -1); // the service may repeat its address
        // The hash is looked for as it was sent and decoded: a+b travels as a%2Bb, and either form
        // is replaced. Case is ignored, so %2b is found as well. An address without the marker
        // gives section nothing to cut, and the whole address is replaced.
        for (const QString& hash : {sent, QUrl::fromPercentEncoding(sent.toLatin1())})
            if (!hash.isEmpty()) reason.replace(hash, QStringLiteral("…"), Qt::CaseInsensitive);
        throw Error(reason.isEmpty() ? QStringLiteral("Helpdesk požadavek odmítl.") : reason);
    }
    pugi::xml_document document_;
    pugi::xml_node body_;
};

// The fields of one element.
class Fields {
public:
    explicit Fields(const pugi::xml_node& element)
        : element_(element)
    {
    }
    QString Text(const char* name) const { return QString::fromUtf8(Child(element_, name).child_value()); }
    // A missing or unreadable element gives 0, and Flag gives false, so callers can't tell it from
    // a real 0.
    int Number(const char* name) const { return Child(element_, name).text().as_int(); }
    bool Flag(const char* name) const { return Child(element_, name).text().as_bool(); }
    Variant Time(const char* name) const
    {
        const QDateTime time = QDateTime::fromString(Text(name), Qt::ISODateWithMs);
        // A text that can't be parsed gives an invalid date, whose year is 0, so it becomes null
        // just like 0001-01-01T00:00:00.
        return time.date().year() > 1 ? Variant(time.toLocalTime()) : Variant(); // the year 1 stands for no time
    }

private:
    pugi::xml_node element_;
};

// The reader is a plain function pointer, so the lambdas passed in can't capture anything. A Call
// created in the argument list lives until the vector is complete, and the items hold their own
// copies of the texts.
template <typename Item> std::vector<Item> ReadAll(const Call& call, const char* name, Item (*read)(const Fields&))
{
    std::vector<Item> items;
    for (const pugi::xml_node& element : Children(call.Result, name)) items.push_back(read(Fields(element)));
    return items;
}

int NewMessage(const Call& call)
{
    // A missing or unreadable number reads as 0 and is refused with the rest. Callers may
    // therefore use 0 for a message that wasn't sent.
    const int id = call.Result.text().as_int();
    if (id <= 0) throw Error(QStringLiteral("Helpdesk zprávu nepřijal."));
    return id;
}

}

QString HelpDeskAddress(const QString& server, int customer, const QString& hash)
{
    // Slashes at the end of the server are cut, so the path doesn't begin with two. The hash is
    // percent-encoded, because a & in it would otherwise end the parameter.
    return TrimRightSet(server.trimmed(), QStringLiteral("/")) + "/Lib/ASPX/PradelvoHelpDeskService.asmx?si=" + QString::number(customer)
        + kHashParameter + QString::fromLatin1(QUrl::toPercentEncoding(hash));
}

std::vector<HelpDeskView> HelpDeskSoap::GetMessages(int idAdrP) const
{
    return ReadAll<HelpDeskView>(Call(address_, "GetMessages", {{"idAdrP", idAdrP}}), "HelpDeskView", [](const Fields& one) {
        return HelpDeskView{.hash = one.Text("hash"),
            .countMessages = one.Number("countMessages"),
            .idPriority = one.Number("idPriority"),
            .priorityCS = one.Text("priorityCS"),
            .idProject = one.Number("idProject"),
            .subject = one.Text("subject"),
            .ismy = one.Flag("ismy"),
            .text = one.Text("text"),
            .authorName = one.Text("authorName"),
            .dateSended = one.Time("dateSended"),
            .lastSended = one.Time("lastSended"),
            .dateTakeOver = one.Time("dateTakeOver"),
            .wasViewed = one.Number("wasViewed"),
            .status = one.Number("status"),
            .statusid = one.Number("statusid"),
            .statusText = one.Text("statusText"),
            .totalCount = one.Number("totalCount")};
    });
}

std::vector<HelpDeskPriority> HelpDeskSoap::GetPrioryties() const
{
    return ReadAll<HelpDeskPriority>(Call(address_, "GetPrioryties", {}), "HelpDeskPriority", [](const Fields& one) {
        return HelpDeskPriority{.id = one.Number("id"), .name = one.Text("name"), .isDefault = one.Flag("isDefault")};
    });
}

std::vector<HelpDeskTask> HelpDeskSoap::GetMessageDetail(int idProject, qint64 idAdrP) const
{
    const Call call(address_, "GetMessageDetail", {{"idProject", idProject}, {"idAdrP", idAdrP}});
    return ReadAll<HelpDeskTask>(call, "HelpDeskTask", [](const Fields& one) {
        // dateSended stays the service's own text here, and the conversation prints it unchanged.
        // In HelpDeskView the field of the same name is parsed, because the list keeps it in a
        // date column.
        return HelpDeskTask{.idMessage = one.Number("idMessage"),
            .idFileStore = one.Text("idFileStore"),
            .originalFileName = one.Text("originalFileName"),
            .idOriginalMessage = one.Number("idOriginalMessage"),
            .hasUpdate = one.Flag("hasUpdate"),
            .isExternal = one.Flag("isExternal"),
            .ismy = one.Flag("ismy"),
            .isSent = one.Flag("isSent"),
            .isInternalMsg = one.Flag("isInternalMsg"),
            .subject = one.Text("subject"),
            .text = one.Text("text"),
            .author = one.Text("author"),
            .customerName = one.Text("customerName"),
            .dateSended = one.Text("dateSended"),
            .msgStatus = one.Text("msgStatus"),
            .dateSendedDt = one.Time("dateSendedDt"),
            .emaily = one.Text("emaily"),
            .priorita = one.Number("priorita"),
            .popis = one.Number("popis")};
    });
}

int HelpDeskSoap::SaveResponseMessage(int idProject, qint64 idAdrP, const QString& text) const
{
    // The text goes twice: whole in text, and in code page 1250 in textA. Narrow returns bytes, so
    // textA travels as base64. A ř survives in it, while a character the page lacks, such as Ω,
    // becomes a question mark.
    return NewMessage(
        Call(address_, "SaveResponseMessage", {{"idProject", idProject}, {"idAdrP", idAdrP}, {"text", text}, {"textA", Narrow(text)}}));
}

int HelpDeskSoap::SaveNewTask(qint64 idAdrP, const QString& text, const QString& subject, int priority) const
{
    return NewMessage(Call(address_, "SaveNewTask",
        {{"idAdrP", idAdrP}, {"text", text}, {"textA", Narrow(text)}, {"subject", subject}, {"subjectA", Narrow(subject)},
            {"priority", priority}}));
}

QByteArray HelpDeskSoap::GetFileContent(const QString& idFile) const
{
    const Call call(address_, "GetFileContent", {{"idFile", idFile}});
    QByteArray text = call.Result.child_value();
    // The strict decoding below takes white space for an error, and long base64 is often broken
    // into lines. QUJD, a line break and RA== become QUJDRA==, which decodes to ABCD.
    text.removeIf([](char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; });
    const auto content = QByteArray::fromBase64Encoding(text, QByteArray::AbortOnBase64DecodingErrors);
    // An empty text decodes without an error, so the result's presence is tested separately: an
    // empty file is accepted, an answer without a result isn't.
    if (!call.Result || !content) throw Error(QStringLiteral("Helpdesk soubor neposlal."));
    return *content;
}

void HelpDeskSoap::SaveFileContent(int idMessage, const QString& filename, const QByteArray& data) const
{
    // The result isn't looked at. The constructor has thrown if the service refused the file or
    // sent no response element.
    Call(address_, "SaveFileContent", {{"idMessage", idMessage}, {"filename", filename}, {"data", data}});
}
