/*
 * Puts the rows of report sets into the tables, query ranges and pivots of an .xlsx workbook by
 * rewriting the XML parts of its package. ReadTargets parses the sheets and finds the ranges to
 * fill, FillTargets writes sheets, tables, names and charts, RemoveConnections gives pivots a
 * source inside the workbook and drops the queries, and Save stores what was changed only in
 * memory. That order matters: filled_ has to know how the ranges grow and which columns are
 * renamed before the first sheet is written, since a formula on one sheet can point at a table on
 * another.
 */
#include "reports/templates/fill_workbook.h"
#include "base/texts.h"
#include "base/workbook.h"
#include "base/xml_nodes.h"
#include "reports/templates/cell_references.h"
#include "reports/templates/package.h"
#include <QRandomGenerator>
#include <QRegularExpression>
#include <QSet>
#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <map>
#include <pugixml.hpp>

namespace {

using Xml = pugi::xml_document;
using Node = pugi::xml_node;

[[noreturn]] void ThrowNoWorkbook() { throw Error(QStringLiteral("Šablona není sešit aplikace Excel (.xlsx), nebo je poškozená.")); }

QString Text(const char* utf8) { return QString::fromUtf8(utf8); }
// A missing attribute or a null node gives an empty string, as null handles do in pugixml, so
// callers compare the result without looking first.
QString Get(const Node& node, const char* attribute) { return Text(node.attribute(attribute).value()); }

// Node is a handle: passed by value, it still changes the document. On a null node nothing
// happens, because append_attribute then returns a null attribute and setting that has no effect.
void Set(Node node, const char* name, const QString& value)
{
    pugi::xml_attribute attribute = node.attribute(name);
    if (!attribute) attribute = node.append_attribute(name);
    attribute.set_value(value.toUtf8().constData());
}

// Goes through the descendants with children before their parent. The node it starts from isn't
// passed to the callback.
template <typename Function> void Visit(const Node& node, const Function& visit)
{
    // The next sibling is read before the callback, for a removed child could no longer lead to
    // it.
    for (Node child = node.first_child(), next; child; child = next) {
        next = child.next_sibling();
        Visit(child, visit);
        visit(child); // may remove it
    }
}

// Letters that XML can't hold stand as "_x000D_"; what looks like one is written so too.
QByteArray Escape(const QString& text)
{
    // The cut comes before the escaping, so it can't split an entity; the bytes returned may be
    // longer than this.
    constexpr int kLongestText = 32767; // of a cell
    // The look-ahead leaves the rest in place, so only the underscore is replaced: "_x0041_"
    // becomes "_x005F_x0041_" and is read back as the text it was.
    static const QRegularExpression kLooksEscaped("_(?=x[0-9A-Fa-f]{4}_)");
    QString safe = text.left(kLongestText);
    if (safe.contains("_x")) safe.replace(kLooksEscaped, "_x005F_");
    QByteArray bytes;
    // Bytes of multi-byte characters are 0x80 or more and pass unchanged; without uchar they could
    // count as negative, and so as control characters. A carriage return (13) becomes "_x000D_".
    for (const char c : safe.toUtf8())
        if (c == '<')
            bytes += "&lt;";
        else if (c == '>')
            bytes += "&gt;";
        else if (c == '&')
            bytes += "&amp;";
        else if (uchar(c) < ' ' && c != '\n' && c != '\t')
            bytes += "_x00" + QByteArray::number(uchar(c), 16).rightJustified(2, '0').toUpper() + '_';
        else
            bytes += c;
    return bytes;
}

// "r:id", by whichever prefix
pugi::xml_attribute RelationId(const Node& node)
{
    // A plain "id" doesn't match, as the colon is required. The result is a handle: AddDataSheet
    // writes through it, FillPivots removes by it, and without a match it is a null attribute that
    // tests as false.
    for (const pugi::xml_attribute& attribute : node.attributes()) {
        const char* const colon = std::strchr(attribute.name(), ':');
        if (colon && std::strcmp(colon, ":id") == 0) return attribute;
    }
    return {};
}

// A column with a place gets its values from the data set. One without repeats the formula of the
// template's first row in each record, or stays empty when there is none.
struct Column {
    QString name, field; // of the header, of the data set
    int place = -1; // in the data set; -1: the column is the template's own
    // Both go into the output once per record, so they are kept as bytes. The style is the cell's
    // "s", a number of a format in the styles part; the letters are known only when the sheet is
    // written.
    QByteArray letters = {}, style = {};
    QString formula = {};
};

// What gets rows
struct Target {
    const ReportSet* set = nullptr;
    QString name = {}, part = {}; // part: the table's definition; a query may have none
    // The rows of the template between header and totals. AddTarget and the writing leave it as it
    // was read; where the new rows end is worked out from Rows().
    CellArea body = {};
    int headerRow = 0, totalsRow = 0; // 0: none
    std::vector<Column> columns = {};
    int Rows() const { return std::max(1, set->data ? set->data->RecordCount() : 0); } // a table has one at least
    // Negative when there are fewer records than template rows: a body of rows 5 to 7 grows by 7
    // with ten records and by -2 with one.
    int Grows() const { return Rows() - (body.bottom - body.top + 1); }
};

// A worksheet stays parsed here from ReadTargets until WriteSheet prints it into the package.
struct Sheet {
    QString name, part;
    Xml document;
    std::vector<Target> targets;
    bool hasPivot = false;
    Node Data() const { return document.document_element().child("sheetData"); }
};

// Serves for one pass over one workbook: the members gather what earlier steps found, and later
// steps rely on it.
class WorkbookFiller {
public:
    WorkbookFiller(const QByteArray& file, const std::vector<ReportSet>& sets, const WorkbookChoices& choices)
        : package_(OpenWorkbook(file))
        , sets_(sets)
        , choices_(choices)
    {
        // Names, the list of sheets and the calculation settings are changed in this document
        // only; Save writes it into the package.
        book_ = ReadXml(package_.Read(kWorkbookPart));
    }
    void ReadTargets();
    void FillTargets();
    void RemoveConnections();
    QByteArray Save();

private:
    const ReportSet* FindSet(const QString& name) const;
    QString Caption(const QString& field) const { return choices_.captions.value(field.toLower()); }
    Node Root() const { return book_.document_element(); }

    void ReadTable(Sheet& sheet, const QString& part);
    void ReadQuery(Sheet& sheet, int number, const QString& part);
    void AddTarget(Sheet& sheet, Target target);
    QByteArray StyleFor(const DataSet& data, int field, const QByteArray& style);
    QHash<QString, QString> NameColumns(Target& target) const;
    void WriteSheet(Sheet& sheet);
    QByteArray Rows(Sheet& sheet);
    void AppendRecord(QByteArray& out, const Target& target, int row) const;
    void AppendValue(QByteArray& out, const Variant& value) const;
    void WriteTable(const Target& target);
    void FollowInCharts();
    void RemoveOldTexts();
    void ClearPivots(Sheet& sheet);
    void FillPivots();
    QString AddDataSheet(const ReportSet& set, const Node& cacheFields, CellArea& area);

