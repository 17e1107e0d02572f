// The panel Start: the user's favourite actions, a click runs one.
#pragma once
#include <QWidget>
#include <functional>

class IfwMainActions;
class QLabel;
class TfwSideBar;

class TfwStartPanelForm : public QWidget {
public:
    TfwStartPanelForm(IfwMainActions& actions, std::function<void(const QString& name)> run, QWidget* parent = nullptr);
    void Reload(); // after entries were shown or hidden
    std::function<void()> OnCustomized; // after the dialog "Přizpůsobit..."

private:
    void Customize();
    IfwMainActions& actions_;
    TfwSideBar* SideBar;
    QLabel* empty_;
};
