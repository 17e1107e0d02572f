#include "efiling/employer_report/monthly_status.h"
#include "base/code_pages.h"
#include "base/coding.h"
#include "base/error.h"
#include "base/texts.h"
#include "base/xml_nodes.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/employer_report/monthly_checks.h"
#include "efiling/employer_report/monthly_filing.h"
#include "efiling/filing.h"
#include "efiling/services.h"
#include "efiling/signing.h"
#include "exports/global_settings.h"

namespace {

constexpr char kQuestion[] = "DZMH", kQuestionType[] = "DZMH25";

// --- the question ------------------------------------------------------------------------------------------------------

void CreateXMLDZMH(XmlText& xml, const StatusQuestion& question)
{
    const XmlText::Element root(xml, kQuestion, {{"verze", "2025.0"}, {"xmlns", SchemaName("JMHZ/dotazNaStav/2025")}});
    WriteVendor(xml);
    xml.Add("variabilniSymbol", ReportVariableSymbol());
    if (!question.identifier.trimmed().isEmpty()) return xml.Add("idPodani", question.identifier.trimmed());
    xml.Add("mesic", QString::number(question.period % 100));
    xml.Add("rok", QString::number(question.period / 100));
}

// Throws Error with what is missing. Nothing: the user cancelled.
std::optional<FilingSigner> GetSigner(const ChooseSigner& choose)
{
    std::vector<TRecCert> certificates, signers;
    LoadCertificates("PS", certificates);
    const auto office = std::ranges::find(certificates.rbegin(), certificates.rend(), 'S', &TRecCert::kind);
    std::ranges::copy_if(certificates, std::back_inserter(signers), [](const TRecCert& one) { return one.kind == 'P'; });
    const auto missing = [](const QString& text) { return Error((QStringList(text) + FindExpired()).join("\r\n\r\n")); };
    if (office == certificates.rend())
        throw missing(
            QStringLiteral("Nenalezen šifrovací certifikát ČSSZ (DIS.CSSZ).\r\nStáhněte a nainstalujte aktuální certifikát z webu "
                           "ČSSZ\r\n(Ke stažení - šifrovací certifikát DIS.CSSZ)."));
    if (signers.empty())
        throw missing(QStringLiteral("Nenalezen kvalifikovaný certifikát pro podpis.\r\nPro dotaz na stav je třeba platný kvalifikovaný "
                                     "certifikát\r\ns privátním klíčem."));
    std::optional<FilingSigner> signer = choose(signers);
    if (signer) signer->office = *office;
    return signer;
}

QString RequireGateway()
{
    const QString gateway = ReportGateway();
    if (gateway.isEmpty()) throw Error(WhyMissing(GlobalSetting::ReportGateway));
    return gateway;
}

// --- the answer --------------------------------------------------------------------------------------------------------

struct TDZMHChyba {
    QString id, type, part, form;
    int code = 0;
    QString text;
};
struct TDZMHProtokol {
    QString made, filed, id;
    int code = 0;
    QString text;
    std::vector<TDZMHChyba> errors;
};
struct TDZMHOdpoved {
    int month = 0, year = 0, code = 0;
    QString text, processed;
    std::vector<TDZMHProtokol> protocols;