    OfficePackage package_;
    // Both are references, and targets point into the sets as well, so the caller's objects must
    // live as long as the filler and the vector must not change.
    const std::vector<ReportSet>& sets_;
    const WorkbookChoices& choices_;
    Xml book_, styles_;
    std::vector<Sheet> sheets_;
    // One entry for each target on whichever sheet. FollowTables takes from here how to adjust
    // references to the filled ranges.
    std::vector<FilledTable> filled_;
    // ClearPivots and Rows collect them sheet by sheet, and RemoveOldTexts compares them once the
    // last sheet is done.
    QSet<int> oldTexts_, keptTexts_; // of those that cells share, by their numbers
    // From a template style and a date format to the style made of them, so that columns alike
    // share one new entry instead of adding one each.
    std::map<std::pair<QByteArray, int>, QByteArray> dateStyles_;
    // Such workbooks count days from 1904 instead of 1900, so AppendValue takes off 1462 days.
    bool since1904_ = false;
};

// Names are compared as identifiers and without case, and the set may carry the prefix: "Osoby"
// finds "dstOsoby". The first match wins; null means that the template's object isn't ours to
// fill.
const ReportSet* WorkbookFiller::FindSet(const QString& name) const
{
    const QString wanted = TextToIdentifier(name);
    for (const ReportSet& set : sets_) {
        const QString own = TextToIdentifier(set.name);
        if (own.compare(wanted, Qt::CaseInsensitive) == 0 || own.compare("dst" + wanted, Qt::CaseInsensitive) == 0) return &set;
    }
    return nullptr;
}

// From 1; 0 when the cell doesn't say its place
int ColumnOf(const Node& cell)
{
    // WorkbookColumn counts from 0, hence the >= in the limit and the 1 added at the end.
    const int column = WorkbookColumn(cell.attribute("r").value());
    if (column >= Workbook::kMostColumns) ThrowNoWorkbook();
    return column + 1;
}

// Gives every cell its place, and every formula its own text: neighbours may share one.
void Normalize(const Node& data)
{
    // The formula as its first cell has it, with the place of that cell, from which the others are
    // shifted.
    struct Shared {
        QString formula;
        int row, column;
    };
    std::map<QString, Shared> shared;
    int row = 0;
    for (Node line : data.children("row")) {
        // The format lets rows and cells leave out "r"; they then follow the one before. A row
        // without it after row 4 is row 5, and a cell without it after column C is in D.
        row = line.attribute("r") ? line.attribute("r").as_int() : row + 1;
        if (row < 1 || row > kMostRows) ThrowNoWorkbook();
        Set(line, "r", QString::number(row));
        // Spans only hint at the columns in use, are optional, and would no longer be true once
        // cells move.
        line.remove_attribute("spans");
        int column = 0;
        for (Node cell : line.children("c")) {
            column = cell.attribute("r") ? ColumnOf(cell) : column + 1;
            Set(cell, "r", ColumnLetters(column) + QString::number(row));
            Node formula = cell.child("f");
            if (Get(formula, "t") != "shared") continue;
            const QString id = Get(formula, "si"), text = Text(formula.child_value());
            if (!text.isEmpty()) shared[id] = {text, row, column};
            // Cells after the first have just the number of the shared formula and no text. With
            // "A2*2" stored in row 2, a cell of the same column in row 5 is moved by three rows
            // and gets "A5*2".
            if (const auto from = shared.find(id); text.isEmpty() && from != shared.end())
                formula.text() =
                    MoveFormula(from->second.formula, row - from->second.row, column - from->second.column).toUtf8().constData();
            // From here on a cell can be moved or dropped alone; otherwise dropping the first one
            // would take the formula from the rest.
            for (const char* attribute : {"t", "si", "ref"}) formula.remove_attribute(attribute);
        }
    }
}

// Needs Normalize to have run, as it goes by "r". A row of 0, which stands for no header, finds
// nothing because rows start at 1; the result is then a null node.
Node FindCell(const Node& data, int row, int column)
{
    const Node line = data.find_child([&](const Node& node) { return node.attribute("r").as_int() == row; });
    return line.find_child([&](const Node& node) { return ColumnOf(node) == column; });
}

// Changes only what is parsed in memory and leaves the package as it is, so a mere check of a
// template can use it too.
void WorkbookFiller::ReadTargets()
{
    const QString dates = Get(Root().child("workbookPr"), "date1904");
    since1904_ = dates == "1" || dates == "true";
    // The styles have to be there before the first table is read, because AddTarget may append
    // date formats to them.
    const std::vector<PartRelation> relations = package_.Relations(kWorkbookPart);
    for (const PartRelation& relation : relations)
        if (relation.type == "styles") styles_ = ReadXml(package_.Read(relation.part));
    for (const Node& entry : Root().child("sheets").children("sheet"))
        for (const PartRelation& relation : relations) {
            // The relation's id ties an entry to its part, not the order of either list. Chart
            // sheets have another type and are left out of sheets_.
            if (relation.id != Text(RelationId(entry).value()) || relation.type != "worksheet") continue;
            sheets_.push_back({Get(entry, "name"), relation.part, ReadXml(package_.Read(relation.part)), {}, false});
        }
    for (Sheet& sheet : sheets_) {
        Normalize(sheet.Data());
        // A name's localSheetId counts chart sheets as well, so the place in sheets_ wouldn't do.
        int number = 0; // among all sheets: names of single sheets tell it
        for (const Node& entry : Root().child("sheets").children("sheet")) {
            if (Get(entry, "name") == sheet.name) break;
            ++number;
        }
        for (const PartRelation& relation : package_.Relations(sheet.part)) {
            if (relation.type == "table") ReadTable(sheet, relation.part);
            // The query behind a table is a relation of the table's part, not of the sheet, so it
            // isn't read a second time here.
            if (relation.type == "queryTable") ReadQuery(sheet, number, relation.part);
            sheet.hasPivot |= relation.type == "pivotTable";
        }
    }
}

void WorkbookFiller::ReadTable(Sheet& sheet, const QString& part)
{
    const Xml document = ReadXml(package_.Read(part));
    const Node table = document.document_element();
    Target target{.set = FindSet(Get(table, "displayName")), .name = Get(table, "displayName"), .part = part};
    // Tables that match no set stay as they are in the template.
    if (!target.set) return;
    if (!ReadCellArea(Get(table, "ref"), target.body)) ThrowNoWorkbook();
    // The table's "ref" includes header and totals. A1:C5 with both leaves a body of rows 2 to 4,
    // with the header in 1 and the totals in 5. A missing count means one header row and no totals
    // row.
    if (table.attribute("headerRowCount").as_int(1) > 0) target.headerRow = target.body.top++;
    if (table.attribute("totalsRowCount").as_int() > 0) target.totalsRow = target.body.bottom--;
    std::map<QString, QString> fields; // of the query, by the columns' numbers: headers may be called otherwise
    for (const PartRelation& relation : package_.Relations(part))
        if (relation.type == "queryTable") {
            const Xml query = ReadXml(package_.Read(relation.part));
            for (const Node& field : query.document_element().child("queryTableRefresh").child("queryTableFields"))
                if (field.attribute("name")) fields[Get(field, "tableColumnId")] = Get(field, "name");
        }
    for (const Node& column : table.child("tableColumns").children("tableColumn")) {
        // Columns that the query doesn't list are looked up in the data by their header.
        const auto field = fields.find(Get(column, "id"));
        target.columns.push_back({.name = Get(column, "name"), .field = field == fields.end() ? Get(column, "name") : field->second});
    }
    AddTarget(sheet, std::move(target));
}

// A query that is no table: a name says where its rows stand.
void WorkbookFiller::ReadQuery(Sheet& sheet, int number, const QString& part)
{
    const Xml document = ReadXml(package_.Read(part));
    const Node query = document.document_element();
    Target target{.set = FindSet(Get(query, "name")), .name = Get(query, "name")};
    // A name may belong to one sheet only; as_int(number) lets a name without localSheetId match
    // on whichever sheet. Both sides become identifiers, since a defined name can't hold all that
    // a query's name can, such as spaces.
    const Node name = Root().child("definedNames").find_child([&](const Node& node) {
        return TextToIdentifier(Get(node, "name")).compare(TextToIdentifier(target.name), Qt::CaseInsensitive) == 0
            && node.attribute("localSheetId").as_int(number) == number;
    });
    // "List1!$A$1:$C$9" leaves "$A$1:$C$9". A query without a set or a readable area is passed
    // over, while a table with an unreadable area is an error.
    if (!target.set || !ReadCellArea(Text(name.child_value()).section('!', -1), target.body)) return;
    if (query.attribute("headers").as_bool(true)) target.headerRow = target.body.top++;
    for (const Node& field : query.child("queryTableRefresh").child("queryTableFields").children("queryTableField"))
        target.columns.push_back({.name = Get(field, "name"), .field = Get(field, "name")});
    AddTarget(sheet, std::move(target));
}

// Checks that the rows will fit, settles where each column gets its values and style, and records
// the growth in filled_. With data missing, as when a template is checked, the checks on the
// layout still run.
void WorkbookFiller::AddTarget(Sheet& sheet, Target target)
{
    const CellArea& body = target.body;
    // Columns are matched to cells by position from the left edge, so their number has to equal
    // the width of the area.
    if (body.bottom < body.top || int(target.columns.size()) != body.right - body.left + 1) ThrowNoWorkbook();
    // Only cells with content in the range's own columns are in the way. Empty cells that merely
    // have a style may stand below, and cells to the left and right don't matter, because only the
    // range's columns move.
    for (const Node& line : sheet.Data().children("row"))
        for (const Node& cell : line.children("c"))
            if (line.attribute("r").as_int() > std::max(body.bottom, target.totalsRow) && ColumnOf(cell) >= body.left
                && ColumnOf(cell) <= body.right && cell.first_child())
                throw Error(
                    QStringLiteral("Tabulku %1 na listu %2 nelze plnit: pod ní jsou další buňky (%3). Přesuňte je vedle nebo nad ni.")
                        .arg(target.name, sheet.name, Get(cell, "r")));
    // The last row needed: with the body from row 2, ten records and totals it is 2 + 10 + 1 - 1 =
    // 12.
    if (qint64(body.top) + target.Rows() + (target.totalsRow > 0) - 1 > kMostRows)
        throw Error(QStringLiteral("Data %1 mají více řádků, než se vejde na list.").arg(target.set->name));
    const DataSet* const data = target.set->data;
    for (size_t i = 0; i < target.columns.size(); ++i) {
        Column& column = target.columns[i];
        // Field names are compared without case; a column that matches none keeps -1 and counts as
        // the template's own.
        for (int field = 0; data && field < data->FieldCount(); ++field)
            if (data->GetField(field).Name().compare(column.field, Qt::CaseInsensitive) == 0) column.place = field;
        // The first row of the body is the pattern for all records: its style and, in the
        // template's own columns, its formula are repeated.
        const Node first = FindCell(sheet.Data(), body.top, body.left + int(i));
        column.style = first.attribute("s").value();
        if (column.place >= 0)
            column.style = StyleFor(*data, column.place, column.style);
        else
            column.formula = Text(first.child("f").child_value());
    }
    FilledTable filled{sheet.name, target.name, body, target.Grows(), {}};
    // Only tables get captions as headers. The header cells of a plain query stay as the template
    // has them.
    if (!target.part.isEmpty()) filled.newNames = NameColumns(target);
    filled_.push_back(filled);
    sheet.targets.push_back(std::move(target));
}

// Dates look like numbers where the template's first row says nothing.
QByteArray WorkbookFiller::StyleFor(const DataSet& data, int field, const QByteArray& style)
{
    constexpr int kDate = 14, kDateWithTime = 22; // formats that every program knows
    int format = 0;
    // Looks for one value with a time of day, which decides for the whole column: 45000 alone
    // gives the date format, 45000.5 the one with time. Nulls are skipped, and a value of another
    // type ends the search with what was found so far.
    for (int row = 0; row < data.RecordCount() && format != kDateWithTime; ++row) {
        const Variant& value = data.ValueAt(row, field);
        if (value.IsNull()) continue;
        if (value.GetType() != Variant::Type::DateTime) break;
        const double days = value.ToDateTime().days;
        format = days == std::floor(days) ? kDate : kDateWithTime;
    }
    Node styles = styles_.document_element().child("cellXfs");
    Node source = styles.child("xf");
    if (format == 0) return style;
    // A style is the position of its "xf" from 0, and an empty style counts as 0. A number past
    // the end leaves source null, and the style is returned as it came.
    for (int i = style.toInt(); i > 0 && source; --i) source = source.next_sibling("xf");
    // Format 0 is the general one. Whatever else the template's author chose for the cell wins
    // over the date format.
    if (!source || source.attribute("numFmtId").as_int() != 0) return style;
    // The reference stays valid while the map lives, so the result is stored through it at the
    // end; an entry that is still empty means that no style was made yet.
    QByteArray& made = dateStyles_[{style, format}];
    if (!made.isEmpty()) return made;
    Node dated = styles.append_copy(source);
    Set(dated, "numFmtId", QString::number(format));
    Set(dated, "applyNumberFormat", "1");
    // The copy stands last, so its number is one less than the count: added to 12 formats it gets
    // number 12, and the count becomes 13.
    const auto all = styles.children("xf");
    const auto count = std::distance(all.begin(), all.end());
    Set(styles, "count", QString::number(count));
    return made = QByteArray::number(qint64(count - 1));
}

// A table has no two columns of one name.
QHash<QString, QString> WorkbookFiller::NameColumns(Target& target) const
{
    QHash<QString, QString> newNames;
    QSet<QString> used;
    for (const Column& column : target.columns) used.insert(column.name.toLower());
    // The result leads from old names to new ones, by which references and pivot fields are
    // renamed later.
    for (Column& column : target.columns) {
        const QString caption = Caption(column.name);
        if (caption.isEmpty() || caption == column.name) continue;
        // The column's own name is given up first, so that it doesn't block its new one. Two
        // columns with the caption "Name" become "Name" and "Name2".
        used.remove(column.name.toLower());
        QString name = caption;
        for (int number = 2; used.contains(name.toLower()); ++number) name = caption + QString::number(number);
        used.insert(name.toLower());
        newNames.insert(column.name, name);
        column.name = name;
    }
    return newNames;
}

// Finishes a cell that the caller has begun: out ends inside the opening tag of "c", so each
// branch starts with further attributes or with the end of that tag.
void WorkbookFiller::AppendValue(QByteArray& out, const Variant& value) const
{
    constexpr qint64 kMostExact = 999999999999999; // workbooks keep 15 digits: longer numbers are texts
    // to_chars writes the shortest digits that read back as the same number, with a point whatever
    // the locale, and 32 characters hold any double.
    const auto number = [&out](double stored) {
        char text[32];
        out.append("><v>").append(text, std::to_chars(text, text + sizeof text, stored).ptr - text).append("</v></c>");
    };
    // The order of the branches matters. Integers that are too long, infinite numbers and dates
    // before the workbook's first day fail their own conditions and fall through to the text at
    // the end, unless they count as empty.
    const Variant::Type type = value.GetType();
    if (type == Variant::Type::Boolean)
        out.append(value.ToBool() ? " t=\"b\"><v>1</v></c>" : " t=\"b\"><v>0</v></c>");
    else if (type == Variant::Type::Integer && std::abs(value.ToInt()) <= kMostExact)
        number(double(value.ToInt()));
    else if (type == Variant::Type::Double && std::isfinite(value.ToDouble()))
        number(value.ToDouble());
    else if (const double days = value.ToDateTime().days - (since1904_ ? 1462 : 0); type == Variant::Type::DateTime && days >= 0)
        number(days);
    else if (type == Variant::Type::Null || type == Variant::Type::Bytes || type == Variant::Type::Object || value.IsEmpty())
        out.append("/>");
    else
        out.append(" t=\"inlineStr\"><is><t xml:space=\"preserve\">").append(Escape(value.ToText())).append("</t></is></c>");
}

void WorkbookFiller::AppendRecord(QByteArray& out, const Target& target, int row) const
{
    // Counts from 0, and is also the number of rows by which a formula moves away from the
    // template's first row.
    const int record = row - target.body.top;
    const QByteArray number = QByteArray::number(row);
    // A range without records still gets one row; its cells keep their style and have no value.
    static const Variant kNothing;
    for (const Column& column : target.columns) {
        out.append("<c r=\"").append(column.letters).append(number).append('"');
        if (!column.style.isEmpty()) out.append(" s=\"").append(column.style).append('"');
        // The formula was read in the first row: "B2*2" becomes "B5*2" for record 3. No result is
        // stored with it, which is why the workbook is set to calculate on opening.
        if (!column.formula.isEmpty())
            out.append("><f>").append(Escape(MoveFormula(column.formula, record, 0))).append("</f></c>");
        else
            AppendValue(out,
                column.place >= 0 && record < target.set->data->RecordCount() ? target.set->data->ValueAt(record, column.place) : kNothing);
    }
}

// Returns the new content of "sheetData" as text: the template's cells that stay, moved where
// needed, merged with the records.
QByteArray WorkbookFiller::Rows(Sheet& sheet)
{
    const auto isIn = [](const Target& target, int column) { return column >= target.body.left && column <= target.body.right; };
    // The rows below are put together from left to right, one target after another, which works
    // only in this order.
    std::sort(sheet.targets.begin(), sheet.targets.end(), [](const Target& a, const Target& b) { return a.body.left < b.body.left; });
    struct Line {
        Node node;
        std::vector<std::pair<int, Node>> cells;
    };
    std::map<int, Line> lines; // what stays, by its new row
    for (const Node& node : sheet.Data().children("row")) {
        const int row = node.attribute("r").as_int();
        // Height and other attributes stay with the row's number while cells move, so a row that
        // only receives cells or records has a null node and no attributes.
        lines[row].node = node;
        for (Node cell : node.children("c")) {
            const int column = ColumnOf(cell);
            int newRow = row;
            for (const Target& target : sheet.targets) {
                if (!isIn(target, column) || row < target.body.top) continue;
                // 0 marks a cell of the template's body, which the records replace. With a body of
                // rows 5 to 7 and ten records, the totals go from row 8 to 15, while cells in
                // other columns stay in row 8.
                newRow = row <= target.body.bottom ? 0 : row + target.Grows();
            }
            // Noted before the cell is dropped: texts of replaced cells may have to go, those of
            // the others must stay.
            if (Get(cell, "t") == "s") (newRow == 0 ? oldTexts_ : keptTexts_).insert(cell.child("v").text().as_int());
            if (newRow == 0) continue; // records stand there
            if (newRow != row) {
                const QString place = ColumnLetters(column) + QString::number(newRow);
                Set(cell, "r", place);
                if (cell.child("f").attribute("ref")) Set(cell.child("f"), "ref", place); // an array formula says where it stands
            }
            lines[newRow].cells.emplace_back(column, cell);
        }
    }
    // The records may reach below the last row of the template, or the other way round.
    int last = lines.empty() ? 0 : lines.rbegin()->first;
    for (const Target& target : sheet.targets) last = std::max(last, target.body.top + target.Rows() - 1);

    QByteArray out;
    for (int row = 1; row <= last; ++row) {
        const auto found = lines.find(row);
        std::vector<const Target*> filling;
        for (const Target& target : sheet.targets)
            if (row >= target.body.top && row < target.body.top + target.Rows()) filling.push_back(&target);
        // Rows with neither cells, attributes nor records may be missing from a sheet.
        if (found == lines.end() && filling.empty()) continue;
        out.append("<row r=\"").append(QByteArray::number(row)).append('"');
        if (found != lines.end())
            for (const pugi::xml_attribute& attribute : found->second.node.attributes()) {
                const bool isFiltered = !filling.empty() && std::strcmp(attribute.name(), "hidden") == 0; // for the old values
                // The number is already written above, from the new row.
                if (std::strcmp(attribute.name(), "r") == 0 || isFiltered) continue;
                out.append(' ').append(attribute.name()).append("=\"").append(Escape(Text(attribute.value()))).append('"');
            }
        out.append('>');
        std::vector<std::pair<int, Node>> cells;
        if (found != lines.end()) cells = found->second.cells;
        // Cells that moved here come from another row than those that stayed, so their order isn't
        // given, yet the format wants columns ascending.
        std::sort(cells.begin(), cells.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
        auto cell = cells.begin();
        for (const Target* const target : filling) {
            // What lies left of the target goes first. None of the remaining cells can stand in
            // the target's own columns here: those of the old body were dropped and those below it
            // moved past the last record.
            for (; cell != cells.end() && cell->first < target->body.left; ++cell) out.append(PrintXml(cell->second));
            AppendRecord(out, *target, row);
        }
        for (; cell != cells.end(); ++cell) out.append(PrintXml(cell->second));
        out.append("</row>");
    }
    return out;
}

void SetCellText(Node cell, const QString& text)
{
    // Removes a value or formula along with the old text. The new one is stored in the cell
    // itself, so the numbering of the shared texts isn't touched.
    cell.remove_children();
    Set(cell, "t", "inlineStr");
    cell.append_child("is").append_child("t").text() = text.toUtf8().constData();
}

// Nobody knows the password: it is a hash of nothing.
void Lock(Node sheet)
{
    const auto random = [](int length) {
        QByteArray bytes(length, Qt::Uninitialized);
        for (char& c : bytes) c = char(QRandomGenerator::system()->bounded(256));
        return QString::fromLatin1(bytes.toBase64());
    };
    sheet.remove_child("sheetProtection");
    // The format fixes the order of a sheet's children: the protection follows "sheetCalcPr" or,
    // without it, "sheetData".
    const Node before = sheet.child("sheetCalcPr") ? sheet.child("sheetCalcPr") : sheet.child("sheetData");
    Node lock = sheet.insert_child_after("sheetProtection", before);
    Set(lock, "algorithmName", "SHA-512");
    // 64 bytes is the length of a SHA-512 hash.
    Set(lock, "hashValue", random(64));
    Set(lock, "saltValue", random(16));
    Set(lock, "spinCount", "100000");
    for (const char* what : {"sheet", "objects", "scenarios"}) Set(lock, what, "1");
}

// Links of the template's rows would lead from one person's cell to another's address.
void RemoveLinks(Node sheet, const Target& target)
{
    Node links = sheet.child("hyperlinks");
    // One common cell is enough for a link to go. Both areas are compared in the template's rows,
    // so the body must still be as it was read.
    Visit(links, [&](Node link) {
        CellArea place;
        const CellArea& body = target.body;
        if (ReadCellArea(Get(link, "ref"), place) && place.bottom >= body.top && place.top <= body.bottom && place.right >= body.left
            && place.left <= body.right)
            links.remove_child(link);
    });
    // The format doesn't allow an empty list of links.
    if (!links.first_child()) sheet.remove_child(links);
}

// Adjusts the formulas first, then lets Rows print the cells, and only then empties the old data.
void WorkbookFiller::WriteSheet(Sheet& sheet)
{
    Node root = sheet.document.document_element(), data = sheet.Data();
    // This can't be done while reading: a formula may refer to a table on a later sheet, and
    // filled_ is complete only now.
    for (Target& target : sheet.targets)
        for (size_t i = 0; i < target.columns.size(); ++i) {
            Column& column = target.columns[i];
            column.letters = ColumnLetters(target.body.left + int(i)).toLatin1();
            column.formula = FollowTables(column.formula, sheet.name, filled_);
            // Excel takes a file for damaged when a header cell differs from the column's name in
            // the table's definition, which WriteTable sets to the same text.
            if (Node header = FindCell(data, target.headerRow, target.body.left + int(i)); header && !target.part.isEmpty())
                SetCellText(header, column.name);
        }
    Visit(root, [&](Node node) {
        // Without the prefix, so that rules in the extension list, written as "xm:f" and
        // "xm:sqref", are followed as well.
        const char* const name = LocalName(node.name());
        const auto is = [name](const char* known) { return std::strcmp(name, known) == 0; };
        if (is("f") || is("formula") || is("formula1") || is("formula2") || is("sqref"))
            node.text() = FollowTables(Text(node.child_value()), sheet.name, filled_, is("sqref") ? SingleCells::Grow : SingleCells::Stay)
                              .toUtf8()
                              .constData();
        // A selection only says where the cursor stood.
        if (node.attribute("sqref") && !is("selection"))
            Set(node, "sqref", FollowTables(Get(node, "sqref"), sheet.name, filled_, SingleCells::Grow));
        // The type goes with the result, as it describes the value that is no longer there.
        if (is("c") && node.child("f")) { // stored results would be shown as they are
            node.remove_child("v");
            node.remove_attribute("t");
        }
    });
    // It gives the extent before filling, and is optional.
    root.remove_child("dimension");
    for (const Target& target : sheet.targets) RemoveLinks(root, target);
    // Stands in the printed sheet where the rows belong. They are put in as text, so no nodes have
    // to be built for the records.
    constexpr char kRows[] = "<!--rows-->";
    // After the visit above, so that the cells are printed with their new formulas, and before the
    // children are removed, since Rows reads them from there.
    const QByteArray rows = Rows(sheet);
    data.remove_children();
    data.append_child(pugi::node_comment).set_value("rows");
    if (choices_.lockSheets && !sheet.targets.empty() && !sheet.hasPivot) Lock(root); // a locked pivot can't be built anew
    QByteArray bytes = PrintXml(sheet.document);
    // sizeof counts the terminating zero of the marker, hence the 1 taken off below.
    const qsizetype place = bytes.indexOf(kRows);
    package_.Write(sheet.part, bytes.left(place) + rows + bytes.mid(place + qsizetype(sizeof kRows) - 1));
    for (const Target& target : sheet.targets)
        if (!target.part.isEmpty()) WriteTable(target);
}

void WorkbookFiller::WriteTable(const Target& target)
{
    Xml document = ReadXml(package_.Read(target.part));
    Node table = document.document_element();
    CellArea area = target.body;
    // With the header in row 1, the body from row 2, ten records and totals, the filter ends in
    // row 11 and the table in row 12.
    area.bottom = area.top + target.Rows() - 1;
    if (target.headerRow > 0) --area.top;
    if (Node filter = table.child("autoFilter")) {
        filter.remove_children(); // what it chose were the old values
        Set(filter, "ref", CellAreaText(area));
    }
    table.remove_child("sortState");
    // Only after the filter has got its area, because a filter doesn't cover the totals row.
    if (target.totalsRow > 0) ++area.bottom;
    Set(table, "ref", CellAreaText(area));
    // Goes along with the elements: ReadTable made one column from each of them, in this order.
    auto column = target.columns.begin();
    for (Node node : table.child("tableColumns").children("tableColumn")) {
        Set(node, "name", column++->name);
        // The definition repeats the formulas of the cells, so both have to follow the same
        // changes.
        for (const char* name : {"calculatedColumnFormula", "totalsRowFormula"})
            if (Node formula = node.child(name))
                formula.text() = FollowTables(Text(formula.child_value()), {}, filled_).toUtf8().constData();
    }
    package_.Write(target.part, PrintXml(document));
}

void WorkbookFiller::FollowInCharts()
{
    for (const QString& part : package_.Names()) {
        if (!part.startsWith("xl/charts/") || !part.endsWith(".xml")) continue;
        Xml document = ReadXml(package_.Read(part));
        Visit(document, [&](Node node) {
            const char* const name = LocalName(node.name());
            const auto is = [name](const char* known) { return std::strcmp(name, known) == 0; };
            if (is("f")) node.text() = FollowTables(Text(node.child_value()), {}, filled_, SingleCells::Grow).toUtf8().constData();
            // A formula like "[1]List1!A1" names another workbook. Its copied values are the only
            // ones this file has, so they stay.
            const bool isOfOtherFile = std::strstr(node.parent().first_child().child_value(), "[");
            const bool isCopy = QLatin1StringView(name).endsWith(QLatin1StringView("Cache")) || is("lvl"); // of the cells that "f" names
            // A copy is dropped only beside the formula from which it can be read again; otherwise
            // the template's old figures would stay in the file.
            if (isCopy && !isOfOtherFile && LocalName(node.parent().first_child().name()) == QLatin1StringView("f"))
                node.parent().remove_child(node);
        });
        package_.Write(part, PrintXml(document));
    }
}

// What stood in the template's rows was about other people. The other texts keep their numbers.
void WorkbookFiller::RemoveOldTexts()
{
    // A text used both in a replaced row and in a cell that stays is in both sets, and so is kept.
    const QSet<int> leaving = oldTexts_ - keptTexts_;
    for (const PartRelation& relation : package_.Relations(kWorkbookPart)) {
        if (relation.type != "sharedStrings" || leaving.isEmpty()) continue;
        Xml document = ReadXml(package_.Read(relation.part));
        int number = 0;
        for (Node text : document.document_element().children("si")) {
            // The number has to go up for kept entries too, because cells name a text by its
            // position. That is also why an entry is emptied and not removed.
            if (!leaving.contains(number++)) continue;
            text.remove_children();
            text.append_child("t");
        }
        package_.Write(relation.part, PrintXml(document));
    }
}

// In a pivot's stored values the element's name is the type. Those not listed here, such as "m"
// for a missing value, give a default Variant.
Variant PivotValue(const Node& item)
{
    const QString kind = item.name(), value = Get(item, "v");
    if (kind == "n") return value.toDouble();
    if (kind == "b") return value == "1" || value == "true";
    if (kind == "d") return QDateTime::fromString(value, Qt::ISODate);
    return kind == "s" ? Variant(value) : Variant();
}

// What a pivot holds from its last refresh
void ReadPivotRecords(const Node& cacheFields, const QByteArray& records, MemTable& table)
{
    std::vector<FieldDef> fields;
    std::vector<std::vector<Variant>> shared; // values that records name by their numbers
    for (const Node& field : cacheFields.children("cacheField")) {
        fields.push_back({.name = Get(field, "name"), .type = FieldType::String});
        shared.emplace_back();
        for (const Node& item : field.child("sharedItems")) shared.back().push_back(PivotValue(item));
    }
    std::vector<std::vector<Variant>> rows;
    if (!records.isEmpty()) {
        const Xml document = ReadXml(records);
        for (const Node& record : document.document_element().children("r")) {
            std::vector<Variant> row;
            for (const Node& item : record) {
                // An item doesn't name its field: its position in the record does, which is the
                // length of the row so far.
                const size_t field = row.size(), number = size_t(item.attribute("v").as_uint());
                // An "x" is a number into the shared values of its field. One out of range isn't
                // looked up and ends as a default Variant.
                const bool isShared = std::strcmp(item.name(), "x") == 0 && field < shared.size() && number < shared[field].size();
                row.push_back(isShared ? shared[field][number] : PivotValue(item));
            }
            // A record may be shorter or longer than the list of fields; the loop over types below
            // relies on equal lengths.
            row.resize(fields.size());
            rows.push_back(row);
        }
    }
    // Types come from the values alone. A field stays text until a number or date is found, and
    // when both occur the last one decides.
    for (const std::vector<Variant>& row : rows)
        for (size_t i = 0; i < fields.size(); ++i)
            if (row[i].GetType() == Variant::Type::Double)
                fields[i].type = FieldType::Float;
            else if (row[i].GetType() == Variant::Type::DateTime)
                fields[i].type = FieldType::DateTime;
    table.Define(fields);
    table.Open();
    for (const std::vector<Variant>& row : rows) table.AppendRow(row);
}

// Values that a pivot knows from its last refresh. Its layout goes by their numbers: as many others stand there until it is built anew.
void ReplacePivotValues(Node cacheFields)
{
    // The entries get distinct counting values: three texts become "1", "2" and "3", three dates
    // become 2 to 4 January 2000.
    const auto replace = [](Node values) {
        const QDate first(2000, 1, 1);
        qint64 number = 0;
        for (Node value : values) {
            const char kind = value.name()[0];
            if (kind == 's' || kind == 'n') Set(value, "v", QString::number(++number));
            if (kind == 'd') Set(value, "v", first.addDays(++number).startOfDay().toString(Qt::ISODate));
            // The caption and nested entries could still show what the value was.
            value.remove_attribute("c");
            value.remove_children();
        }
        // The bounds have to enclose the new values. After three entries they are 0 and 3 for
        // numbers, and 1 and 5 January 2000 for dates; bounds that the template doesn't have
        // aren't added.
        const QString dates[] = {first.startOfDay().toString(Qt::ISODate), first.addDays(number + 1).startOfDay().toString(Qt::ISODate)};
        for (const auto& [name, bound] : {std::pair("minValue", QStringLiteral("0")), {"maxValue", QString::number(number)},
                 {"minDate", dates[0]}, {"maxDate", dates[1]}})
            if (values.attribute(name)) Set(values, name, bound);
    };
    for (const Node& field : cacheFields.children("cacheField")) {
        replace(field.child("sharedItems"));
        replace(field.child("fieldGroup").child("groupItems"));
    }
}

// The source names a relation only when its cells are in another workbook.
bool IsOfOtherFile(const Node& cacheSource) { return RelationId(cacheSource.child("worksheetSource")); }

// What pivots showed when the template was saved, with the choices above them
void WorkbookFiller::ClearPivots(Sheet& sheet)
{
    for (const PartRelation& relation : package_.Relations(sheet.part)) {
        if (relation.type != "pivotTable") continue;
        const Xml document = ReadXml(package_.Read(relation.part));
        const Node place = document.document_element().child("location");
        bool isOfOtherFile = false;
        for (const PartRelation& cache : package_.Relations(relation.part))
            if (cache.type == "pivotCacheDefinition")
                isOfOtherFile |= IsOfOtherFile(ReadXml(package_.Read(cache.part)).document_element().child("cacheSource"));
        CellArea shown;
        // A pivot on another workbook keeps what it shows, as nothing here gives it new rows.
        if (isOfOtherFile || !ReadCellArea(Get(place, "ref"), shown)) continue;
        // The choices stand above the pivot, one to a row, with an empty row between. A pivot from
        // row 5 with two choices is cleared from row 2.
        if (const int choices = place.attribute("rowPageCount").as_int()) shown.top -= choices + 1;
        for (const Node& line : sheet.Data().children("row"))
            for (Node cell : line.children("c")) {
                const int row = line.attribute("r").as_int(), column = ColumnOf(cell);
                if (row < shown.top || row > shown.bottom || column < shown.left || column > shown.right) continue;
                if (Get(cell, "t") == "s") oldTexts_.insert(cell.child("v").text().as_int());
                // The style stays. Without its type the cell also no longer counts as using a
                // shared text when Rows collects those to keep.
                cell.remove_children();
                cell.remove_attribute("t");
            }
    }
}

// Pivots read their rows from a hidden sheet, with the columns in the order that they know.
QString WorkbookFiller::AddDataSheet(const ReportSet& set, const Node& cacheFields, CellArea& area)
{
    // Headers go to row 1 and records start in row 2. The right edge begins at 0 and moves with
    // each field, so the first one gets column A.
    Target target{.set = &set, .body = {1, 2, 0, 2}};
    QByteArray rows = "<row r=\"1\">";
    for (const Node& field : cacheFields.children("cacheField")) {
        if (field.attribute("databaseField") && !field.attribute("databaseField").as_bool()) continue; // computed or grouped in the pivot
        Column column{.name = Get(field, "name"), .field = Get(field, "name")};
        column.letters = ColumnLetters(++target.body.right).toLatin1();
        for (int i = 0; i < set.data->FieldCount(); ++i)
            if (set.data->GetField(i).Name().compare(column.field, Qt::CaseInsensitive) == 0) column.place = i;
        // There is no template cell to take a style from, so dates start from style 0.
        if (column.place >= 0) column.style = StyleFor(*set.data, column.place, {});
        rows.append("<c r=\"").append(column.letters).append("1\"");
        AppendValue(rows, column.name);
        target.columns.push_back(column);
    }
    rows.append("</row>");
    for (int row = 2; row < 2 + target.Rows(); ++row) {
        rows.append("<row r=\"").append(QByteArray::number(row)).append("\">");
        AppendRecord(rows, target, row);
        rows.append("</row>");
    }
    // Header and records together: ten records give rows 1 to 11. The area is at least one column
    // wide even without fields.
    area = {1, 1, std::max(1, target.body.right), 1 + target.Rows()};

    Node sheets = Root().child("sheets");
    int number = 1, sheetID = 1;
    // The ids of sheets must be unique but needn't be consecutive, so one above the highest is
    // free.
    for (const Node& sheet : sheets.children("sheet")) sheetID = std::max(sheetID, sheet.attribute("sheetId").as_int() + 1);
    while (package_.Has(QString("xl/worksheets/data%1.xml").arg(number))) ++number;
    QString name = QString("Data%1").arg(number);
    while (sheets.find_child([&](const Node& sheet) { return Get(sheet, "name").compare(name, Qt::CaseInsensitive) == 0; })) name += '_';
    const QString part = QString("xl/worksheets/data%1.xml").arg(number), id = QString("rIdData%1").arg(number);
    QByteArray lock;
    if (choices_.lockSheets) {
        // Lock needs a sheet with "sheetData" to find its place, so a small one is made, and only
        // the protection is taken from it.
        Xml locked;
        Node root = locked.append_child("worksheet");
        root.append_child("sheetData");
        Lock(root);
        lock = PrintXml(root.child("sheetProtection"));
    }
    // The namespace comes from the workbook, as strict and transitional files use different ones.
    // The type of the relation is copied from another worksheet for the same reason.
    package_.Write(part,
        "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"yes\"?>\n<worksheet xmlns=\"" + QByteArray(Root().attribute("xmlns").value())
            + "\"><sheetData>" + rows + "</sheetData>" + lock + "</worksheet>");
    // A copy brings the relation attribute with the right prefix; the attributes set below replace
    // what belonged to the other sheet.
    Node sheet = sheets.append_copy(sheets.child("sheet"));
    Set(sheet, "name", name);
    Set(sheet, "sheetId", QString::number(sheetID));
    Set(sheet, "state", "hidden");
    RelationId(sheet).set_value(id.toUtf8().constData());
    Xml relations = ReadXml(package_.Read(RelationsOf(kWorkbookPart)));
    Node relation = relations.document_element().append_child("Relationship");
    Set(relation, "Id", id);
    for (const Node& other : relations.document_element())
        if (Get(other, "Type").endsWith("/worksheet")) Set(relation, "Type", Get(other, "Type"));
    // With the leading slash the path counts from the root of the package and not from the
    // workbook's folder.
    Set(relation, "Target", '/' + part);
    package_.Write(RelationsOf(kWorkbookPart), PrintXml(relations));
    Xml types = ReadXml(package_.Read("[Content_Types].xml"));
    Node type = types.document_element().append_child("Override");
    Set(type, "PartName", '/' + part);
    Set(type, "ContentType", "application/vnd.openxmlformats-officedocument.spreadsheetml.worksheet+xml");
    package_.Write("[Content_Types].xml", PrintXml(types));
    return name;
}

// Goes in two passes: the first renames fields in the pivots and finds a set for each cache, the
// second gives the caches their source. A cache is thus handled once, however many pivots use it.
void WorkbookFiller::FillPivots()
{
    std::map<QString, const ReportSet*> caches; // several pivots can share one
    for (const Sheet& sheet : sheets_)
        for (const PartRelation& relation : package_.Relations(sheet.part)) {
            if (relation.type != "pivotTable") continue;
            Xml document = ReadXml(package_.Read(relation.part));
            Node pivot = document.document_element();
            const ReportSet* const set = FindSet(Get(pivot, "name"));
            for (const PartRelation& cache : package_.Relations(relation.part)) {
                if (cache.type != "pivotCacheDefinition") continue;
                // The entry is made even when the pivot has no set, so that the second pass sees
                // the cache. Of several pivots, the first with a set decides.
                const ReportSet*& known = caches[cache.part];
                if (!known) known = set;
                if (!set) continue;
                const Xml definition = ReadXml(package_.Read(cache.part));
                QSet<QString> captions;
                // The fields of a pivot correspond to those of its cache by position, so both
                // lists are walked in step.
                Node field = pivot.child("pivotFields").child("pivotField");
                for (const Node& column : definition.document_element().child("cacheFields").children("cacheField")) {
                    const QString caption = Caption(Get(column, "name"));
                    // Two fields of a pivot can't share a name, so a caption already taken isn't
                    // used again.
                    if (field && !caption.isEmpty() && !captions.contains(caption.toLower())) Set(field, "name", caption);
                    captions.insert((field.attribute("name") ? Get(field, "name") : Get(column, "name")).toLower());
                    field = field.next_sibling("pivotField");
                }
                for (Node figure : pivot.child("dataFields").children("dataField")) {
                    // A template often ends such a name with a space to tell it from the column,
                    // so the caption is looked up without it. With a column shown as "Cena" the
                    // sum becomes "Cena ".
                    QString caption = Caption(Get(figure, "name").trimmed());
                    while (captions.contains(caption.toLower())) caption += ' '; // sums aren't called like their columns
                    if (!caption.trimmed().isEmpty()) Set(figure, "name", caption);
                }
            }
            package_.Write(relation.part, PrintXml(document));
        }
    for (const auto& [part, set] : caches) {
        Xml document = ReadXml(package_.Read(part));
        Node cache = document.document_element(), source = cache.child("cacheSource"), cells = source.child("worksheetSource");
        const bool isExternal = Get(source, "type") == "external";
        // Without sets the pivots keep their old values, and so do those that read from another
        // workbook.
        const bool isFilled = !sets_.empty() && !IsOfOtherFile(source);
        // Pivots with a set or an outside connection get a sheet of their own as source. The rest
        // already read from this workbook and only have to follow renamed columns and moved areas.
        if (set || isExternal) {
            CellArea area;
            MemTable old; // a workbook that gets no rows at all keeps those of its pivots
            for (const PartRelation& records : package_.Relations(part))
                if (!isFilled) ReadPivotRecords(cache.child("cacheFields"), package_.Read(records.part), old);
            // Other data was filled in but none for this pivot: it gets the headers and no old
            // records.
            if (isFilled && !set) ReadPivotRecords(cache.child("cacheFields"), {}, old);
            const QString name = AddDataSheet(set ? *set : ReportSet{.name = {}, .data = &old}, cache.child("cacheFields"), area);
            source.remove_children();
            source.remove_attribute("connectionId");
            Set(source, "type", "worksheet");
            cells = source.append_child("worksheetSource");
            Set(cells, "ref", CellAreaText(area));
            Set(cells, "sheet", name);
            cache.remove_child("extLst");
        } else
            for (const FilledTable& table : filled_) {
                const bool isTable = !table.name.isEmpty() && Get(cells, "name").compare(table.name, Qt::CaseInsensitive) == 0;
                CellArea area;
                // Comparing columns is enough to find the table, as only renamed headers matter
                // here.
                const bool isOnSheet = Get(cells, "sheet").compare(table.sheet, Qt::CaseInsensitive) == 0
                    && ReadCellArea(Get(cells, "ref"), area) && area.left <= table.body.right && area.right >= table.body.left;
                if (!isTable && !isOnSheet) continue;
                // A cache field has to be called like the header in its source, and the headers
                // have been renamed to captions.
                for (Node column : cache.child("cacheFields").children("cacheField"))
                    if (table.newNames.contains(Get(column, "name"))) Set(column, "name", table.newNames[Get(column, "name")]);
            }
        // The area of a new data sheet is already final; others were read from the template and
        // have to grow with their table.
        if (cells.attribute("ref") && !set) Set(cells, "ref", FollowTables(Get(cells, "ref"), Get(cells, "sheet"), filled_));
        if (isFilled) { // without records it is built anew when the workbook is opened
            Set(cache, "refreshOnLoad", "1");
            Set(cache, "saveData", "0");
            ReplacePivotValues(cache.child("cacheFields"));
            // This attribute points to the stored records, which are removed just below along with
            // their relation.
            cache.remove_attribute(RelationId(cache));
            cache.remove_attribute("recordCount");
            for (const PartRelation& relation : package_.Relations(part)) package_.Remove(relation.part);
            package_.Remove(RelationsOf(part));
        } else if (isExternal) {
            // The outside source is gone, so a refresh could only do harm to the values that the
            // pivot keeps.
            Set(cache, "refreshOnLoad", "0");
            Set(cache, "enableRefresh", "0");
        }
        package_.Write(part, PrintXml(document));
    }
}

void WorkbookFiller::FillTargets()
{
    Node active = Root().child("sheets").first_child();
    // The active tab counts all entries of the list, chart sheets too; without the attribute it is
    // the first.
    for (int i = Root().child("bookViews").child("workbookView").attribute("activeTab").as_int(); i > 0; --i)
        active = active.next_sibling();
    for (Sheet& sheet : sheets_) {
        if (sheet.name != Get(active, "name")) // what is typed goes into all selected sheets
            for (Node view : sheet.document.document_element().child("sheetViews")) view.remove_attribute("tabSelected");
        // Has to come before WriteSheet, which prints the cells and sorts their texts into old and
        // kept.
        ClearPivots(sheet);
        WriteSheet(sheet);
    }
    for (Node name : Root().child("definedNames").children("definedName"))
        name.text() = FollowTables(Text(name.child_value()), {}, filled_, SingleCells::Grow).toUtf8().constData();
    FollowInCharts();
    // Only after the last sheet, for a text dropped on one may still be used on another.
    RemoveOldTexts();
    Node calculation = Root().child("calcPr");
    // The place of "calcPr" among its siblings is fixed. The names are tried from the nearest
    // predecessor backwards, and it goes after the first one present.
    for (const char* before : {"definedNames", "externalReferences", "functionGroups", "sheets"})
        if (!calculation && Root().child(before)) calculation = Root().insert_child_after("calcPr", Root().child(before));
    Set(calculation, "fullCalcOnLoad", "1");
}

// Queries of every kind, with the texts by which they log in
void WorkbookFiller::RemoveConnections()
{
    // Comes first: pivots that read from a connection need their new source before the connection
    // is removed.
    FillPivots();
    const QStringList leaving{"connections", "calcChain", "queryTable", "powerPivotData"};
    const auto holdsQueries = [&](const QString& part) { // of Power Query, in either encoding
        const QByteArray bytes = package_.Read(part);
        const QString word = "DataMashup";
        return bytes.contains(word.toLatin1()) || bytes.contains(QByteArray(reinterpret_cast<const char*>(word.utf16()), word.size() * 2));
    };
    for (const QString& name : package_.Names()) {
        if (!name.endsWith(".rels")) continue;
        // "xl/_rels/workbook.xml.rels" belongs to "xl/workbook.xml"; for the package's own
        // "_rels/.rels" the owner is empty.
        const QString owner = name.section("_rels/", 0, 0) + name.section('/', -1).chopped(5);
        Xml relations = ReadXml(package_.Read(name));
        Visit(relations, [&](Node relation) {
            // Only the last word of the type is compared, because the part before it differs
            // between strict and transitional files.
            const QString type = Get(relation, "Type").section('/', -1), part = PartOf(owner, Get(relation, "Target"));
            if (!leaving.contains(type) && (type != "customXml" || !holdsQueries(part))) return;
            // While the part's own relations can still be read; they are removed two lines further
            // on.
            for (const PartRelation& property : package_.Relations(part)) package_.Remove(property.part);
            package_.Remove(part);
            package_.Remove(RelationsOf(part));
            relation.parent().remove_child(relation);
        });
        // An earlier step may have removed these relations together with their owner, and writing
        // would bring them back.
        if (package_.Has(name)) package_.Write(name, PrintXml(relations));
    }
    for (const QString& name : package_.Names()) {
        if (!name.startsWith("xl/tables/") || !name.endsWith(".xml")) continue;
        Xml document = ReadXml(package_.Read(name));
        Node table = document.document_element();
        // They tie the table to the query just removed; without them it is an ordinary table.
        for (const char* attribute : {"tableType", "connectionId"}) table.remove_attribute(attribute);
        for (Node column : table.child("tableColumns")) column.remove_attribute("queryTableFieldId");
        package_.Write(name, PrintXml(document));
    }
    Visit(Root().child("extLst"), [](Node node) {
        if (std::strcmp(LocalName(node.name()), "dataModel") == 0) node.parent().remove_child(node);
    });
}

// Comes last, as it compares the list of content types with the parts that remain and writes the
// documents held in memory.
QByteArray WorkbookFiller::Save()
{
    Xml types = ReadXml(package_.Read("[Content_Types].xml"));
    Visit(types, [&](Node type) {
        // An entry for a missing part makes Excel report damage. The names there begin with a
        // slash, those in the package don't.
        if (type.attribute("PartName") && !package_.Has(Get(type, "PartName").mid(1))) type.parent().remove_child(type);
    });
    package_.Write("[Content_Types].xml", PrintXml(types));
    package_.Write(kWorkbookPart, PrintXml(book_));
    // A workbook may have no styles part; then nothing was read and nothing is written.
    if (styles_.document_element())
        for (const PartRelation& relation : package_.Relations(kWorkbookPart))
            if (relation.type == "styles") package_.Write(relation.part, PrintXml(styles_));
    return package_.Save();
}

}

OfficePackage OpenWorkbook(const QByteArray& file)
{
    // An .xlsx is a zip archive and begins with these two letters, while the older .xls format
    // doesn't.
    if (!file.startsWith("PK")) throw Error(QStringLiteral("Sešit ve starším formátu (.xls) nelze plnit. Uložte ho jako .xlsx."));
    OfficePackage package(file);
    if (!package.Has(kWorkbookPart)) ThrowNoWorkbook();
    return package;
}

// Without sets no table is touched, but the connections are removed all the same and pivots keep
// their last values.
QByteArray FillWorkbook(const QByteArray& file, const std::vector<ReportSet>& sets, const WorkbookChoices& choices)
{
    WorkbookFiller filler(file, sets, choices);
    filler.ReadTargets();
    if (!sets.empty()) filler.FillTargets();
    filler.RemoveConnections();
    return filler.Save();
}

void CheckWorkbookTemplate(const QByteArray& file, const QStringList& setNames)
{
    std::vector<ReportSet> sets;
    for (const QString& name : setNames) sets.push_back({.name = name});
    // Needs a name of its own, as the filler holds only a reference to it.
    const WorkbookChoices choices;
    // The result is of no interest: a template that can't be filled makes the reading throw.
    WorkbookFiller(file, sets, choices).ReadTargets();
}
