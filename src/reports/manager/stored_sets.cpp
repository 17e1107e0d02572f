/*
 * Turns the stored queries of a report into opened data sets. PrepareReportDataSet works on the
 * text of a query: it fills in macros and picked keys, then adds the chosen order and filter.
 * AddStoredSets does this for the sets of a report one after another through StoredSet, asks the
 * user for missing values, and hands the opened queries to the report together with their links
 * and captions. TryReportOrder uses the same pieces to find out whether an order can be run at
 * all. Queries go to the main database or to a connection that ReportConnections keeps open.
 */
#include "reports/manager/stored_sets.h"
#include "core/ds.h"
#include "core/query_rows.h"
#include "reports/manager/catalogue.h"
#include <QRegularExpression>

namespace {

// The left join keeps sets that name no connection of their own. Sorting by the parent's id
// doesn't promise that a parent comes before its details.
constexpr char kSets[] =
    "SELECT "
    "R.repID,D.dstID,D.dstName,D.dstParent_dstID,D.dstRelationKeys,R.rep_frmID,S.sqcCommand,S.sqcDefParams,S.sqc_conID,C.conConnection "
    "FROM _DataSets D INNER JOIN _Reports2DataSets L ON L.rep2dst_dstID=D.dstID INNER JOIN _Reports R ON "
    "R.repID=L.rep2dst_repID INNER JOIN _SqlCommands S ON S.sqcID=D.dst_sqcID LEFT JOIN _Connections C ON C.conID=S.sqc_conID WHERE "
    "R.repID=@report AND D.dstType=2 AND "
    "R.repValid<>0 AND D.dstValid<>0 AND L.rep2dstValid=1 ORDER BY D.dstParent_dstID,D.dstName";

// Behind the order that the query has itself
QString AddOrder(const QString& sql, const QString& order)
{
    // A query that ends in ORDER BY a gets ORDER BY a,b for the order b; one without an order gets
    // ORDER BY b. Both callers pass the text through SplitStatements first.
    const TfwSelectParser query = GetDB().ParseSelect(sql);
    return query.GetPrefix() + query.GetSelect() + query.GetFrom() + query.GetWhere() + query.GetGroupBy() + " ORDER BY "
        + (query.HasOrderBy() ? query.GetOrderByList().trimmed() + ',' : QString()) + order + ' ' + query.GetTail();
}

// One row of kSets seen as a data set. It refers to the result and doesn't copy it, so the result
// must outlive it.
class StoredSet {
public:
    StoredSet(const ResultSet& sets, int row)
        : sets_(sets)
        , row_(row)
    {
    }
    QString Text(const char* column) const { return sets_.At(row_, sets_.Find(QLatin1StringView(column))).ToText().trimmed(); }

    std::shared_ptr<IfwDEO> MakeEmpty(ReportConnections& connections) const
    {
        const QString connection = Text("sqc_conID");
        return connection.isEmpty() ? GetDB().CreateDS() : connections.GetConnectionDB(connection).CreateDS();
    }
    // Gives back an opened query or throws.
    std::shared_ptr<IfwDEO> Make(const ReportRun& run, const ReportWindows& windows, ReportConnections& connections) const
    {
        if (Text("sqcCommand").isEmpty())
            throw Error(QStringLiteral("Sestavu %1 nelze spustit: její data „%2“ nemají dotaz.").arg(run.code, Text("dstName")));
        const std::shared_ptr<IfwDEO> query = MakeEmpty(connections);
        PrepareReportDataSet(*query, {Text("dstName"), Text("sqcCommand"), Text("sqcDefParams")}, run, windows.provider);
        // The questions come after the query is prepared, as they are about its macros. When the
        // run already brings choices, nobody is asked.
        if (!run.choices && windows.questions && !windows.questions->AskValues(Text("repID"), *query)) throw SilentAbort();
        query->FetchMore(true);
        query->Open();
        return query;
    }
    // Reads the query twice, first as it is stored and then with the order. A failure of the first
    // says nothing about the order, so it ends the trial quietly; an error of the second goes to
    // the caller.
    void TryOrder(const QString& order) const
    {
        // Declared before the query, so the query is destroyed first and its connection after it.
        ReportConnections connections;
        const std::shared_ptr<IfwDEO> query = MakeEmpty(connections);
        const auto prepare = [&](const QString& sql) {
            query->SetSQL(query->SplitStatements(sql));
            query->SetMacros(Text("sqcDefParams"));
            // No user answers here, so macros without a default become NULL to leave valid SQL.
            for (const QString& name : CollectMacroNames(query->GetBaseSQL()))
                if (query->GetMacro(name).isEmpty()) query->SetMacro(name, "NULL");
        };
        const QString sql = GetTools().ReplaceMacros(Text("sqcCommand"), true);
        try {
            prepare(sql);
            query->MakeFields();
        } catch (const Error&) {
            return;
        }
        prepare(AddOrder(query->SplitStatements(sql), order));
        // The rows aren't used; opening makes the database judge the order.
        query->Open();
    }
    // For programs that run the query on a connection of their own
    QString SentTo(IfwDEO& query) const
    {
        // Takes the text up to the next semicolon: "Isolation level=SNAPSHOT;" gives SET
        // TRANSACTION ISOLATION LEVEL SNAPSHOT. Sets on the main database have no connection text
        // and get no such line.
        static const QRegularExpression kLevel("Isolation level=([^;]*)", QRegularExpression::CaseInsensitiveOption);
        const auto level = kLevel.match(Text("conConnection"));
        return (level.hasMatch() ? "SET TRANSACTION ISOLATION LEVEL " + level.captured(1) + ";\n\n" : QString()) + SentText(query);
    }

private:
    const ResultSet& sets_;
    int row_;
};

}

