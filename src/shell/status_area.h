// The status bar: hint, a screen's own picture and text, database, user and date.
#pragma once
#include "shell/main_form.h"
#include <QPixmap>
#include <QStatusBar>
#include <QTimer>

class QLabel;

class TfwStatusArea : public QStatusBar, public IfwMainStatus {
public:
    explicit TfwStatusArea(QWidget* parent);
    QPixmap GetStatusImage() const override { return image_; }
    QString GetStatusText() const override { return text_; }
    void SetStatusText(const QString& text) override;
    void SetStatusImage(const TfwImageList& images, int index) override;

private:
    QLabel* AddPanel(const char* name, const QString& text);
    void ShowStatus();
    void resizeEvent(QResizeEvent* event) override;
    QLabel *picture_, *status_, *date_;
    QPixmap image_;
    QString text_;
    QTimer minute_;
};
