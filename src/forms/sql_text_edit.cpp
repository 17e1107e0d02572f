#include "forms/sql_text_edit.h"
#include "sql/keywords.h"
#include <QAbstractItemView>
#include <QCompleter>
#include <QFontDatabase>
#include <QKeyEvent>
#include <QRegularExpression>
#include <QScrollBar>
#include <QSyntaxHighlighter>
#include <QTextBlock>

namespace {

constexpr int kTabLetters = 4;

class SqlHighlighter : public QSyntaxHighlighter {
public:
    explicit SqlHighlighter(QTextDocument* document)
        : QSyntaxHighlighter(document)
    {
        keyword_.setForeground(QColor(0x1F4FA8));
        keyword_.setFontWeight(QFont::DemiBold);
        text_.setForeground(QColor(0xA03020));
        number_.setFontWeight(QFont::Bold);
        comment_.setForeground(QColor(0x3C7A3C));
        comment_.setFontItalic(true);
    }

protected:
    // Whatever begins first decides: a quote inside a comment is none.
    void highlightBlock(const QString& line) override
    {
        static const QRegularExpression kPart(R"(--.*|/\*|'(?:[^']|'')*'?|\b\d+(?:\.\d+)?\b|\[[^\]]*\]|[@#]*\b[A-Za-z_]\w*)");
        enum State { Plain, Comment };
        qsizetype at = previousBlockState() == Comment ? EndOfComment(line, 0) : 0;
        setCurrentBlockState(at < 0 ? Comment : Plain);
        while (at >= 0) {
            const QRegularExpressionMatch part = kPart.match(line, at);
            if (!part.hasMatch()) return;
            const QString found = part.captured();
            const QChar first = found[0];
            at = part.capturedEnd();
            if (found == "/*") {
                at = EndOfComment(line, part.capturedStart());
                if (at < 0) setCurrentBlockState(Comment);
            } else if (const QTextCharFormat* look = first == '-'           ? &comment_
                    : first == '\''                                         ? &text_
                    : first.isDigit()                                       ? &number_
                    : sql::FindWord(found.toStdString()) != sql::Word::None ? &keyword_
                                                                            : nullptr)
                setFormat(int(part.capturedStart()), int(found.size()), *look);
        }
    }

private:
    qsizetype EndOfComment(const QString& line, qsizetype from) // -1: it goes on
    {
        const qsizetype end = line.indexOf("*/", from);
        setFormat(int(from), int((end < 0 ? line.size() : end + 2) - from), comment_);
        return end < 0 ? -1 : end + 2;
    }
    QTextCharFormat keyword_, text_, number_, comment_;
};

}

SqlTextEdit::SqlTextEdit(QWidget* parent)
    : QPlainTextEdit(parent)
    , completer_(new QCompleter({"SELECT", "FROM", "INNER", "LEFT", "JOIN", "WHERE", "GROUP", "HAVING", "ORDER", "BY"}, this))
{
    setFont(QFontDatabase::systemFont(QFontDatabase::FixedFont));
    setLineWrapMode(NoWrap);
    setTabStopDistance(kTabLetters * fontMetrics().horizontalAdvance(' '));
    new SqlHighlighter(document());
    completer_->setWidget(this);
    completer_->setCaseSensitivity(Qt::CaseInsensitive);
    connect(completer_, qOverload<const QString&>(&QCompleter::activated), this, [this](const QString& word) {
        QTextCursor cursor = textCursor();
        cursor.movePosition(QTextCursor::Left, QTextCursor::KeepAnchor, int(WordBefore().size()));
        cursor.insertText(word + ' ');
    });
}

QString SqlTextEdit::WordBefore() const
{
    static const QRegularExpression kWord("[A-Za-z]*$");
    return kWord.match(textCursor().block().text().left(textCursor().positionInBlock())).captured();
}

void SqlTextEdit::keyPressEvent(QKeyEvent* event)
{
    const int key = event->key();
    if (completer_->popup()->isVisible() && (key == Qt::Key_Return || key == Qt::Key_Enter || key == Qt::Key_Tab || key == Qt::Key_Escape))
        return event->ignore(); // the list takes it
    const bool asked = key == Qt::Key_Space && event->modifiers() == Qt::ControlModifier;
    if (!asked) QPlainTextEdit::keyPressEvent(event);
    if (!asked && !completer_->popup()->isVisible()) return;
    completer_->setCompletionPrefix(WordBefore());
    QRect place = cursorRect();
    place.setWidth(completer_->popup()->sizeHintForColumn(0) + completer_->popup()->verticalScrollBar()->sizeHint().width());
    completer_->complete(place);
}
