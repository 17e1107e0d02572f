#include "controls/rich_edit.h"
#include "richtext/rtf.h"
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QTextEdit>

QString TfwRichEditProperties::DisplayText(const Variant& value, const ValueContext&) const { return PlainTextOfRtf(value.ToText()); }

TfwCustomRichEdit::TfwCustomRichEdit(QWidget* parent)
    : EditOf(parent)
    , area_(new QTextEdit(this))
{
    area_->setFrameShape(QFrame::NoFrame);
    area_->document()->setDocumentMargin(2);
    SetInput(area_);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    connect(area_, &QTextEdit::textChanged, this, [this] {
        if (!showing_) Try([this] { Typed(); });
    });
}

QString TfwCustomRichEdit::Text() const { return area_->toPlainText(); }

void TfwCustomRichEdit::SelectAll() { area_->selectAll(); }

void TfwCustomRichEdit::ShowValue()
{
    Variant shown;
    QString error;
    if (ReadInput(shown, error) && shown == ShownValue()) return; // what was typed here keeps its selection, and can be undone
    const QScopedValueRollback showing(showing_, true);
    ReadRtf(ShownValue().ToText(), *area_->document());
    area_->moveCursor(QTextCursor::Start);
}

bool TfwCustomRichEdit::ReadInput(Variant& value, QString&) const
{
    value = area_->document()->isEmpty() ? Variant() : Variant(WriteRtf(*area_->document()));
    return true;
}

void TfwCustomRichEdit::ApplyLook() { area_->setReadOnly(!CanModify()); }

void TfwCustomRichEdit::ApplyProperties() { area_->setTabChangesFocus(!Active().WantTabs()); }

void TfwCustomRichEdit::CopySelection() { area_->copy(); }

bool TfwCustomRichEdit::HandleKey(QKeyEvent& key)
{
    if (!CanModify()) return false;
    if (key.matches(QKeySequence::Bold))
        area_->setFontWeight(area_->fontWeight() >= QFont::DemiBold ? QFont::Normal : QFont::Bold);
    else if (key.matches(QKeySequence::Italic))
        area_->setFontItalic(!area_->fontItalic());
    else if (key.matches(QKeySequence::Underline))
        area_->setFontUnderline(!area_->fontUnderline());
    else
        return false;
    return true;
}

bool TfwCustomRichEdit::NeedsKey(const QKeyEvent& key) const
{
    return key.key() != Qt::Key_Escape && key.key() != Qt::Key_Backtab && (key.key() != Qt::Key_Tab || Active().WantTabs());
}
