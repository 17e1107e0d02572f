#include "imports/item_imports.h"
#include "base/texts.h"
#include "core/db.h"
#include "payroll/registers/code_lists.h"

namespace {

constexpr char kPositions[] = "SELECT pwpId, pwpCode, pwpName, pwpFrom, pwpTo FROM pWorkPlace";

QString ListSQL(const ItemImport& item)
{
    switch (item.source) {
    case ItemSource::CodeList: return QStringLiteral("SELECT * FROM cisCisel WHERE cis_tcId=%1").arg(item.listType);
    case ItemSource::Subjects: return QStringLiteral("SELECT * FROM cisSubject WHERE sub_tsId=%1").arg(item.listType);
    default: return QString::fromLatin1(kPositions);
    }
}

QChar LetterOf(FieldType type) // as the catalogue of imports has it; null for others
{
    switch (type) {
    case FieldType::String:
    case FieldType::WideString:
    case FieldType::FixedChar: return 'S';
    case FieldType::SmallInt:
    case FieldType::Integer:
    case FieldType::LargeInt:
    case FieldType::AutoInc: return 'I';
    case FieldType::Float:
    case FieldType::Currency:
    case FieldType::Bcd: return 'F';
    case FieldType::Date:
    case FieldType::DateTime: return 'D';
    default: return {};
    }
}

class ItemWriter {
public:
    explicit ItemWriter(const ItemImport& item)
        : item_(item)
        , key_(GetDB().QuoteName(item.key))
        , value_(GetDB().QuoteName(item.item))
        , table_(GetDB().QuoteName(item.table))
        , primaryKey_(GetDB().QuoteName(item.primaryKey))
    {
        std::vector<std::pair<QString, const char*>> names = {
            {item.table, "Tabulka"}, {item.primaryKey, "Primary key"}, {item.key, "Klíč"}, {item.item, "Položka"}};
        if (item.source != ItemSource::Direct) names.insert(names.end(), {{item.listValue, "Primary key"}, {item.listKey, "Klíč"}});
        for (const auto& [name, label] : names)
            if (name.isEmpty()) throw Error(QStringLiteral("Položka \"%1\" musí být vyplněna!").arg(label));
        const std::vector<ResultColumn> columns =
            GetDB().Run(QStringLiteral("SELECT TOP 0 %1, %2 FROM %3").arg(key_, value_, table_)).sets.at(0).columns;
        keyType_ = LetterOf(columns[0].type);
        valueType_ = LetterOf(columns[1].type);
    }

    bool operator()(const LineFields& fields, ImportProtocol& protocol) const
    {
        const QString key = fields.Text(item_.keyColumn), value = fields.Text(item_.itemColumn);
        if (value.isEmpty()) return false;
        const QString line = FillText("%d: %s=\"%s\", %s=\"%s\"", {fields.Line(), item_.key, key, item_.item, value});
        const auto problem = [&](const char* text) { return Error(line + QString::fromUtf8(text)); };
        if (keyType_ != 'S' && keyType_ != 'I') throw problem(" - Nedefinovaný datový typ \"K\"");
        if (valueType_.isNull() && item_.source == ItemSource::Direct) throw problem(" - Nedefinovaný datový typ \"P\"");

        const SqlResult row =
            GetDB().Run(QStringLiteral("SELECT TOP 1 %1, %2 FROM %3 WHERE %4=@key ORDER BY %1").arg(primaryKey_, value_, table_, key_),
                {{"key", keyType_ == 'I' ? RequireValue('I', key) : Variant(key)}});
        if (row.sets.at(0).Rows() == 0) return protocol.Add(FillText("%s !!! Nenalezeno v %s", {line, item_.table})), false;
        const Variant written = item_.source == ItemSource::Direct ? Convert(value) : FindInList(value);
        if (written.IsNull()) return protocol.Add(line + " !!! Nenalezeno v číselníku"), false;
        GetDB().Run(QStringLiteral("UPDATE %1 SET %2=@value WHERE %3=@id").arg(table_, value_, primaryKey_),
            {{"value", written}, {"id", row.sets[0].At(0, 0)}});
        const Variant& former = row.sets[0].At(0, 1);
        protocol.Add(FillText("%s !!! Původní hodnota \"%s\"", {line, former.IsNull() ? QStringLiteral("NULL") : former.ToText()}));
        return true;
    }

private:
    Variant Convert(const QString& value) const { return valueType_ == 'S' ? Variant(value) : RequireValue(valueType_, value); }
    Variant FindInList(const QString& value) const
    {
        return GetDB().Value(QStringLiteral("SELECT TOP 1 %1 FROM (%2) L WHERE CONVERT(varchar(255),%3)=@value")
                                 .arg(GetDB().QuoteName(item_.listValue), ListSQL(item_), GetDB().QuoteName(item_.listKey)),
            {{"value", value}});
    }

