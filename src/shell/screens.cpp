/*
 * Answers a request to open a screen with just a message.
 */
#include "shell/screens.h"
#include "core/observer.h"

// OpenContainer also lands here unless overridden.
void IfwScreens::OpenForm(const QString&, bool)
{
    FwMessageDlg(QStringLiteral("Tato část programu zatím není k dispozici."), DialogType::Information);
}
