/*
 * Encodes text for files of other programs, first replacing typographic signs by plain ones where
 * the target isn't code page 1250, and leaving the other letters to EncodeNearest.
 */
#include "exports/file_text.h"
#include "base/nearest_letters.h"
#include <algorithm>
#include <string_view>

namespace {

struct LookAlikes {
    std::u16string_view letters;
    char sign;
};
// Each sign gives exactly one character, even "…" a single dot, so the columns don't move.
constexpr LookAlikes kSigns[] = {{u"„“”", '"'}, {u"‚", ','}, {u"‘", '`'}, {u"’", '\''}, {u"–—\u00AD", '-'}, {u"…", '.'}, {u"‹", '<'},
    {u"›", '>'}, {u"\u00A0‰", ' '}, {u"¦", '|'}, {u"€†‡•™©¬®±µ¶", '~'}};

QChar SignFor(QChar c)
{
    for (const LookAlikes& known : kSigns)
        if (known.letters.find(c.unicode()) != known.letters.npos) return QLatin1Char(known.sign);
    return c;
}

QByteArray Encode(const QString& text, int codePage)
{
    QString signs = text;
    // Code page 1250 has all these signs itself.
    if (codePage != 1250) std::ranges::transform(text, signs.begin(), SignFor);
    return EncodeNearest(signs, codePage);
}

}

QByteArray ConvertWinLatin2(const QString& text, bool plain) { return Encode(text, plain ? kNoPage : 852); }

QByteArray EncodeForFile(const QString& text, FileCoding coding)
{
    return coding == FileCoding::Windows ? Encode(text, 1250) : ConvertWinLatin2(text, coding == FileCoding::Plain);
}
