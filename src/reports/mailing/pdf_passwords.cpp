#include "reports/mailing/pdf_passwords.h"
#include "base/error.h"
#include "core/secrets.h"
#include <QRandomGenerator>
#include <algorithm>

QString StoredPdfPassword(const QString& password) { return ScrambleHex(password); }

QString PdfPassword(const QString& stored)
{
    constexpr int kShortestEncrypted = 58;
    const auto isHex = [](QChar c) { return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'F'); };
    const bool isEncrypted = stored.size() >= kShortestEncrypted && std::all_of(stored.begin(), stored.end(), isHex);
    return isEncrypted ? UnscrambleHex(stored) : stored;
}

QString ReadablePdfPassword(const QString& stored)
{
    try {
        return PdfPassword(stored);
    } catch (const Error&) {
        return {};
    }
}

QString MakePdfPassword() { return QString::number(QRandomGenerator::system()->bounded(100000, 999999)); }

QString PdfPasswordMark(const QString& person, const QString& password) { return SecretMark(person + '/' + password); }
