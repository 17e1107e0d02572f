/*
 * Moves the user's settings between the struct and the main window's section of the settings file,
 * and hands the two confirmations to the database object after loading as well as on saving.
 */
#include "shell/main_settings.h"
#include "core/db.h"
#include "core/tools.h"

namespace {
constexpr char kSection[] = "frmKorvatMain"; // the main window's name
}

MainSettings MainSettings::Load()
{
    const auto flag = [](const char* key, bool usual) { return GetTools().ReadIniValue(kSection, key, usual).ToBool(usual); };
    MainSettings settings;
    settings.initShowStartPanel = flag("InitShowStartPanel", true);
    settings.launchOnStartup = GetTools().ReadIniValue(kSection, "LaunchOnStartup").ToText();
    settings.closeConfirm = flag("CloseConfirm", true);
    settings.directOpenExport = flag("ExportGridDirectOpenExport", true);
    settings.showExitToolButton = flag("ShowExitToolBtn", false);
    // These two take their defaults from the database object, so they are read before
    // TellDatabase() overwrites what it holds.
    settings.confirmEdit = flag("ViewConfirmEdit", GetDB().GetConfirmSave());
    settings.confirmDelete = flag("ViewConfirmDelete", GetDB().GetConfirmDelete());
    settings.TellDatabase();
    return settings;
}

void MainSettings::TellDatabase() const
{
    GetDBSys().SetConfirmSave(confirmEdit);
    GetDBSys().SetConfirmDelete(confirmDelete);
}

void MainSettings::Save() const
{
    // Comes before the write, so that the running program follows the new values whatever becomes
    // of the file.
    TellDatabase();
    GetTools().WriteIniValues(kSection,
        {{"InitShowStartPanel", initShowStartPanel}, {"CloseConfirm", closeConfirm}, {"ExportGridDirectOpenExport", directOpenExport},
            {"ViewConfirmEdit", confirmEdit}, {"ViewConfirmDelete", confirmDelete}, {"LaunchOnStartup", launchOnStartup},
            {"ShowExitToolBtn", showExitToolButton}},
        IniErrors::Show);
}