void PrepareReportDataSet(IfwDEO& query, const StoredQuery& stored, const ReportRun& run, IfwParamProvider* provider)
{
    QString sql = GetTools().ReplaceMacros(stored.sql, true, provider);
    // Before any choice is made this is empty: no keys, no order, no filter.
    const ReportChoices choices = run.choices.value_or(ReportChoices());
    static const QRegularExpression isPicked(
        QStringLiteral("\\b(NOT\\s+)?IN\\s*\\(\\s*#Filter#\\s*\\)"), QRegularExpression::CaseInsensitiveOption);
    // A sample has no picked records, so "ID IN (#Filter#)" becomes "ID IS NOT NULL" and rows come
    // at all. It must precede the next replacement, which would take the mark away.
    if (run.isSample && choices.keys.isEmpty()) sql.replace(isPicked, "IS NOT NULL");
    // Keys 5 and 7 give IN (5,7); without keys IN (NULL) matches no row. The keys are joined as
    // they are, so they must already be SQL literals.
    sql.replace("#Filter#", choices.keys.isEmpty() ? "NULL" : choices.keys.join(','), Qt::CaseInsensitive);
    sql = query.SplitStatements(sql);
    const auto isThisSet = [&](const QString& name) { return name.compare(stored.name, Qt::CaseInsensitive) == 0; };
    // Several orders stored for the same set add up, each behind the one before.
    for (const auto& [set, order] : ReadSortGroup(choices.sortGroup))
        if (isThisSet(set)) sql = AddOrder(sql, order.ToText());
    query.SetSQL(sql);
    query.SetMacros(stored.defaults);
    query.MacroResolver = provider;
    if (isThisSet(choices.filteredSet)) query.GetSQLIntf().SetFilter(choices.condition);
}

// The mark divides the statements that run first from the query itself; without such statements it
// is left out.
QString SentText(IfwDEO& query)
{
    const QString statements = query.GetStatements().GetText();
    return (statements.isEmpty() ? QString() : statements + "/*END_STMT_LIST*/\n") + query.GetExpandedSQL();
}

IfwDSFactory& ReportConnections::GetConnectionDB(const QString& conID)
{
    // The empty place is made before connecting. If connecting throws, it stays empty and the next
    // call tries again.
    std::shared_ptr<IfwDSFactory>& connection = open_[conID];
    if (!connection) connection = GetDB().ConnectFactoryByID(conID);
    return *connection;
}

// A name that fits none of the report's sets tries nothing and throws nothing.
void TryReportOrder(const QString& repID, const QString& dataSet, const QString& order)
{
    const SqlResult found = GetDB().Run(kSets, {{"report", repID}});
    for (int row = 0; row < found.sets.at(0).Rows(); ++row)
        if (const StoredSet set(found.sets[0], row); set.Text("dstName").compare(dataSet, Qt::CaseInsensitive) == 0) set.TryOrder(order);
}

ReportValues ReadSortGroup(const QString& obgID)
{
    ReportValues orders;
    if (obgID.isEmpty()) return orders;
    for (QueryRows row("SELECT obiDataSet,obiOrderBy FROM _OrderByItems WHERE obi_obgID=@group AND obiValid<>0 AND"
                       " obiDataSet<>'' AND obiOrderBy<>''",
             {{"group", obgID}});
         row.Next();)
        orders.emplace_back(row.Text("obiDataSet"), row["obiOrderBy"]);
    return orders;
}

void AddStoredSets(const QString& repID, const ReportRun& run, const ReportWindows& windows, ReportConnections& connections, Report& report)
{
    const SqlResult found = GetDB().Run(kSets, {{"report", repID}});
    const ResultSet& sets = found.sets.at(0);
    // Filled before any set is made, because a detail can come ahead of its master.
    QHash<QString, QString> names;
    for (int row = 0; row < sets.Rows(); ++row) names.insert(StoredSet(sets, row).Text("dstID"), StoredSet(sets, row).Text("dstName"));
    for (int row = 0; row < sets.Rows(); ++row) {
        const StoredSet stored(sets, row);
        const std::shared_ptr<IfwDEO> query = stored.Make(run, windows, connections);
        ReportSet set;
        set.name = stored.Text("dstName");
        // A bare pointer; the report owns the query through the entry added to its owned list
        // below.
        set.data = query.get();
        const QString keys = stored.Text("dstRelationKeys");
        set.master = names.value(stored.Text("dstParent_dstID"));
        // Keys "orderID=ID" link orderID of this set to ID of the master; a plain "ID" serves for
        // both sides. A parent that isn't among the report's sets leaves the set without a master.
        if (!set.master.isEmpty()) {
            set.detailFields = keys.section('=', 0, 0);
            set.masterFields = keys.contains('=') ? keys.section('=', 1) : keys;
        }
        // Captions are looked up by the column's name in small letters; a column without one shows
        // its own name.
        const QHash<QString, QString> captions = ReadReportTexts(stored.Text("rep_frmID"), run.language);
        for (int i = 0; i < query->FieldCount(); ++i) {
            const QString name = query->GetField(i).Name();
            set.columns.push_back({name, captions.value(name.toLower(), name)});
        }
        // Taken while the macro resolver is still set, as the expanded text may need it.
        report.queries.emplace_back(set.name, stored.SentTo(*query));
        query->MacroResolver = nullptr; // gone before the report is
        report.sets.push_back(set);
        report.owned.push_back(query);
    }
}
