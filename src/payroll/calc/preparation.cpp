// Before the first employee is computed: the lock, the parameters, the checks, and a period without its former results.
#include "base/texts.h"
#include "data/sessions.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/insurance_bases.h"
#include "payroll/calc/paid_deductions.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/row_sql.h"
#include "payroll/calc/run.h"
#include <QThread>
#include <map>
#include <set>

namespace payroll {

namespace {
constexpr char kNoPeriod[] = "Zpracování ukončeno, není definováno aktuální období !!!";
constexpr int kQuietWaits = 5; // a run for chosen persons waits so many seconds before it asks
constexpr int kTextOrder = 15; // "DOD;MIN;BEZ;DAL"
constexpr double kKnownSocialIncrease = 0.01;

// --- the lock ----------------------------------------------------------------------------------------------------------

bool WaitASecond(RunObserver& observer)
{
    for (int i = 0; i < 20; ++i) {
        if (observer.Interrupted()) return false;
        QThread::msleep(50);
    }
    return true;
}

// --- parameters --------------------------------------------------------------------------------------------------------

struct StoredParameter {
    double number = 0;
    bool flag = false;
    QString text{};
    QString code{}; // of the chosen entry of a code list
    int reference = 0;
};
using StoredParameters = std::map<int, StoredParameter>;

StoredParameters ReadStored(Database& database, int obdId)
{
    const QDate first(obdId / 100, obdId % 100, 1);
    const SqlResult result =
        database.Execute("SELECT par_tpId,parValNum,parValBool,parValText,cisKod,parValFkId FROM mzdParams "
                         "INNER JOIN sysTypMzdParams ON par_tpId=tpId AND tpGroup=100 LEFT JOIN cisCisel ON parValFkId=cisId "
                         "WHERE ISNULL(parPlatiOd,@last)<=@last AND ISNULL(parPlatiDo,@first)>=@first ORDER BY par_tpId,parPlatiOd,parId",
            {{"first", first}, {"last", first.addMonths(1).addDays(-1)}});
    StoredParameters stored;
    const ResultSet& rows = result.sets.at(0);
    for (int i = 0; i < rows.Rows(); ++i)
        stored[int(rows.At(i, 0).ToInt())] = {
            rows.At(i, 1).ToDouble(), rows.At(i, 2).ToBool(), rows.At(i, 3).ToText(), rows.At(i, 4).ToText(), int(rows.At(i, 5).ToInt())};
    return stored;
}

void Take(Parameters& parameters, const ParameterInfo& info, const StoredParameter& stored)
{
    auto set = [&]<typename T>(T value) {
        if (auto field = std::get_if<T Parameters::*>(&info.field)) parameters.*(*field) = std::move(value);
    };
    switch (info.reading) {
    case Reading::Number: return set(stored.number);
    case Reading::Percent: return set(stored.number / 100);
    case Reading::PerMille: return set(stored.number / 1000);
    case Reading::Flag: return set(stored.flag);
    case Reading::Letter:
        if (!stored.code.isEmpty()) set(stored.code[0].toLatin1());
        return;
    case Reading::Text: return set(stored.text.trimmed());
    }
}

LoanYear LoansOf(const StoredParameter& stored)
{
    const QStringList items = stored.text.split(';');
    LoanYear loans;
    loans.year = stored.reference;
    loans.firstMonth = int(PackedNumber(items, 0));
    loans.rate = PackedNumber(items, 1) / 100;
    loans.partMonth = int(PackedNumber(items, 2));
    loans.partShare = PackedNumber(items, 3) / 100;
    loans.lastMonth = int(PackedNumber(items, 4));
    loans.interest = PackedNumber(items, 5);
    return loans;
}

// --- checks ------------------------------------------------------------------------------------------------------------

bool CheckParameters(const Parameters& parameters, QStringList& messages)
{
    const qsizetype before = messages.size();
    if (parameters.prevailingDay == 0)
        messages.append(QStringLiteral("Není definován parametr výpočtu !!!\r\n\r\n\" Převažující délka pracovní doby \"\r\n\r\n"
                                       "Doplňte v části \" Číselníky - Parametry výpočtů \" ..."));
    if (parameters.socialIncrease > 0 && std::abs(parameters.socialIncrease - kKnownSocialIncrease) > 1e-9)
        messages.append(QStringLiteral("V parametru \"78 - % zvýšení pojistného na SZ\" je uvedeno jiné zvýšení než 1%\r\n\r\n"
                                       "             Opravte, jinak nejde provést výpočet doplatku !!!"));
    if (parameters.vacationOrder.isEmpty())
        messages.append(QStringLiteral("V parametru \"101\" není uvedeno pořadí čerpání dovolené \r\n\r\n"
                                       "             Opravte, jinak nejde provést výpočet doplatku !!!"));
    return messages.size() == before;
}

// Without a rate nobody would pay insurance, and nobody would notice.
void CheckRates(const RunContext& run, RunLog& log)
{
    const Parameters& p = run.parameters;
    const std::pair<int, double> rates[] = {{parameter::employerSocial, p.employerSocial}, {parameter::employeeSocial, p.employeeSocial},
        {parameter::employerHealth, p.employerHealth}, {parameter::employeeHealth, p.employeeHealth}};
    QStringList missing;
    for (const auto& [number, rate] : rates)
        if (rate == 0) missing.append(QString::number(number));
    if (missing.isEmpty()) return;
    ZapisProtokol(log, 0, run.obdId,
        {.zprava = QStringLiteral("není uvedena sazba pojistného, parametr %1 !!!").arg(missing.join(QStringLiteral(", "))),
            .znak = "E",
            .priznak = kFault,
            .defect = true});
}

QString NumbersOf(Holds holds)
{
    QStringList numbers;
    for (const ParameterInfo& info : kParameters)
        if (info.holds == holds) numbers.append(QString::number(info.number));
    return numbers.join(',');
}

// Some amounts are new in January, others with the wages of December.
QDate NextYearly(const Variant& lastSince, const RunContext& run)
{
    if (lastSince.IsNull()) return run.firstDayOfYear;
    const QDate last = lastSince.ToDate(), thisYear = last.addYears(run.year - last.year());
    return thisYear > run.lastDay ? thisYear.addYears(-1) : thisYear;
}

// Amounts that the law sets anew each year. Without new ones the run would go on with the old ones, and nobody would notice.
void CheckYearlyValues(Database& database, const RunContext& run, RunLog& log)
{
    const auto report = [&](const QString& what, const QString& since, bool isDefect) {
        ZapisProtokol(log, 0, run.obdId,
            {.zprava = FillText("%s: chybí nová hodnota%s, počítá se podle dřívější !!!", {what, since}),
                .znak = "E",
                .priznak = kFault,
                .defect = isDefect});
    };
    const auto reportOld = [&](Holds holds, QDate since, bool isDefect) {
        const SqlResult result = database.Execute(
            "SELECT 'parametr '+CONVERT(varchar(10),tpId)+' '+tpDesc,(SELECT MAX(parPlatiOd) FROM mzdParams WHERE par_tpId=tpId AND "
            "parPlatiOd<=@last) FROM sysTypMzdParams WHERE tpId IN ("
                + NumbersOf(holds)
                + ") AND NOT EXISTS (SELECT * FROM mzdParams WHERE par_tpId=tpId AND parPlatiOd BETWEEN @since AND @last) ORDER BY tpId",
            {{"since", since}, {"last", run.lastDay}});
        const ResultSet& rows = result.sets.at(0);
        for (int i = 0; i < rows.Rows(); ++i) report(rows.At(i, 0).ToText(), " od " + DateText(NextYearly(rows.At(i, 1), run)), isDefect);
    };
    reportOld(Holds::EachYear, run.firstDayOfYear, true);

    // The month can be closed without those that are often published late, begin in December or may stay, and without the table of
    // minimum wages, which no clerk can enter.
    reportOld(Holds::OftenLate, run.firstDay.addYears(-1).addDays(1), false);
    const SqlResult table =
        database.Execute("SELECT MAX(minMzda1) FROM parMinMzda WHERE minKodVety='Z' AND minTydenPrDoba=0 AND minDatumOd<=@day "
                         "AND ISNULL(minDatumDo,@day)>=@day",
            {{"day", run.firstDay}});
    if (table.sets.at(0).At(0, 0).ToDouble() != run.parameters.minimumWage) report(QStringLiteral("tabulka minimálních mezd"), {}, false);
}
}

QStringList SummedResults()
{
    return {"vhpPriBanka WHERE vhp_obdId=@obdId" + QLatin1StringView(kReplacedOrders), "vucUcto WHERE vuc_obdId=@obdId",
        "ppzZdrPoj WHERE ppz_obdId=@obdId AND ISNULL(ppzOdeslano,0)=0"}; // the insurer got the others
}

QString JoinIds(const std::vector<int>& ids)
{
    QStringList texts;
    for (int id : ids) texts.append(QString::number(id));
    return texts.join(',');
}

namespace {
// --- former results ----------------------------------------------------------------------------------------------------

struct OldResults {
    const char* table;
    const char* period;
    const char* owner; // the person's column
    QString further{};
};

void DeleteResults(Database& database, const RunContext& run, const std::vector<int>& persons)
{
    const OldResults results[] = {{"vpnDavkyNP", "vpn_obdId", "vpn_kdoId"}, {"vpdPodpDoba", "vpd_obdId", "vpd_kdoId"},
        {"vpaVyplPaska", "vpa_obdId", "vpa_kdoId", " OR vpa_mdkodId=" + QString::number(codes::kLiabilityInsurance)},
        {"vkdMzdList", "vkd_obdId", "vkd_kdoId"}, {"vzdDetiZvyhod", "vzd_obdId", "vzd_kdoId"}};
    const QString ids = JoinIds(persons);
    const std::vector<SqlParameter> period{{"obdId", run.obdId}};
    const auto ofEmployments = [&](const char* column) {
        return persons.empty()
            ? QString()
            : QStringLiteral(" AND (%1 IS NULL OR %1 IN (SELECT kdaId FROM kdaPracPom WHERE kda_kdoId IN (%2)))").arg(column, ids);
    };
    database.Execute(
        "DELETE FROM infProtokol WHERE zpr_obdId=@obdId AND zprUloha IN ('DOPLATEK','KONTROLA')" + ofEmployments("zpr_kdaId"), period);
    if (run.customer.loyaltyBonus)
        database.Execute(
            "DELETE FROM infProtokol WHERE zpr_obdId=@obdId AND zprZnak='S' AND zprUloha='NORDEMBONUS'" + ofEmployments("zpr_kdaId"),
            period);
    for (const OldResults& old : results) {
        QString where = QStringLiteral("DELETE FROM %1 WHERE %2=@obdId").arg(old.table, old.period);
        if (!persons.empty()) where += QStringLiteral(" AND (%1 IN (%2)%3)").arg(old.owner, ids, old.further);
        database.Execute(where, period);
    }
    for (const QString& rows : SummedResults()) database.Execute("DELETE FROM " + rows, period);
    if (run.customer.overtimeBank || run.customer.premiumCriteria)
        database.Execute("DELETE FROM mdZadrzeno WHERE mdz_obdId=@obdId" + ofEmployments("mdz_kdaId"), period);
}

// Deductions whose money of this month has left already. Nobody gets his pay twice, whichever way it goes.
std::set<int> FindSentBefore(Database& database, const RunContext& run)
{
    std::set<int> sent;
    for (const SentDeduction& one : ReadSentDeductions([&](const QString& sql) { return database.Execute(sql); }, run.obdId, kOfHeldBack))
        for (const auto& [how, row] : one.paid)
            if (!one.isAdvance && (row == one.Paid() || one.code == codes::kPayOut)) sent.insert(row);
    return sent;
}

// How people have got this month's pay: once others' orders have left, it was paid in cash, too, except to whom no way was entered yet.
// What a run has named stays known by its finding.
constexpr char kPaidWays[] = R"(
SELECT vps_kdoId AS person, @toAccount AS way, 1 AS place FROM vpsPlatSraz INNER JOIN vhpPriBanka ON vhpId=vps_vhpId
WHERE vhp_obdId=@obdId AND vhpOdeslano=1 AND vps_mdkodId=@payOut
UNION SELECT kda_kdoId, zprCode, 2 FROM infProtokol INNER JOIN kdaPracPom ON kdaId=zpr_kdaId
WHERE zpr_obdId=@obdId AND zprUloha=@task AND zprCode IN (@inCash,@byPost,@toSavings)
UNION SELECT vpa_kdoId, vpa_mdkodId, 3 FROM vpaVyplPaska
WHERE vpa_obdId=@obdId AND vpa_mdkodId IN (@inCash,@byPost,@toSavings) AND vpaPen>0 AND vpa_kdoId IN (SELECT kds_kdoId FROM zkdSrazky
  WHERE kds_obdId=@obdId AND kds_mdkodId=@payOut AND kdsZpOdes_cisId>0)
ORDER BY place)";

void FindPaidWays(Database& database, RunContext& run)
{
    const SqlResult ways = database.Execute(kPaidWays,
        {{"obdId", run.obdId}, {"payOut", codes::kPayOut}, {"inCash", codes::kPayOutInCash}, {"byPost", codes::kPayOutByPost},
            {"toAccount", codes::kPayOutToAccount}, {"toSavings", codes::kPayOutToSavings}, {"task", QString::fromUtf8(kRunTask)}});
    const ResultSet& rows = ways.sets.at(0);
    if (rows.Rows() == 0 || rows.At(0, 2).ToInt() != 1) return; // nobody was paid yet
    for (int row = 0; row < rows.Rows(); ++row) run.paidWays.try_emplace(int(rows.At(row, 0).ToInt()), int(rows.At(row, 1).ToInt()));
}

// The month can be paid without its snapshots; reports of the period then read the former ones.
void TakeSnapshot(Database& database, const char* procedure, int obdId, QStringList& messages)
{
    database.Savepoint(QStringLiteral("snapshot"));
    try {
        database.Execute(QStringLiteral("EXEC %1 %2").arg(procedure).arg(obdId));
        database.ReleaseSavepoint(QStringLiteral("snapshot"));
    } catch (const ConnectionLost&) {
        throw;
    } catch (const Error& error) {
        database.RollbackTo(QStringLiteral("snapshot"));
        messages.append(QStringLiteral("Došlo k chybě při záloze dat, informujte o tomto \"podporu KORVAT\" \r\n") + error.Text());
    }
}
}

