/*
 * Holds one value, shows it in an inner input widget and carries the user's changes to a data
 * field or a grid cell. Typing and picking both pass BeginChange, which asks for permission;
 * PostEditValue then reads and validates, and Accept stores. A refusal keeps the typed text, with
 * modified_ still set, and marks the error. value_ is what is stored, chosen_ a picked value that
 * waits to be posted, and busy_ keeps the editor from reloading during its own writes. The input
 * must be set before the editor is bound, since loading a record works on it.
 */
#include "controls/custom_edit.h"
#include "controls/edit_buttons.h"
#include "controls/number_edit.h"
#include "controls/page_control.h"
#include <QApplication>
#include <QClipboard>
#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QPainter>
#include <QPlainTextEdit>
#include <QScopedValueRollback>
#include <QTextEdit>
#include <QToolTip>
#include <QWheelEvent>
#include <algorithm>

namespace {
constexpr int kErrorShownMs = 8000;
const QColor kFrameColor(0xB4, 0xBA, 0xC2);
const QColor kErrorColor(0xC8, 0x32, 0x2B);

bool IsEnter(const QKeyEvent& key) { return key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter; }
bool DeletesWord(const QKeyEvent& key) { return key.key() == Qt::Key_Delete && key.modifiers() == Qt::ControlModifier; }
bool IsTab(const QKeyEvent& key) { return key.key() == Qt::Key_Tab || key.key() == Qt::Key_Backtab; }

// Then a refused value waits there: taking the focus back would bring its window forward against what the user did.
bool IsBehindAnotherWindow(const QWidget& edit)
{
    const QWidget* part = &edit;
    while (part && !qobject_cast<const QMdiSubWindow*>(part)) part = part->parentWidget();
    // An editor outside any MDI window has no frame here and counts as not behind.
    const auto* const frame = qobject_cast<const QMdiSubWindow*>(part);
    return frame && frame->mdiArea() && frame->mdiArea()->currentSubWindow() != frame;
}

// What is refused may stand on a page that the user has left: there nobody would look for it.
void GoBackTo(const CustomEdit& edit)
{
    if (!edit.isEnabled() || IsBehindAnotherWindow(edit)) return;
    ShowPageOf(edit);
    // Still hidden after its page was brought forward means that something else hides it; then the
    // focus stays where it is.
    if (edit.isVisible()) edit.Input()->setFocus(Qt::OtherFocusReason);
}

// The record may be another one: undoing must not bring the last one's text into it.
void EndHistory(QWidget& input)
{
    if (auto* const line = qobject_cast<QLineEdit*>(&input); line && line->isUndoAvailable()) {
        // setText drops the undo history but also the selection and the caret, so they are noted
        // first and put back. selectionStart is -1 when nothing is selected; then only the caret
        // has to return.
        const int selected = line->selectionStart(), length = line->selectionLength(), caret = line->cursorPosition();
        line->setText(line->text());
        selected < 0 ? line->setCursorPosition(caret) : line->setSelection(selected, length);
    }
    if (auto* const area = qobject_cast<QPlainTextEdit*>(&input)) area->document()->clearUndoRedoStacks();
    if (auto* const area = qobject_cast<QTextEdit*>(&input)) area->document()->clearUndoRedoStacks();
}

// Digits that are typed replace it as a whole: they must not lengthen what the user hasn't typed.
bool IsAmount(const EditProperties& properties) { return dynamic_cast<const NumberProperties*>(&properties); }

// Focus that goes to a popup, a menu or another program comes back: the user has not left the editor.
bool IsLeaving(Qt::FocusReason reason)
{
    return reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason && reason != Qt::MenuBarFocusReason;
}
}

CustomEdit::CustomEdit(QWidget* parent, std::unique_ptr<EditProperties> properties)
    : QWidget(parent)
    , own_(std::move(properties))
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(2, 2, 2, 2);
    row->setSpacing(0);
    buttons_ = new EditButtonBox(this);
    // Goes through Try, so that an Error from a button's handler shows at this editor and doesn't
    // escape into the event loop.
    buttons_->OnClick = [this](int index) { Try([&] { ButtonClicked(index); }); };
    row->addWidget(buttons_);
}

CustomEdit::~CustomEdit()
{
    // QWidget deletes the input only after this body, and its last events must not reach an editor
    // that is half gone. The properties may live longer than the editor and hold a callback with
    // its pointer, so they have to forget it.
    if (input_) input_->removeEventFilter(this);
    if (watched_) watched_->Forget(this);
}