    int CountErrors() const
    {
        size_t count = 0;
        for (const TDZMHProtokol& protocol : protocols) count += protocol.errors.size();
        return int(count);
    }
};

pugi::xml_node Find(const pugi::xml_node& tree, const char* name)
{
    return tree.find_node([&](const pugi::xml_node& node) { return qstricmp(LocalName(node.name()), name) == 0; });
}
pugi::xml_node ChildOf(const pugi::xml_node& parent, const char* name) // letter case doesn't matter
{
    for (const pugi::xml_node child : parent.children())
        if (qstricmp(LocalName(child.name()), name) == 0) return child;
    return {};
}
QString TextOf(const pugi::xml_node& parent, const char* name) { return QString::fromUtf8(ChildOf(parent, name).text().get()).trimmed(); }
int NumberOf(const pugi::xml_node& parent, const char* name) { return TextOf(parent, name).toInt(); }

TDZMHOdpoved RozebratOdpovedDZMH(const pugi::xml_node& root)
{
    const pugi::xml_node state = ChildOf(root, "stavMH");
    TDZMHOdpoved answer{.month = NumberOf(root, "mesic"),
        .year = NumberOf(root, "rok"),
        .code = NumberOf(state, "kod"),
        .text = TextOf(state, "nazev"),
        .processed = TextOf(state, "datumZpracovani"),
        .protocols = {}};
    for (const pugi::xml_node node : ChildOf(root, "protokoly").children()) {
        TDZMHProtokol protocol{.made = TextOf(node, "datumProtokolu"),
            .filed = TextOf(node, "datumPodani"),
            .id = TextOf(node, "idKonkretnihoPodani"),
            .code = NumberOf(node, "kod"),
            .text = TextOf(node, "nazev"),
            .errors = {}};
        for (const pugi::xml_node error : ChildOf(node, "chybySeznam").children())
            protocol.errors.push_back({TextOf(error, "id"), TextOf(error, "typChyby"), TextOf(error, "castPodani"),
                TextOf(error, "idFormulare").toUpper(), NumberOf(error, "kod"), TextOf(error, "popis")});
        answer.protocols.push_back(std::move(protocol));
    }
    return answer;
}

// What the message holds may be encrypted for the user, packed, and written in Base64. Throws Error when it can't be read here.
QByteArray DekodovatOdpovedDZMH(const pugi::xml_node& message, const std::function<QByteArray(const QByteArray&)>& decrypt)
{
    constexpr qsizetype kMost = 100'000'000;
    const pugi::xml_node data = Find(message, "Data");
    if (!data) return {};
    const auto attribute = [&](const char* name) { return QByteArray(Attribute(data, name)).toLower(); };
    const QByteArray cipher = attribute("encryptionAlgorithm"), coding = attribute("contentEncoding");
    QByteArray content(data.text().get());
    if (!cipher.isEmpty() && cipher != "none")
        content = decrypt(content);
    else if (coding == "base64")
        content = QByteArray::fromBase64(content);
    if (attribute("compression") == "gzip" || coding == "gzip") content = Gunzip(content, kMost);
    return content;
}

int StateOf(const QString& text) // 0: nobody knows the authority's other texts
{
    for (const int state : {filing::kAccepted, filing::kRefused})
        if (text.compare(filing::StateText(state), Qt::CaseInsensitive) == 0) return state;
    return 0;
}

// The protocol of what the batch carried: named by the gateway's number, else the only one of a day on which nothing else of the report
// left.
const TDZMHProtokol* FindProtocolOf(int batch, const std::vector<TDZMHProtokol>& protocols)
{
    QueryRows sent("SELECT B.eipHodnS5, B.eipDatExp, (SELECT COUNT(*) FROM eiParams O WHERE O.eipHodnS2=B.eipHodnS2 AND "
                   "CONVERT(date, O.eipDatExp)=CONVERT(date, B.eipDatExp)) AS Pocet FROM eiParams B WHERE B.eipId=@batch",
        {{"batch", batch}});
    if (!sent.Next()) return nullptr;
    const QString number = sent.Text("eipHodnS5"), day = sent["eipDatExp"].ToDate().toString(Qt::ISODate);
    const auto named = std::ranges::find_if(
        protocols, [&](const TDZMHProtokol& one) { return !number.isEmpty() && one.id.compare(number, Qt::CaseInsensitive) == 0; });
    if (named != protocols.end()) return &*named;
    const auto isOfDay = [&](const TDZMHProtokol& one) { return one.filed.startsWith(day); };
    return sent.Int("Pocet") == 1 && std::ranges::count_if(protocols, isOfDay) == 1 ? &*std::ranges::find_if(protocols, isOfDay) : nullptr;
}

// What became of the batch. The authority speaks of the month: when a protocol says the opposite, that of the batch holds. 0: nobody can
// tell.
int StateOf(int batch, const TDZMHOdpoved& answer)
{
    const int ofMonth = StateOf(answer.text);
    const bool isContradicted = ofMonth > 0 && std::ranges::any_of(answer.protocols, [&](const TDZMHProtokol& protocol) {
        const int state = StateOf(protocol.text);
        return state > 0 && state != ofMonth;
    });
    if (!isContradicted) return ofMonth;
    const TDZMHProtokol* const own = FindProtocolOf(batch, answer.protocols);
    return own ? StateOf(own->text) : 0;
}

void SetBatchState(int batch, int state) // unless the clerk cancelled it
{
    const bool isOther = GetDB()
                             .Run("UPDATE eiParams SET eipHodnI5=@state, eipHodnS1=@text, eipHodnD1=@today WHERE eipId=@batch AND "
                                  "eipHodnI5<>@state AND eipHodnI5<>@cancelled",
                                 {{"state", state}, {"text", filing::StateText(state)}, {"today", GetDB().GetServerDay()}, {"batch", batch},
                                     {"cancelled", filing::kCancelled}})
                             .affected
        > 0;
    if (isOther) FollowBatchState(batch);
}

void UlozitOdpovedDZMH(int question, const StatusQuestion& asked, const TDZMHOdpoved& answer, int state, const QByteArray& raw)
{
    const int period = asked.period;
    GetDB().RunInTransaction([&] {
        GetDB().Run("UPDATE jmhDzmh SET jmhdStavKod=@code, jmhdStavNazev=@text, jmhdDatZprac=@processed, jmhdDatOdpoved=GETDATE(), "
                    "jmhdRawOdpoved=@raw WHERE jmhdId=@id",
            {{"code", answer.code}, {"text", answer.text}, {"processed", answer.processed}, {"raw", DecodeText(raw)}, {"id", question}});
        GetDB().Run("DELETE FROM infProtokol WHERE zprUloha='MESZEC' AND zprZnak='DZMH' AND zpr_obdId=@period", {{"period", period}});
        std::vector<Variant> errors;
        for (const TDZMHProtokol& protocol : answer.protocols) {
            const Variant id =
                GetDB()
                    .Run("INSERT INTO jmhDzmhProt (jdp_jmhdId, jdpIdKonkrPodani, jdpKod, jdpNazev, jdpDatProtokolu, jdpDatPodani) "
                         "VALUES (@question, @id, @code, @text, @made, @filed)",
                        {{"question", question}, {"id", protocol.id}, {"code", protocol.code}, {"text", protocol.text},
                            {"made", protocol.made}, {"filed", protocol.filed}})
                    .identity;
            for (const TDZMHChyba& error : protocol.errors)
                errors.insert(errors.end(), {id, error.id, error.type, error.part, error.form, error.code, error.text});
        }
        if (!errors.empty())
            GetDB().InsertRows("jmhDzmhChyba",
                {"jdc_jdpId", "jdcIdChyby", "jdcTypChyby", "jdcCastPodani", "jdcIdFormulare", "jdcKod", "jdcPopis"}, errors);
        GetDB().Run(
            "INSERT INTO infProtokol (zpr_kdaId, zpr_obdId, zprUloha, zprZnak, zprPriznak, zprZprava, zprDatumKdy) SELECT jmhzId, "
            "jmhz_obdId, 'MESZEC', 'DZMH', 'N', LEFT('['+CONVERT(varchar(20), jdcKod)+'] '+ISNULL(jdcPopis, ''), 255), GETDATE() FROM "
            "jmhDzmhChyba INNER JOIN jmhDzmhProt ON jdpId=jdc_jdpId INNER JOIN jmhMesZec ON jmhzGuid=jdcIdFormulare AND "
            "jmhz_obdId=@period WHERE jdp_jmhdId=@question ORDER BY jdcId",
            {{"period", period}, {"question", question}});
        MarkFormsByFindings(period);
        if (state > 0) SetBatchState(asked.batch, state);
        return true;
    });
}

// --- steps -------------------------------------------------------------------------------------------------------------

QString OfBatch(const StatusQuestion& question)
{
    return QStringLiteral("jmhDzmh WHERE jmhd_obdId=%1 AND ").arg(question.period)
        + (question.batch < 1 ? QStringLiteral("jmhd_eipId IS NULL") : QStringLiteral("jmhd_eipId=%1").arg(question.batch));
}

TDZMHZjistiStav OdeslatDotazDZMH(const StatusQuestion& question, const ChooseSigner& choose)
{
    if (ReportVariableSymbol().isEmpty())
        throw Error(QStringLiteral("Není uveden variabilní symbol organizace.\r\n(Číselníky - Organizace)"));
    const GatewayLogin login = GetReportLogin(RequireGateway());
    const std::optional<FilingSigner> signer = GetSigner(choose);
    if (!signer) return {};
    const CursorGuard busy;
    const ProgressForm progress(QStringLiteral("Odesílám dotaz na ČSSZ…"));
    XmlText xml;
    CreateXMLDZMH(xml, question);
    RequireTakeable(kMonthlyReport, xml);
    const GatewayAnswer answer = SubmitFiling(login, kQuestion, SignedEnvelope(kQuestionType, xml.Bytes(XmlText::Coding::Silent), *signer));
    if (answer.kind != GatewayAnswer::Taken) return {.message = answer.text, .type = DialogType::Error};
    try {
        GetDB().Run(
            "INSERT INTO jmhDzmh (jmhd_obdId, jmhd_eipId, jmhdVS, jmhdIdPodani, jmhdMesic, jmhdRok, jmhdCorrId, jmhdDatDotaz) VALUES "
            "(@period, @batch, @key, @identifier, @month, @year, @correlation, GETDATE())",
            {{"period", question.period}, {"batch", question.batch < 1 ? Variant() : Variant(question.batch)}, {"key", login.key},
                {"identifier", question.identifier}, {"month", question.period % 100}, {"year", question.period / 100},
                {"correlation", answer.correlationId}});
    } catch (const Error& error) {
        return {.message = QStringLiteral("Chyba při ukládání odeslaného dotazu DZMH:\r\n") + error.Text(), .type = DialogType::Error};
    }
    return {.message =
                QStringLiteral("Dotaz na stav byl odeslán na ČSSZ.\r\nVýsledek načtete opětovným kliknutím na „Zjistit stav\" za několik "
                               "minut.\r\n(ČSSZ zpracovává řádově minuty, mezi novými dotazy musí uplynout min. 1 hodina.)")};
}

TDZMHZjistiStav StahnoutOdpovedDZMH(int id, const QString& correlationId, const StatusQuestion& asked, const ChooseSigner& choose)
{
    const int period = asked.period;
    const auto fail = [](const QString& message) { return TDZMHZjistiStav{.message = message, .type = DialogType::Error}; };
    GatewayAnswer polled;
    {
        const CursorGuard busy;
        const ProgressForm progress(QStringLiteral("Stahuji odpověď z ČSSZ…"));
        polled = PollFiling(GetReportLogin(RequireGateway()), kQuestion, correlationId);
    }
    pugi::xml_document message;
    const bool isRead = message.load_buffer(polled.body.constData(), size_t(polled.body.size()));
    const pugi::xml_node qualifier = Find(message, "Qualifier");
    if (!isRead || !qualifier) return fail(QStringLiteral("Nepodařilo se získat odpověď z ČSSZ."));
    const QString answered = QString::fromUtf8(qualifier.text().get()).toLower();
    if (answered.contains("acknowledg"))
        return {.message = QStringLiteral("Zpracování dotazu na ČSSZ stále probíhá.\r\nZkuste načíst výsledek znovu za chvíli.")};
    if (answered.contains("error")) {
        GetDB().Run(
            "UPDATE jmhDzmh SET jmhdDatOdpoved=GETDATE(), jmhdStavNazev='Dotaz odmítnut ČSSZ', jmhdRawOdpoved=@raw WHERE jmhdId=@id",
            {{"id", id}, {"raw", DecodeText(polled.body)}});
        const QString reason = polled.text.isEmpty() ? QStringLiteral("Neznámá chyba VREP.") : polled.text;
        return fail(QStringLiteral("Dotaz na stav se nezdařil:\r\n%1\r\n\r\nDotaz byl uzavřen, můžete odeslat nový.").arg(reason));
    }
    TDZMHOdpoved answer;
    try {
        const QByteArray content = DekodovatOdpovedDZMH(message, [&](const QByteArray& enveloped) {
            const std::optional<FilingSigner> reader = GetSigner(choose);
            if (!reader) throw SilentAbort();
            return DecryptFilingData(enveloped, reader->signer.pem, reader->password);
        });
        pugi::xml_document document;
        if (!content.isEmpty() && !document.load_buffer(content.constData(), size_t(content.size()))) throw Error({});
        const pugi::xml_node root = Find(content.isEmpty() ? message : document, "DZMHOdpoved");
        if (!root) throw Error(QStringLiteral("V odpovědi z VREP nebyla nalezena data DZMHOdpoved."));
        answer = RozebratOdpovedDZMH(root);
    } catch (const Error& error) {
        return fail((QStringLiteral("Odpověď z ČSSZ se nepodařilo zpracovat (neplatný formát).\r\n") + error.Text()).trimmed());
    }
    if (answer.month > 0 && answer.year > 0 && answer.year * 100 + answer.month != period)
        return fail(FillText("Odpověď je za jiný měsíc (%d/%d), než na který byl dotaz (%d/%d). Nebyla uložena.",
            {answer.month, answer.year, period % 100, period / 100}));
    const int state = asked.batch > 0 ? StateOf(asked.batch, answer) : 0;
    try {
        UlozitOdpovedDZMH(id, asked, answer, state, polled.body);
    } catch (const Error& error) {
        return fail(QStringLiteral("Chyba při ukládání odpovědi DZMH do databáze:\r\n") + error.Text());
    }
    QString text = FillText("Stav měsíčního hlášení %d/%d:\r\n   %d - %s\r\n\r\nPočet podání (protokolů): %d\r\nPočet chyb celkem: %d",
        {period % 100, period / 100, answer.code, answer.text, int(answer.protocols.size()), answer.CountErrors()});
    if (const qsizetype ofReport = NactiSouhrnneChybyDZMH(period).size(); ofReport > 0)
        text += FillText("\r\nZ toho souhrnných (neformulářových) chyb: %d", {int(ofReport)});
    if (asked.batch > 0 && state == 0) {
        for (const TDZMHProtokol& protocol : answer.protocols)
            if (StateOf(answer.text) > 0)
                text += FillText("\r\nPodání ze dne %s: %s",
                    {QDate::fromString(protocol.filed.left(10), Qt::ISODate).toString("dd.MM.yyyy"), protocol.text});
        text += FillText("\r\n\r\nStav dávky %d nastavte sami.", {asked.batch});
    }
    return {.message = text, .isStored = true};
}

}