LockAnswer TakeRunLock(Database& database, const QString& sessionId, LockFor work)
{
    // One statement, so that of two runs that start together exactly one gets it.
    const SqlResult taken =
        database.Execute("UPDATE cisObdobi SET obdAkce=@work,obdAkceSession=@session WHERE obdAktualni=1 AND (ISNULL(obdAkce,0)=0 OR "
                         "(obdAkce=1 OR obdAkceSession IS NOT NULL) AND NOT EXISTS (SELECT * FROM _AppSessions WHERE aseID=obdAkceSession "
                         "AND "
                + IsSessionAliveSQL() + "))",
            {{"work", int(work)}, {"session", sessionId}});
    if (taken.affected > 0) return LockAnswer::Taken;
    const SqlResult period = database.Execute("SELECT ISNULL(obdAkce,0) FROM cisObdobi WHERE obdAktualni=1");
    if (period.sets.at(0).Rows() == 0) return LockAnswer::NoPeriod;
    return period.sets[0].At(0, 0).ToInt() == int(LockFor::Closing) ? LockAnswer::Closing : LockAnswer::Busy;
}

void ReleaseRunLock(Database& database, const QString& sessionId, LockFor work)
{
    database.Execute("UPDATE cisObdobi SET obdAkce=NULL,obdAkceSession=NULL WHERE obdAkce=@work AND obdAkceSession=@session",
        {{"work", int(work)}, {"session", sessionId}});
}

