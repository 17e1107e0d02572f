#include "reports/engine/report_set.h"
#include <bit>
#include <cmath>

namespace {

// Of a cell's first byte: what it holds, and above these bits how many bytes of a number follow. Most amounts need two or three.
enum Cell : char { Null, Integer, Hundredths, Double, Other }; // the last one's number is a place among the others
constexpr int kCellBits = 3, kMostBytes = 8;

qint64 Extend(qint64 number, int bytes)
{
    const int unused = 8 * (kMostBytes - bytes);
    return bytes == 0 ? 0 : number << unused >> unused;
}

void Append(std::vector<char>& cells, Cell kind, qint64 number)
{
    int bytes = 0;
    while (Extend(number, bytes) != number) ++bytes;
    cells.push_back(char(kind | bytes << kCellBits));
    for (int i = 0; i < bytes; ++i) cells.push_back(char(number >> 8 * i));
}

void Append(std::vector<char>& cells, double number)
{
    constexpr double kMost = 1e15;
    const qint64 hundredths = std::abs(number) < kMost ? std::llround(number * 100) : 0, bits = std::bit_cast<qint64>(number);
    const bool isSame = std::bit_cast<qint64>(double(hundredths) / 100) == bits; // also its sign, if it is 0
    Append(cells, isSame ? Hundredths : Double, isSame ? hundredths : bits);
}

int BytesOf(char cell) { return cell >> kCellBits; }

qint64 Read(const char* cell)
{
    quint64 number = 0;
    const int bytes = BytesOf(*cell);
    for (int i = 0; i < bytes; ++i) number |= quint64(quint8(cell[i + 1])) << 8 * i;
    return Extend(qint64(number), bytes);
}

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
            case Variant::Type::Double: Append(cells_, value.ToDouble()); break;
            default: Append(cells_, Other, placeOf(value));
            }
        }
    }
    cells_.shrink_to_fit();
}

Variant PackedRows::At(int record, int field) const
{
    const char* cell = cells_.data() + starts_.at(size_t(record));
    for (; field > 0; --field) cell += 1 + BytesOf(*cell);
    switch (*cell & ((1 << kCellBits) - 1)) {
    case Integer: return Read(cell);
    case Hundredths: return double(Read(cell)) / 100;
    case Double: return std::bit_cast<double>(Read(cell));
    case Other: return others_[size_t(Read(cell))];
    default: return {};
    }
}

void ReportSet::Pack()
{
    if (!table || packed) return;
    packed = std::make_shared<PackedRows>(*table);
    table->EmptyTable();
}

void ReportSet::Unpack()
{
    const std::shared_ptr<const PackedRows> rows = std::exchange(packed, {});
    for (int record = 0; rows && record < rows->Count(); ++record) {
        std::vector<Variant> row;
        for (int field = 0; field < table->FieldCount(); ++field) row.push_back(rows->At(record, field));
        table->AppendRow(std::move(row));
    }
    if (rows) table->Resync();
}

std::vector<int> DetailRecords::Find(const ReportSet& detail, const ReportSet& master, int record)
{
    if (byMaster_.isEmpty())
        for (int i = 0; i < detail.Count(); ++i) byMaster_[KeyOf(detail, i, detail.detailFields)].push_back(i);
    return byMaster_.value(KeyOf(master, record, detail.masterFields));
}
