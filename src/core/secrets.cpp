/*
 * Encrypts texts with AES-256-GCM under a key kept in a file, and makes short marks of texts with
 * HMAC-SHA-256 under the same key. Key() reads the file at each call and has MakeKeyFile() create
 * it first when it is missing. ScrambleHex() and UnscrambleHex() share one layout (nonce, tag,
 * encrypted bytes), so they can only be changed together. Failures reach the caller as Error
 * through Require().
 */
#include "core/secrets.h"
#include "base/error.h"
#include "core/app.h"
#include <QDir>
#include <QFile>
#include <fcntl.h>
#include <memory>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr int kKeySize = 32;
constexpr int kNonceSize = 12;
constexpr int kTagSize = 16;

using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

uchar* Raw(QByteArray& bytes) { return reinterpret_cast<uchar*>(bytes.data()); }
const uchar* Raw(const QByteArray& bytes) { return reinterpret_cast<const uchar*>(bytes.constData()); }

void Require(bool done, const char* what)
{
    if (!done) throw Error(QString::fromUtf8(what));
}

QByteArray RandomBytes(int count)
{
    QByteArray bytes(count, 0);
    Require(RAND_bytes(Raw(bytes), count) == 1, "Nelze vytvořit náhodný klíč.");
    return bytes;
}

// The key belongs to all who run the program with these settings: to the group of their folder. Whoever comes first makes it; a
// link never replaces the key of another one.
void MakeKeyFile(const QString& file)
{
    const QByteArray name = QFile::encodeName(file);
    const QByteArray draft = name + '.' + QByteArray::number(getpid());
    struct stat folder { };
    const bool known = stat(QFile::encodeName(QFileInfo(file).path()).constData(), &folder) == 0;
    const int handle = open(draft.constData(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR);
    Require(handle >= 0, "Klíč k uloženým heslům nelze vytvořit: do složky nastavení nelze zapisovat.");
    const QByteArray key = RandomBytes(kKeySize).toHex();
    // The content has to be on the disk before the link below gives it its final name, else a
    // reader could find half a key.
    const bool written = write(handle, key.constData(), size_t(key.size())) == key.size() && fsync(handle) == 0;
    // The group may read only after the file has been handed to the folder's group. When that
    // fails, the file stays readable by its owner alone.
    if (known && fchown(handle, uid_t(-1), folder.st_gid) == 0) fchmod(handle, S_IRUSR | S_IWUSR | S_IRGRP);
    close(handle);
    // link() fails when the name exists already. The result is ignored because Key() then reads
    // the key that came first.
    if (written) (void)!link(draft.constData(), name.constData());
    unlink(draft.constData());
    Require(written, "Klíč k uloženým heslům nelze zapsat.");
}

QString KeyFile() { return QDir(GetApp().GetIniPath()).filePath(QStringLiteral("secrets.key")); }

QByteArray Key()
{
    QFile file(KeyFile());
    if (!file.exists()) MakeKeyFile(file.fileName());
    Require(file.open(QIODevice::ReadOnly), "Klíč k uloženým heslům nelze přečíst.");
    const QByteArray key = QByteArray::fromHex(file.readAll().trimmed());
    // fromHex() skips characters that are no hexadecimal digits, so damage shows as a wrong size:
    // 64 digits must give 32 bytes.
    Require(key.size() == kKeySize, "Klíč k uloženým heslům je poškozen.");
    return key;
}

}

bool HasSecretsKey() { return QFile::exists(KeyFile()); }

QString ScrambleHex(const QString& text)
{
    if (text.isEmpty()) return text;
    // GCM needs a new nonce for each text under the same key. The same text therefore gives a
    // different result each time.
    const QByteArray plain = text.toUtf8(), key = Key(), nonce = RandomBytes(kNonceSize);
    QByteArray secret(plain.size(), 0), tag(kTagSize, 0);
    const CipherContext context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0, rest = 0;
    Require(context && EVP_EncryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Raw(key), Raw(nonce)) == 1
            && EVP_EncryptUpdate(context.get(), Raw(secret), &length, Raw(plain), int(plain.size())) == 1
            && EVP_EncryptFinal_ex(context.get(), Raw(secret) + length, &rest) == 1
            && EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_GET_TAG, kTagSize, tag.data()) == 1,
        "Heslo nelze zašifrovat.");
    return QString::fromLatin1((nonce + tag + secret).toHex().toUpper());
}

QString UnscrambleHex(const QString& hex)
{
    if (hex.isEmpty()) return hex;
    constexpr const char* kWrong = "Uložené heslo nelze dešifrovat. Zadejte je znovu.";
    const QByteArray all = QByteArray::fromHex(hex.toLatin1()), key = Key();
    // At least one encrypted byte must follow nonce and tag. The second test finds characters that
    // fromHex() skipped: a text of 5 bytes was stored as 12 + 16 + 5 = 33 bytes, so as 66 digits.
    Require(all.size() > kNonceSize + kTagSize && all.size() * 2 == hex.size(), kWrong);
    const QByteArray nonce = all.left(kNonceSize), secret = all.mid(kNonceSize + kTagSize);
    QByteArray tag = all.mid(kNonceSize, kTagSize), plain(secret.size(), 0);
    const CipherContext context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    int length = 0, rest = 0;
    // EVP_DecryptFinal_ex() compares the tag, so the tag must be set before it. With another key
    // or altered bytes it fails, and nothing of what was decrypted so far is returned.
    Require(context && EVP_DecryptInit_ex(context.get(), EVP_aes_256_gcm(), nullptr, Raw(key), Raw(nonce)) == 1
            && EVP_DecryptUpdate(context.get(), Raw(plain), &length, Raw(secret), int(secret.size())) == 1
            && EVP_CIPHER_CTX_ctrl(context.get(), EVP_CTRL_GCM_SET_TAG, kTagSize, tag.data()) == 1
            && EVP_DecryptFinal_ex(context.get(), Raw(plain) + length, &rest) == 1,
        kWrong);
    return QString::fromUtf8(plain);
}

QString SecretMark(const QString& text)
{
    constexpr int kLength = 6;
    const QByteArray message = "mark:" + text.toUtf8(), key = Key();
    QByteArray digest(EVP_MAX_MD_SIZE, 0);
    unsigned length = 0;
    Require(HMAC(EVP_sha256(), key.constData(), int(key.size()), Raw(message), size_t(message.size()), Raw(digest), &length) != nullptr,
        "Značku hesla nelze vytvořit.");
    // SHA-256 fills 32 bytes; the first 6 become 12 digits. No nonce goes in, so equal texts get
    // equal marks as long as the key stays.
    return QString::fromLatin1(digest.left(kLength).toHex());
}
