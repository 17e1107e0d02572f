/*
 * Reads, checks, imports and describes X.509 certificates by means of OpenSSL. Each is stored as a
 * PEM text in the user's folder: first the certificate itself, then those between it and its
 * authority, with a protected key if there is one. LoadCertificates sorts these texts into the
 * kinds asked for and has a Checker verify them against the authorities' folder and the revocation
 * lists, which Revocations downloads and keeps as files. ImportCertificate turns other formats
 * into such a PEM text, which AddCertificate then stores.
 */
#include "efiling/certificates.h"
#include "base/coding.h"
#include "base/error.h"
#include "base/formats.h"
#include "base/system.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/http_client.h"
#include "efiling/openssl_objects.h"
#include <QDir>
#include <QStandardPaths>
#include <algorithm>
#include <map>
#include <openssl/err.h>
#include <openssl/pkcs12.h>
#include <openssl/provider.h>
#include <openssl/x509v3.h>
#include <set>

namespace {

using Certificates = std::unique_ptr<STACK_OF(X509), Freed<[](STACK_OF(X509) * all) { sk_X509_pop_free(all, X509_free); }>>;
using RevocationList = std::unique_ptr<X509_CRL, Freed<X509_CRL_free>>;

// kKey leaves out the beginning of the line, so that it fits "BEGIN PRIVATE KEY" as well as "BEGIN
// ENCRYPTED PRIVATE KEY".
constexpr char kBegin[] = "-----BEGIN", kKey[] = "PRIVATE KEY-----";
constexpr char kOffice[] = "DIS.CSSZ."; // how the name of its certificates begins
constexpr int kRevocationPatience = 10'000; // milliseconds

// OpenSSL prints into a BIO: `write` gets one in memory, and what it has put there is returned.
QByteArray Collected(const std::function<void(BIO*)>& write)
{
    const Bio bio(BIO_new(BIO_s_mem()));
    write(bio.get());
    return Written(bio);
}

// Joins the parts of the name by ", ", where GetCertInfoText splits them again. Other encodings
// are turned into UTF-8 on the way.
QString NameText(const X509_NAME* name)
{
    return QString::fromUtf8(
        Collected([&](BIO* bio) { X509_NAME_print_ex(bio, name, 0, XN_FLAG_SEP_CPLUS_SPC | ASN1_STRFLGS_UTF8_CONVERT); }));
}

QString CommonNameOf(const X509* certificate)
{
    const X509_NAME* const name = X509_get_subject_name(certificate);
    // The first common name of the subject. The place is negative if there is none, and the result
    // is then empty.
    const int place = X509_NAME_get_index_by_NID(name, NID_commonName, -1);
    uchar* text = nullptr;
    const int length = place < 0 ? 0 : ASN1_STRING_to_UTF8(&text, X509_NAME_ENTRY_get_data(X509_NAME_get_entry(name, place)));
    // A failed conversion gives a negative length, which counts as no characters.
    const QString found = QString::fromUtf8(reinterpret_cast<char*>(text), std::max(length, 0));
    OPENSSL_free(text);
    return found;
}

// A serial number may be longer than 64 bits, so it goes through a BIGNUM into hexadecimal digits.
QString SerialNumber(const X509* certificate)
{
    const std::unique_ptr<BIGNUM, Freed<BN_free>> number(ASN1_INTEGER_to_BN(X509_get0_serialNumber(certificate), nullptr));
    char* const digits = BN_bn2hex(number.get());
    const QString text = digits;
    OPENSSL_free(digits);
    return text;
}

DateTime Time(const ASN1_TIME* time)
{
    tm parts{};
    ASN1_TIME_to_tm(time, &parts);
    // The parts are in UTC. timegm takes them as such, where mktime would take them for local
    // time.
    return DateTime(QDateTime::fromSecsSinceEpoch(timegm(&parts)));
}

QString TimeText(DateTime time) { return Formats::Current().FormatDateTime(time, "ddddd tt"); }

// Blocks of other types, such as keys, are skipped. The stack owns its certificates; a text
// without any gives an empty stack, not a null one.
Certificates ReadAll(const QByteArray& pem)
{
    Certificates all(sk_X509_new_null());
    const Bio bio = Reader(pem);
    while (X509* const one = PEM_read_bio_X509(bio.get(), nullptr, nullptr, nullptr)) sk_X509_push(all.get(), one);
    ERR_clear_error(); // the end of the file
    return all;
}

QByteArray ToPem(X509* certificate)
{
    return Collected([&](BIO* bio) { PEM_write_bio_X509(bio, certificate); });
}

// As they are or, with another ending, as authorities publish theirs.
std::vector<QByteArray> ReadFiles(const QString& folder, const QStringList& endings)
{
    std::vector<QByteArray> files;
    for (const QFileInfo& entry : QDir(folder).entryInfoList(endings, QDir::Files, QDir::Name)) files.push_back(ReadFile(entry.filePath()));
    return files;
}

// Brings PEM and binary files into one PEM text, which ReadAll takes apart. A file that is neither
// adds nothing to the result.
Certificates ReadAuthorities(const QString& folder)
{
    QByteArray pem;
    for (const QByteArray& file : ReadFiles(folder, {"*.pem", "*.cer", "*.crt"})) {
        const Certificate one(file.contains(kBegin) ? nullptr : d2i_X509_bio(Reader(file).get(), nullptr));
        // The line break keeps a file that ends without one from running into the next one's first
        // line.
        pem += (one ? ToPem(one.get()) : file) + '\n';
    }
    return ReadAll(pem);
}

// The lists at the certificates' own addresses, each asked for once.
class Revocations {
public:
    Revocations(const RevocationSource& source, const QString& folder)
        : source_(source)
        , folder_(folder)
    {
    }
    void AddTo(STACK_OF(X509_CRL) * lists, const X509* certificate, QStringList& log)
    {
        const std::unique_ptr<CRL_DIST_POINTS, Freed<CRL_DIST_POINTS_free>> places(
            static_cast<CRL_DIST_POINTS*>(X509_get_ext_d2i(certificate, NID_crl_distribution_points, nullptr, nullptr)));
        // A certificate without this extension has no places and gets no list, so its check for
        // revocation fails.
        for (int i = 0; places && i < sk_DIST_POINT_num(places.get()); ++i) {
            const DIST_POINT_NAME* const place = sk_DIST_POINT_value(places.get(), i)->distpoint;
            // Type 0 holds full names; the other type only a name relative to the issuer, which is
            // no address.
            if (!place || place->type != 0) continue;
            for (int j = 0; j < sk_GENERAL_NAME_num(place->name.fullname); ++j) {
                const GENERAL_NAME* const name = sk_GENERAL_NAME_value(place->name.fullname, j);
                if (name->type != GEN_URI) continue;
                const auto* const text = reinterpret_cast<const char*>(ASN1_STRING_get0_data(name->d.uniformResourceIdentifier));
                const QString url = QString::fromLatin1(text);
                // Lets https through as well, but not LDAP.
                if (!url.startsWith("http", Qt::CaseInsensitive)) continue;
                if (X509_CRL* const list = Find(url, log)) {
                    sk_X509_CRL_push(lists, list);
                    return; // the others are copies of it
                }
            }
        }
    }

private:
    static RevocationList Read(const QByteArray& der) { return RevocationList(d2i_X509_CRL_bio(Reader(der).get(), nullptr)); }
    static bool IsDue(const X509_CRL* list)
    {
        // A stored list serves until the time announced for its successor. Without such a time it
        // is fetched anew.
        const ASN1_TIME* const next = X509_CRL_get0_nextUpdate(list);
        return !next || X509_cmp_current_time(next) < 0;
    }
    X509_CRL* Find(const QString& url, QStringList& log)
    {
        // The entry is made before anything is tried, so a second certificate with this address
        // gets the same result, even a failed one.
        const auto [found, isNew] = lists_.try_emplace(url);
        RevocationList& list = found->second;
        if (!isNew) return list.get();
        // An address has characters that a file name can't have; its hash hasn't, and it is the
        // same in the next run.
        const QString file = folder_ + '/' + MD5Hex(url) + ".crl";
        try {
            if (QFile::exists(file)) list = Read(ReadFile(file));
            if (list && !IsDue(list.get())) return list.get();
            // If this throws, an outdated list from the file stays in `list`, and the verification
            // reports it as expired. An answer that isn't a list leaves null and isn't stored.
            const QByteArray der = source_(url);
            list = Read(der);
            if (list) WriteFile(file, der);
        } catch (const Error& error) {
            log.append(url + ": " + error.Text());
        }
        return list.get();
    }
    // Only a reference: the source has to outlive this object.
    const RevocationSource& source_;
    const QString folder_;
    // Owns the lists that AddTo passes on as bare pointers, so it must live until the verification
    // is over.
    std::map<QString, RevocationList> lists_;
};

// Which of the checks failed: those who help the user know them by these names.
const char* CheckName(int error)
{
    switch (error) {
    case X509_V_ERR_CERT_HAS_EXPIRED:
    case X509_V_ERR_CERT_NOT_YET_VALID: return "TIME_VALIDITY";
    case X509_V_ERR_CERT_SIGNATURE_FAILURE: return "SIGNATURE_VALIDITY";
    case X509_V_ERR_CERT_REVOKED:
    case X509_V_ERR_UNABLE_TO_GET_CRL:
    case X509_V_ERR_CRL_SIGNATURE_FAILURE:
    case X509_V_ERR_CRL_HAS_EXPIRED: return "ONLINE_REVOCATION_STATUS";
    case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT:
    case X509_V_ERR_UNABLE_TO_GET_ISSUER_CERT_LOCALLY:
    case X509_V_ERR_UNABLE_TO_VERIFY_LEAF_SIGNATURE: return "COMPLETE_CHAIN";
    case X509_V_ERR_INVALID_CA:
    case X509_V_ERR_PATH_LENGTH_EXCEEDED: return "BASIC_CONSTRAINTS";
    case X509_V_ERR_PERMITTED_VIOLATION:
    case X509_V_ERR_EXCLUDED_VIOLATION: return "NAME_CONSTRAINTS";
    // Also what isn't listed above, such as a self-signed certificate that is in no authority's
    // file.
    default: return "TRUSTED_ROOT";
    }
}

// Verifies certificates against one set of authorities. The revocation lists are kept between the
// calls of Holds, so those that share an address cost one download.
class Checker {
public:
    Checker(const CertificateFolders& folders, const RevocationSource& source)
        : revocations_(source, folders.own)
    {
        const Certificates all = ReadAuthorities(folders.authorities);
        // The store takes a reference of its own, so `all` may be freed afterwards.
        for (int i = 0; i < sk_X509_num(all.get()); ++i) X509_STORE_add_cert(trusted_.get(), sk_X509_value(all.get(), i));
    }
    // All checks run, also after one that failed.
    bool Holds(X509* certificate, STACK_OF(X509) * between, QStringList& log)
    {
        const std::unique_ptr<X509_STORE_CTX, Freed<X509_STORE_CTX_free>> check(X509_STORE_CTX_new());
        // Freed without its elements, which belong to revocations_.
        const std::unique_ptr<STACK_OF(X509_CRL), Freed<[](STACK_OF(X509_CRL) * all) { sk_X509_CRL_free(all); }>> lists(
            sk_X509_CRL_new_null());
        revocations_.AddTo(lists.get(), certificate, log);
        std::set<int> errors;
        X509_STORE_CTX_init(check.get(), trusted_.get(), certificate, between);
        X509_STORE_CTX_set0_crls(check.get(), lists.get());
        // Asks for the list of the certificate itself, not of those above it; hence the single
        // AddTo.
        X509_STORE_CTX_set_flags(check.get(), X509_V_FLAG_CRL_CHECK);
        X509_STORE_CTX_set_app_data(check.get(), &errors);
        // Returning 1 lets the verification go on after an error. OpenSSL takes a plain function
        // here, so the lambda can't capture `errors` and gets it through the application data. A
        // set, since several certificates of a chain may have the same error.
        X509_STORE_CTX_set_verify_cb(check.get(), [](int holds, X509_STORE_CTX* context) {
            if (!holds) static_cast<std::set<int>*>(X509_STORE_CTX_get_app_data(context))->insert(X509_STORE_CTX_get_error(context));
            return 1;
        });
        const bool isChecked = X509_verify_cert(check.get()) == 1;
        // As the callback forgives what it is told, the result is 1 even after failed checks.
        // Anything else without a noted error is a failure that didn't pass through the callback.
        if (!isChecked && errors.empty()) errors.insert(X509_STORE_CTX_get_error(check.get()));
        for (const int error : errors)
            log.append(QStringLiteral("CAPICOM_CHECK_%1 => not ok (%2)").arg(CheckName(error), X509_verify_cert_error_string(error)));
        return errors.empty();
    }

private:
    std::unique_ptr<X509_STORE, Freed<X509_STORE_free>> trusted_{X509_STORE_new()};
    Revocations revocations_;
};

TRecCert Describe(const X509* certificate, const QByteArray& pem)
{
    // The kind stays empty here, as one certificate may serve several; LoadCertificates fills it
    // in.
    return {.kind = {},
        .issuer = NameText(X509_get_issuer_name(certificate)),
        .subject = NameText(X509_get_subject_name(certificate)),
        .serial = SerialNumber(certificate),
        .from = Time(X509_get0_notBefore(certificate)),
        .to = Time(X509_get0_notAfter(certificate)),
        .hasKey = pem.contains(kKey),
        .pem = pem};
}

QByteArray ProtectedKey(EVP_PKEY* key, const QByteArray& password)
{
    // Without this a key could be stored under an empty password.
    if (password.isEmpty()) throw Error(QStringLiteral("Zadejte heslo, kterým je klíč chráněn."));
    return Collected([&](BIO* bio) {
        PEM_write_bio_PKCS8PrivateKey(bio, key, EVP_aes_256_cbc(), password.constData(), int(password.size()), nullptr, nullptr);
    });
}

constexpr char kWrongPassword[] = "Certifikát nelze otevřít: zkontrolujte heslo.";

QByteArray Unpack(PKCS12* packed, const QByteArray& password)
{
    // Older systems encrypt such files in ways that are off by default.
    using Provider = std::unique_ptr<OSSL_PROVIDER, Freed<OSSL_PROVIDER_unload>>;
    // Loaded at the first call and then kept. "default" has to be named as well, since OpenSSL
    // doesn't add it by itself once another provider is loaded.
    static const Provider kUsual(OSSL_PROVIDER_load(nullptr, "default")), kLegacy(OSSL_PROVIDER_load(nullptr, "legacy"));
    X509* certificate = nullptr;
    EVP_PKEY* key = nullptr;
    STACK_OF(X509)* others = nullptr;
    // PKCS #12 tells an empty password from none at all, hence the second try with null. Even then
    // the given password is the one that protects the stored key.
    const bool isOpen = PKCS12_parse(packed, password.constData(), &key, &certificate, &others) == 1
        || PKCS12_parse(packed, nullptr, &key, &certificate, &others) == 1;
    ERR_clear_error();
    // Owned from here on, so that they are freed also if something below throws.
    const Certificate own(certificate);
    const PrivateKey ownKey(key);
    const Certificates between(others);
    if (!isOpen || !own || !ownKey) throw Error(QString::fromUtf8(kWrongPassword));
    // The certificate has to come before the others: the first one in a PEM text is the one that
    // the text stands for.
    QByteArray pem = ToPem(certificate) + ProtectedKey(key, password);
    // For a null stack sk_X509_num gives -1, so nothing is added.
    for (int i = 0; i < sk_X509_num(others); ++i) pem += ToPem(sk_X509_value(others, i));
    return pem;
}

}

