#include "controls/drop_down_edit.h"
#include "controls/pick_list.h"
#include <QApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QScreen>
#include <QSizeGrip>
#include <QVBoxLayout>
#include <QWindow>

namespace {
constexpr int kPopupFrame = 1;

template <typename T> T Setting(const EditProperties& properties, const char* name, T fallback)
{
    const auto* found = dynamic_cast<const Property<T>*>(properties.Find(QString::fromLatin1(name)));
    return found ? (*found)() : fallback;
}
}

class CustomDropDownEdit::Popup : public QFrame {
public:
    explicit Popup(CustomDropDownEdit& edit)
        : QFrame(&edit, Qt::Popup)
        , edit_(edit)
    {
        setFrameShape(QFrame::Box);
        QPalette colors = QApplication::palette();
        colors.setColor(QPalette::WindowText, QColor(0x9A, 0xA2, 0xAC));
        setPalette(colors);
        auto* column = new QVBoxLayout(this);
        column->setContentsMargins(0, 0, 0, 0);
        column->setSpacing(0);
        QWidget* content = edit.PopupContent();
        content->setPalette(QApplication::palette());
        column->addWidget(content, 1);
        grip_ = new QSizeGrip(this);
        column->addWidget(grip_, 0, Qt::AlignRight | Qt::AlignBottom);
        content->show();
        edit.Input()->installEventFilter(this);
    }
    int SetSizeable(bool sizeable) // the height that the grip takes
    {
        grip_->setVisible(sizeable);
        return sizeable ? grip_->sizeHint().height() : 0;
    }

protected:
    void keyPressEvent(QKeyEvent* key) override
    {
        edit_.Try([&] {
            const bool alt = key->modifiers() & Qt::AltModifier;
            if (key->key() == Qt::Key_Escape) edit_.PopupCancelled();
            if (key->key() == Qt::Key_Escape || key->key() == Qt::Key_F4 || (alt && key->key() == Qt::Key_Up))
                edit_.SetDroppedDown(false);
            else if (!edit_.PopupKey(*key) && !edit_.ContentTakesKeys())
                edit_.ForwardKey(*key);
        });
    }
    void mousePressEvent(QMouseEvent* event) override
    {
        // A press on the editor itself only closes; it must not open the list again.
        const QPoint place = edit_.mapFromGlobal(event->globalPosition().toPoint());
        if (edit_.rect().contains(place)) setAttribute(Qt::WA_NoMouseReplay);
        QFrame::mousePressEvent(event);
    }
    void hideEvent(QHideEvent* event) override
    {
        QFrame::hideEvent(event);
        QApplication::inputMethod()->update(Qt::ImQueryAll);
        edit_.Try([&] { edit_.Closed(); });
    }
    void showEvent(QShowEvent* event) override
    {
        windowHandle()->installEventFilter(this);
        QFrame::showEvent(event);
    }
    // Letters of several keys, "ˇ" and "n", come to the editor, whose window holds the keyboard; they are for what has the focus here.
    // Keys that a busy program reads when this has closed may still come here; they are for the editor's window.
    bool eventFilter(QObject* watched, QEvent* event) override
    {
        const bool isKey = event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease;
        if (watched == windowHandle()) return isKey && !isVisible() && QApplication::sendEvent(edit_.window()->windowHandle(), event);
        const bool composes = event->type() == QEvent::InputMethod || event->type() == QEvent::InputMethodQuery;
        QWidget* const taker = composes && isVisible() ? focusWidget() : nullptr;
        return taker ? QApplication::sendEvent(taker, event) : QFrame::eventFilter(watched, event);
    }

private:
    CustomDropDownEdit& edit_;
    QSizeGrip* grip_;
};

bool CustomDropDownEdit::DroppedDown() const { return popup_ && popup_->isVisible(); }

void CustomDropDownEdit::SetDroppedDown(bool open)
{
    if (open == DroppedDown()) return;
    if (open)
        Open();
    else
        popup_->hide();
}

// A form listens at its editor, also when a repository item brings the settings. Those of an editor in a cell are a copy of its column's.
void CustomDropDownEdit::Tell(Event<CustomEdit&> EditProperties::*event)
{
    if (!InPlace()) (OwnProperties().*event)(*this);
    if (&ActiveProperties() != &OwnProperties()) (ActiveProperties().*event)(*this);
}

