// One document on its way to an office. It can be interrupted anywhere, and nobody files twice by mistake:
//
//   written    one transaction: the batch holds the document, its records belong to it, no answer yet
//   sent       posted: outside any transaction, others go on working
//   answered   one transaction: the office's number and its answer; when it refused, the records are as before and the batch is gone
//
// Without an answer the batch stays as it was written, and says so. The clerk asks the office, and sets its state by hand.
#pragma once
#include "base/error.h"
#include "base/xml_text.h"
#include "efiling/certificates.h"
#include "efiling/gateway.h"
#include "exports/batch.h"

struct FilingType;

namespace filing { // states of a batch (eipHodnI5, its text in eipHodnS1). The first two lock what it carries
constexpr int kSent = 1, kAccepted = 2, kRefused = 3, kCancelled = 4;
QString StateText(int state); // "Odesláno"
constexpr char kNoAnswer[] = "Bez odpovědi"; // the text of kSent while nobody knows whether the office has it
}

struct WrittenFiling {
    XmlText document = {};
    std::vector<int> records = {}; // the keys of those that are in it: only they are bound
    int count = 0; // 0: nothing to send
    QStringList leftOut = {}; // told to the user
};

struct Submission {
    const FilingType& type;
    QString documentType; // "NEMPRI25"
    QString identifier = {}; // known before it leaves; else the gateway's number is the batch's identifier
    // All in the first transaction: nobody changes the records in between. Without `write` the document is there already.
    std::function<void(WrittenFiling& filing)> write = {};
    std::function<std::function<void()>(const WrittenFiling& filing, const ExportBatch& batch)> bind; // answers what takes it back
    std::function<void()> taken = {}; // in the last one
    bool keepsBatch = true; // a cancellation only marks the batch that it cancels
    std::optional<XmlText::Coding> coding = {}; // instead of the usual one: UTF-8, of which a signed document doesn't speak
};

struct FilingSigner { // who signs, and for whom it is encrypted
    TRecCert signer, office;
    QByteArray password; // of the signer's key
};

struct SubmissionChannel {
    GatewayLogin login;
    FilingSigner signer;
};

QByteArray SignedEnvelope(const QString& documentType, const QByteArray& document, const FilingSigner& signer); // throws Error

// The office answered, but the answer couldn't be stored: the user is told what it was, since the batch doesn't know.
class AnswerNotStored : public Error {
public:
    using Error::Error;
};

// Both throw Error when nothing could be written or signed: then all is as before, and the batch is gone.
// The answer is for the user.
GatewayAnswer SendFiling(const Submission& submission, WrittenFiling& filing, const ExportBatch& batch, const SubmissionChannel& channel);
// Into the batch's file, which the user hands over himself: signed and encrypted, or as it is.
void SaveFiling(const Submission& submission, WrittenFiling& filing, const ExportBatch& batch, const std::optional<FilingSigner>& signer);
