// Pages behind tabs, each tab in its own colour; and tabs without pages.
#pragma once
#include "controls/access.h"
#include <QScrollArea>
#include <QTabBar>
#include <QTabWidget>
#include <functional>

class TfwPageControl;

class TfwTabSheet : public QWidget {
public:
    explicit TfwTabSheet(QWidget* parent = nullptr);
    QString Caption() const { return caption_; }
    void SetCaption(const QString& caption);
    QColor TabColor() const { return tabColor_; } // invalid: the usual one
    void SetTabColor(const QColor& color);
    bool TabVisible() const { return tabVisible_ && !isDenied_; }
    void SetTabVisible(bool visible);
    void Deny(); // hidden for good: the user has no right to it
    TfwPageControl* PageControl() const { return control_; }
    void SetPageControl(TfwPageControl* control); // moves behind its last page; nullptr takes the sheet out
    qint64 Tag = 0;

private:
    friend class TfwPageControl;
    void ShowTab();
    TfwPageControl* control_ = nullptr;
    QString caption_;
    QColor tabColor_;
    bool tabVisible_ = true, isDenied_ = false;
};

// A tab bar that asks for each tab's colour.
class FwTabBar : public QTabBar {
public:
    using QTabBar::QTabBar;
    std::function<QColor(int)> TabColor;
    int TabWidth = 0; // of all; 0: as their texts need

protected:
    void paintEvent(QPaintEvent*) override;
    QSize tabSizeHint(int index) const override;
};

class TfwPageControl : public QTabWidget {
public:
    explicit TfwPageControl(QWidget* parent = nullptr);
    TfwTabSheet* GetActivePage() const { return GetPage(currentIndex()); }
    void SetActivePage(TfwTabSheet* page) { setCurrentWidget(page); }
    TfwTabSheet* GetPage(int index) const; // nullptr when there is none
    int PageCount() const { return count(); }
    void GoToPage(int index); // as the user does; asked while the present page is still shown, so that what was refused can be mended there
    bool HideTabs() const { return hideTabs_; }
    void SetHideTabs(bool hide); // for pages that code switches: the control takes no focus then
    void SetTabWidth(int width); // of all; 0: as their texts need
    bool JoinsInnerPages = false; // by keyboard its next page comes behind the last one of a control within

    std::function<void(TfwPageControl&)> OnChange;
    // Whether another page may be shown; false keeps the present one.
    std::function<bool(TfwPageControl&, TfwTabSheet& next)> OnPageChanging;

protected:
    void paintEvent(QPaintEvent*) override;

private:
    void CurrentChanged(int index);
    void FollowClick();
    bool MayLeaveFor(int index);
    int WhereToStay() const; // when the page that was asked for has no tab
    int shown_ = -1;
    bool isAsked_ = false; // already, whether the page may be left
    bool clicked_ = false; // by the mouse: the focus goes to the page
    bool hideTabs_ = false;
};

class TfwTabControl : public FwTabBar {
public:
    explicit TfwTabControl(QWidget* parent = nullptr);
    void SetTabs(const QStringList& tabs);
    int TabIndex() const { return currentIndex(); }
    void SetTabIndex(int index) { setCurrentIndex(index); }
    std::function<void(TfwTabControl&)> OnChange;
};

// Fills a page, and scrolls what is higher than its room; it follows the focus, and fields never get lower than a line.
class PageArea : public QScrollArea {
public:
    explicit PageArea(QWidget* page);
};

void ShowPageOf(const QWidget& control); // and the pages round it, as far as users choose them
void FocusFirstEditor(QWidget& panel); // of those that can be used; headings of pages are none

// 20 steps of 240 lighter or darker, towards the middle.
QColor ShiftLuminance(const QColor& color);