QString CustomEdit::ClassName() const { return "TfwCustomEdit"; }

void CustomEdit::Start()
{
    PropertiesChanged();
    ShowValue();
}

// Ties the inner widget to the editor: its events pass eventFilter first, and focus given to the
// editor goes on to it. It stands before the buttons and takes the spare width. The cast relies on
// the layout that the constructor made.
void CustomEdit::SetInput(QWidget* input)
{
    input_ = input;
    input->installEventFilter(this);
    setFocusProxy(input);
    setFocusPolicy(input->focusPolicy());
    static_cast<QHBoxLayout*>(layout())->insertWidget(0, input, 1);
}

// Properties

EditProperties& CustomEdit::ActiveProperties() const { return shared_ ? *shared_ : item_ ? item_->GetProperties() : *own_; }

void CustomEdit::SetRepositoryItem(EditRepositoryItem* item)
{
    if (item_ == item) return;
    if (item_) item_->disconnect(this);
    item_ = item;
    // Queued, so that the properties are worked out again after the item's destruction has ended,
    // not in the midst of it.
    if (item)
        connect(
            item, &QObject::destroyed, this, [this] { PropertiesChanged(); }, Qt::QueuedConnection);
    PropertiesChanged();
}

// Runs when another properties object comes into effect and also whenever the current one reports
// a change. Only in the first case does the listening move over, from the old object to the new
// one.
void CustomEdit::PropertiesChanged()
{
    EditProperties* now = &ActiveProperties();
    if (watched_ != now) {
        if (watched_) watched_->Forget(this);
        watched_ = now;
        now->Listen(this, [this] { PropertiesChanged(); });
    }
    std::vector<EditButton> buttons = now->Buttons();
    if (!buttons.empty() && buttons[0].kind == EditButton::Kind::DropDown) buttons[0].glyph = now->ButtonGlyph();
    buttons_->SetButtons(buttons);
    ApplyProperties();
    UpdateAccessStyle();
    // While the user is typing, a change of properties must not overwrite the text.
    if (!modified_) ShowValue();
}

// Value

const Field* CustomEdit::CurrentField() const
{
    if (binding_) return binding_->GetField();
    // An editor in a cell looks its field up by name at each call and so holds no pointer to a
    // Field.
    return cellData_ ? cellData_->FindField(cellField_) : nullptr;
}

QString CustomEdit::Text() const { return ActiveProperties().DisplayText(ShownValue(), Context()); }

bool CustomEdit::ReadInput(Variant& value, QString& error) const { return ActiveProperties().ReadText(Text(), value, error, Context()); }

// Asks the host and the data for permission at the first change only; until the value is posted or
// dropped, later changes pass at once. modified_ is set last, so a refusal on the way leaves the
// editor unmodified.
bool CustomEdit::BeginChange()
{
    if (modified_) return true;
    if (!CanModify()) return false;
    // Putting the record into edit mode can report a data change back to this editor. Without
    // busy_, LoadFromField would then replace the first typed character with the old value.
    const QScopedValueRollback busy(busy_, true);
    if (host_ && !host_->BeginInPlaceEdit(*this)) return false;
    if (binding_) {
        if (!binding_->Edit()) return false;
        binding_->Modify();
    }
    modified_ = true;
    return true;
}

bool CustomEdit::Typed()
{
    if (!BeginChange()) {
        // The input already shows what was typed; this puts the stored value back.
        ShowValue();
        return false;
    }
    // From here on the text counts, no longer an item picked before.
    chosen_.reset();
    ClearError();
    ActiveProperties().OnChange(*this);
    return true;
}

// Keeps the picked value itself in chosen_, as its text need not lead back to it. False means that
// the change wasn't allowed or, with ImmediatePost, that the value was refused.
bool CustomEdit::Choose(const Variant& value)
{
    if (!BeginChange()) {
        ShowValue();
        return false;
    }
    chosen_ = value;
    ClearError();
    ShowValue();
    if (focused_) SelectAll(); // typing replaces it
    ActiveProperties().OnChange(*this);
    return !ActiveProperties().ImmediatePost() || PostEditValue();
}

