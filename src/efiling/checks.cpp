#include "efiling/checks.h"
#include "base/texts.h"
#include "core/db.h"
#include "core/key_lists.h"

namespace {

constexpr char kMissing[] = "Není uveden povinný údaj '%s'", kForbidden[] = "Nepovolený znak '%s' v položce '%s'";
constexpr char kNotTested = '9', kNeeded = '1';
const QStringList kColumns{"zprUloha", "zpr_kdaId", "zpr_obdId", "zprZprava", "zprPriznak", "zprDatumKdy"};

struct CharacterClass {
    char letter;
    const char16_t* characters;
};
constexpr CharacterClass kClasses[] = {
    {'A',
        u"AaBbCcDdEeFfGgHhIiJjKkLlMmNnOoPpQqRrSsTtUuVvWwXxYyZzŠŚŤŽŹšśťžźŁĄŞŻłąşĽľżŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖŘŮÚŰÜÝŢßŕáâăäĺćçčéęëěíîď"
        u"đńňóôőöřůúűüýţ"},
    {'H', u"AaBbCcDdEeFf"},
    {'L', u"/\\"},
    {'M', u" "},
    {'N', u"0123456789"},
    {'P', u"+"},
    {'Z', u"-,.'"},
};

}

void FilingFindings::Begin(int record, int period)
{
    records_.push_back(record);
    period_ = period;
}

void FilingFindings::Add(const QString& text, const QString& place, bool isFault)
{
    const Variant row[] = {type_.code, records_.back(), period_, text, place.isEmpty() ? Variant() : Variant(place), DateTime::Now()};
    cells_.insert(cells_.end(), std::begin(row), std::end(row));
    if (isFault && !HasFault()) faulty_.push_back(records_.back());
}

void FilingFindings::Check(std::span<const CheckedField> fields, int kind, const RecordValues& record, const IsNeeded& isNeeded)
{
    for (const CheckedField& field : fields) {
        const char digit = field.needed[kind];
        if (digit == kNotTested) continue;
        const QString given = record(field.column).ToText().trimmed(); // as the document holds it
        const QString label = QString::fromUtf8(field.label);
        QString offending;
        if (given.isEmpty()) {
            if (digit == kNeeded || (digit > kNeeded && isNeeded(field, digit))) Add(FillText(kMissing, {label}));
        } else if (!CheckAllowedChars(given, field.classes, offending)) {
            Add(FillText(kForbidden, {offending, label}), {}, !takesAnyCharacter);
        }
    }
}

void FilingFindings::Store()
{
    GetDB().RunInTransaction([&] {
        RunInParts(KeyTexts(records_), [&](const QStringList& part) {
            return QStringLiteral("DELETE FROM infProtokol WHERE zprUloha='%1' AND zpr_kdaId IN (%2)").arg(type_.code, part.join(','));
        });
        if (!cells_.empty()) GetDB().InsertRows("infProtokol", kColumns, cells_);
        return true;
    });
}

void FilingFindings::MarkRecords()
{
    const auto mark = [&](const std::vector<int>& records, bool isCorrect) {
        RunInParts(KeyTexts(records), [&](const QStringList& part) {
            return QStringLiteral("UPDATE %1 SET %2Correct=%3 WHERE %2Id IN (%4) AND (%2Correct IS NULL OR %2Correct<>%3)")
                .arg(type_.table, type_.prefix, QString::number(isCorrect), part.join(','));
        });
    };
    std::vector<int> correct;
    std::ranges::copy_if(records_, std::back_inserter(correct), [&](int record) { return !std::ranges::binary_search(faulty_, record); });
    mark(correct, true);
    mark(faulty_, false);
}

void CheckFilings(const FilingType& type, const std::vector<int>& records)
{
    FilingFindings findings(type);
    FilingRecords rows(type, records);
    const RecordValues record = [&](const char* column) { return rows[QString::fromLatin1(column)]; };
    while (rows.Next()) {
        findings.Begin(rows.Key(), int(rows[type.Column("_obdId")].ToInt()));
        type.check(record, findings);
    }
    GetDB().RunInTransaction([&] {
        findings.Store();
        findings.MarkRecords();
        return true;
    });
}

bool CheckAllowedChars(const QString& value, const char* classes, QString& offending)
{
    offending.clear();
    QString allowed;
    for (const CharacterClass& known : kClasses)
        if (strchr(classes, known.letter)) allowed += QString::fromUtf16(known.characters);
    if (allowed.isEmpty()) return true;
    for (const QChar c : value)
        if (!allowed.contains(c)) offending += c;
    return offending.isEmpty();
}