namespace {
// A program that died keeps its lock until its session counts as dead.
QString WhoHoldsTheLock(Database& database, LockFor work)
{
    const SqlResult found = database.Execute("SELECT aseUser,aseHostInfo,DATEADD(second,@limit+1,aseLastActivityTime) FROM cisObdobi INNER "
                                             "JOIN _AppSessions ON aseID=obdAkceSession WHERE obdAktualni=1",
        {{"limit", kLiveSessionSeconds}});
    const ResultSet& holder = found.sets.at(0);
    if (holder.Rows() == 0) return {};
    return QStringLiteral("%1 začal uživatel %2 na počítači %3. Pokud jeho program už neběží, bude výpočet volný v %4.")
        .arg(work == LockFor::Closing ? QStringLiteral("Uzávěrku") : QStringLiteral("Výpočet"), holder.At(0, 0).ToText().trimmed(),
            holder.At(0, 1).ToText().trimmed(), holder.At(0, 2).ToDateTime().Time().toString(QStringLiteral("H:mm:ss")));
}
}

bool ObtainRunLock(Database& database, const RunRequest& request, RunObserver& observer, QStringList& messages, LockFor work)
{
    if (!HeldLock::IsAny()) database.Execute(kReleaseAllLocks, {{"session", request.sessionId}});
    for (int waits = 1;; ++waits) {
        switch (TakeRunLock(database, request.sessionId, work)) {
        case LockAnswer::Taken: return true;
        case LockAnswer::NoPeriod: messages.append(QString::fromUtf8(kNoPeriod)); return false;
        case LockAnswer::Closing:
            messages.append(QStringLiteral("Zpracování ukončeno, probíhá měsíční uzávěrka !!! "));
            messages.append(WhoHoldsTheLock(database, LockFor::Closing));
            messages.removeAll(QString());
            return false;
        case LockAnswer::Busy: break;
        }
        const QString holder = WhoHoldsTheLock(database, LockFor::Run);
        const QString question = QStringLiteral("Jiný uživatel právě provádí výpočet, chcete čekat .. ?");
        const bool goesOn = WaitASecond(observer)
            && ((!request.persons.empty() && waits <= kQuietWaits)
                || observer.Ask(holder.isEmpty() ? question : question + "\r\n\r\n" + holder));
        if (goesOn) continue;
        messages.append(QStringLiteral("Výpočet přerušen .."));
        if (!holder.isEmpty()) messages.append(holder);
        return false;
    }
}

