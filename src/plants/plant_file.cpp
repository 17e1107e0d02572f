#include "plants/plant_file.h"
#include "base/code_pages.h"
#include "base/coding.h"
#include "base/formats.h"
#include "base/texts.h"
#include "core/secrets.h"
#include "exports/file_text.h"
#include "exports/global_settings.h"
#include <QRegularExpression>

namespace {

constexpr int kCzechForms = 1029, kCodePage = 1250;
constexpr char kAdvances[] = "ZAL", kFinalPay[] = "DOP";
constexpr int kFront = 3; // the prefix, the row's own key, which nobody reads, and the plant

const Formats& InCzech()
{
    static const Formats kFormats = Formats::ForLanguage(kCzechForms);
    return kFormats;
}

QString ToLine(const Variant& value)
{
    if (value.GetType() == Variant::Type::DateTime) return InCzech().FormatDateTime(value.ToDateTime());
    if (value.GetType() != Variant::Type::Double) return value.ToText().replace(';', ' ');
    const double number = value.ToDouble();
    return number == 0 ? QStringLiteral("0") : InCzech().FormatNumber(number);
}

std::optional<Variant> FromLine(const QString& text, FieldType type) // nothing: it can't be read
{
    if (text.isEmpty()) return Variant();
    double number = 0;
    DateTime date;
    bool isWhole = false;
    switch (type) {
    case FieldType::Float: return InCzech().ReadNumber(text, number) ? std::optional<Variant>(number) : std::nullopt;
    case FieldType::DateTime: return InCzech().ReadDateTime(text, date) ? std::optional<Variant>(date) : std::nullopt;
    case FieldType::Boolean: return TextToBool(text);
    case FieldType::Integer: {
        const qint64 whole = text.toLongLong(&isWhole);
        return isWhole ? std::optional<Variant>(whole) : std::nullopt;
    }
    default: return text;
    }
}

// One table's lines
class PlantLines {
public:
    PlantLines(const PlantTable& table, const PlantMonth& month)
        : rows(EmptyPlantRows(table))
        , month_(month)
        , isKeyFirst_(ColumnsOf(table).at(0).name.compare(table.Column("Id"), Qt::CaseInsensitive) == 0)
    {
        const auto place = [&](const QString& column) {
            for (size_t i = 0; i < rows.columns.size(); ++i)
                if (rows.columns[i].name.compare(column, Qt::CaseInsensitive) == 0) return int(i);
            return -1;
        };
        period_ = place(table.Column("_obdId"));
        if (table.IsOrders()) advances_ = place("vhpZaloha");
    }
    PlantRows rows;

    QString Front() const { return QString(rows.table->prefix) + (isKeyFirst_ ? ";1;" + month_.number : ';' + month_.number + ";1"); }
    void Read(const QStringList& values)
    {
        if (values.size() != qsizetype(rows.columns.size()) + kFront) Refuse(QStringLiteral("řádek má jiný počet položek"));
        if (values[isKeyFirst_ ? 2 : 1].trimmed() != month_.number) Refuse(QStringLiteral("řádek jiného závodu"));
        for (int i = 0; i < int(rows.columns.size()); ++i) {
            const ResultColumn& column = rows.columns[size_t(i)];
            const QString text = values[i + kFront].trimmed();
            const std::optional<Variant> value = FromLine(text, column.type);
            if (!value) Refuse(QStringLiteral("%1 \"%2\"").arg(column.name, text));
            if (i == period_ && value->ToInt() != month_.period) Refuse(QStringLiteral("řádek jiného období"));
            if (i == advances_ && value->ToBool() != month_.advances) Refuse(QStringLiteral("zálohy a doplatky nelze míchat"));
            rows.cells.push_back(*value);
        }
    }

private:
    [[noreturn]] void Refuse(const QString& why) const
    {
        throw Error(QStringLiteral("%1: %2").arg(QString::fromUtf8(rows.table->caption), why));
    }
    const PlantMonth month_;
    const bool isKeyFirst_; // in front of the plant
    int period_ = -1, advances_ = -1;
};

}

QString GetPlantPassPhrase() { return UnscrambleHex(RequireSetting(GlobalSetting::PlantPhrase)); }

QString NameOfPlantFile(const PlantMonth& month)
{
    return QStringLiteral("%1_%2_%3.txt").arg(month.advances ? kAdvances : kFinalPay).arg(month.period).arg(month.number);
}

std::optional<PlantMonth> ReadPlantFileName(const QString& name)
{
    static const QRegularExpression kName(QStringLiteral("^(ZAL|DOP)_(\\d{6})_(..)"), QRegularExpression::CaseInsensitiveOption);
    const auto found = kName.match(name);
    if (!found.hasMatch()) return {};
    return PlantMonth{
        .number = found.captured(3), .period = found.captured(2).toInt(), .advances = found.captured(1).toUpper() == kAdvances};
}

QByteArray WritePlantRows(PlantRows rows, const PlantMonth& month, const QString& passPhrase)
{
    const QByteArray key = MD5Digest(EncodeForFile(passPhrase, FileCoding::Windows));
    const QString front = PlantLines(*rows.table, month).Front();
    QByteArray file;
    QString line;
    for (std::vector<Variant> cells; rows.TakeNext(cells); cells.clear()) {
        line = front;
        for (const Variant& cell : cells) line += ';' + ToLine(cell);
        file += RC4(EncodeForFile(line, FileCoding::Windows), key).toBase64() + "\r\n";
    }
    return file;
}

std::vector<PlantRows> ReadPlantFile(const QByteArray& file, const PlantMonth& month, const QString& passPhrase)
{
    const QByteArray key = MD5Digest(EncodeForFile(passPhrase, FileCoding::Windows));
    if (!file.isEmpty() && !file.endsWith('\n')) throw Error(QStringLiteral("Soubor není celý."));
    std::vector<PlantLines> tables;
    for (qsizetype from = 0, end; from < file.size(); from = end + 1) {
        end = file.indexOf('\n', from);
        const QByteArray line = file.mid(from, end - from).trimmed();
        if (line.isEmpty()) continue;
        const QStringList values = StringToWideCP(RC4(Base64Decode(line), key), kCodePage, QChar::ReplacementCharacter).split(';');
        if (tables.empty() || values[0] != QLatin1StringView(tables.back().rows.table->prefix)) {
            const PlantTable* const table = FindPlantTable(values[0]);
            if (!table) throw Error(QStringLiteral("Chybný prefix '%1'.").arg(values[0].left(10)));
            if (std::ranges::any_of(tables, [&](const PlantLines& known) { return known.rows.table == table; }))
                throw Error(QStringLiteral("Tabulka '%1' je v souboru dvakrát.").arg(values[0]));
            tables.emplace_back(*table, month);
        }
        tables.back().Read(values);
    }
    std::vector<PlantRows> rows;
    for (PlantLines& table : tables) rows.push_back(std::move(table.rows));
    return rows;
}