TDZMHZjistiStav DotazNaStavDZMH(const StatusQuestion& question, const ChooseSigner& choose)
{
    try {
        QueryRows open(
            "SELECT TOP 1 jmhdId, jmhdCorrId, CASE WHEN jmhdDatDotaz<DATEADD(DAY, -1, GETDATE()) THEN 1 ELSE 0 END AS IsOld FROM "
            + OfBatch(question) + " AND jmhdDatOdpoved IS NULL ORDER BY jmhdId DESC");
        if (open.Next()) {
            TDZMHZjistiStav step = StahnoutOdpovedDZMH(open.Int("jmhdId"), open.Text("jmhdCorrId"), question, choose);
            step.canGiveUp = open.Bool("IsOld") && !step.isStored && GetDB().Exists(OfBatch(question) + " AND jmhdDatOdpoved IS NULL");
            return step;
        }
        if (GetDB().Exists(OfBatch(question) + " AND jmhdDatDotaz>DATEADD(HOUR, -1, GETDATE())"))
            return {.message = QStringLiteral("Od posledního dotazu na ČSSZ ještě neuplynula 1 hodina.\r\nZkuste to prosím později.")};
        return OdeslatDotazDZMH(question, choose);
    } catch (const Error& error) {
        return {.message = error.Text(), .type = DialogType::Error};
    }
}

