#include "reports/engine/report_set.h"
#include <cstring>

namespace {

enum Cell : char { Null, Integer, Double, Other }; // what follows it: nothing, a number of 8 bytes, or the place among the others

template <typename Number> void Append(std::vector<char>& cells, Cell kind, Number number)
{
    cells.push_back(kind);
    const char* const bytes = reinterpret_cast<const char*>(&number);
    cells.insert(cells.end(), bytes, bytes + sizeof number);
}

template <typename Number> Number Read(const char* cell)
{
    Number number;
    std::memcpy(&number, cell + 1, sizeof number);
    return number;
}

size_t SizeOf(char cell) { return cell == Null ? 1 : cell == Other ? 1 + sizeof(quint32) : 1 + sizeof(qint64); }

QString KeyOf(const ReportSet& set, int record, const QString& fields)
{
    QString key;
    for (const QString& field : fields.split(';')) key += set.At(record, set.data->FieldByName(field).Index()).ToText() + '\n';
    return key;
}

}

PackedRows::PackedRows(const DataSet& rows)
{
    QHash<QString, quint32> texts;
    const auto placeOf = [&](const Variant& value) {
        const auto place = quint32(others_.size());
        if (value.GetType() == Variant::Type::Text) {
            const auto known = texts.constFind(value.ToText());
            if (known != texts.cend()) return *known;
            texts.insert(value.ToText(), place);
        }
        others_.push_back(value);
        return place;
    };
    starts_.reserve(size_t(rows.RecordCount()));
    for (int record = 0; record < rows.RecordCount(); ++record) {
        starts_.push_back(cells_.size());
        for (int field = 0; field < rows.FieldCount(); ++field) {
            const Variant& value = rows.ValueAt(record, field);
            switch (value.GetType()) {
            case Variant::Type::Null: cells_.push_back(Null); break;
            case Variant::Type::Integer: Append(cells_, Integer, value.ToInt()); break;
            case Variant::Type::Double: Append(cells_, Double, value.ToDouble()); break;
            default: Append(cells_, Other, placeOf(value));
            }
        }
    }
    cells_.shrink_to_fit();
}

Variant PackedRows::At(int record, int field) const
{
    const char* cell = cells_.data() + starts_.at(size_t(record));
    for (; field > 0; --field) cell += SizeOf(*cell);
    switch (*cell) {
    case Integer: return Read<qint64>(cell);
    case Double: return Read<double>(cell);
    case Other: return others_[Read<quint32>(cell)];
    default: return {};
    }
}

void ReportSet::Pack()
{
    if (!table || packed) return;
    packed = std::make_shared<PackedRows>(*table);
    table->EmptyTable();
}

std::vector<int> DetailRecords::Find(const ReportSet& detail, const ReportSet& master, int record)
{
    if (byMaster_.isEmpty())
        for (int i = 0; i < detail.Count(); ++i) byMaster_[KeyOf(detail, i, detail.detailFields)].push_back(i);
    return byMaster_.value(KeyOf(master, record, detail.masterFields));
}
