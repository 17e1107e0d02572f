/*
 * Rewrites the references in formula text and copies everything else as it was. One pattern finds
 * them, and Replace hands each match to a function that returns its new wording. FollowTables
 * stretches or shifts references after tables got other rows or column names; MoveFormula shifts
 * the parts that no $ holds in place. Nothing is kept between calls but the compiled patterns.
 */
#include "reports/templates/cell_references.h"
#include <QRegularExpression>
#include <algorithm>

namespace {

// Texts, places in other workbooks and names with brackets are no cells. A cell: sheet, $, column, $, row, and the same after a colon.
enum Part { OfTable = 1, OfColumns, OfSheet, FirstFixed, FirstColumn, FirstRowFixed, FirstRow, LastFixed, LastColumn, LastRowFixed, LastRow };
// The order of the alternatives matters: quoted texts and places in other workbooks are consumed
// first, without a capture, so that an A1 inside them isn't taken for a cell. Groups count from
// the left in the order of Part, so both must change together. What may stand around a cell is
// limited to keep names whole: in "LOG10(" a bracket follows LOG10 and a digit follows LOG1, so
// neither is a cell.
const QRegularExpression& References()
{
    static const QRegularExpression kReferences(R"re("(?:[^"]|"")*"|\[\d+\][\w.]*![\w$]+(?::[\w$]+)?)re"
                                                R"re(|([\w.\\]+)(\[(?:'.|[^\[\]']|\[(?:'.|[^\[\]'])*\])*\]))re"
                                                R"re(|(?<![\w.$])(?:('(?:[^']|'')+'|[\w.]+)!)?(\$?)([A-Z]{1,3})(\$?)(\d{1,7}))re"
                                                R"re((?::(\$?)([A-Z]{1,3})(\$?)(\d{1,7}))?(?![\w.(!\[]))re",
        QRegularExpression::UseUnicodePropertiesOption);
    return kReferences;
}

// What the replacement returns isn't searched again, so no reference is changed twice.
template <typename Function> QString Replace(const QString& text, const QRegularExpression& pattern, const Function& replacement)
{
    QString result;
    qsizetype done = 0;
    for (auto matches = pattern.globalMatch(text); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        result += QStringView(text).mid(done, match.capturedStart() - done);
        result += replacement(match);
        done = match.capturedEnd();
    }
    result += QStringView(text).mid(done);
    return result;
}

// Letters are digits from 1 to 26, without a zero: "AB" is 1 * 26 + 2 = 28. Expects capitals from
// A to Z.
int ColumnNumber(const QString& letters)
{
    int column = 0;
    for (const QChar letter : letters) column = column * 26 + letter.unicode() - 'A' + 1;
    return column;
}

QString SheetName(QString text)
{
    if (text.startsWith('\'')) text = text.mid(1, text.size() - 2).replace("''", "'");
    return text;
}

// "[Mzda]" or "[[#This Row],[Mzda]]"
QString RenameColumns(const QString& columns, const QHash<QString, QString>& newNames)
{
    static const QRegularExpression kColumn(R"(\[((?:'.|[^\[\]'])+)\])"), kEscaped("'(.)"), kSpecial(R"(([\[\]#']))");
    // Only innermost brackets match, so each part of a nested reference is looked up by itself.
    // Names are compared without their ' escapes, and the new name gets them again. A leading @ is
    // no part of the name and is put back.
    return Replace(columns, kColumn, [&](const QRegularExpressionMatch& match) {
        const bool isThisRow = match.captured(1).startsWith('@');
        const auto newName = newNames.constFind(match.captured(1).mid(isThisRow).replace(kEscaped, "\\1"));
        return newName == newNames.cend() ? match.captured()
                                          : QString(isThisRow ? "[@" : "[") + QString(*newName).replace(kSpecial, "'\\1") + ']';
    });
}

QString Build(const QRegularExpressionMatch& match, int firstRow, int lastRow, bool isRange)
{
    const QString sheet = match.captured(OfSheet);
    QString text = (sheet.isEmpty() ? QString() : sheet + '!') + match.captured(FirstFixed) + match.captured(FirstColumn)
        + match.captured(FirstRowFixed) + QString::number(firstRow);
    // A single cell that became a range has no second half, so the first one's column and $ signs
    // are used again: "$B$2" down to row 5 becomes "$B$2:$B$5".
    const int other = match.captured(LastRow).isEmpty() ? 0 : LastFixed - FirstFixed;
    if (isRange)
        text += ':' + match.captured(FirstFixed + other) + match.captured(FirstColumn + other) + match.captured(FirstRowFixed + other)
            + QString::number(lastRow);
    return text;
}

}

QString ColumnLetters(int column)
{
    QString letters;
    // The 1 is taken off because there is no zero digit: 26 gives Z and ends, 28 gives B and then
    // A. Below 1 the text is empty.
    for (; column > 0; column = (column - 1) / 26) letters.prepend(QChar('A' + (column - 1) % 26));
    return letters;
}

bool ReadCellArea(const QString& text, CellArea& area)
{
    static const QRegularExpression kArea("^\\$?([A-Z]{1,3})\\$?(\\d{1,7})(?::\\$?([A-Z]{1,3})\\$?(\\d{1,7}))?$");
    const auto match = kArea.match(text);
    if (!match.hasMatch()) return false;
    area.left = area.right = ColumnNumber(match.captured(1));
    area.top = area.bottom = match.captured(2).toInt();
    if (!match.captured(3).isEmpty()) {
        area.right = ColumnNumber(match.captured(3));
        area.bottom = match.captured(4).toInt();
    }
    // The area is already filled in when this is false, so callers must look at the result first.
    // Reversed areas such as "B5:A1" are refused.
    return area.top >= 1 && area.bottom >= area.top && area.bottom <= kMostRows && area.right >= area.left;
}

QString CellAreaText(const CellArea& area)
{
    return ColumnLetters(area.left) + QString::number(area.top) + ':' + ColumnLetters(area.right) + QString::number(area.bottom);
}

// With a body in rows 2 to 4 that grows by 3, "B2:B4" becomes "B2:B7", "B5" below it becomes "B8",
// and "B2:B3" stays.
QString FollowTables(const QString& formula, const QString& sheet, const std::vector<FilledTable>& tables, SingleCells singleCells)
{
    return Replace(formula, References(), [&](const QRegularExpressionMatch& match) {
        for (const FilledTable& table : tables)
            if (!match.captured(OfTable).isEmpty() && table.name.compare(match.captured(OfTable), Qt::CaseInsensitive) == 0)
                return match.captured(OfTable) + RenameColumns(match.captured(OfColumns), table.newNames);
        if (match.captured(FirstRow).isEmpty()) return match.captured();
        const bool isRange = !match.captured(LastRow).isEmpty();
        const int left = ColumnNumber(match.captured(FirstColumn)), right = isRange ? ColumnNumber(match.captured(LastColumn)) : left;
        const int top = match.captured(FirstRow).toInt(), bottom = isRange ? match.captured(LastRow).toInt() : top;
        const QString ofSheet = match.captured(OfSheet).isEmpty() ? sheet : SheetName(match.captured(OfSheet));
        int newTop = top, newBottom = 0;
        for (const FilledTable& table : tables) {
            const CellArea& body = table.body;
            if (table.sheet.compare(ofSheet, Qt::CaseInsensitive) != 0 || right < body.left || left > body.right) continue;
            // A range may begin above the body, at the header for instance, but must end at its
            // last row. A single cell passes only for a body of one row, and only with Grow.
            const bool coversColumn = top <= body.top && bottom == body.bottom && (isRange || singleCells == SingleCells::Grow);
            // Moves along only if it lies wholly within the table's columns; a wider range that
            // ends below the body stays.
            const bool endsBelow = left >= body.left && right <= body.right && bottom > body.bottom;
            if (coversColumn || endsBelow) newBottom = std::max(newBottom, std::min(bottom + table.grows, kMostRows));
            if (endsBelow && top > body.bottom) newTop = std::min(top + table.grows, kMostRows);
        }
        // Rows count from 1, so 0 means that no table set a new end.
        if (newBottom == 0) newBottom = bottom;
        return Build(match, newTop, newBottom, isRange || newBottom != newTop);
    });
}

QString MoveFormula(const QString& formula, int rows, int columns)
{
    return Replace(formula, References(), [&](const QRegularExpressionMatch& match) {
        if (match.captured(FirstRow).isEmpty()) return match.captured();
        // Takes the first of four groups that follow each other: $, column, $, row. Moved by 2
        // rows and 1 column, "$A1" becomes "$A3" and "A$1" becomes "B$1".
        const auto cell = [&](int at) {
            const QString column = match.captured(at + 1), row = match.captured(at + 3);
            return match.captured(at) + (match.captured(at).isEmpty() ? ColumnLetters(ColumnNumber(column) + columns) : column)
                + match.captured(at + 2) + (match.captured(at + 2).isEmpty() ? QString::number(row.toInt() + rows) : row);
        };
        const QString sheet = match.captured(OfSheet);
        return (sheet.isEmpty() ? QString() : sheet + '!') + cell(FirstFixed)
            + (match.captured(LastRow).isEmpty() ? QString() : ':' + cell(LastFixed));
    });
}
