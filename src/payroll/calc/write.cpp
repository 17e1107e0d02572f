// Results into the database: whole blocks of rows at once, edited rows by their keys.
#include "payroll/calc/row_sql.h"
#include "payroll/calc/run.h"
#include <string_view>

namespace payroll {

namespace {
constexpr size_t kRowsAtOnce = 1000;

// The columns of a table that are written, and rows as their values.
template <typename Row> class Block {
public:
    template <typename Wanted> explicit Block(Wanted wanted)
    {
        for (const Column<Row>& column : RowInfo<Row>::columns) {
            if (!wanted(column)) continue;
            names.append(QString::fromLatin1(column.name));
            columns_.push_back(&column);
        }
    }
    void Add(const Row& row)
    {
        for (const Column<Row>* column : columns_) cells.push_back(ValueOf(row, *column));
    }

    QStringList names;
    std::vector<Variant> cells;

private:
    std::vector<const Column<Row>*> columns_;
};

class Writer {
public:
    Writer(Database& database, CompanyState& company, RunObserver& observer)
        : database_(database)
        , company_(company)
        , observer_(observer)
    {
    }

    // Rows in their order. One that the database refuses becomes a finding of its employment, the others are written.
    template <typename Row> void Insert(const std::vector<const Row*>& rows, int Row::*kdaId)
    {
        for (size_t from = 0; from < rows.size(); from += kRowsAtOnce) {
            observer_.Breathe();
            const std::span block(rows.data() + from, std::min(kRowsAtOnce, rows.size() - from));
            if (TryInsert<Row>(block)) continue;
            for (const Row* const& row : block)
                if (!TryInsert<Row>(std::span(&row, 1))) ReportLost(RowInfo<Row>::table, kdaId ? row->*kdaId : 0);
        }
    }

    // Writes the edited columns of those rows that differ from what was loaded.
    template <typename Row, int Row::*Key>
    void Update(const Table<Row, Key>& rows, const Table<Row, Key>& loaded, std::initializer_list<const char*> keys)
    {
        auto isKey = [&](const Column<Row>& column) {
            return std::ranges::any_of(keys, [&](const char* key) { return std::string_view(key) == column.name; });
        };
        Block<Row> edited([&](const Column<Row>& column) { return column.source == ColumnSource::Edited || isKey(column); });
        const auto now = rows.All(), before = loaded.All();
        for (size_t i = 0; i < now.size(); ++i)
            if (IsEdited(now[i], before[i])) edited.Add(now[i]);
        if (edited.cells.empty()) return;

        QStringList changes, conditions;
        for (const Column<Row>& column : RowInfo<Row>::columns) {
            const QString name = QString::fromLatin1(column.name);
            if (isKey(column))
                conditions.append(QStringLiteral("t.%1=e.%1").arg(name));
            else if (column.source == ColumnSource::Edited)
                changes.append(QStringLiteral("%1=e.%1").arg(name));
        }
        const QString table = QString::fromLatin1(RowInfo<Row>::table);
        database_.Execute(QStringLiteral("SELECT %1 INTO #edited FROM %2 WHERE 1=0").arg(edited.names.join(','), table));
        database_.InsertRows(QStringLiteral("#edited"), edited.names, edited.cells);
        database_.Execute(QStringLiteral("UPDATE t SET %1 FROM %2 t INNER JOIN #edited e ON %3")
                              .arg(changes.join(','), table, conditions.join(QStringLiteral(" AND "))));
        database_.Execute(QStringLiteral("DROP TABLE #edited"));
    }

private:
    template <typename Row> static bool IsEdited(const Row& row, const Row& before)
    {
        return std::ranges::any_of(RowInfo<Row>::columns, [&](const Column<Row>& column) {
            return column.source == ColumnSource::Edited
                && std::visit([&](auto field) { return !(row.*field == before.*field); }, column.field);
        });
    }

    template <typename Row> bool TryInsert(std::span<const Row* const> rows)
    {
        Block<Row> block(
            [](const Column<Row>& column) { return column.source != ColumnSource::Identity && column.source != ColumnSource::Joined; });
        for (const Row* row : rows) block.Add(*row);
        try {
            database_.InsertRows(QString::fromLatin1(RowInfo<Row>::table), block.names, block.cells);
            return true;
        } catch (const ConnectionLost&) {
            throw;
        } catch (const DatabaseError& error) {
            reason_ = error.Text();
            return false;
        }
    }

    void ReportLost(const char* table, int kdaId)
    {
        company_.output.log.messages.append(QStringLiteral("%1: %2").arg(QString::fromLatin1(table), reason_));
        ZapisProtokol(company_.output.log, kdaId, company_.run.obdId,
            {.zprava = QStringLiteral("řádek výsledku nelze zapsat (%1): %2").arg(QString::fromLatin1(table), reason_).left(255),
                .znak = "E",
                .priznak = kFault,
                .defect = true});
    }