Parameters ReadParameters(Database& database, int obdId)
{
    const StoredParameters stored = ReadStored(database, obdId);
    Parameters parameters;
    for (const ParameterInfo& info : kParameters) {
        auto found = info.newer ? stored.find(info.newer) : stored.end();
        if (found == stored.end()) found = stored.find(info.number);
        if (found != stored.end()) Take(parameters, info, found->second);
    }
    if (const auto loans = stored.find(parameter::wageReduction); loans != stored.end()) parameters.loans = LoansOf(loans->second);
    DeriveParameters(parameters, obdId);
    return parameters;
}

void DeriveParameters(Parameters& p, int obdId)
{
    if (!p.vacationOrder.isEmpty() && p.vacationOrder.size() != kTextOrder) p.vacationOrder = QStringLiteral("DOD;MIN;BEZ;DAL");
    p.averageWage = p.maximumSocialBase / 48;
    p.stateBase = p.stateBaseApplies ? p.stateHealthBase : 0;
    p.benefitLimitFull = obdId > 202500 ? p.benefitLimit : 0;
    p.benefitLimitHalf = obdId > 202500 ? ZaokrouhliNa(-2, p.benefitLimit * 0.5) : p.benefitLimit;
    if (p.socialIncrease > 0) p.employerSocial += p.socialIncrease;

    struct Rule {
        double top, debtor, dependant;
    };
    const Rule rule = obdId > 202511 ? Rule{1.9, 0.85, 4} : obdId > 202300 ? Rule{1.5, 2.0 / 3, 4} : Rule{2, 0.75, 3};
    p.deductibleAbove = p.deductionBase * rule.top;
    p.protectedPerDebtor = ZaokrouhliNa(-2, p.deductionBase * rule.debtor);
    p.protectedPerDependant = ZaokrouhliNa(-2, p.protectedPerDebtor / rule.dependant);
}

