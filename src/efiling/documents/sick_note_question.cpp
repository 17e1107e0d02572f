/*
 * Puts a question for sick notes to the office's gateway and brings the answer into the database.
 * LogSickNoteQuestion must come first: it makes the row in sszDPNLog that FetchSickNotes fills
 * step by step with the question, the gateway's number, the raw message and the unpacked text.
 * That row carries the state between calls, so fetching again with the same run goes on from what
 * it holds. The other functions read the log: whether an interval was asked for lately, where the
 * next begins, which runs need work.
 */
#include "efiling/documents/sick_note_question.h"
#include "base/code_pages.h"
#include "base/coding.h"
#include "base/xml_nodes.h"
#include "core/app.h"
#include "core/db.h"
#include "core/pump.h"
#include "efiling/documents/sick_notes.h"
#include "efiling/filing.h"
#include "efiling/signing.h"
#include "payroll/calc/log.h"
#include "payroll/registers/shared_data.h"
#include <QDeadlineTimer>
#include <QThread>

namespace {

constexpr char kClass[] = "DZDPN", kVersion[] = "DZDPN20-V2";

// The office's names; whoever has its schema corrects them here.
constexpr char kQuestion[] = R"(
dotaz
  variabilniSymbol = symbol
  datumOd          = from
  datumDo          = to
  certifikat       = certificate
)";

QByteArray WriteQuestion(const SickNoteQuestion& question)
{
    // Whatever is not the symbol, the certificate or "from" gets the last day, so a new row in
    // kQuestion needs its own branch here.
    const auto value = [&](const QString& name, const QString&) {
        if (name == "symbol") return question.symbol;
        // Split at the five dashes, a PEM text has an empty part 0, the BEGIN label as part 1 and
        // the base64 body as part 2, whose line breaks are then taken out.
        if (name == "certificate") return QString::fromLatin1(question.reader.pem).section("-----", 2, 2).simplified().remove(' ');
        return (name == "from" ? question.from : question.to).toString(Qt::ISODate);
    };
    XmlText xml;
    {
        const XmlText::Element root(xml, "DZDPN", {{"xmlns", SchemaName("nem/DZDPN20-V2")}});
        XmlTable(kQuestion).Write(xml, value);
    }
    return xml.Bytes(XmlText::Coding::Silent);
}

// A parameter's name is its column too: dpnVrepId becomes dpnVrepId=@dpnVrepId. Names enter the
// SQL as they are, so they must be constants of the code, and at least one is needed.
void Update(int run, std::vector<SqlParameter> values)
{
    QStringList columns;
    for (const SqlParameter& value : values) columns.append(value.name + "=@" + value.name);
    values.push_back({"run", run});
    GetDB().Run("UPDATE sszDPNLog SET " + columns.join(", ") + " WHERE dpnId=@run", values);
}

// The notifications inside the gateway's message: encrypted for the user, and packed when there are many.
QString Unpack(const QByteArray& message, const SickNoteQuestion& question)
{
    constexpr qsizetype kMost = 200'000'000;
    pugi::xml_document document;
    if (!document.load_buffer(message.constData(), size_t(message.size()))) throw Error(QStringLiteral("Odpověď úřadu nelze přečíst."));
    const pugi::xml_node sealed = document.find_node(
        [](const pugi::xml_node& node) { return QLatin1StringView(Attribute(node, "encrypted")) == QLatin1StringView("yes"); });
    // An unsealed message must hold notifications itself. A sealed one may turn out to have none:
    // below, only unreadable content is an error.
    if (!sealed) {
        const QString text = DecodeText(message);
        if (ReadNotifications(text).empty())
            throw Error(QStringLiteral("Odpověď úřadu neobsahuje neschopenky. V protokolu ji otevře tlačítko \"zpráva\"."));
        return text;
    }
    QByteArray content = DecryptFilingData(sealed.text().get(), question.reader.pem, question.readerPassword);
    if (content.startsWith("\x1f\x8b")) content = Gunzip(content, kMost);
    const QString text = DecodeText(content);
    ReadNotifications(text); // throws for rubbish
    return text;
}

SickNoteAnswer Fail(int run, const QString& reason, bool isFinal)
{
    // Without dpnDatHotovo a run that has its number but no unpacked answer stays in
    // UnfinishedRunsSQL; with it the run is closed.
    Update(run, {{"dpnJeChyba", true}, {"dpnChybaPopis", reason}, {"dpnDatHotovo", isFinal ? Variant(DateTime::Now()) : Variant()}});
    return SickNoteAnswer::Failed;
}

void Wait(int milliseconds)
{
    constexpr int kSlice = 100;
    // Sleeps in slices so that Pump gets its turn: 250 ms become 100, 100 and what is left.
    for (const QDeadlineTimer end(milliseconds); !end.hasExpired();) {
        QThread::msleep(ulong(std::min<qint64>(kSlice, end.remainingTime())));
        Pump();
    }
}

}

