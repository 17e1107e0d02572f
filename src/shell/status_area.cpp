#include "shell/status_area.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/db.h"
#include "shell/image_list.h"
#include <QLabel>

TfwStatusArea::TfwStatusArea(QWidget* parent)
    : QStatusBar(parent)
{
    setObjectName("stbMain");
    setSizeGripEnabled(false);
    setStyleSheet("QStatusBar::item{border:0}");
    picture_ = AddPanel("picture", {});
    status_ = AddPanel("status", {});
    status_->setTextFormat(Qt::PlainText);
    AddPanel("database", GetDB().GetServerName() + '-' + GetDB().GetDatabaseName());
    AddPanel("user", GetApp().GetUserName());
    date_ = AddPanel("date", {});
    constexpr int kMinute = 60000;
    const auto showDate = [this] { date_->setText(Formats::Current().FormatDateTime(DateTime::Now(), "ddddd")); };
    minute_.callOnTimeout(this, showDate);
    minute_.start(kMinute);
    showDate();
    ShowStatus();
}

QLabel* TfwStatusArea::AddPanel(const char* name, const QString& text)
{
    auto* panel = new QLabel(text, this);
    panel->setObjectName(name);
    panel->setTextFormat(Qt::PlainText);
    panel->setToolTip(text);
    const int room = fontMetrics().averageCharWidth();
    panel->setContentsMargins(room, 2, room, 2);
    addPermanentWidget(panel);
    return panel;
}

void TfwStatusArea::SetStatusText(const QString& text)
{
    text_ = text;
    ShowStatus();
}

void TfwStatusArea::SetStatusImage(const TfwImageList& images, int index)
{
    const int side = fontMetrics().height();
    image_ = images.At(index).pixmap(QSize(side, side), devicePixelRatio());
    ShowStatus();
}

// A long text is cut, so that the hint and the other panels keep their room.
void TfwStatusArea::ShowStatus()
{
    picture_->setPixmap(image_);
    picture_->setVisible(!image_.isNull());
    status_->setText(fontMetrics().elidedText(text_, Qt::ElideRight, width() / 3));
    status_->setToolTip(text_);
    status_->setVisible(!text_.isEmpty());
}

void TfwStatusArea::resizeEvent(QResizeEvent* event)
{
    QStatusBar::resizeEvent(event);
    ShowStatus();
}
