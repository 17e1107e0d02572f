#include "controls/memo.h"
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QScopedValueRollback>

bool TfwMemoProperties::ReadText(const QString& text, Variant& value, QString& error, const ValueContext& context) const
{
    if (MaxLength() > 0 && text.size() > MaxLength()) { // pasted
        error = QString("Text je delší než %1 znaků.").arg(MaxLength());
        return false;
    }
    return EditProperties::ReadText(text, value, error, context);
}

TfwCustomMemo::TfwCustomMemo(QWidget* parent)
    : EditOf(parent)
    , area_(new QPlainTextEdit(this))
{
    area_->setFrameShape(QFrame::NoFrame);
    area_->document()->setDocumentMargin(2);
    SetInput(area_);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    connect(area_, &QPlainTextEdit::textChanged, this, [this] {
        if (!showing_) Try([this] { Typed(); });
    });
}

QString TfwCustomMemo::Text() const { return area_->toPlainText(); }

void TfwCustomMemo::SetText(const QString& text) { area_->setPlainText(text); }

void TfwCustomMemo::SelectAll() { area_->selectAll(); }

void TfwCustomMemo::ShowValue()
{
    const QScopedValueRollback showing(showing_, true);
    const QString text = Active().DisplayText(ShownValue(), Context());
    if (area_->toPlainText() != text) area_->setPlainText(text);
}

void TfwCustomMemo::ApplyLook() { area_->setReadOnly(!CanModify()); }

void TfwCustomMemo::ApplyProperties()
{
    area_->setLineWrapMode(Active().WordWrap() ? QPlainTextEdit::WidgetWidth : QPlainTextEdit::NoWrap);
    area_->setTabChangesFocus(!Active().WantTabs());
}

void TfwCustomMemo::CopySelection() { area_->copy(); }

bool TfwCustomMemo::NeedsKey(const QKeyEvent& key) const
{
    const bool enter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    if (enter) return Active().WantReturns() && !(key.modifiers() & Qt::ControlModifier); // Ctrl+Enter leaves the cell
    if (key.key() == Qt::Key_Tab) return Active().WantTabs();
    return key.key() != Qt::Key_Escape && key.key() != Qt::Key_Backtab;
}

bool TfwCustomMemo::HandleKey(QKeyEvent& key)
{
    const int most = Active().MaxLength();
    const bool writes = !key.text().isEmpty() && key.text()[0].isPrint();
    return most > 0 && writes && Text().size() >= most && !area_->textCursor().hasSelection();
}