// True when nothing is left to post, also if nothing was changed. After a refusal modified_ and
// the input stay as they are, so that the user can correct the text and the next call checks it
// again. Errors thrown on the way count as refusals; a SilentAbort refuses without any message.
bool CustomEdit::PostEditValue()
{
    if (!modified_) return true;
    Variant value;
    QString error;
    bool bad = false;
    try {
        // A picked value skips the reading of text, but not OnValidate.
        if (chosen_)
            value = *chosen_;
        else if (!ReadInput(value, error))
            return Refuse(error);
        ActiveProperties().OnValidate(*this, value, error, bad);
        return bad ? Refuse(error.isEmpty() ? "Hodnota není platná." : error) : Accept(value);
    } catch (const Error& e) {
        return Refuse(e.Text());
    } catch (const SilentAbort&) {
        return Refuse({});
    }
}

bool CustomEdit::Accept(const Variant& value)
{
    // Store replaces value_, so the old one is kept for the comparison below.
    const Variant old = value_;
    QString error;
    if (!Store(value, error)) return Refuse(error);
    modified_ = false;
    chosen_.reset();
    ClearError();
    // Shown again even after plain typing: the text gets its proper format, and the field may have
    // altered the value.
    ShowValue();
    // Posting the same value again raises no event.
    if (!value_.IsSame(old)) ActiveProperties().OnEditValueChanged(*this);
    return true;
}

// The field comes first, then the host, and value_ only when neither refused. busy_ is set because
// writing the field reports a data change, which would reload this editor in the middle of
// storing.
bool CustomEdit::Store(const Variant& value, QString& error)
{
    const QScopedValueRollback busy(busy_, true);
    Field* field = binding_ ? binding_->GetField() : nullptr;
    if (field && !WriteField(*field, value, error)) return false;
    if (host_ && !host_->StoreInPlace(*this, value, error)) return false;
    value_ = field ? field->Value() : value; // the field may have rounded or completed it
    return true;
}

// Sets the value from the program, without reading the input and without OnValidate. If the bound
// record can't be edited, the value is dropped and the field's own is shown.
void CustomEdit::SetEditValue(const Variant& value)
{
    if (binding_ && !(binding_->CanModify() && binding_->Edit())) return LoadFromField();
    Accept(value);
}

void CustomEdit::LoadFromField()
{
    if (busy_) return;
    Field* const field = binding_->GetField();
    // A field without a label of its own takes the editor's caption.
    if (field && field->DisplayLabel.isEmpty()) field->DisplayLabel = FieldCaption;
    const Variant old = value_;
    value_ = field ? field->Value() : Variant();
    EndHistory(*input_);
    // What was typed but not posted is given up here: the field's value wins.
    modified_ = false;
    chosen_.reset();
    ClearError();
    UpdateAccessStyle();
    ShowValue();
    if (focused_ && IsAmount(ActiveProperties())) SelectAll(); // of the next record, say
    if (field && !value_.IsSame(old)) ActiveProperties().OnEditValueChanged(*this); // without data nothing was changed by anybody
}

// Goes back to the last stored value. The data set isn't touched, so a record that went into edit
// mode stays in it.
void CustomEdit::Reset()
{
    modified_ = false;
    chosen_.reset();
    ClearError();
    ShowValue();
}

// Takes over a value that is already stored elsewhere: it writes nothing and raises no event. What
// the user is typing goes first.
void CustomEdit::ShowStored(const Variant& value)
{
    if (modified_ || busy_ || value.IsSame(value_)) return;
    value_ = value;
    ShowValue();
    if (focused_) SelectAll();
}

void CustomEdit::BindTo(DataSource* source, const QString& field)
{
    if (!binding_) Bind();
    // The name goes before the source, so that the new source isn't asked for the old field.
    binding_->SetFieldName(field);
    binding_->SetSource(source);
    LoadFromField();
}

void CustomEdit::Bind()
{
    binding_ = std::make_unique<FieldDataLink>();
    binding_->Owner = this;
    binding_->OnDataChange = [this] { LoadFromField(); };
    binding_->OnActiveChange = [this] { LoadFromField(); };
    binding_->OnEditingChange = [this] { UpdateAccessStyle(); };
    binding_->OnUpdateData = [this] {
        // An exception is the way to stop whoever asks for the data: a plain return would let the
        // refused value pass as posted.
        if (PostEditValue()) return;
        // Queued, because the throw below has to unwind first; the focus moves when that is over.
        QMetaObject::invokeMethod(
            this, [this] { GoBackTo(*this); }, Qt::QueuedConnection);
        throw Error(error_.isEmpty() ? "Hodnota není platná." : error_);
    };
}

