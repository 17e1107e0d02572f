// The statements of one batch, parted by a tag in its text.
#pragma once
#include <QStringList>

class TfwStatementList {
public:
    int StatementCount() const { return int(statements_.size()); }
    const QString& StatementAt(int index) const { return statements_.at(index); }
    QString GetText() const; // joined by /*STMT*/
    void SplitStatementBatch(const QString& text); // replaces the list; empty statements are dropped
    void Clear() { statements_.clear(); }

private:
    QStringList statements_;
};
