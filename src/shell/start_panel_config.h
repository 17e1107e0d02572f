// Which actions stand in the panel Start: of the user himself, or of the user or group whose id is given.
#pragma once
#include "shell/dialog.h"
#include "shell/side_bar.h"

class TfrmStartPanelConfig : public ShellDialog {
public:
    TfrmStartPanelConfig(IfwMainActions& actions, const QString& holder, QWidget* parent = nullptr);
    void ShowDefaultButton(bool enabled); // "Set default": the list of the user's groups

private:
    void Fill(const QStringList& selected);
    void Save();
    TfwSideBar* AddBar(const QString& name, const QString& caption);

    QString holder_;
    std::vector<TfwSideBarItemData> candidates_;
    QStringList before_;
    class QHBoxLayout* lists_;
    TfwSideBar *barHidden_, *barSelected_;
    QAbstractButton* btnDefault_;
};
