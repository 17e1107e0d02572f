// The main window's status bar: hint, a screen's own picture and text, database, user, date and time.
#pragma once
#include "shell/main_form.h"
#include "shell/status_bar.h"
#include <QPixmap>

class TfwStatusArea : public TfwStatusBar, public IfwMainStatus {
public:
    explicit TfwStatusArea(QWidget* parent);
    QPixmap GetStatusImage() const override { return image_; }
    QString GetStatusText() const override { return Panel(kStatus).Text(); }
    void SetStatusText(const QString& text) override;
    void SetStatusImage(const TfwImageList& images, int index) override;

private:
    enum { kHint, kStatus };
    void AddTextPanel(const QString& text, Qt::Alignment alignment);
    void PaintStatus(QPainter& painter, const QRect& rect);
    void Arrange();
    void resizeEvent(QResizeEvent* event) override;
    void changeEvent(QEvent* event) override;
    QPixmap image_;
};