QString TRecCert::CommonName() const
{
    const Certificates all = ReadAll(pem);
    return sk_X509_num(all.get()) == 0 ? QString() : CommonNameOf(sk_X509_value(all.get(), 0));
}

QString GetFilingFolder()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) + "/korvat/filings";
    // For the owner alone, as keys lie below it; a folder that was there already gets these
    // rights, too.
    if (!QDir().mkpath(folder) || !QFile::setPermissions(folder, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner))
        throw Error(QStringLiteral("Složku %1 nelze vytvořit.").arg(folder));
    return folder + '/';
}

CertificateFolders GetCertificateFolders() { return {GetFilingFolder() + "certificates", GetApp().GetIniPath() + "authorities"}; }

// Appends the valid certificates to `list` and returns a letter each for P and S: A if a valid one
// was found, P if only invalid ones, N if none or if the kind wasn't asked for. With "PS", an
// expired certificate with a key and a valid one of the office give "PA".
QString LoadCertificates(
    const QString& kinds, const CertificateFolders& folders, const RevocationSource& revoked, std::vector<TRecCert>& list, QStringList& log)
{
    Checker checker(folders, revoked);
    const std::vector<QByteArray> files = ReadFiles(folders.own, {"*.pem"});
    log.append(QStringLiteral("There are %1 certificates in \"%2\"").arg(files.size()).arg(folders.own));
    std::map<QChar, QChar> found{{'P', 'N'}, {'S', 'N'}, {'K', 'N'}};
    std::vector<TRecCert> valid;
    for (const QByteArray& pem : files) {
        const Certificates all = ReadAll(pem); // the first one, then those between it and the authority
        if (sk_X509_num(all.get()) == 0) continue;
        X509* const certificate = sk_X509_value(all.get(), 0);
        const bool isOffice = CommonNameOf(certificate).startsWith(kOffice, Qt::CaseInsensitive);
        TRecCert one = Describe(certificate, pem);
        // Stays open until a kind fits, as the check may download a list; its result then serves
        // the other kinds.
        std::optional<bool> holds;
        for (const QChar kind : kinds) {
            // P takes those with a key, S the office's, any other kind those that aren't the
            // office's. A certificate with a key may thus count for P and K.
            if (kind == 'P' ? !one.hasKey : isOffice != (kind == 'S')) continue;
            one.kind = kind;
            log.append({QString(), QStringLiteral("%1: %2").arg(kind).arg(one.subject)});
            const DateTime now = DateTime::Now();
            log.append(QStringLiteral("%1: VerificationTime => %2").arg(kind).arg(TimeText(now)));
            // Only noted in the log: the verification looks at the dates itself.
            if (now < one.from || now > one.to)
                log.append(
                    QStringLiteral("%1: not InRange(%2, %3, %4)").arg(kind).arg(TimeText(now), TimeText(one.from), TimeText(one.to)));
            if (!holds) holds = checker.Holds(certificate, all.get(), log);
            log.append(QStringLiteral("%1: %2PLATNÝ").arg(kind).arg(*holds ? "" : "NE"));
            if (*holds) valid.push_back(one);
            // Once A, a kind stays A, whatever invalid certificates follow.
            found[kind] = *holds || found[kind] == 'A' ? 'A' : 'P';
        }
    }
    // The latest end comes first; equal ones stay in the order of the files' names. What `list`
    // held before stays in front, unsorted.
    std::ranges::stable_sort(valid, std::greater(), &TRecCert::to);
    std::ranges::move(valid, std::back_inserter(list));
    return QString(found['P']) + found['S'];
}

