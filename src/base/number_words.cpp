#include "base/number_words.h"
#include "base/texts.h"
#include <QStringList>
#include <cmath>

namespace {

enum class PluralRule { OneOrMore, ByNumber, ByLastDigit, OneOrByLastDigit };

struct LanguageWords {
    int id;
    const char* small; // 0 to 19
    const char* tens; // 20 to 90
    const char* hundreds; // 100 to 900
    const char* thousand; // after one, after two to four, after more
    const char* million;
    const char* oneTwoThousand; // 1 and 2 before a thousand
    const char* oneTwoMillion;
    const char* joint; // between tens and units; null: the caller's separator
    bool unitsFirst;
    PluralRule rule;
};

constexpr LanguageWords kWords[] = {
    {1029,
        "nula;jedna;dva;tři;čtyři;pět;šest;sedm;osm;devět;deset;jedenáct;dvanáct;třináct;čtrnáct;patnáct;šestnáct;sedmnáct;osmnáct;"
        "devatenáct",
        "dvacet;třicet;čtyřicet;padesát;šedesát;sedmdesát;osmdesát;devadesát",
        "jednosto;dvěstě;třista;čtyřista;pětset;šestset;sedmset;osmset;devětset", "tisíc;tisíce;tisíc", "milion;miliony;milionů",
        "jeden;dva", "jeden;dva", nullptr, false, PluralRule::ByNumber},
    {1031,
        "null;ein;zwei;drei;vier;fünf;sechs;sieben;acht;neun;zehn;elf;zwölf;dreizehn;vierzehn;fünfzehn;sechzehn;siebzehn;achtzehn;neunzehn",
        "zwanzig;dreißig;vierzig;fünfzig;sechzig;siebzig;achtzig;neunzig",
        "einhundert;zweihundert;dreihundert;vierhundert;fünfhundert;sechshundert;siebenhundert;achthundert;neunhundert",
        "tausend;tausend;tausend", "Million;Millionen;Millionen", "ein;zwei", "eine;zwei", "und", true, PluralRule::OneOrMore},
    {1033,
        "zero;one;two;three;four;five;six;seven;eight;nine;ten;eleven;twelve;thirteen;fourteen;fifteen;sixteen;seventeen;eighteen;nineteen",
        "twenty;thirty;forty;fifty;sixty;seventy;eighty;ninety",
        "one hundred;two hundred;three hundred;four hundred;five hundred;six hundred;seven hundred;eight hundred;nine hundred",
        "thousand;thousand;thousand", "million;million;million", "one;two", "one;two", "-", false, PluralRule::OneOrMore},
    {1038,
        "nulla;egy;két;három;négy;öt;hat;hét;nyolc;kilenc;tíz;tizenegy;tizenkét;tizenhárom;tizennégy;tizenöt;tizenhat;tizenhét;"
        "tizennyolc;tizenkilenc",
        "huszon;harminc;negyven;ötven;hatvan;hetven;nyolcvan;kilencven",
        "egyszáz;kétszáz;háromszáz;négyszáz;ötszáz;hatszáz;hétszáz;nyolcszáz;kilencszáz", "ezer;ezer;ezer", "millió;millió;millió",
        "egy;két", "egy;két", "", false, PluralRule::OneOrMore},
    {1045,
        "zero;jeden;dwa;trzy;cztery;pięć;sześć;siedem;osiem;dziewięć;dziesięć;jedenaście;dwanaście;trzynaście;czternaście;piętnaście;"
        "szesnaście;siedemnaście;osiemnaście;dziewiętnaście",
        "dwadzieścia;trzydzieści;czterdzieści;pięćdziesiąt;sześćdziesiąt;siedemdziesiąt;osiemdziesiąt;dziewięćdziesiąt",
        "sto;dwieście;trzysta;czterysta;pięćset;sześćset;siedemset;osiemset;dziewięćset", "tysiąc;tysiące;tysięcy",
        "milion;miliony;milionów", "jeden;dwa", "jeden;dwa", nullptr, false, PluralRule::OneOrByLastDigit},
    {1049,
        "ноль;один;два;три;четыре;пять;шесть;семь;восемь;девять;десять;одиннадцать;двенадцать;тринадцать;четырнадцать;пятнадцать;"
        "шестнадцать;семнадцать;восемнадцать;девятнадцать",
        "двадцать;тридцать;сорок;пятьдесят;шестьдесят;семьдесят;восемьдесят;девяносто",
        "сто;двести;триста;четыреста;пятьсот;шестьсот;семьсот;восемьсот;девятьсот", "тысяча;тысячи;тысяч", "миллион;миллиона;миллионов",
        "одна;две", "один;два", nullptr, false, PluralRule::ByLastDigit},
    {1058,
        "нуль;один;два;три;чотири;п'ять;шість;сім;вісім;дев'ять;десять;одинадцять;дванадцять;тринадцять;чотирнадцять;п'ятнадцять;"
        "шістнадцять;сімнадцять;вісімнадцять;дев'ятнадцять",
        "двадцять;тридцять;сорок;п'ятдесят;шістдесят;сімдесят;вісімдесят;дев'яносто",
        "сто;двісті;триста;чотириста;п'ятсот;шістсот;сімсот;вісімсот;дев'ятсот", "тисяча;тисячі;тисяч", "мільйон;мільйони;мільйонів",
        "одна;дві", "один;два", nullptr, false, PluralRule::ByLastDigit},
};

const LanguageWords* FindWords(int language)
{
    for (const LanguageWords& words : kWords)
        if (words.id == language) return &words;
    return nullptr;
}

QString Word(const char* list, int index) { return GetToken(QString::fromUtf8(list), index); }

// 0 after one, 1 after two to four, 2 after more.
int PluralForm(PluralRule rule, int number)
{
    int last = number % 100 / 10 == 1 ? 0 : number % 10; // eleven to nineteen count as many
    switch (rule) {
    case PluralRule::OneOrMore: return number == 1 ? 0 : 2;
    case PluralRule::ByNumber: last = number; break;
    case PluralRule::OneOrByLastDigit:
        if (last == 1 && number != 1) return 2;
        break;
    case PluralRule::ByLastDigit: break;
    }
    return last == 1 ? 0 : last >= 2 && last <= 4 ? 1 : 2;
}

// The words of 1 to 999; `oneTwo` replaces the words of a final 1 or 2.
QStringList GroupWords(const LanguageWords& words, int number, const QString& separator, const char* oneTwo = nullptr)
{
    QStringList result;
    if (number >= 100) result += Word(words.hundreds, number / 100 - 1);
    int rest = number % 100, units = rest < 20 ? rest : rest % 10;
    QString small = oneTwo && (units == 1 || units == 2) ? Word(oneTwo, units - 1) : Word(words.small, units);
    if (rest >= 20) {
        QString tens = Word(words.tens, rest / 10 - 2);
        QString joint = words.joint ? QString::fromUtf8(words.joint) : separator;
        if (rest == 20 && words.id == 1038) tens = QStringLiteral("húsz"); // "huszon" only before units
        result += units == 0 ? tens : words.unitsFirst ? small + joint + tens : tens + joint + small;
    } else if (rest > 0)
        result += small;
    return result;
}

QStringList WholeWords(const LanguageWords& words, int number, const QString& separator)
{
    QStringList result;
    int millions = number / 1000000, thousands = number / 1000 % 1000;
    if (millions > 0)
        result += GroupWords(words, millions, separator, words.oneTwoMillion)
            + QStringList(Word(words.million, PluralForm(words.rule, millions)));
    if (thousands > 0)
        result += GroupWords(words, thousands, separator, words.oneTwoThousand)
            + QStringList(Word(words.thousand, PluralForm(words.rule, thousands)));
    result += GroupWords(words, number % 1000, separator);
    return number == 0 ? QStringList(Word(words.small, 0)) : result;
}

QStringList DigitWords(const LanguageWords& words, int number)
{
    QStringList result;
    for (QChar digit : QString::number(number)) result += Word(words.small, digit.digitValue());
    return result;
}

bool SplitAmount(double amount, int& whole, int& hundredths)
{
    if (!(amount >= 0 && amount < 1e9)) return false;
    qint64 all = std::llround(amount * 100);
    whole = int(all / 100);
    hundredths = int(all % 100);
    return whole < 1000000000;
}

}

