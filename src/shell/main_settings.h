// What each user sets for the whole program: page "Výchozí" of the settings dialog. Kept in his settings file.
#pragma once
#include <QString>

struct MainSettings {
    bool initShowStartPanel = true; // open the panel Start at first
    QString launchOnStartup; // name of the action that runs after the start
    bool closeConfirm = true;
    bool directOpenExport = true;
    bool showExitToolButton = false;
    bool confirmEdit = true, confirmDelete = true; // kept by the database object while the program runs

    static MainSettings Load();
    void Save() const;

private:
    void TellDatabase() const;
};
