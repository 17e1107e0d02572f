// Results into the database: whole blocks of rows at once, edited rows by their keys.
#include "payroll/calc/row_writer.h"
#include "payroll/calc/run.h"

namespace payroll {

namespace {
// Gathers one list of every employment, chosen by member pointer. The result points into the
// company's state, so the lists must not grow before the rows are written.
template <typename Row, typename List> std::vector<const Row*> Collect(const CompanyState& company, List EmploymentState::*list)
{
    std::vector<const Row*> rows;
    for (const auto& person : company.persons)
        for (const EmploymentState& employment : person->employments)
            for (const Row& row : employment.*list) rows.push_back(&row);
    return rows;
}

int HighestBenefitId(Database& database) { return int(database.Execute("SELECT MAX(vpnId) FROM vpnDavkyNP").Value().ToInt()); }

// The run numbered benefit rows as it made them; the database numbers them in the same order.
void WriteBenefits(Database& database, Writer& writer, CompanyState& company)
{
    // Sorted by the run's numbers, because the ids read back below are paired with these rows by
    // order.
    auto rows = Collect<BenefitRow>(company, &EmploymentState::benefits);
    std::ranges::sort(rows, {}, &BenefitRow::vpnId);
    // Has to be read before the insert: ids above this mark are taken for the new rows.
    const int before = HighestBenefitId(database);
    writer.Insert(rows, &BenefitRow::vpn_kdaId);
    if (rows.empty()) return;
    const SqlResult result =
        database.Execute("SELECT vpnId,vpn_kdaId FROM vpnDavkyNP WHERE vpnId>@before ORDER BY vpnId", {{"before", before}});
    const ResultSet& written = result.sets.at(0);
    // Indexed by the run's number of a benefit, hence one more than the last number. Slots of rows
    // that were not written stay 0.
    std::vector<int> ids(size_t(company.output.lastBenefitNumber) + 1);
    int next = 0;
    // Walks both lists together and moves on in the written one only when the employment agrees.
    // If rows 1, 2, 3 belong to employments 5, 7, 9 and the second failed, the ids 101 (5) and 102
    // (9) go to slots 1 and 3.
    for (const BenefitRow* row : rows) // a row that could not be written is passed over
        if (next < written.Rows() && written.At(next, 1).ToInt() == row->vpn_kdaId)
            ids[size_t(row->vpnId)] = int(written.At(next++, 0).ToInt());
    // Payslip lines still refer to benefits by the run's numbers; they get the database ids here,
    // which is why WriteBenefits comes before WriteLines. A line of an unwritten benefit ends with
    // 0.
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
    // Only fund 1 is changed: with relation 6 or 7 it becomes 3, while fund 2 stays 2. A code
    // without a fund leaves the line as it was.
    if (fund != 0) line.vpaFond = fund == 1 && (line.vpaDruhPomeru == 6 || line.vpaDruhPomeru == 7) ? 3 : fund;
}

// Funds are set in the state itself first, since the collected rows are read-only. Lines of the
// company, which belong to no employment's list, follow at the end.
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

}

// Deletes the month and fills it again from the wage sheets in the database, so repeating it adds
// no duplicates. Sheets whose figures add up to 0 get no row.
void WriteAverageBases(Database& database, const char* table, int obdId)
{
    const QString bases = QString::fromLatin1(table);
    database.Execute("DELETE FROM " + bases + " WHERE vkp_obdId=@obdId", {{"obdId", obdId}});
    database.Execute("INSERT INTO " + bases
            + " (vkp_kdaId,vkp_obdId,vkpKdProPrum,vkpPenSOZ,vkpPdOdprac,vkpPdPlacNahr,vkpKdVylouc) "
              "SELECT vkd_kdaId,vkd_obdId,vkdKdProPrum,vkdPenSoz,vkdPdOdprac-vkdKdNPhod,vkdPdNahr,vkdKdVylouc FROM vkdMzdList "
              "WHERE vkd_obdId=@obdId AND vkdKdProPrum+vkdPenSoz+vkdPdOdprac-vkdKdNPhod+vkdPdNahr+vkdKdVylouc<>0",
        {{"obdId", obdId}});
}

// The order counts: benefits before the lines that carry their ids, and wage sheets before
// WriteAverageBases, which reads them back from the database. The loaded rows serve as the other
// side of each update of edited rows.
void WriteResults(Database& database, CompanyState& company, const EditedRows& loaded, RunObserver& observer)
{
    Writer writer(database, company.run.obdId, company.output.log);
    writer.BetweenBlocks = [&] { observer.Breathe(); };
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
    // A child benefit hangs on the person, not on an employment, so there is no employment key to
    // pass.
    writer.Insert<ChildBenefit>(children, nullptr);
    writer.Insert(Collect<SupportPeriod>(company, &EmploymentState::supportPeriods), &SupportPeriod::vpd_kdaId);
    writer.Insert(Collect<Withheld>(company, &EmploymentState::newWithheld), &Withheld::mdz_kdaId);

    const RunData& data = company.data;
    writer.Update(data.employments, loaded.employments, {"kdaId"});
    writer.Update(data.deductions, loaded.deductions, {"kdsId"});
    writer.Update(data.averageBases, loaded.averageBases, {"vkp_kdaId", "vkp_obdId"});
    WriteAverageBases(database, "avkpPodklPrum", company.run.obdId);
    writer.Update(data.supportPeriods, loaded.supportPeriods, {"vpdId"});
    writer.Update(data.withheld, loaded.withheld, {"mdzId"});
    // The insurer is changed only in the run's monthly copy of the person, as obdId is part of the
    // condition.
    for (const auto& [kdoId, subId] : company.output.insurerOfPerson)
        database.Execute("UPDATE zkdOsoba SET kdoCisloZP_subId=@subId WHERE kdo_obdId=@obdId AND kdoId=@kdoId",
            {{"subId", subId}, {"obdId", company.run.obdId}, {"kdoId", kdoId}});
    WriteLog(database, company.run.obdId, company.output.log); // last, as writing may report something
}

void WriteLog(Database& database, int obdId, RunLog& log)
{
    // The findings point into this copy. Pointers into log.rows could be left dangling once the
    // writer reports something and the list grows.
    const std::vector<ProtocolRow> rows = log.rows; // writing may add to them
    std::vector<const ProtocolRow*> findings;
    for (const ProtocolRow& row : rows) findings.push_back(&row);
    Writer(database, obdId, log).Insert(findings, &ProtocolRow::zpr_kdaId);
}

} // namespace payroll