bool OpenPeriod(Database& database, const RunRequest& request, RunContext& run, QStringList& messages)
{
    const SqlResult period =
        database.Execute("SELECT obdId,(SELECT COUNT(*) FROM pkbPracRozvrh WHERE pkb_obdId=obdId) FROM cisObdobi WHERE obdAktualni=1");
    if (period.sets.at(0).Rows() == 0) {
        messages.append(QString::fromUtf8(kNoPeriod));
        return false;
    }
    run.SetPeriod(int(period.sets.at(0).At(0, 0).ToInt()));
    run.listRun = !request.persons.empty();
    run.customer = RulesOfInstallation(request.installationType);
    if (!run.listRun && period.sets[0].At(0, 1).ToInt() == 0) {
        messages.append(QStringLiteral("Není sestaven žádný kalendář na příslušné období !!! Sestavte !!!"));
        return false;
    }
    run.parameters = ReadParameters(database, run.obdId);
    return true;
}

bool PripravaVypoctu(Database& database, const RunRequest& request, RunObserver& observer, RunContext& run, RunOutput& output)
{
    QStringList& messages = output.log.messages;
    if (!OpenPeriod(database, request, run, messages)) return false;
    if (!CheckParameters(run.parameters, messages)) return false;
    run.previousParameters = ReadParameters(database, run.previousObdId);
    for (int year = kYearOfBenefits; year < run.year; ++year) run.formerYears[year] = ReadParameters(database, year * 100 + 12);
    CheckRates(run, output.log);
    CheckYearlyValues(database, run, output.log);
    observer.Started(FillText("Výpočet mezd za období  %d / %d", {run.month, run.year}));
    observer.NastavPrubeh(0, 0, QStringLiteral("Čekejte, probíhá příprava k výpočtu .."));
    return true;
}

void PripravTabulky(Database& database, const RunRequest& request, RunContext& run, RunOutput& output)
{
    const std::set<int> sentBefore = FindSentBefore(database, run);
    FindPaidWays(database, run);
    DeleteResults(database, run, request.persons);
    database.Execute("EXEC aTables_Create"); // stale copies would be credited twice: a failure ends the run
    TakeSnapshot(database, "zTables_Insert", run.obdId, output.log.messages);
    if (!run.listRun) TakeSnapshot(database, "zTables_InsertMDx", run.obdId, output.log.messages);
    if (sentBefore.empty()) return;
    // Holding back begins next month then: else the money would also be waiting to be released, and go twice.
    for (const char* const copy : {"akdSrazky WHERE ", "zkdSrazky WHERE kds_obdId=@obdId AND "})
        database.Execute("UPDATE " + QString(copy).replace(" WHERE", " SET kdsNeodesilat=0 WHERE") + "kdsId IN ("
                + JoinIds({sentBefore.begin(), sentBefore.end()}) + ')',
            {{"obdId", run.obdId}});
}

} // namespace payroll
