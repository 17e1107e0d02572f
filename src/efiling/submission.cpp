/*
 * Takes a filing through its steps: Write stores the document in the batch and binds its records,
 * SubmitFiling posts it, and a second transaction records the answer. SaveFiling needs only the
 * first step, with a file in place of the post. What `bind` returns is kept in memory between the
 * two transactions, because a refusal needs it to give the records back. The batch must exist
 * before either function is called.
 */
#include "efiling/submission.h"
#include "base/code_pages.h"
#include "base/system.h"
#include "base/texts.h"
#include "core/db.h"
#include "efiling/checks.h"
#include "efiling/signing.h"

namespace {

constexpr char kAskTheOffice[] = "Odpověď úřadu nepřišla. Ověřte, zda podání má, a nastavte stav dávky.";

// Each name serves as both column and parameter: eipHodnI5 becomes "eipHodnI5=@eipHodnI5". The id
// joins the values after the columns are listed, so it only selects the batch. No affected row
// means that the batch is gone, and the throw takes back the transaction around it.
void Update(const ExportBatch& batch, std::vector<SqlParameter> values)
{
    QStringList columns;
    for (const SqlParameter& value : values) columns.append(value.name + "=@" + value.name);
    values.push_back({"id", batch.id});
    if (GetDB().Run("UPDATE eiParams SET " + columns.join(", ") + " WHERE eipId=@id", values).affected == 0)
        throw Error(QStringLiteral("Dávku %1 mezitím někdo zrušil.").arg(batch.id));
}

Variant TextOrNull(const QString& text) { return text.isEmpty() ? Variant() : Variant(text); }

// The first step. `finish` gets the document as it is signed or saved; what it throws takes everything back.
std::function<void()> Write(const Submission& submission, WrittenFiling& filing, const ExportBatch& batch, XmlText::Coding coding,
    const QString& state, const QString& answer, const std::function<void(const QByteArray& document)>& finish)
{
    std::function<void()> release;
    try {
        GetDB().RunInTransaction([&] {
            if (submission.write) submission.write(filing);
            if (filing.count == 0) throw Error(QStringLiteral("Export neproveden (žádná věta pro export) !!!"));
            RequireTakeable(submission.type, filing.document, filing.records);
            const QByteArray text = filing.document.Bytes(submission.coding.value_or(coding));
            Update(batch,
                {{"eipPocExp", filing.count}, {"eipFileContains", DecodeText(text)}, {"eipRetMessage", TextOrNull(answer)},
                    {"eipHodnI5", filing::kSent}, {"eipHodnS1", state}, {"eipHodnD1", DateTime(batch.created.Date())},
                    {"eipHodnS2", TextOrNull(submission.identifier)}});
            // Binding needs the finished list of records, so it follows `write`. Signing or saving
            // comes last, while a failure can still undo both the batch's contents and the
            // binding.
            release = submission.bind(filing, batch);
            finish(text);
            return true;
        });
    } catch (...) {
        // The batch was there before the transaction, so the rollback doesn't remove it.
        RemoveBatch(batch.id);
        throw;
    }
    return release;
}

}

// The state is used as an index without a check, so it must lie between 0 and 4; 0 gives an empty
// text.
QString filing::StateText(int state)
{
    constexpr const char* kTexts[] = {"", "Odesláno", "Přijato", "Odmítnuto", "Stornováno"};
    return QString::fromUtf8(kTexts[state]);
}

QByteArray SignedEnvelope(const QString& documentType, const QByteArray& document, const FilingSigner& signer)
{
    return BuildFilingEnvelope(
        documentType, SignFilingData(document, signer.signer.pem, signer.password), EncryptFilingData(document, signer.office.pem));
}

GatewayAnswer SendFiling(const Submission& submission, WrittenFiling& filing, const ExportBatch& batch, const SubmissionChannel& channel)
{
    QByteArray envelope;
    // This is committed before anything is posted. If the program ends during the post, the batch
    // already says that the answer is missing and what to do.
    const std::function<void()> release =
        Write(submission, filing, batch, XmlText::Coding::Silent, QString::fromUtf8(filing::kNoAnswer), QString::fromUtf8(kAskTheOffice),
            [&](const QByteArray& document) { envelope = SignedEnvelope(submission.documentType, document, channel.signer); });

    const GatewayAnswer answer = SubmitFiling(channel.login, submission.type.filingClass, envelope);
    // Nobody knows whether the office has the filing, so the records stay bound and the batch
    // stays locked.
    if (answer.kind == GatewayAnswer::Lost) return answer;
    const bool isTaken = answer.kind == GatewayAnswer::Taken;
    const auto record = [&] {
        if (isTaken) {
            // Without an identifier of its own, the filing takes the gateway's number into
            // eipHodnS2. Otherwise eipHodnS2 was filled in the first step and the number goes to
            // eipHodnS5.
            Update(batch,
                {{"eipHodnI5", filing::kSent}, {"eipHodnS1", filing::StateText(filing::kSent)},
                    {"eipRetMessage", QString::fromUtf8(answer.body)},
                    {submission.identifier.isEmpty() ? "eipHodnS2" : "eipHodnS5", answer.correlationId}});
            if (submission.taken) submission.taken();
        } else {
            release();
        }
        // A refused batch goes in the same transaction that releases its records, so neither can
        // happen without the other.
        if (!isTaken || !submission.keepsBatch) RemoveBatch(batch.id);
        return true;
    };
    QString reason;
    try {
        GetDB().RunInTransaction(record);
        return answer;
    } catch (const Error& error) {
        reason = error.Text();
    } catch (const SilentAbort&) {
        reason = QStringLiteral("Spojení s databází bylo přerušeno.");
    }
    // The office has already decided, so posting again is no remedy. The message carries the
    // number or the reason of refusal, which would otherwise be lost.
    const QString what = isTaken
        ? FillText("Úřad podání přijal pod číslem %s, ale odpověď se nepodařilo zapsat.\r\nZapište číslo do dávky %d a nepodávejte "
                   "znovu.",
            {answer.correlationId, batch.id})
        : FillText(
            "Úřad podání odmítl (%s), ale odpověď se nepodařilo zapsat.\r\nNastavte dávce %d stav \"Odmítnuto\".", {answer.text, batch.id});
    throw AnswerNotStored(what + "\r\n\r\n" + reason);
}

void SaveFiling(const Submission& submission, WrittenFiling& filing, const ExportBatch& batch, const std::optional<FilingSigner>& signer)
{
    // A file counts as sent at once, since no answer will come through this program. Only an
    // unsigned document names its encoding.
    Write(submission, filing, batch, signer ? XmlText::Coding::Silent : XmlText::Coding::Utf8, filing::StateText(filing::kSent), {},
        [&](const QByteArray& document) {
            WriteFile(batch.fileName, signer ? SignedEnvelope(submission.documentType, document, *signer) : document);
        });
}
