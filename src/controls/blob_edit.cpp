/*
 * Shows, edits and exchanges pictures and other stored content, and puts editors into popups. A
 * picture's value is the bytes of its file; PictureOf decodes them wherever something is drawn,
 * copied or recognised. The picture editor passes each change through Choose, whether it comes
 * from a file, the clipboard or the menu. The content editor settles the kind in PreparePopup,
 * fills the memo or the picture from the value, and PopupClosed stores what was changed there,
 * relying on the kind found at opening.
 */
#include "controls/blob_edit.h"
#include "base/formats.h"
#include "base/system.h"
#include "controls/glyphs.h"
#include <QApplication>
#include <QBuffer>
#include <QClipboard>
#include <QFile>
#include <QFileDialog>
#include <QHBoxLayout>
#include <QImageReader>
#include <QKeyEvent>
#include <QMenu>
#include <QMouseEvent>
#include <QPainter>
#include <QPixmapCache>
#include <QPlainTextEdit>
#include <QStyle>

namespace {
constexpr char kPictureFiles[] = "Obrázky (*.png *.jpg *.jpeg *.bmp *.gif *.svg);;Všechny soubory (*)";

// Decodes through Qt's pixmap cache, keyed by size and hash, so that repainting a grid doesn't
// decode the same bytes again. Empty or unreadable content gives a null pixmap, which callers take
// for "no picture"; it isn't cached, so unreadable bytes are tried anew on each call.
QPixmap PictureOf(const Variant& value)
{
    const QByteArray content = value.ToBytes();
    if (content.isEmpty()) return {};
    const QString key = QString("blob %1 %2").arg(content.size()).arg(qHash(content));
    QPixmap picture;
    if (QPixmapCache::find(key, &picture)) return picture;
    if (picture.loadFromData(content)) QPixmapCache::insert(key, picture);
    return picture;
}
}

// Pictures

QString TfwImageProperties::DisplayText(const Variant& value, const ValueContext&) const
{
    return value.IsEmpty() ? Caption() : "(obrázek)";
}

void TfwImageProperties::Paint(QPainter& painter, const QRect& cell, const Variant& value, const CellLook& look) const
{
    const QPixmap picture = PictureOf(value);
    if (picture.isNull()) return EditProperties::Paint(painter, cell, value, look);
    // Two pixels stay free on each side. A cell of 104 x 54 leaves 100 x 50: a picture of 200 x 50
    // shrinks to 100 x 25, while one of 40 x 20 keeps its size unless Stretch enlarges it to 100 x
    // 50.
    const QSize room = cell.size() - QSize(4, 4);
    const bool fits = picture.width() <= room.width() && picture.height() <= room.height();
    const QSize size = fits && !Stretch() ? picture.size() : picture.size().scaled(room, Qt::KeepAspectRatio);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(QStyle::alignedRect(Qt::LeftToRight, TextAlignment(look.field), size, cell.adjusted(2, 2, -2, -2)), picture);
}

TfwCustomImage::TfwCustomImage(QWidget* parent)
    : EditOf(parent)
{
    TakeFocus();
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

bool TfwCustomImage::LoadFromFile(const QString& name)
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly)) return Refuse(QString("Soubor „%1“ nelze přečíst.").arg(name));
    const QByteArray content = file.readAll();
    // Decoding is only a test here. The value becomes the file's own bytes, so its format and
    // quality stay as they were.
    if (!QPixmap().loadFromData(content)) return Refuse(QString("Soubor „%1“ není obrázek.").arg(name));
    return Choose(content);
}

void TfwCustomImage::CopySelection()
{
    const QPixmap picture = PictureOf(ShownValue());
    if (!picture.isNull()) QApplication::clipboard()->setPixmap(picture);
}

void TfwCustomImage::Paste()
{
    const QImage picture = QApplication::clipboard()->image();
    if (picture.isNull()) return void(Refuse("Ve schránce není obrázek."));
    // The clipboard hands over pixels and not a file, so they are encoded as PNG, without loss, to
    // get a value of the same sort as a loaded file.
    QByteArray content;
    QBuffer buffer(&content);
    picture.save(&buffer, "PNG");
    Choose(content);
}

