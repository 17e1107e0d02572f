#include "core/date_pairs.h"
#include <algorithm>

namespace {

constexpr char kReversed[] = "Chybný interval od - do";

// Endings of the two columns' names. A number behind them tells several pairs of one record apart. The first that fits counts.
struct DatePair {
    const char *from, *to;
    const char* text = kReversed;
    const char* began = nullptr; // where that stands when the first one is only the day from which it goes on
} constexpr kDatePairs[] = {
    {"DatVZPV", "DatKonPV", "Datum ukončení PPV je menší než datum vzniku PPV!"},
    {"kdsDatZac", "kdsDatKonec", "Chybně zadaná platnost od - do!"},
    {"etchDate", "etchDatKonPV"},
    {"mdnNemocenOd", "mdnNemocenDo", kReversed, "mdnDatumOd"}, // it may have ended in a month that is closed
    {"PraceOd", "PraceDo", "Chybně zadaný interval \"od - do\""},
    {"Zac", "Konec"},
    {"Zac", "Kon"},
    {"Od", "Do"},
    {"From", "To"},
    {"Date1", "Date2"},
};

Field* FindPartner(const Field& field, const char* own, const char* partners)
{
    const QString& name = field.Name();
    const qsizetype at = name.lastIndexOf(QLatin1StringView(own), -1, Qt::CaseInsensitive);
    if (at < 0) return nullptr;
    const QString number = name.mid(at + qsizetype(qstrlen(own)));
    if (!std::ranges::all_of(number, [](QChar c) { return c.isDigit(); })) return nullptr;
    Field* const partner = field.GetDataSet().FindField(name.left(at) + QLatin1StringView(partners) + number);
    return partner && IsDateType(partner->Type()) ? partner : nullptr;
}

}

ReversedDates FindReversedDates(const DataSet& record)
{
    for (int i = 0; i < record.FieldCount(); ++i) {
        Field& field = record.GetField(i);
        if (field.Kind() != FieldKind::Data || !IsDateType(field.Type()) || field.IsNull() || !field.IsChanged()) continue;
        for (const DatePair& pair : kDatePairs) {
            Field* const to = FindPartner(field, pair.from, pair.to);
            Field* from = to ? &field : FindPartner(field, pair.to, pair.from);
            if (!from) continue;
            if (Field* const began = pair.began ? record.FindField(pair.began) : nullptr; began && !began->IsNull()) from = began;
            Field* const end = to ? to : &field;
            if (!end->IsNull() && end->Value().ToDate() < from->Value().ToDate()) return {end, QString::fromUtf8(pair.text)};
            break;
        }
    }
    return {};
}
