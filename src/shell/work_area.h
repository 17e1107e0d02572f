// Where the screens lie; empty, it shows the program's mark.
#pragma once
#include <QMdiArea>

class TfwWorkArea : public QMdiArea {
public:
    explicit TfwWorkArea(QWidget* parent);

private:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    QPixmap watermark_;
};
