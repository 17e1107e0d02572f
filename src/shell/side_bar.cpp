#include "shell/side_bar.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include "shell/main_form.h"
#include <QApplication>
#include <QBasicTimer>
#include <QDropEvent>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QStyledItemDelegate>

namespace {

constexpr int kNameRole = Qt::UserRole;

QIcon IconOf(const TfwSideBarItemData& data)
{
    QPixmap stored;
    if (!data.icon.isEmpty() && stored.loadFromData(data.icon)) return QIcon(stored);
    const QIcon own = GetPicture(data.name);
    return own.isNull() ? GetPicture("favourites") : own;
}

// The second click of a double click would run the action again, or land in the window that it has opened.
class SecondClick final : public QObject {
public:
    void Drop()
    {
        qApp->installEventFilter(this);
        wait_.start(QApplication::doubleClickInterval(), this);
    }

private:
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::MouseButtonDblClick) return isHeld_ = true;
        if (event->type() != QEvent::MouseButtonRelease || !isHeld_) return false;
        End();
        return true;
    }
    void timerEvent(QTimerEvent*) override
    {
        if (!isHeld_) End();
    }
    void End()
    {
        isHeld_ = false;
        wait_.stop();
        qApp->removeEventFilter(this);
    }
    QBasicTimer wait_;
    bool isHeld_ = false;
};

// Tall rows. The current one is marked from edge to edge, and only where Enter would run it.
class SideBarRows : public QStyledItemDelegate {
    using QStyledItemDelegate::QStyledItemDelegate;
    void initStyleOption(QStyleOptionViewItem* option, const QModelIndex& index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        option->state.setFlag(QStyle::State_Selected, option->state & QStyle::State_HasFocus);
        option->state.setFlag(QStyle::State_HasFocus, false);
        option->showDecorationSelected = true;
    }
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        return {QStyledItemDelegate::sizeHint(option, index).width(), option.fontMetrics.height() * 2};
    }
};

}

TfwSideBar::TfwSideBar(QWidget* parent)
    : QListWidget(parent)
{
    setFrameShape(QFrame::NoFrame);
    setPalette(QApplication::palette("QMenu")); // marks its rows as menus do
    setItemDelegate(new SideBarRows(this));
    setIconSize(QSize(fontMetrics().height() * 5 / 4, fontMetrics().height() * 5 / 4));
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setTextElideMode(Qt::ElideRight);
}

void TfwSideBar::AddItem(const TfwSideBarItemData& data)
{
    auto* item = new QListWidgetItem(IconOf(data), QString(data.caption.isEmpty() ? data.name : data.caption).remove('&'), this);
    item->setToolTip(data.hint);
    item->setData(kNameRole, data.name);
    item->setFlags(item->flags() & ~Qt::ItemIsDropEnabled); // others are dropped between the rows
}

QStringList TfwSideBar::Names() const
{
    QStringList names;
    for (int row = 0; row < count(); ++row) names.append(item(row)->data(kNameRole).toString());
    return names;
}

void TfwSideBar::AllowDragging()
{
    setDragDropMode(DragDrop);
    setFrameShape(QFrame::StyledPanel);
}

void TfwSideBar::TakeItem(TfwSideBar& from, int row)
{
    if (from.currentRow() < 0) return;
    insertItem(row, from.takeItem(from.currentRow()));
    setCurrentRow(row);
}

// The item itself moves: a copy would have no picture.
void TfwSideBar::dropEvent(QDropEvent* event)
{
    auto* from = dynamic_cast<TfwSideBar*>(event->source());
    if (!from || from->currentRow() < 0) return;
    const QModelIndex over = indexAt(event->position().toPoint());
    int row = over.isValid() ? over.row() + (dropIndicatorPosition() == BelowItem) : count();
    if (from == this && from->currentRow() < row) --row;
    TakeItem(*from, row);
    setFocus();
    event->setDropAction(Qt::CopyAction); // the source has nothing left to remove
    event->accept();
    stopAutoScroll();
    setState(NoState);
    viewport()->update();
}

void TfwSideBar::Execute(const QListWidgetItem* item)
{
    if (!item || !OnExecute) return;
    const QString name = item->data(kNameRole).toString();
    Guarded([&] { OnExecute(name); });
}

void TfwSideBar::keyPressEvent(QKeyEvent* event)
{
    const bool runs = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter || event->key() == Qt::Key_Space;
    const int step = event->key() == Qt::Key_Up ? -1 : event->key() == Qt::Key_Down ? 1 : 0;
    if (runs)
        Execute(currentItem());
    else if (step && currentItem() && event->modifiers() == Qt::ControlModifier && dragDropMode() != NoDragDrop)
        TakeItem(*this, qBound(0, currentRow() + step, count() - 1));
    else
        QListWidget::keyPressEvent(event);
}

void TfwSideBar::mouseReleaseEvent(QMouseEvent* event)
{
    QListWidget::mouseReleaseEvent(event);
    if (event->button() != Qt::LeftButton || dragDropMode() != NoDragDrop || !itemAt(event->pos())) return;
    static SecondClick second;
    Execute(itemAt(event->pos()));
    second.Drop();
}

void TfwSideBar::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (dragDropMode() != NoDragDrop) Execute(itemAt(event->pos()));
}

std::vector<TfwSideBarItemData> VisibleCandidates(IfwMainActions& actions)
{
    std::vector<TfwSideBarItemData> candidates = ReadCandidates();
    std::erase_if(candidates, [&](const TfwSideBarItemData& data) {
        const IfwAction* action = actions.GetAction(data.name, true);
        return !action || !action->GetVisible();
    });
    return candidates;
}
