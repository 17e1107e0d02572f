// Results into the database: whole blocks of rows at once, edited rows by their keys.
#include "payroll/calc/row_sql.h"
#include "payroll/calc/run.h"

namespace payroll {

namespace {
constexpr size_t kRowsAtOnce = 100;
constexpr char kBlock[] = "rows";

template <typename Row> QString InsertText(std::span<const Row* const> rows)
{
    QStringList names;
    std::vector<const Column<Row>*> columns;
    for (const Column<Row>& column : RowInfo<Row>::columns) {
        if (column.source == ColumnSource::Identity || column.source == ColumnSource::Joined) continue;
        names.append(QString::fromLatin1(column.name));
        columns.push_back(&column);
    }
    QString text = QStringLiteral("INSERT INTO %1 (%2) VALUES ").arg(QString::fromLatin1(RowInfo<Row>::table), names.join(','));
    for (const Row* row : rows) {
        text += row == rows.front() ? '(' : ',';
        if (row != rows.front()) text += '(';
        for (const Column<Row>* column : columns) {
            if (column != columns.front()) text += ',';
            text += Literal(*row, *column);
        }
        text += ')';
    }
    return text;
}

class Writer {
public:
    Writer(Database& database, CompanyState& company)
        : database_(database)
        , company_(company)
    {
    }

    // Rows in their order. One that the database refuses becomes a finding of its employment, the others are written.
    template <typename Row> void Insert(const std::vector<const Row*>& rows, int Row::*kdaId)
    {
        for (size_t from = 0; from < rows.size(); from += kRowsAtOnce) {
            const std::span block(rows.data() + from, std::min(kRowsAtOnce, rows.size() - from));
            if (Try(InsertText<Row>(block))) continue;
            for (const Row* const& row : block)
                if (!Try(InsertText<Row>(std::span(&row, 1)))) ReportLost(RowInfo<Row>::table, kdaId ? row->*kdaId : 0);
        }
    }

    // Writes the edited columns of those rows that differ from what was loaded.
    template <typename Row, int Row::*Key>
    void Update(const Table<Row, Key>& rows, const Table<Row, Key>& loaded, std::initializer_list<const char*> keys, int Row::*kdaId)
    {
        const auto now = rows.All(), before = loaded.All();
        for (size_t i = 0; i < now.size(); ++i) {
            const QString text = UpdateText(now[i], before[i], keys);
            if (!text.isEmpty() && !Try(text)) ReportLost(RowInfo<Row>::table, kdaId ? now[i].*kdaId : 0);
        }
    }

private:
    template <typename Row> static QString UpdateText(const Row& row, const Row& before, std::initializer_list<const char*> keys)
    {
        QStringList changes, conditions;
        for (const Column<Row>& column : RowInfo<Row>::columns) {
            const QString name = QString::fromLatin1(column.name);
            if (column.source == ColumnSource::Edited) {
                const bool isSame = std::visit([&](auto field) { return row.*field == before.*field; }, column.field);
                if (!isSame) changes.append(name + '=' + Literal(row, column));
            }
            if (std::ranges::any_of(keys, [&](const char* key) { return name == QLatin1String(key); }))
                conditions.append(name + '=' + Literal(row, column));
        }
        if (changes.isEmpty()) return {};
        return QStringLiteral("UPDATE %1 SET %2 WHERE %3")
            .arg(QString::fromLatin1(RowInfo<Row>::table), changes.join(','), conditions.join(QStringLiteral(" AND ")));
    }

    bool Try(const QString& statement)
    {
        database_.Savepoint(QString::fromLatin1(kBlock));
        try {
            database_.Execute(statement);
            database_.ReleaseSavepoint(QString::fromLatin1(kBlock));
            return true;
        } catch (const ConnectionLost&) {
            throw;
        } catch (const DatabaseError& error) {
            reason_ = error.Text();
            database_.RollbackTo(QString::fromLatin1(kBlock));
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
    const SqlResult result = database.Execute("SELECT vpnId,vpn_kdaId FROM vpnDavkyNP WHERE vpnId>@before ORDER BY vpnId", {{"before", before}});
    const ResultSet& written = result.sets.at(0);
    std::vector<int> ids(size_t(company.output.lastBenefitNumber) + 1);
    int next = 0;
    for (const BenefitRow* row : rows) // a row that could not be written is passed over
        if (next < written.Rows() && written.At(next, 1).ToInt() == row->vpn_kdaId) ids[size_t(row->vpnId)] = int(written.At(next++, 0).ToInt());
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

void WriteResults(Database& database, CompanyState& company, const EditedRows& loaded)
{
    Writer writer(database, company);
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
    writer.Update(data.employments, loaded.employments, {"kdaId"}, &Employment::kdaId);
    writer.Update<Deduction>(data.deductions, loaded.deductions, {"kdsId"}, nullptr);
    writer.Update(data.averageBases, loaded.averageBases, {"vkp_kdaId", "vkp_obdId"}, &AverageBase::vkp_kdaId);
    WriteAverageBases(database, company.run.obdId);
    writer.Update(data.supportPeriods, loaded.supportPeriods, {"vpdId"}, &SupportPeriod::vpd_kdaId);
    writer.Update(data.withheld, loaded.withheld, {"mdzId"}, &Withheld::mdz_kdaId);
    for (const auto& [kdoId, subId] : company.output.insurerOfPerson)
        database.Execute("UPDATE zkdOsoba SET kdoCisloZP_subId=@subId WHERE kdo_obdId=@obdId AND kdoId=@kdoId",
            {{"subId", subId}, {"obdId", company.run.obdId}, {"kdoId", kdoId}});

    const std::vector<ProtocolRow> log = company.output.log.rows; // last, as writing may report something
    std::vector<const ProtocolRow*> findings;
    for (const ProtocolRow& row : log) findings.push_back(&row);
    writer.Insert(findings, &ProtocolRow::zpr_kdaId);
}

} // namespace payroll
