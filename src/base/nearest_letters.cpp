#include "base/nearest_letters.h"
#include "base/code_pages.h"
#include <string_view>

namespace {

// Letters that no accent was added to
constexpr std::u16string_view kOtherLetters = u"łŁđĐøØßæÆœŒı";
constexpr std::string_view kTheirLetters = "lLdDoOsaAoOi";
static_assert(kOtherLetters.size() == kTheirLetters.size());

QByteArray WithoutAccents(const QString& letter)
{
    const QChar base = letter.normalized(QString::NormalizationForm_D).at(0);
    const size_t place = kOtherLetters.find(base.unicode());
    if (place != kOtherLetters.npos) return {1, kTheirLetters[place]};
    return {1, base.unicode() < 0x80 ? base.toLatin1() : '?'};
}

}

QByteArray EncodeNearest(const QString& text, int codePage)
{
    QByteArray bytes;
    bytes.reserve(text.size());
    const QString letters = text.normalized(QString::NormalizationForm_C); // "c" and a caron take one place
    for (qsizetype i = 0; i < letters.size(); ++i) {
        const QChar c = letters[i];
        if (c.unicode() < 0x80) {
            bytes += c.toLatin1();
            continue;
        }
        if (c.isHighSurrogate()) ++i;
        constexpr char kMissing = 0x1A; // no text holds it
        const QByteArray known = codePage == kNoPage ? QByteArray(1, kMissing) : WideToStringCP(c, codePage, kMissing);
        bytes += known[0] == kMissing ? WithoutAccents(c) : known;
    }
    return bytes;
}