void CustomDropDownEdit::Open()
{
    if (!MayDropDown()) return;
    Tell(&EditProperties::OnInitPopup);
    if (!PreparePopup()) {
        Tell(&EditProperties::OnCloseUp); // every opening that was announced is also ended
        return;
    }
    if (!popup_) popup_ = new Popup(*this);
    const int gripHeight = popup_->SetSizeable(Setting(ActiveProperties(), "DropDownSizeable", false));
    const QSize wanted = PopupSize();
    const int givenWidth = Setting(ActiveProperties(), "PopupWidth", 0), givenHeight = Setting(ActiveProperties(), "PopupHeight", 0);
    QRect place(mapToGlobal(QPoint(0, height())),
        QSize(givenWidth > 0 ? givenWidth : std::max(width(), wanted.width() + 2 * kPopupFrame),
            givenHeight > 0 ? givenHeight : wanted.height() + 2 * kPopupFrame + gripHeight));
    const QRect screen = this->screen()->availableGeometry();
    const int below = screen.bottom() + 1 - place.top(), above = mapToGlobal(QPoint()).y() - screen.top();
    const bool isAbove = place.height() > below && above > below;
    const int least = popup_->minimumSizeHint().height(); // of a calendar; lists scroll
    place.setSize({std::min(place.width(), screen.width()), std::min(place.height(), std::max(isAbove ? above : below, least))});
    if (isAbove) place.moveBottom(mapToGlobal(QPoint()).y() - 1);
    place.moveTo(std::max(screen.left(), std::min(place.left(), screen.right() + 1 - place.width())),
        std::max(screen.top(), std::min(place.top(), screen.bottom() + 1 - place.height())));
    popup_->setAttribute(Qt::WA_NoMouseReplay, false);
    popup_->setGeometry(place);
    popup_->show();
    // The system hands keys to the window that held the keyboard when they were pressed. A busy program reads them later, when this list
    // may be gone, and they with it: so the editor's window holds it. Qt still brings them here while the list is open.
    if (QWindow* const lasting = window()->windowHandle()) lasting->setKeyboardGrabEnabled(true);
    if (ContentTakesKeys()) PopupContent()->setFocus(Qt::PopupFocusReason);
    QApplication::inputMethod()->update(Qt::ImQueryAll);
}

void CustomDropDownEdit::Closed()
{
    PopupClosed();
    Tell(&EditProperties::OnCloseUp);
    update();
}

void CustomDropDownEdit::ClosePopup()
{
    if (DroppedDown()) popup_->hide();
    if (!Input()->hasFocus() && isVisible() && !InPlace()) Input()->setFocus(Qt::PopupFocusReason);
}

void CustomDropDownEdit::ForwardKey(QKeyEvent& key) { QApplication::sendEvent(Input(), &key); }

void CustomDropDownEdit::ButtonClicked(int index)
{
    const auto& buttons = ActiveProperties().Buttons();
    if (index == 0 && (buttons[0].kind == EditButton::Kind::DropDown || buttons[0].kind == EditButton::Kind::Glyph)) {
        if (!IsFocused()) Input()->setFocus(Qt::MouseFocusReason);
        SetDroppedDown(!DroppedDown());
    }
    CustomTextEdit::ButtonClicked(index);
}

bool CustomDropDownEdit::HandleKey(QKeyEvent& key)
{
    const bool alt = key.modifiers() & Qt::AltModifier;
    const bool opens = (key.key() == Qt::Key_F4 && !alt) || (alt && key.key() == Qt::Key_Down);
    if (!opens || DroppedDown()) return false;
    SetDroppedDown(true);
    return true;
}

// Lists

PickList& ListDropDownEdit::List()
{
    if (!list_) {
        list_ = new PickList(this);
        list_->hide();
        list_->OnPick = [this](int row) { Try([&] { Picked(row); }); };
    }
    return *list_;
}

QWidget* ListDropDownEdit::PopupContent() { return &List(); }

bool ListDropDownEdit::PreparePopup()
{
    FillList(List());
    return !List().Rows().empty() || EmptyListOpens();
}

QSize ListDropDownEdit::PopupSize()
{
    const int rows = std::min(int(List().Rows().size()), Setting(ActiveProperties(), "DropDownRows", 8));
    return {List().NeededWidth(), List().HeightFor(rows)};
}

bool ListDropDownEdit::PopupKey(QKeyEvent& key)
{
    switch (key.key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
        static_cast<QObject&>(List()).event(&key); // sendEvent would bring it back here at the list's end
        return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
        if (List().Current() >= 0)
            Picked(List().Current());
        else
            SetDroppedDown(false);
        if (InPlace() && !DroppedDown()) ForwardKey(key); // to the next cell, as Tab does
        return true;
    default: return false;
    }
}