QString LoadCertificates(const QString& kinds, std::vector<TRecCert>& list)
{
    const CertificateFolders folders = GetCertificateFolders();
    const auto download = [](const QString& url) { return SendHttp({.url = url, .timeout = kRevocationPatience}); };
    QStringList log;
    const QString status = LoadCertificates(kinds, folders, download, list, log);
    const QString file = GetFilingFolder() + "Cert.log";
    // The log stays only if something is wanting. Asked for P alone, the status is "AN" at best,
    // so it is written then, too.
    if (status == "AA")
        QFile::remove(file);
    else
        WriteFile(file, log.join("\r\n").toUtf8());
    return status;
}

// Empty if the end hasn't passed or if there is no certificate in the text. The beginning of the
// validity isn't looked at.
QString WhyExpired(const QByteArray& pem)
{
    const Certificates all = ReadAll(pem);
    if (sk_X509_num(all.get()) == 0) return {};
    const TRecCert one = Describe(sk_X509_value(all.get(), 0), pem);
    return one.to >= DateTime::Now()
        ? QString()
        : QStringLiteral("Platnost certifikátu \"%1\" skončila %2.").arg(one.CommonName(), one.to.Date().toString("dd.MM.yyyy"));
}

QStringList FindExpired()
{
    QStringList expired;
    // Looks at dates only, so nothing is downloaded or verified.
    for (const QByteArray& pem : ReadFiles(GetCertificateFolders().own, {"*.pem"}))
        if (const QString reason = WhyExpired(pem); !reason.isEmpty()) expired.append(reason);
    return expired;
}