    Database& database_;
    CompanyState& company_;
    RunObserver& observer_;
    QString reason_;
};

template <typename Row, typename List> std::vector<const Row*> Collect(const CompanyState& company, List EmploymentState::*list)
{
    std::vector<const Row*> rows;
    for (const auto& person : company.persons)
        for (const EmploymentState& employment : person->employments)
            for (const Row& row : employment.*list) rows.push_back(&row);
    return rows;
}

int HighestBenefitId(Database& database) { return int(database.Execute("SELECT MAX(vpnId) FROM vpnDavkyNP").sets.at(0).At(0, 0).ToInt()); }

// The run numbered benefit rows as it made them; the database numbers them in the same order.
void WriteBenefits(Database& database, Writer& writer, CompanyState& company)
{
    auto rows = Collect<BenefitRow>(company, &EmploymentState::benefits);
    std::ranges::sort(rows, {}, &BenefitRow::vpnId);
    const int before = HighestBenefitId(database);
    writer.Insert(rows, &BenefitRow::vpn_kdaId);
    if (rows.empty()) return;
    const SqlResult result =
        database.Execute("SELECT vpnId,vpn_kdaId FROM vpnDavkyNP WHERE vpnId>@before ORDER BY vpnId", {{"before", before}});
    const ResultSet& written = result.sets.at(0);
    std::vector<int> ids(size_t(company.output.lastBenefitNumber) + 1);
    int next = 0;
    for (const BenefitRow* row : rows) // a row that could not be written is passed over
        if (next < written.Rows() && written.At(next, 1).ToInt() == row->vpn_kdaId)
            ids[size_t(row->vpnId)] = int(written.At(next++, 0).ToInt());
    for (const auto& person : company.persons)
        for (EmploymentState& employment : person->employments)
            for (PayslipLine& line : employment.lines)
                if (line.vpa_vpnId > 0 && size_t(line.vpa_vpnId) < ids.size()) line.vpa_vpnId = ids[size_t(line.vpa_vpnId)];
}

// Lines without a fund take that of their code; wages on agreements belong to the other personal costs.
void SetFund(const RunContext& run, PayslipLine& line)
{
    if (line.vpaFond) return;
    const int fund = run.Code(line.vpa_mdkodId).cisFond;
    if (fund != 0) line.vpaFond = fund == 1 && (line.vpaDruhPomeru == 6 || line.vpaDruhPomeru == 7) ? 3 : fund;
}

void WriteLines(Writer& writer, CompanyState& company)
{
    for (const auto& person : company.persons)
        for (EmploymentState& employment : person->employments)
            for (PayslipLine& line : employment.lines) SetFund(company.run, line);
    auto rows = Collect<PayslipLine>(company, &EmploymentState::lines);
    for (PayslipLine& line : company.lines) {
        SetFund(company.run, line);
        rows.push_back(&line);
    }
    writer.Insert(rows, &PayslipLine::vpa_kdaId);
}

// The month's bases for the averages of sickness benefits, of all wage sheets: a run for chosen persons keeps the others'.
void WriteAverageBases(Database& database, int obdId)
{
    database.Execute("DELETE FROM avkpPodklPrum WHERE vkp_obdId=@obdId", {{"obdId", obdId}});
    database.Execute("INSERT INTO avkpPodklPrum (vkp_kdaId,vkp_obdId,vkpKdProPrum,vkpPenSOZ,vkpPdOdprac,vkpPdPlacNahr,vkpKdVylouc) "
                     "SELECT vkd_kdaId,vkd_obdId,vkdKdProPrum,vkdPenSoz,vkdPdOdprac-vkdKdNPhod,vkdPdNahr,vkdKdVylouc FROM vkdMzdList "
                     "WHERE vkd_obdId=@obdId AND vkdKdProPrum+vkdPenSoz+vkdPdOdprac-vkdKdNPhod+vkdPdNahr+vkdKdVylouc<>0",
        {{"obdId", obdId}});
}
}

void WriteResults(Database& database, CompanyState& company, const EditedRows& loaded, RunObserver& observer)
{
    Writer writer(database, company, observer);
    std::vector<const WageSheet*> sheets;
    std::vector<const ChildBenefit*> children;
    for (const auto& person : company.persons) {
        for (const EmploymentState& employment : person->employments)
            if (employment.hasSheet) sheets.push_back(&employment.sheet);
        for (const ChildBenefit& row : person->childBenefits) children.push_back(&row);
    }
    writer.Insert(sheets, &WageSheet::vkd_kdaId);
    WriteBenefits(database, writer, company);
    WriteLines(writer, company);
    writer.Insert<ChildBenefit>(children, nullptr);
    writer.Insert(Collect<SupportPeriod>(company, &EmploymentState::supportPeriods), &SupportPeriod::vpd_kdaId);
    writer.Insert(Collect<Withheld>(company, &EmploymentState::newWithheld), &Withheld::mdz_kdaId);

    const RunData& data = company.data;
    writer.Update(data.employments, loaded.employments, {"kdaId"});
    writer.Update(data.deductions, loaded.deductions, {"kdsId"});
    writer.Update(data.averageBases, loaded.averageBases, {"vkp_kdaId", "vkp_obdId"});
    WriteAverageBases(database, company.run.obdId);
    writer.Update(data.supportPeriods, loaded.supportPeriods, {"vpdId"});
    writer.Update(data.withheld, loaded.withheld, {"mdzId"});
    for (const auto& [kdoId, subId] : company.output.insurerOfPerson)
        database.Execute("UPDATE zkdOsoba SET kdoCisloZP_subId=@subId WHERE kdo_obdId=@obdId AND kdoId=@kdoId",
            {{"subId", subId}, {"obdId", company.run.obdId}, {"kdoId", kdoId}});
    WriteLog(database, company, observer); // last, as writing may report something
}

void WriteLog(Database& database, CompanyState& company, RunObserver& observer)
{
    const std::vector<ProtocolRow> log = company.output.log.rows; // writing may add to them
    std::vector<const ProtocolRow*> findings;
    for (const ProtocolRow& row : log) findings.push_back(&row);
    Writer(database, company, observer).Insert(findings, &ProtocolRow::zpr_kdaId);
}

} // namespace payroll
