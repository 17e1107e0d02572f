#include "efiling/checks.h"
#include "base/texts.h"
#include "core/db.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "exports/document_facts.h"
#include "payroll/registers/periods.h"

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
    named_.clear();
}

void FilingFindings::Add(const QString& text, const QString& place, bool isFault)
{
    const Variant row[] = {type_.code, records_.back(), period_, text, place.isEmpty() ? Variant() : Variant(place), DateTime::Now()};
    cells_.insert(cells_.end(), std::begin(row), std::end(row));
    if (isFault) MarkFaulty();
}

void FilingFindings::AddOf(const char* column, const QString& text)
{
    Add(text);
    named_.append(QString::fromLatin1(column));
}

void FilingFindings::MarkFaulty()
{
    if (!HasFault()) faulty_.push_back(records_.back());
}

void FilingFindings::Check(std::span<const CheckedField> fields, int kind, const RecordValues& record, const IsNeeded& isNeeded)
{
    for (const CheckedField& field : fields) {
        const char digit = field.needed[kind];
        if (digit == kNotTested) continue;
        const QString given = VisibleText(record(field.column).ToText()).trimmed(); // as the document holds it
        const QString label = QString::fromUtf8(field.label);
        QString offending;
        if (given.isEmpty()) {
            if (digit != kNeeded && (digit < kNeeded || !isNeeded(field, digit))) continue;
            Add(FillText(kMissing, {label}));
        } else if (!CheckAllowedChars(given, field.classes, offending)) {
            Add(FillText(kForbidden, {offending, label}), {}, !takesAnyCharacter);
        } else {
            continue;
        }
        named_.append(QString::fromLatin1(field.column));
    }
}

namespace {

std::vector<DocumentFault> FaultsOf(const XmlText& document) // none where the schema isn't known
{
    return CheckDocument(document.Bytes(XmlText::Coding::Silent)).value_or(std::vector<DocumentFault>());
}

// As its reader knows the field; else as the document does
QString Tell(const FilingType& type, const XmlText& document, const DocumentFault& fault)
{
    const QString name = NameOfField(type, document.ColumnAt(fault.place));
    return fault.Tell(name.isEmpty() ? fault.place.section('/', -1).remove('@') : name);
}

}

void FilingFindings::CheckDocument(const FilingRecords& records)
{
    XmlText document;
    FilingRecords one = records.Alone();
    try {
        type_.write(document, one, type_.code);
    } catch (const Error& error) {
        if (!HasFault()) Add(error.Text()); // else a finding says it
        return;
    }
    if (one.Written().empty()) return;
    for (const DocumentFault& fault : FaultsOf(document)) {
        const QString column = document.ColumnAt(fault.place);
        const bool isTold = named_.contains(column) || (HasFault() && NameOfField(type_, column).isEmpty());
        if (!isTold) Add(Tell(type_, document, fault));
        MarkFaulty();
    }
}

std::vector<std::pair<int, QString>> FindRefused(const FilingType& type, const XmlText& document)
{
    std::vector<std::pair<int, QString>> refused;
    for (const DocumentFault& fault : FaultsOf(document)) refused.emplace_back(fault.record, Tell(type, document, fault));
    return refused;
}

void RequireTakeable(const FilingType& type, const XmlText& document, const std::vector<int>& records)
{
    QStringList lines;
    for (const auto& [record, text] : FindRefused(type, document)) {
        QString whose;
        if (type.isOfPeople && record > 0 && record <= int(records.size())) {
            QueryRows person(QStringLiteral("SELECT kdaCisPrac, kdoInternalName FROM %1 INNER JOIN kdaPracPom ON kdaId=%2_kdaId INNER JOIN "
                                            "kdOsoba ON kdoId=kda_kdoId WHERE %2Id=@record")
                                 .arg(type.table, type.prefix),
                {{"record", records[size_t(record) - 1]}});
            if (person.Next()) whose = person.Text("kdaCisPrac") + ' ' + person.Text("kdoInternalName") + ": ";
        }
        lines.append(whose + text);
    }
    if (lines.isEmpty()) return;
    constexpr int kTold = 20;
    throw Error(QStringLiteral("Úřad by podání odmítl:\r\n\r\n") + FirstLines(lines, kTold));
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
        findings.CheckDocument(rows);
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
