#include "payroll/registers/report_settings.h"
#include "core/app.h"

IniFile GetReportsIni() { return IniFile(QStringLiteral("%1Reports_%2.ini").arg(GetApp().GetIniPath(), GetApp().GetUserLogin())); }