// Brings the ways a field can refuse down to false with a text. The text is empty after a
// SilentAbort, and the caller then refuses without a message.
bool CustomEdit::WriteField(Field& field, const Variant& value, QString& error)
{
    try {
        if (field.SetValue(value)) return true;
        error = "Hodnota není platná.";
    } catch (const Error& e) {
        error = e.Text();
    } catch (const SilentAbort&) {
        error.clear();
    }
    return false;
}

// Errors

bool CustomEdit::Refuse(const QString& error)
{
    // An empty error also replaces an earlier one, so the red frame goes. The result is false in
    // each case, so that callers can return it directly.
    error_ = error;
    if (!error.isEmpty() && isVisible()) QToolTip::showText(mapToGlobal(QPoint(0, height() / 2)), error, this, {}, kErrorShownMs);
    update();
    return false;
}

void CustomEdit::ClearError()
{
    // The tooltip is shared by the whole program; without an error here, hiding it would take away
    // somebody else's.
    if (error_.isEmpty()) return;
    error_.clear();
    QToolTip::hideText();
    update();
}

// For actions started by events, where nobody above could handle the exception. A SilentAbort ends
// the action and leaves the error as it was; exceptions of other kinds pass through.
void CustomEdit::Try(const std::function<void()>& action)
{
    try {
        action();
    } catch (const Error& e) {
        Refuse(e.Text());
    } catch (const SilentAbort&) {
    }
}

// Access and look

void CustomEdit::SetAccess(AccessFlags flags)
{
    access_ = flags;
    // Only hides: getting faVisible back doesn't show the editor again here.
    if (!(flags & faVisible)) hide();
    if (OnAccessChanged) OnAccessChanged(*this);
    UpdateAccessStyle();
}

void CustomEdit::SetStyle(const TfwStyle& mandatory)
{
    if (!HasFrame()) return; // boxes, labels and bars look the same whatever the access
    style_.Override.Assign(mandatory);
    UpdateAccessStyle();
}

bool CustomEdit::CanModify() const
{
    const EditProperties& properties = ActiveProperties();
    // In a cell the access of the column's properties counts, not the flags set on this editor.
    const AccessFlags flags = host_ ? GetPropertiesAccess(&properties) : access_;
    return !(flags & faReadOnly) && !properties.ReadOnly() && (!host_ || host_->MayTypeInPlace()) && (!binding_ || binding_->CanModify());
}

void CustomEdit::UpdateAccessStyle()
{
    style_.Follow(access_, ActiveProperties().ReadOnly());
    // Can run before SetInput has been called.
    if (!input_) return;
    QPalette colors = palette();
    const QColor back = Background();
    const QColor text = style_.GetTextColor(colors.color(QPalette::Active, QPalette::Text));
    for (const auto role : {QPalette::Base, QPalette::Window}) colors.setColor(role, back);
    // The disabled group keeps its own text colour, while the background above goes to all groups.
    for (const auto group : {QPalette::Active, QPalette::Inactive}) {
        colors.setColor(group, QPalette::Text, text);
        colors.setColor(group, QPalette::WindowText, text);
    }
    input_->setPalette(colors);
    input_->setFont(style_.GetFont(font()));
    ApplyLook();
    update();
}

QColor CustomEdit::Background() const
{
    return isEnabled() ? style_.GetColor(palette().color(QPalette::Active, QPalette::Base)) : kReadOnlyColor;
}

void CustomEdit::paintEvent(QPaintEvent*)
{
    if (!HasFrame()) return;
    QPainter painter(this);
    // In a cell only the background is filled, without a frame.
    if (host_) {
        painter.fillRect(rect(), Background());
        return;
    }
    painter.setRenderHint(QPainter::Antialiasing);
    // An error outranks the focus, so a refused value stays red also while the user is in it.
    painter.setPen(!error_.isEmpty() ? kErrorColor : focused_ ? palette().color(QPalette::Highlight) : kFrameColor);
    painter.setBrush(Background());
    // Half a pixel inwards puts the thin line on pixel centres; on whole coordinates antialiasing
    // would spread it over two rows. A width of 100 is drawn from 0.5 to 99.5.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 2.5, 2.5);
}

QSize CustomEdit::sizeHint() const
{
    return {fontMetrics().averageCharWidth() * 18 + buttons_->sizeHint().width(), fontMetrics().height() * Lines() + 8};
}

QSize CustomEdit::minimumSizeHint() const { return {buttons_->sizeHint().width() + 20, fontMetrics().height() + 8}; }

