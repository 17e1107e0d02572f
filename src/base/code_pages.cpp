// One table per code page: the upper 128 characters.
#include "base/code_pages.h"
#include "base/error.h"
#include <QStringDecoder>
#include <string_view>

namespace {

// Serves only as a mark for gaps in the tables. Both directions test for it, so it is never taken
// for a character of a page.
constexpr char16_t kNothing = 0xFFFD; // the page has no character there
// The character at index i belongs to byte 0x80 + i. Bytes below 0x80 are the same in all these
// pages and aren't stored.
struct CodePage {
    int number;
    std::u16string_view upper;
};
// clang-format off
constexpr CodePage kCodePages[] = {
    {852,
        u"ÇüéâäůćçłëŐőîŹÄĆÉĹĺôöĽľŚśÖÜŤťŁ×čáíóúĄąŽžĘę¬źČş«»░▒▓│┤ÁÂĚŞ╣║╗╝Żż┐└┴┬├─┼Ăă╚╔╩╦╠═╬¤đĐĎËďŇÍÎě┘┌█▄ŢŮ▀ÓßÔŃńňŠšŔÚŕŰýÝţ´"
        u"\u00AD˝˛ˇ˘§÷¸°¨˙űŘř■\u00A0"},
    {1250,
        u"€\u0081‚\u0083„…†‡\u0088‰Š‹ŚŤŽŹ\u0090‘’“”•–—\u0098™š›śťžź\u00A0ˇ˘Ł¤Ą¦§¨©Ş«¬\u00AD®Ż°±˛ł´µ¶·¸ąş»Ľ˝ľżŔÁÂĂÄĹĆÇČÉĘËĚ"
        u"ÍÎĎĐŃŇÓÔŐÖ×ŘŮÚŰÜÝŢßŕáâăäĺćçčéęëěíîďđńňóôőö÷řůúűüýţ˙"},
    {1251,
        u"ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\u0098™љ›њќћџ\u00A0ЎўЈ¤Ґ¦§Ё©Є«¬\u00AD®Ї°±Ііґµ¶·ё№є»јЅѕїАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯа"
        u"бвгдежзийклмнопрстуфхцчшщъыьэюя"},
    {1252,
        u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008DŽ\u008F\u0090‘’“”•–—˜™š›œ\u009DžŸ\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿ÀÁÂÃÄÅÆÇÈÉÊËÌ"
        u"ÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞßàáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ"},
    {1253,
        u"€\u0081‚ƒ„…†‡\u0088‰\u008A‹\u008C\u008D\u008E\u008F\u0090‘’“”•–—\u0098™\u009A›\u009C\u009D\u009E\u009F\u00A0΅Ά£¤"
        u"¥¦§¨©\uFFFD«¬\u00AD®―°±²³΄µ¶·ΈΉΊ»Ό½ΎΏΐΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡ\uFFFDΣΤΥΦΧΨΩΪΫάέήίΰαβγδεζηθικλμνξοπρςστυφχψωϊϋόύώ\uFFFD"},
    {1254,
        u"€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008D\u008E\u008F\u0090‘’“”•–—˜™š›œ\u009D\u009EŸ\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿ÀÁÂ"
        u"ÃÄÅÆÇÈÉÊËÌÍÎÏĞÑÒÓÔÕÖ×ØÙÚÛÜİŞßàáâãäåæçèéêëìíîïğñòóôõö÷øùúûüışÿ"},
    {1255,
        u"€\u0081‚ƒ„…†‡ˆ‰\u008A‹\u008C\u008D\u008E\u008F\u0090‘’“”•–—˜™\u009A›\u009C\u009D\u009E\u009F\u00A0¡¢£₪¥¦§¨©×«¬"
        u"\u00AD®¯°±²³´µ¶·¸¹÷»¼½¾¿\u05B0\u05B1\u05B2\u05B3\u05B4\u05B5\u05B6\u05B7\u05B8\u05B9\uFFFD\u05BB\u05BC\u05BD"
        u"\u05BE\u05BF\u05C0\u05C1\u05C2\u05C3\u05F0\u05F1\u05F2\u05F3\u05F4\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD\uFFFD"
        u"\u05D0\u05D1\u05D2\u05D3\u05D4\u05D5\u05D6\u05D7\u05D8\u05D9\u05DA\u05DB\u05DC\u05DD\u05DE\u05DF\u05E0\u05E1"
        u"\u05E2\u05E3\u05E4\u05E5\u05E6\u05E7\u05E8\u05E9\u05EA\uFFFD\uFFFD\u200E\u200F\uFFFD"},
    {1256,
        u"€\u067E‚ƒ„…†‡ˆ‰\u0679‹Œ\u0686\u0698\u0688\u06AF‘’“”•–—\u06A9™\u0691›œ\u200C\u200D\u06BA\u00A0\u060C¢£¤¥¦§¨©"
        u"\u06BE«¬\u00AD®¯°±²³´µ¶·¸¹\u061B»¼½¾\u061F\u06C1\u0621\u0622\u0623\u0624\u0625\u0626\u0627\u0628\u0629\u062A"
        u"\u062B\u062C\u062D\u062E\u062F\u0630\u0631\u0632\u0633\u0634\u0635\u0636×\u0637\u0638\u0639\u063A\u0640\u0641"
        u"\u0642\u0643à\u0644â\u0645\u0646\u0647\u0648çèéêë\u0649\u064Aîï\u064B\u064C\u064D\u064Eô\u064F\u0650÷\u0651ù"
        u"\u0652ûü\u200E\u200F\u06D2"},
    {1257,
        u"€\u0081‚\u0083„…†‡\u0088‰\u008A‹\u008C¨ˇ¸\u0090‘’“”•–—\u0098™\u009A›\u009C¯˛\u009F\u00A0\uFFFD¢£¤\uFFFD¦§Ø©Ŗ«¬"
        u"\u00AD®Æ°±²³´µ¶·ø¹ŗ»¼½¾æĄĮĀĆÄÅĘĒČÉŹĖĢĶĪĻŠŃŅÓŌÕÖ×ŲŁŚŪÜŻŽßąįāćäåęēčéźėģķīļšńņóōõö÷ųłśūüżž˙"},
};
// clang-format on

constexpr bool AllComplete()
{
    for (const CodePage& page : kCodePages)
        if (page.upper.size() != 128) return false;
    return true;
}
// A table that is too short would be read past its end, and a character left out or added would
// shift those after it. A wrong length therefore stops the build.
static_assert(AllComplete());

// Both conversions call this first, so an unknown page throws even for empty or plain ASCII text.
std::u16string_view UpperHalf(int codePage)
{
    for (const CodePage& page : kCodePages)
        if (page.number == codePage) return page.upper;
    throw Error(QStringLiteral("Neznámá kódová stránka %1.").arg(codePage));
}

}

