// A flat list of actions with their pictures: a click or Enter runs one.
#pragma once
#include "shell/favourites.h"
#include <QListWidget>
#include <functional>

class IfwMainActions;

class TfwSideBar : public QListWidget {
public:
    explicit TfwSideBar(QWidget* parent = nullptr);
    void AddItem(const TfwSideBarItemData& data);
    QStringList Names() const; // of the actions, from the top
    std::function<void(const QString& name)> OnExecute;
    // Within and between such lists, within one also by Ctrl and arrows. A double click or Enter is for OnExecute then.
    void AllowDragging();
    void TakeItem(TfwSideBar& from, int row); // the current one of that list, or of this one

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void Execute(const QListWidgetItem* item);
};

// Those candidates that are actions of the main window and can be seen.
std::vector<TfwSideBarItemData> VisibleCandidates(IfwMainActions& actions);
