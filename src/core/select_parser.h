// Cuts the text of one statement into the clauses of a SELECT, so that it can be wrapped, filtered, sorted and limited.
#pragma once
#include <QStringList>

// Clauses keep their keyword and the spelling of their stretch of text, up to the next keyword. Keywords inside texts, brackets,
// parentheses and comments don't count. A statement that is no SELECT stands in the prefix as a whole.
class TfwSelectParser {
public:
    explicit TfwSelectParser(const QString& text);

    bool IsSelect() const { return isSelect_; } // begins with SELECT or WITH
    bool HasPrefix() const { return !prefix_.isEmpty(); }
    bool HasFrom() const { return !from_.isEmpty(); }
    bool HasWhere() const { return !where_.isEmpty(); }
    bool HasGroupBy() const { return !groupBy_.isEmpty(); }
    bool HasOrderBy() const { return !orderBy_.isEmpty(); }
    bool HasTail() const { return !tail_.isEmpty(); }

    const QString& GetPrefix() const { return prefix_; } // before SELECT: the WITH part, comments
    const QString& GetSelect() const { return select_; }
    const QString& GetSelectWithoutTop() const { return selectWithoutTop_; }
    const QString& GetTop() const { return top_; } // "TOP 10 ", "TOP (5) PERCENT "
    const QString& GetFrom() const { return from_; }
    const QString& GetWhere() const { return where_; }
    QString GetWhereCondition() const; // without the keyword
    const QString& GetGroupBy() const { return groupBy_; } // with its HAVING
    const QString& GetOrderBy() const { return orderBy_; }
    const QString& GetOrderByList() const { return orderByList_; } // without the keywords
    const QString& GetTail() const { return tail_; } // from COMPUTE, FOR or OPTION on

    // The parts of a list between its commas, blanks cut off; commas inside texts, brackets, parentheses and comments don't count.
    static QStringList SplitList(const QString& list);

private:
    void SplitTop();

    bool isSelect_ = false;
    QString prefix_, select_, selectWithoutTop_, top_, from_, where_, groupBy_, orderBy_, orderByList_, tail_;
};

QString GetSQLWithoutOrderBy(const QString& select);
QString ParametersToMacros(const QString& sql); // :name becomes #name#, outside texts, quoted names and comments
QString ConvertSQLToMSSQL(const QString& sql); // texts that users wrote for another dialect; replaces inside words and literals too
