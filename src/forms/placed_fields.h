// Captions and editors that stand below each other, or where an administrator put them.
#pragma once
#include <QWidget>

class PlacedFields : public QWidget {
public:
    using QWidget::QWidget;
    // `place` says what differs from the usual: "left:180;top:40;width:300;height:90", in pixels of a screen with usual letters.
    void Add(const QString& caption, QWidget& editor, const QString& place = {});
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

private:
    int rows_ = 0;
};
