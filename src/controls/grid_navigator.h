// The buttons beside a grid's horizontal scroll bar: moving, inserting, deleting, posting.
#pragma once
#include "controls/grid_options.h"
#include <QWidget>

class QToolButton;
class TfwGridSite;

class GridNavigator : public QWidget {
public:
    explicit GridNavigator(TfwGridSite& site);
    void Refresh(); // which buttons there are, and which can do something now

private:
    void Press(NavigatorButton button);
    TfwGridSite& site_;
    QToolButton* buttons_[kNavigatorButtonCount];
    Bookmark bookmark_ = kNoBookmark;
};
