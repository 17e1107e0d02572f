// Panels at the left edge of the work area, opened by their tabs. They stand beside the screens, or, hidden automatically, lie
// over them until something else is clicked.
#pragma once
#include <QFrame>

class QStackedWidget;
class QTabBar;
class QToolButton;

class TfwSidePanels : public QFrame {
public:
    TfwSidePanels(QWidget* work, QWidget* parent); // `work` fills the rest
    ~TfwSidePanels() override;
    void AddPanel(const QString& caption, QWidget* panel);
    bool IsAutoHide() const { return autoHide_; }
    void SetAutoHide(bool autoHide);
    void OpenPanel(int index);
    void ClosePanel();
    void HideAutoHidePanels();
    int OpenIndex() const; // -1: closed

private:
    void Arrange();
    void TabClicked(int index);
    void FocusMoved(const QWidget* to);
    void resizeEvent(QResizeEvent* event) override;
    bool eventFilter(QObject* receiver, QEvent* event) override;

    QTabBar* tabs_;
    class QSplitter* sides_; // panel and work area
    QFrame* frame_; // heading and panels
    class QLabel* heading_;
    QToolButton* pin_;
    QStackedWidget* panels_;
    QWidget* work_;
    bool autoHide_ = false;
};