// A null `replacement` means that a byte without a character throws; any other is put in its
// place. In page 1250 byte 0x80 gives index 0, the euro sign.
QString StringToWideCP(const QByteArray& bytes, int codePage, QChar replacement)
{
    const std::u16string_view upper = UpperHalf(codePage);
    // One byte gives exactly one QChar, so the size is known and the loop fills every place.
    QString text(bytes.size(), Qt::Uninitialized);
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        // char may be signed; without the cast bytes from 0x80 up would be negative and pass for
        // ASCII.
        const uchar byte = uchar(bytes[i]);
        QChar c = byte < 0x80 ? QChar(byte) : QChar(upper[byte - 0x80]);
        if (c == kNothing && replacement.isNull())
            throw Error(QStringLiteral("Bajt %1 nemá v kódové stránce %2 žádný znak.").arg(byte).arg(codePage));
        text[i] = c == kNothing ? replacement : c;
    }
    return text;
}

QByteArray WideToStringCP(const QString& text, int codePage, char replacement)
{
    const std::u16string_view upper = UpperHalf(codePage);
    const QString composed = text.normalized(QString::NormalizationForm_C); // "c" and a caron are one letter
    QByteArray bytes;
    // Enough for any text, as a UTF-16 unit gives at most one byte.
    bytes.reserve(composed.size());
    for (qsizetype i = 0; i < composed.size(); ++i) {
        const char16_t c = composed[i].unicode();
        // Looked up like any other character, U+FFFD would be found at the first gap and written
        // as a byte that means nothing.
        const size_t place = c == kNothing ? upper.npos : upper.find(c);
        if (c < 0x80)
            bytes += char(c);
        else if (place != upper.npos)
            bytes += char(0x80 + place);
        else {
            // A character outside the basic plane takes two units but gets one replacement: with
            // '?', "a" and an emoji become "a?". The second unit is skipped below. A lone
            // surrogate counts as one.
            const qsizetype length = composed[i].isHighSurrogate() && i + 1 < composed.size() ? 2 : 1;
            // Zero means that a character the page lacks throws, so a zero byte can't serve as the
            // replacement.
            if (replacement == 0)
                throw Error(QStringLiteral("Znak \"%1\" nelze zapsat v kódové stránce %2.").arg(composed.mid(i, length)).arg(codePage));
            bytes += replacement;
            i += length - 1;
        }
    }
    return bytes;
}

QString DecodeText(const QByteArray& bytes)
{
    // A byte order mark decides the encoding; without one UTF-8 is tried. Stateless makes a
    // sequence cut off at the end an error too.
    QStringDecoder unicode(QStringConverter::encodingForData(bytes).value_or(QStringDecoder::Utf8), QStringDecoder::Flag::Stateless);
    const QString text = unicode.decode(bytes);
    // The error is known only after decoding. Byte 0xE8 followed by a plain letter isn't valid
    // UTF-8, so the whole text is read again as 1250, where it is "č". Text that happens to be
    // valid UTF-8 is never read as 1250.
    return unicode.hasError() ? StringToWideCP(bytes, 1250, QChar::ReplacementCharacter) : text;
}