    ItemImport item_;
    QString key_, value_, table_, primaryKey_;
    QChar keyType_, valueType_;
};

// Batches

Variant EmploymentOf(const LineFields& fields)
{
    const Variant found = GetDB().Value("SELECT kdaId FROM kdaPracPom WHERE kdaCisPrac=@number", {{"number", fields.WholeOrZero(1)}});
    if (found.IsNull()) throw LineRefused{FillText("Nenalezeno kdaCisPrac = \"%s\"", {fields.Text(1)})};
    return found;
}

LineImport Batch(bool (*write)(const LineFields&, ImportProtocol&))
{
    return {.write = write,
        .asks = LineImport::When::AfterProblems,
        .question = QStringLiteral("Import OK. Zapsat do databáze?"),
        .offersLog = LineImport::When::AfterProblems,
        .logQuestion = QStringLiteral("Zapsat log?"),
        .end = QStringLiteral("Konec")};
}

bool ImportPpuLine(const LineFields& fields, ImportProtocol&)
{
    // Months of income, too, begin with an employment; they would make averages of 202 600 an hour.
    if (!fields.TextOrNone(5).isEmpty()) throw LineRefused{QStringLiteral("Průměry mají jen čtyři sloupce.")};
    GetDB().Run("UPDATE kdaPracPom SET kdaPredPpu=0, kdaPrumerPpu=@average, kdaDovMin=@last, kdaDovBez=@current WHERE kdaId=@id",
        {{"average", fields.Number(2)}, {"last", fields.Number(3)}, {"current", fields.Number(4)}, {"id", EmploymentOf(fields)}});
    return true;
}

constexpr char kOldBases[] = "FROM vkpPodklPrum WHERE FLOOR(vkp_obdId/100)<2025";

bool ImportNdBaseLine(const LineFields& fields, ImportProtocol&)
{
    const Variant employment = EmploymentOf(fields), period = fields.Whole(2), excluded = fields.Whole(5);
    if (period.IsNull()) throw LineRefused{QStringLiteral("Není uvedeno období.")};
    const int counted = fields.WholeOrZero(3) - int(excluded.ToInt());
    GetDB().Run("DELETE FROM vkpPodklPrum WHERE vkp_kdaId=@id AND vkp_obdId=@period INSERT INTO vkpPodklPrum (vkp_kdaId, vkp_obdId, "
                "vkpPenSOZ, vkpKdVylouc, vkpKdProPrum) VALUES (@id, @period, @base, @excluded, @counted)",
        {{"id", employment}, {"period", period}, {"base", fields.Number(4)}, {"excluded", excluded},
            {"counted", counted > 0 ? Variant(counted) : Variant()}});
    return true;
}

LineImport NdBases()
{
    LineImport bases = Batch(ImportNdBaseLine);
    const int old = int(GetDB().Value(QStringLiteral("SELECT COUNT(*) ") + kOldBases).ToInt());
    if (old == 0) return bases;
    bases.begin = [] { GetDB().Run(QStringLiteral("DELETE ") + kOldBases); };
    bases.asks = LineImport::When::Always;
    bases.question =
        FillText("Všem zaměstnancům se smažou podklady z období před rokem 2025 (%d záznamů).\r\n\r\n", {old}) + bases.question;
    return bases;
}

LineImport Countries()
{
    LineImport countries = Batch([](const LineFields& fields, ImportProtocol&) {
        QStringList country;
        for (int column = 1; column <= kCountryFields; ++column) country.append(fields.Text(column));
        AddCountry(country);
        return true;
    });
    countries.asks = countries.offersLog = LineImport::When::Always;
    return countries;
}

constexpr BatchImport kBatches[] = {
    {"Průměry pro PPÚ, zůstatky dovolené", [] { return Batch(ImportPpuLine); }},
    {"Podklady pro průměry ND", NdBases},
    {"CZEM2025", Countries},
};
}

LineImport ImportItem(const ItemImport& item)
{
    return {.write = ItemWriter(item), .asks = LineImport::When::Never, .end = QStringLiteral("OK")};
}

std::span<const BatchImport> BatchImports() { return kBatches; }