void TfwCustomImage::contextMenuEvent(QContextMenuEvent* event)
{
    // A request from the keyboard has no useful pointer position, so the menu opens at the
    // control's lower left corner. The right mouse button is served by MouseOnFace when it is
    // released.
    if (event->reason() == QContextMenuEvent::Keyboard)
        Try([this] { MenuBelow(); });
    else
        EditOf::contextMenuEvent(event);
}

void TfwCustomImage::MenuBelow() { Menu(Input()->mapToGlobal(Input()->rect().bottomLeft())); }

bool TfwCustomImage::HandleKey(QKeyEvent& key)
{
    const bool isEnter = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
    if (isEnter && (key.modifiers() & Qt::ControlModifier)) { // as where an editor has a button
        MenuBelow();
        return true;
    }
    // Copying comes before removal, because CopySelection reads the value that Choose({}) is about
    // to clear. In a read-only control Cut still copies but removes nothing.
    if (key.matches(QKeySequence::Copy) || key.matches(QKeySequence::Cut)) CopySelection();
    const bool removes = key.matches(QKeySequence::Cut) || key.matches(QKeySequence::Delete);
    if (CanModify() && removes) Choose({});
    if (CanModify() && key.matches(QKeySequence::Paste)) Paste();
    // These keys count as handled even when the control may not be modified.
    return removes || key.matches(QKeySequence::Copy) || key.matches(QKeySequence::Paste);
}

bool TfwCustomImage::MouseOnFace(QMouseEvent& event)
{
    if (event.type() == QEvent::MouseButtonRelease && event.button() == Qt::RightButton) Menu(event.globalPosition().toPoint());
    return true;
}

void TfwCustomImage::Menu(const QPoint& at)
{
    const bool there = !ShownValue().IsEmpty(), may = CanModify();
    QMenu menu;
    QAction* copy = menu.addAction(InLanguage("&Kopírovat", "&Copy"));
    QAction* paste = menu.addAction(InLanguage("&Vložit", "&Paste"));
    QAction* remove = menu.addAction(InLanguage("&Odstranit", "&Remove"));
    menu.addSeparator();
    QAction* load = menu.addAction(InLanguage("&Načíst ze souboru…", "&Load from a file…"));
    QAction* save = menu.addAction(InLanguage("&Uložit do souboru…", "&Save to a file…"));
    // Copying and saving need a picture, pasting and loading need the right to modify, and
    // removing needs both.
    for (QAction* action : {copy, save}) action->setEnabled(there);
    for (QAction* action : {paste, load}) action->setEnabled(may);
    remove->setEnabled(there && may);
    const QAction* chosen = menu.exec(at);
    if (chosen == copy) CopySelection();
    if (chosen == paste) Paste();
    if (chosen == remove) Choose({});
    // A dismissed menu returns null, which matches no action and ends here too.
    if (chosen != load && chosen != save) return;
    const QString title =
        chosen == load ? InLanguage("Načíst obrázek", "Load a picture") : InLanguage("Uložit obrázek", "Save the picture");
    QFileDialog dialog(this, title, {}, kPictureFiles);
    if (chosen == load) {
        dialog.setFileMode(QFileDialog::ExistingFile);
        if (dialog.exec()) LoadFromFile(dialog.selectedFiles().constFirst());
        return;
    }
    QByteArray content = ShownValue().ToBytes();
    QBuffer buffer(&content);
    dialog.setAcceptMode(QFileDialog::AcceptSave);
    // The suffix is the format that Qt recognises in the content, for example png, and completes a
    // name typed without one.
    dialog.setDefaultSuffix(QString::fromLatin1(QImageReader(&buffer).format()));
    if (dialog.exec()) Try([&] { WriteFile(dialog.selectedFiles().constFirst(), content); });
}

// Stored content

BlobKind TfwBlobEditProperties::KindOf(const Variant& value, const Field* field) const
{
    // The setting decides first, then the field's type, and only then the value itself. Text is a
    // memo, and so is null without a field; null in a field of another type is Blob. Other values
    // are a picture only if they can be decoded, so this last step can cost a decoding.
    if (BlobEditKind() != BlobKind::Auto) return BlobEditKind();
    if (field && (field->Type() == FieldType::Memo || field->Type() == FieldType::FormattedMemo)) return BlobKind::Memo;
    if (field && field->Type() == FieldType::Graphic) return BlobKind::Pict;
    if (value.GetType() == Variant::Type::Text || (value.IsNull() && !field)) return BlobKind::Memo;
    return !value.IsNull() && !PictureOf(value).isNull() ? BlobKind::Pict : BlobKind::Blob;
}

