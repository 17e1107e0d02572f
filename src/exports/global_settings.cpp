#include "exports/global_settings.h"
#include "base/error.h"
#include "core/app.h"
#include "core/db.h"

QString RequireSetting(GlobalSetting setting)
{
    constexpr int kGroup = 14;
    const QString value = GetApp().GetParam(kGroup, int(setting)).ToText().trimmed();
    if (!value.isEmpty()) return value;
    const Variant caption = GetDB().Value(
        "SELECT MAX(paramDesc) FROM _Params WHERE paramGroup=@group AND paramCode=@code", {{"group", kGroup}, {"code", int(setting)}});
    throw Error(QStringLiteral("Není vyplněno: %1.\r\n\r\nVyplní to správce programu v okně \"Nastavení\" na straně \"Globální proměnné\".")
                    .arg(caption.ToText()));
}