QString NumberToCzechWords(qint64 number)
{
    if (number < 1 || number > 999999999) return {};
    const char* small = FindWords(1029)->small;
    const char* tens = FindWords(1029)->tens;
    const char* hundreds = FindWords(1029)->hundreds;
    QString out;
    auto group = [&](int value, bool last) {
        int rest = value % 100;
        if (value >= 100) out += Word(hundreds, value / 100 - 1);
        if (rest >= 20) out += Word(tens, rest / 10 - 2);
        int units = rest < 20 ? rest : rest % 10;
        if (units > 0) out += units == 1 && !last ? QStringLiteral("jeden") : Word(small, units);
        return rest >= 10 && rest < 20 ? 0 : value % 10; // what the word behind the group goes by
    };
    if (int millions = int(number / 1000000)) {
        int last = group(millions, false);
        out += last == 1 ? QStringLiteral("milion") : last >= 2 && last <= 4 ? QStringLiteral("miliony") : QStringLiteral("milionů");
    }
    if (int thousands = int(number / 1000 % 1000)) {
        int last = group(thousands, false);
        out += last >= 2 && last <= 4 ? QStringLiteral("tisíce") : QStringLiteral("tisíc");
    }
    group(int(number % 1000), true);
    return out;
}

bool NumberToWordsLang(int language, const QString& unitText, const QString& separator, QString& out, bool digitMode,
    const QString& hundredthsText, double amount)
{
    const LanguageWords* words = FindWords(language);
    int whole = 0, hundredths = 0;
    if (!words || !SplitAmount(amount, whole, hundredths)) return false;
    QStringList units = (digitMode ? DigitWords(*words, whole) : WholeWords(*words, whole, separator)) + QStringList(unitText);
    QStringList rest;
    if (hundredths > 0)
        rest = (digitMode ? DigitWords(*words, hundredths) : GroupWords(*words, hundredths, separator)) + QStringList(hundredthsText);
    QStringList all = digitMode ? rest + units : units + rest;
    all.removeAll(QString());
    out = UpperFirst(all.join(separator));
    return true;
}

QString AmountToRussianWords(double amount, const QString& separator)
{
    const LanguageWords& words = *FindWords(1049);
    int whole = 0, hundredths = 0;
    if (!SplitAmount(amount, whole, hundredths)) return {};
    QStringList all = WholeWords(words, whole, separator) + QStringList(Word("рубль;рубля;рублей", PluralForm(words.rule, whole % 100)));
    if (hundredths > 0)
        all += GroupWords(words, hundredths, separator, words.oneTwoThousand) // kopecks are feminine, as thousands
            + QStringList(Word("копейка;копейки;копеек", PluralForm(words.rule, hundredths)));
    return UpperFirst(all.join(separator));
}
