// A text area for SQL: keywords, comments and numbers stand out, Ctrl+Space completes a keyword.
#pragma once
#include <QPlainTextEdit>

class QCompleter;

class SqlTextEdit : public QPlainTextEdit {
public:
    explicit SqlTextEdit(QWidget* parent = nullptr);

protected:
    void keyPressEvent(QKeyEvent* event) override;

private:
    QString WordBefore() const; // the cursor
    QCompleter* completer_;
};
