#include "shell/screens.h"
#include "core/observer.h"

namespace {
void TellNotAvailable() { FwMessageDlg(QStringLiteral("Tato část programu zatím není k dispozici."), DialogType::Information); }
}

void IfwScreens::OpenForm(const QString&, bool) { TellNotAvailable(); }
void IfwScreens::ShowSettings(MainSettings&, const std::function<void()>&) { TellNotAvailable(); }
void IfwScreens::ShowSystemInfo() { TellNotAvailable(); }
