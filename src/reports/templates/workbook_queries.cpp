/*
 * Lists the database queries behind a workbook's pivots, query tables and tables. Connections are
 * collected first by their numbers; then the sheets are followed through their relations to the
 * parts that use a connection. Each such use gives one query: the connection's text and command
 * under the name of the pivot or table.
 */
#include "reports/templates/workbook_queries.h"
#include "base/texts.h"
#include "base/workbook.h"
#include "base/xml_nodes.h"
#include "reports/templates/fill_workbook.h"
#include "reports/templates/package.h"
#include <map>

namespace {

QString Value(const pugi::xml_node& node, const char* attribute)
{
    return UnescapeWorkbookText(QString::fromUtf8(Attribute(node, attribute)));
}

class QueryReader {
public:
    explicit QueryReader(const QByteArray& file)
        : book_(OpenWorkbook(file))
    {
        // Before the sheets, because Add drops whatever refers to a connection that isn't known
        // yet.
        for (const QString& part : PartsOfType(kWorkbookPart, "connections")) ReadConnections(part);
        const pugi::xml_document workbook = ReadXml(book_.Read(kWorkbookPart));
        // The outer loop keeps the queries in the order of the sheets, whatever the order of the
        // relations.
        for (const pugi::xml_node& sheet : Children(Child(workbook.document_element(), "sheets"), "sheet"))
            for (const PartRelation& relation : book_.Relations(kWorkbookPart))
                if (relation.id == Value(sheet, "id")) ReadSheet(relation.part);
    }
    std::vector<WorkbookQuery> queries;

private:
    QStringList PartsOfType(const QString& owner, const char* type) const
    {
        QStringList parts;
        for (const PartRelation& relation : book_.Relations(owner))
            if (relation.type == QLatin1StringView(type)) parts.append(relation.part);
        return parts;
    }

    // Text files and web pages have no command.
    void ReadConnections(const QString& part)
    {
        constexpr int kOdbc = 1, kOleDb = 5, kTable = 3;
        const pugi::xml_document document = ReadXml(book_.Read(part));
        for (const pugi::xml_node& connection : document.document_element()) {
            const pugi::xml_node database = Child(connection, "dbPr");
            if (!database) continue;
            const int type = Value(connection, "type").toInt();
            const char* const prefix = type == kOleDb ? "OLEDB;" : type == kOdbc ? "ODBC;" : "";
            // A command of type 3 is just a table's name: "Orders" becomes "SELECT * FROM Orders".
            // Other commands stay as they are.
            const char* const verb = Value(database, "commandType").toInt() == kTable ? "SELECT * FROM " : "";
            connections_[Value(connection, "id")] = {{}, prefix + Value(database, "connection"), verb + Value(database, "command")};
        }
    }

    void ReadSheet(const QString& sheet)
    {
        // A pivot doesn't name its connection itself; the definition of its cache does. The
        // document read for it lives until Add returns, so the node passed stays valid.
        for (const QString& part : PartsOfType(sheet, "pivotTable"))
            for (const QString& cache : PartsOfType(part, "pivotCacheDefinition"))
                Add(part, "name", Child(ReadXml(book_.Read(cache)).document_element(), "cacheSource"));
        for (const QString& part : PartsOfType(sheet, "queryTable")) Add(part, "name", ReadXml(book_.Read(part)).document_element());
        // Here the query table supplies the connection, but the table around it the name.
        for (const QString& part : PartsOfType(sheet, "table"))
            for (const QString& query : PartsOfType(part, "queryTable"))
                Add(part, "displayName", ReadXml(book_.Read(query)).document_element());
    }

    // The part gives the name, the source the connection's number. The connection is copied, so
    // several parts can share one and still get their own names.
    void Add(const QString& part, const char* name, const pugi::xml_node& source)
    {
        const auto found = connections_.find(Value(source, "connectionId"));
        if (found == connections_.end()) return;
        queries.push_back(found->second);
        queries.back().name = TextToIdentifier(Value(ReadXml(book_.Read(part)).document_element(), name));
    }

    const OfficePackage book_;
    std::map<QString, WorkbookQuery> connections_; // by their numbers
};

}

std::vector<WorkbookQuery> ReadWorkbookQueries(const QByteArray& file) { return QueryReader(file).queries; }