QString TfwBlobEditProperties::DisplayText(const Variant& value, const ValueContext& context) const
{
    if (value.IsEmpty()) return {};
    const BlobKind kind = KindOf(value, context.field);
    // Line breaks and runs of blanks become single blanks, so that a long text fits on one line.
    return kind == BlobKind::Memo ? value.ToText().simplified() : kind == BlobKind::Pict ? "(obrázek)" : "(data)";
}

QIcon TfwBlobEditProperties::ValueIcon(const Variant& value) const
{
    if (value.IsEmpty()) return {};
    // No field is at hand, so only the setting and the value decide.
    const BlobKind kind = KindOf(value, nullptr);
    return kind == BlobKind::Memo ? TextGlyph() : kind == BlobKind::Pict ? PictureGlyph() : QIcon();
}

QWidget* TfwCustomBlobEdit::PopupContent()
{
    // The panel is built once with both editors in it; PreparePopup shows the one that suits the
    // value and hides the other.
    if (panel_) return panel_;
    panel_ = new QWidget(this);
    panel_->hide();
    auto* row = new QHBoxLayout(panel_);
    row->setContentsMargins(0, 0, 0, 0);
    memo_ = new QPlainTextEdit(panel_);
    memo_->setFrameShape(QFrame::NoFrame);
    image_ = new TfwImage(panel_);
    row->addWidget(memo_);
    row->addWidget(image_);
    return panel_;
}

bool TfwCustomBlobEdit::PreparePopup()
{
    PopupContent();
    kind_ = Active().KindOf(ShownValue(), CurrentField());
    memo_->setVisible(kind_ == BlobKind::Memo);
    image_->setVisible(kind_ == BlobKind::Pict);
    memo_->setReadOnly(!CanModify());
    image_->GetProperties().ReadOnly = !CanModify();
    panel_->setFocusProxy(kind_ == BlobKind::Memo ? static_cast<QWidget*>(memo_) : image_);
    // Setting the text also clears the document's modified flag, so PopupClosed sees only what the
    // user changed after this.
    if (kind_ == BlobKind::Memo) memo_->setPlainText(ShownValue().ToText());
    if (kind_ == BlobKind::Pict) image_->SetEditValue(ShownValue());
    // Other kinds have no editor in the panel, so false is returned for them.
    return kind_ == BlobKind::Memo || kind_ == BlobKind::Pict;
}

void TfwCustomBlobEdit::PopupClosed()
{
    if (!CanModify()) return;
    if (kind_ == BlobKind::Memo && memo_->document()->isModified()) { // not by comparing: it may have shown other line ends
        const QString text = memo_->toPlainText();
        // A text that was emptied is stored as null and not as an empty string.
        Choose(text.isEmpty() ? Variant() : Variant(text));
    }
    // The inner editor has to post its pending value before it is compared. An unchanged picture
    // isn't chosen again.
    if (kind_ == BlobKind::Pict && image_->PostEditValue() && !image_->EditValue().IsSame(ShownValue())) Choose(image_->EditValue());
}

// Any control

QWidget* PopupEdit::PopupContent()
{
    if (!frame_) {
        frame_ = new QWidget(this);
        frame_->hide();
        auto* row = new QHBoxLayout(frame_);
        row->setContentsMargins(0, 0, 0, 0);
    }
    return frame_;
}

// The control moves into the popup at once, so that it does not stand on the form.
void PopupEdit::ApplyProperties()
{
    CustomDropDownEdit::ApplyProperties();
    QWidget* control = Settings().PopupControl();
    // PopupContent also creates frame_ on its first call, which the lines below depend on. A
    // control that already stands in the frame is left alone, so repeated calls do no harm.
    if (!control || control->parentWidget() == PopupContent()) return;
    frame_->layout()->addWidget(control);
    frame_->setFocusProxy(control);
    control->show();
}

bool PopupEdit::PreparePopup()
{
    ApplyProperties(); // a shared control comes back from another editor's popup
    // Without a control there is nothing to open, and the null pointer becomes false.
    return Settings().PopupControl();
}