void GiveUpQuestion(const StatusQuestion& question)
{
    GetDB().Run("UPDATE jmhDzmh SET jmhdDatOdpoved=GETDATE(), jmhdStavNazev='Bez odpovědi' WHERE jmhdId IN (SELECT jmhdId FROM "
        + OfBatch(question) + " AND jmhdDatOdpoved IS NULL)");
}

namespace {

QStringList Numbered(QueryRows rows, bool withPart)
{
    QStringList lines;
    while (rows.Next()) {
        const QString part = withPart ? QStringLiteral("(%1) ").arg(rows.Text("jdcCastPodani")) : QString();
        lines.append(QStringLiteral("%1) [%2] %3%4").arg(lines.size() + 1).arg(rows.Int("jdcKod")).arg(part, rows.Text("jdcPopis")));
    }
    return lines;
}

}

QStringList NactiChybyFormulareDZMH(const QString& identifier)
{
    if (identifier.isEmpty()) return {};
    return Numbered(
        QueryRows("SELECT jdcKod, jdcPopis FROM jmhDzmhChyba INNER JOIN jmhDzmhProt ON jdc_jdpId=jdpId WHERE jdcIdFormulare=@form AND "
                  "jdp_jmhdId=(SELECT MAX(P.jdp_jmhdId) FROM jmhDzmhChyba C INNER JOIN jmhDzmhProt P ON C.jdc_jdpId=P.jdpId WHERE "
                  "C.jdcIdFormulare=@form) ORDER BY jdcKod, jdcId",
            {{"form", identifier}}),
        false);
}

QStringList NactiSouhrnneChybyDZMH(int period)
{
    return Numbered(
        QueryRows(
            "SELECT jdcKod, jdcCastPodani, jdcPopis FROM jmhDzmhChyba INNER JOIN jmhDzmhProt ON jdc_jdpId=jdpId WHERE jdp_jmhdId=(SELECT "
            "MAX(jmhdId) FROM jmhDzmh WHERE jmhd_obdId=@period AND jmhdStavKod IS NOT NULL) AND (ISNULL(jdcIdFormulare, '')='' OR NOT "
            "EXISTS (SELECT * FROM jmhMesZec WHERE jmhzGuid=jdcIdFormulare)) ORDER BY jdcKod, jdcId",
            {{"period", period}}),
        true);
}