void CustomEdit::changeEvent(QEvent* event)
{
    if (input_ && (event->type() == QEvent::EnabledChange || event->type() == QEvent::FontChange)) UpdateAccessStyle();
    QWidget::changeEvent(event);
}

// Input

void CustomEdit::ButtonClicked(int index) { ActiveProperties().OnButtonClick(*this, index); }

bool CustomEdit::PressEllipsis()
{
    const std::vector<EditButton> buttons = ActiveProperties().Buttons();
    const auto found = std::ranges::find_if(
        buttons, [](const EditButton& button) { return button.kind == EditButton::Kind::Ellipsis && button.visible && button.enabled; });
    if (found == buttons.end()) return false;
    // The index counts hidden buttons too, as it refers to the full list from the properties.
    ButtonClicked(int(found - buttons.begin()));
    return true;
}

void CustomEdit::Enter(Qt::FocusReason reason)
{
    if (!error_.isEmpty()) // a question in front took the reason away
        QMetaObject::invokeMethod(
            this, [this] { Refuse(QString(error_)); }, Qt::QueuedConnection);
    // The focus comes back from a popup, a menu or another program: Leave did not run, so this is
    // no new entry and OnEnter stays silent.
    if (focused_) {
        const bool isDeselected = reason == Qt::MenuBarFocusReason; // other menus act on what is selected
        if (isDeselected && !modified_ && IsAmount(ActiveProperties())) SelectAll();
        return;
    }
    focused_ = true;
    update();
    if (modified_) return; // back after a refusal: what was typed stays
    Entered();
    if (OnEnter) OnEnter(*this);
}

void CustomEdit::Leave()
{
    if (!focused_) return;
    // The list closes before posting, so that anything its closing changes is still posted.
    SetDroppedDown(false);
    const bool accepted = PostEditValue();
    focused_ = false;
    update();
    if (!accepted) {
        static bool returning = false; // of two refused values one has the focus, the other waits in its red frame
        if (returning) return;
        // Runs after the focus change has ended. While it moves the focus back, the editor that
        // loses it may refuse its value as well; returning then keeps that one from asking for the
        // focus too, or the two would pull it to and fro.
        const auto back = [this] {
            const QScopedValueRollback returns(returning, true);
            // The value may have been reset or reloaded in the meantime; then there is nothing to
            // come back for.
            if (modified_) GoBackTo(*this);
        };
        QMetaObject::invokeMethod(this, back, Qt::QueuedConnection);
        return;
    }
    ClearError();
    Left();
    if (OnExit) OnExit(*this);
}

// While a dialog is in front the program may give the focus to a neighbour: then nobody comes back here.
void CustomEdit::AwaitReturn()
{
    // At most one wait is active, however often the window loses the focus.
    disconnect(away_);
    away_ = connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        // No focus at all, or focus in another window, means that the user isn't back yet.
        if (!now || now->window() != window()) return;
        disconnect(away_);
        const auto leave = [this] {
            // Focus in the editor itself or in a part of it isn't leaving, nor is an open list.
            if (!DroppedDown() && !isAncestorOf(QApplication::focusWidget())) Try([this] { Leave(); });
        };
        QMetaObject::invokeMethod(this, leave, Qt::QueuedConnection); // others hear of the new focus too, and checking may ask something
    });
}

// Tab, Enter, Escape and the vertical keys belong to the grid while the list is closed. With the
// list open every key stays here; Left and Right stay in both cases.
bool CustomEdit::NeedsKey(const QKeyEvent& key) const
{
    const bool forGrid = IsTab(key) || IsEnter(key) || key.key() == Qt::Key_Escape || key.key() == Qt::Key_Up || key.key() == Qt::Key_Down
        || key.key() == Qt::Key_PageUp || key.key() == Qt::Key_PageDown;
    return DroppedDown() || !forGrid;
}