QString GetCertInfoText(const TRecCert& certificate)
{
    const auto parts = [](const QString& name) { return name.split(", "); };
    const DateTime now = DateTime::Now();
    // The word for valid or invalid follows from the dates alone, without a Checker. The empty
    // entries become blank lines.
    return (QStringList{"Sériové číslo: " + certificate.serial, {}, now < certificate.from || now > certificate.to ? "Neplatný" : "Platný",
                {}, "Platnost od: " + TimeText(certificate.from), "Platnost do: " + TimeText(certificate.to), {}, "Vystavitel:"}
        + parts(certificate.issuer) + QStringList{{}, "Předmět:"} + parts(certificate.subject))
        .join('\n');
}

// A binary file that isn't a bare certificate is taken for PKCS #12, which comes with a key. Any
// other binary file gives true as well, and it is ImportCertificate that refuses it.
bool HoldsKey(const QByteArray& file)
{
    if (file.contains(kBegin)) return file.contains(kKey);
    return !Certificate(d2i_X509_bio(Reader(file).get(), nullptr));
}

// Tries PEM, then a single binary certificate, then PKCS #12. The password opens the key and also
// protects it in the result; without a key it isn't used.
QByteArray ImportCertificate(const QByteArray& file, const QByteArray& password)
{
    if (file.contains(kBegin)) {
        const Certificates all = ReadAll(file);
        QByteArray pem;
        // Written anew, so that neither remarks between the blocks nor the key in its old form get
        // into the result.
        for (int i = 0; i < sk_X509_num(all.get()); ++i) pem += ToPem(sk_X509_value(all.get(), i));
        if (pem.isEmpty()) throw Error(QStringLiteral("Soubor neobsahuje certifikát."));
        if (!file.contains(kKey)) return pem;
        const PrivateKey key = OpenKey(file, password);
        ERR_clear_error();
        if (!key) throw Error(QString::fromUtf8(kWrongPassword));
        return pem + ProtectedKey(key.get(), password);
    }
    if (const Certificate one(d2i_X509_bio(Reader(file).get(), nullptr)); one) return ToPem(one.get());
    const std::unique_ptr<PKCS12, Freed<PKCS12_free>> packed(d2i_PKCS12_bio(Reader(file).get(), nullptr));
    // Both attempts to read the file may have left errors in OpenSSL's queue, where a later call
    // would find them.
    ERR_clear_error();
    if (!packed) throw Error(QStringLiteral("Soubor neobsahuje certifikát."));
    return Unpack(packed.get(), password);
}

// `pem` must hold at least one certificate, as ImportCertificate's results do. The serial number
// in the file's name keeps a renewed certificate apart from the old one of the same name.
void AddCertificate(const QByteArray& pem, const QString& folder)
{
    QDir().mkpath(folder);
    const Certificates all = ReadAll(pem);
    const X509* const certificate = sk_X509_value(all.get(), 0);
    WriteFile(QStringLiteral("%1/%2 %3.pem").arg(folder, TextToFileName(CommonNameOf(certificate)), SerialNumber(certificate)), pem);
}

// Gathers the authorities, whatever form their files have, in one temporary PEM file and returns
// its name. Without any authority no file is written and the name is empty.
QString AuthoritiesFile(const QString& folder)
{
    const Certificates all = ReadAuthorities(folder);
    QByteArray pem;
    for (int i = 0; i < sk_X509_num(all.get()); ++i) pem += ToPem(sk_X509_value(all.get(), i));
    if (pem.isEmpty()) return {};
    const QString file = GetTempDirectory() + "authorities.pem";
    WriteFile(file, pem);
    return file;
}