QString WhyAskedTooSoon(QDate from, QDate to)
{
    // Both ends must be the same, and both numbers present: a question that the gateway did not
    // take blocks nothing, nor does a file from AddSickNoteFile, which has no dpnCsszID.
    const DateTime last =
        GetDB()
            .Value("SELECT MAX(dpnDatum) FROM sszDPNLog WHERE dpnVrepId IS NOT NULL AND dpnCsszID IS NOT NULL AND dpnPozDatumOd=@from AND "
                   "dpnPozDatumDo=@to AND dpnDatum>DATEADD(hour, -24, GETDATE())",
                {{"from", from}, {"to", to}})
            .ToDateTime();
    if (last == DateTime()) return {};
    return QStringLiteral(
        "Synchronizace s tímto intervalem byla spuštěna v posledních 24 hodinách!\r\nOpakovat podání se stejným intervalem lze "
        "nejdříve od %1!\r\nPro okamžitou synchronizaci změňte interval a spusťte znovu.")
        .arg(Variant(DateTime(last.days + 1)).ToText());
}

QDate FirstDayToAskFor(QDate today)
{
    const QDate last =
        GetDB()
            .Value("SELECT TOP 1 dpnPozDatumDo FROM sszDPNLog WHERE dpnDatHotovo IS NOT NULL AND ISNULL(dpnJeChyba, 0)=0 AND "
                   "dpnPozDatumDo IS NOT NULL ORDER BY dpnId DESC")
            .ToDate();
    // Last answer up to the 10th, today the 12th: the 11th. Last answer up to today: today again,
    // never tomorrow.
    return last.isValid() ? std::min(last.addDays(1), today) : today;
}

int LogSickNoteQuestion(const SickNoteQuestion& question)
{
    int run = 0;
    GetDB().RunInTransaction([&] {
        GetDB().Run(
            "INSERT INTO sszDPNLog (dpnCert1, dpnCert2, dpnCert3, dpnVS, dpnPozDatumOd, dpnPozDatumDo, dpnDatum, dpnWho, dpnTyp) VALUES "
            "(@office, @signer, @reader, @symbol, @from, @to, GETDATE(), @user, 1)",
            {{"office", question.channel.signer.office.serial}, {"signer", question.channel.signer.signer.serial},
                {"reader", question.reader.serial}, {"symbol", question.symbol}, {"from", question.from}, {"to", question.to},
                {"user", GetApp().GetUserLogin()}});
        run = int(GetDB().GetMaxInt("sszDPNLog", "dpnId"));
        return true;
    });
    return run;
}

SickNoteAnswer FetchSickNotes(int run, const SickNoteQuestion& question, const SickNotePatience& patience)
{
    const QDeadlineTimer end(patience.all);
    // A number in the run means that the gateway has the question already; then only the polling
    // is left.
    QString number = GetDB().Value("SELECT dpnVrepId FROM sszDPNLog WHERE dpnId=@run", {{"run", run}}).ToText();
    if (number.isEmpty()) {
        const QByteArray document = WriteQuestion(question);
        Update(run, {{"dnpPozXML0", DecodeText(document)}});
        const GatewayAnswer sent =
            SubmitFiling(question.channel.login, kClass, SignedEnvelope(kVersion, document, question.channel.signer));
        if (sent.kind != GatewayAnswer::Taken) return Fail(run, sent.text, true); // nothing is lost by asking again
        number = sent.correlationId;
        Update(run, {{"dpnVrepId", number}, {"dpnCsszID", number}});
    }
    for (;;) {
        const GatewayAnswer answer = PollFiling(question.channel.login, kClass, number);
        // A refusal without an error number leaves the run open for another fetch.
        if (answer.kind == GatewayAnswer::Refused) return Fail(run, answer.text, !answer.errorNumber.isEmpty());
        if (answer.kind == GatewayAnswer::Data) {
            // The raw message is kept before it is unpacked, so it is still there when decryption
            // fails.
            Update(run, {{"dpnOdpXML0", DecodeText(answer.body)}});
            try {
                Update(run,
                    {{"dpnOdpXML1", Unpack(answer.body, question)}, {"dpnDatHotovo", DateTime::Now()}, {"dpnJeChyba", false},
                        {"dpnChybaPopis", {}}});
                return SickNoteAnswer::Stored;
            } catch (const DatabaseError&) {
                throw;
            } catch (const Error& error) {
                return Fail(run, error.Text(), false);
            }
        }
        // Stops when another wait would use up the time. With the defaults that is at most 240
        // polls, the last 5 seconds before the end. Late writes nothing, so the run can be
        // resumed.
        if (end.remainingTime() <= patience.between) return SickNoteAnswer::Late; // also when the gateway is silent
        Wait(patience.between);
    }
}

QString UnfinishedRunsSQL()
{
    return QStringLiteral(
        "SELECT dpnId FROM sszDPNLog WHERE dpnDatum>='%1' AND ((dpnOdpXML1 IS NOT NULL AND (ISNULL(dpnStav, 0)<>9 OR EXISTS (SELECT * FROM "
        "sszDPNPolozka WHERE polo_dpnLogId=dpnId AND poloNaimportovano=0))) OR (dpnOdpXML1 IS NULL AND dpnVrepId IS NOT NULL AND "
        "dpnDatHotovo IS NULL)) ORDER BY dpnId")
        .arg(ShdGlob().CurrentPeriod().from.toString(Qt::ISODate));
}
