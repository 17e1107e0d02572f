// List rows with a little air between the lines.
#pragma once
#include <QStyledItemDelegate>

constexpr int kRowRoom = 5;

class RoomyRows : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;
    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override
    {
        const QSize usual = QStyledItemDelegate::sizeHint(option, index);
        return {usual.width() + 6, option.fontMetrics.height() + kRowRoom};
    }
};