// True means that the key is used up and the input won't see it. The order matters: the clear key,
// cutting and the ellipsis button come before the editor's own HandleKey, and the host gets only
// what is left.
bool CustomEdit::KeyPressed(QKeyEvent& key)
{
    // The keypad flag is taken out, so that keys there count like the others. A ClearKey of 0
    // stands for none.
    const int pressed = key.key() | int(key.modifiers() & ~Qt::KeypadModifier);
    if (pressed == ActiveProperties().ClearKey() && pressed != 0) {
        if (CanModify()) Choose({});
        return true;
    }
    // Where nothing may be changed, cutting still copies.
    if (key.matches(QKeySequence::Cut) && !CanModify()) {
        CopySelection();
        return true;
    }
    if (IsEnter(key) && (key.modifiers() & ~Qt::KeypadModifier) == Qt::ControlModifier && PressEllipsis()) return true;
    const bool pastesNothing = key.matches(QKeySequence::Paste) && QApplication::clipboard()->text().trimmed().isEmpty();
    if (pastesNothing && HoldsText()) return true; // it would take away what is selected
    if (HandleKey(key)) return true;
    if (host_ && !modified_ && DeletesWord(key)) return host_->InPlaceKey(*this, key); // the row: nothing was typed here
    // Where only a list's texts stand, or nothing may be changed, there is no word to delete; but the key means no record either.
    if (DeletesWord(key) && HoldsText() && !(CanModify() && input_->testAttribute(Qt::WA_InputMethodEnabled))) return true;
    if (host_ && !NeedsKey(key)) return host_->InPlaceKey(*this, key);
    if ((key.modifiers() & Qt::ControlModifier) && (key.key() == Qt::Key_Up || key.key() == Qt::Key_Down)) {
        // Being ignored although the filter returns true, the event goes on to the parent widgets
        // and skips the input.
        key.ignore(); // the form steps from control to control by them; a line of text would keep them
        return true;
    }
    // Without changes Escape, Tab and Enter go on as usual; so the first Escape undoes the typing
    // and only the next one reaches the form.
    if (!modified_) return false;
    if (key.key() == Qt::Key_Escape) {
        Reset();
        SelectAll();
        return true;
    }
    const bool checks = IsTab(key) || (IsEnter(key) && ActiveProperties().ValidateOnEnter() && !NeedsEnter());
    // The key is held back only when the value is refused; after a successful post it goes on and
    // moves the focus.
    return checks && !PostEditValue();
}

bool CustomEdit::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != input_) return false;
    bool used = false;
    // Exceptions must not run through Qt's event handling. If one is caught, used remains false
    // unless it was set before.
    Try([&] {
        switch (event->type()) {
        case QEvent::FocusIn: Enter(static_cast<QFocusEvent*>(event)->reason()); break;
        case QEvent::FocusOut:
            if (const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason(); IsLeaving(reason))
                Leave();
            else if (reason == Qt::ActiveWindowFocusReason)
                AwaitReturn();
            break;
        case QEvent::ShortcutOverride: // in a text the key deletes a word, not the record
            used = HoldsText() && !(host_ && !modified_) && DeletesWord(*static_cast<QKeyEvent*>(event));
            // Accepting the override makes Qt deliver the key as an ordinary key press and not run
            // a shortcut on it.
            if (used) event->accept();
            break;
        case QEvent::KeyPress: used = KeyPressed(*static_cast<QKeyEvent*>(event)); break;
        case QEvent::ContextMenu:
            // The menu key in an unchanged cell means the grid's menu; once something is typed,
            // the input's own menu opens.
            used = host_ && !modified_ && static_cast<QContextMenuEvent*>(event)->reason() == QContextMenuEvent::Keyboard;
            if (used) host_->InPlaceMenuKey(*this);
            break;
        case QEvent::Wheel: used = HandleWheel(*static_cast<QWheelEvent*>(event)); break;
        case QEvent::MouseButtonRelease:
            // The host is only told: used stays false, so the input gets the release as well.
            if (host_) host_->InPlaceMouseUp(*this, *static_cast<QMouseEvent*>(event));
            break;
        case QEvent::MouseButtonDblClick:
            used = (host_ && host_->InPlaceDoubleClick(*this)) || HandleDoubleClick();
            if (!used && OnDoubleClick) OnDoubleClick(*this);
            break;
        default: break;
        }
    });
    return used;
}

// Makes an editor for a grid cell. It works on the caller's properties object, not on a copy, and
// reports to the host in place of a data binding. Host, field and value have to be set before
// PropertiesChanged, which works out the access from them and shows the value.
CustomEdit* CreateInPlaceEdit(EditProperties& properties, InPlaceHost& host, const Field* field, const Variant& value, QWidget* parent)
{
    CustomEdit* edit = properties.CreateEdit(parent);
    edit->shared_ = &properties;
    edit->host_ = &host;
    if (field) {
        edit->cellData_ = &field->GetDataSet();
        edit->cellField_ = field->Name();
    }
    edit->value_ = value;
    edit->access_ = GetPropertiesAccess(&properties) | faVisible;
    edit->layout()->setContentsMargins(2, 0, 0, 0);
    edit->PropertiesChanged();
    return edit;
}
