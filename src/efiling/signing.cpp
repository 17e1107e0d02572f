/*
 * Signs, encrypts and decrypts filings with OpenSSL's CMS, taking certificates and keys as PEM and
 * passing messages on as Base64 of their DER form. Each step that can fail goes through Require,
 * which turns a null or false result into an Error with OpenSSL's reason. OpenSSL's objects are
 * held by owners that free them, so a throw halfway leaks nothing.
 */
#include "efiling/signing.h"
#include "base/error.h"
#include "efiling/openssl_objects.h"
#include <openssl/cms.h>
#include <openssl/err.h>

namespace {

using CmsMessage = std::unique_ptr<CMS_ContentInfo, Freed<CMS_ContentInfo_free>>;

template <typename Made> Made Require(Made made, const char* problem)
{
    if (made) return made;
    // The reason is read before the queue is cleared; it can be null, and then the message stands
    // without brackets.
    const char* const reason = ERR_reason_error_string(ERR_peek_last_error());
    ERR_clear_error();
    throw Error(QString::fromUtf8(problem) + (reason ? QStringLiteral(" (%1)").arg(reason) : QString()));
}

Certificate ReadCertificate(const QByteArray& pem)
{
    return Require(Certificate(PEM_read_bio_X509(Reader(pem).get(), nullptr, nullptr, nullptr)), "Certifikát nelze přečíst.");
}

PrivateKey ReadKey(const QByteArray& pem, const QByteArray& password)
{
    return Require(OpenKey(pem, password), "Klíč nelze otevřít: zkontrolujte heslo.");
}

QByteArray ToBase64(const CmsMessage& message)
{
    uchar* der = nullptr;
    const int length = i2d_CMS_ContentInfo(message.get(), &der);
    // The bytes are only borrowed from OpenSSL's buffer, so they are encoded before it is freed. A
    // negative length, which means failure, counts as zero and gives an empty text.
    const QByteArray text = QByteArray::fromRawData(reinterpret_cast<char*>(der), std::max(length, 0)).toBase64();
    OPENSSL_free(der);
    return text;
}

}

// The signature is detached: it doesn't carry the document, which has to travel beside it. Binary
// mode keeps line ends as they are, so the signature fits exactly these bytes.
QByteArray SignFilingData(const QByteArray& document, const QByteArray& certificateAndKey, const QByteArray& password)
{
    const Certificate certificate = ReadCertificate(certificateAndKey);
    const PrivateKey key = ReadKey(certificateAndKey, password);
    // The time of signing is among the signed attributes by itself.
    return ToBase64(Require(CmsMessage(CMS_sign(certificate.get(), key.get(), nullptr, Reader(document).get(), CMS_DETACHED | CMS_BINARY)),
        "Dokument nelze podepsat."));
}

QByteArray EncryptFilingData(const QByteArray& document, const QByteArray& certificate)
{
    const Certificate reader = ReadCertificate(certificate);
    // Only the stack is freed here, not what is on it: the certificate still belongs to `reader`,
    // and freeing both would release it twice.
    const std::unique_ptr<STACK_OF(X509), Freed<[](STACK_OF(X509) * all) { sk_X509_free(all); }>> readers(sk_X509_new_null());
    sk_X509_push(readers.get(), reader.get());
    return ToBase64(Require(
        CmsMessage(CMS_encrypt(readers.get(), Reader(document).get(), EVP_des_ede3_cbc(), CMS_BINARY)), "Dokument nelze zašifrovat."));
}

QByteArray DecryptFilingData(const QByteArray& enveloped, const QByteArray& certificateAndKey, const QByteArray& password)
{
    const QByteArray der = QByteArray::fromBase64(enveloped);
    const CmsMessage message = Require(CmsMessage(d2i_CMS_bio(Reader(der).get(), nullptr)), "Odpověď není zašifrovaná zpráva.");
    const Certificate certificate = ReadCertificate(certificateAndKey);
    const PrivateKey key = ReadKey(certificateAndKey, password);
    const Bio content(BIO_new(BIO_s_mem()));
    // The result is compared with 1, so that Require sees plain success or failure.
    Require(CMS_decrypt(message.get(), key.get(), certificate.get(), nullptr, content.get(), 0) == 1, "Odpověď nelze dešifrovat.");
    return Written(content);
}
