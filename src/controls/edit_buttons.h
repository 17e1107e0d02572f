// The small flat buttons at the right end of an editor.
#pragma once
#include "controls/edit_properties.h"
#include <QWidget>

class EditButtonBox : public QWidget {
public:
    explicit EditButtonBox(QWidget* parent);
    void SetButtons(const std::vector<EditButton>& buttons);
    std::function<void(int)> OnClick;
    QRect ButtonRect(int index) const;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent*) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void leaveEvent(QEvent*) override;
    bool event(QEvent* event) override;

private:
    int ButtonAt(const QPoint& point) const; // -1: none
    bool IsLowerHalf(int index) const; // a down arrow stands under its up arrow
    int WidthOf(const EditButton& button) const;
    void PaintButton(QPainter& painter, const QRect& rect, const EditButton& button) const;
    std::vector<EditButton> buttons_;
    int hot_ = -1;
    int pressed_ = -1;
};
