/*
 * Reads settings that must be filled in, and explains to the user which one is missing.
 */
#include "exports/global_settings.h"
#include "base/error.h"
#include "core/app.h"
#include "core/db.h"

constexpr int kGlobalVariables = 14;

QString RequireSetting(GlobalSetting setting)
{
    // A value of spaces alone counts as missing.
    const QString value = GetApp().GetParam(kGlobalVariables, int(setting)).ToText().trimmed();
    if (value.isEmpty()) throw Error(WhyMissing(setting));
    return value;
}

QString WhyMissing(GlobalSetting setting)
{
    // MAX returns a row even for an unknown code; the caption is null then.
    const Variant caption = GetDB().Value("SELECT MAX(paramDesc) FROM _Params WHERE paramGroup=@group AND paramCode=@code",
        {{"group", kGlobalVariables}, {"code", int(setting)}});
    return QStringLiteral("Není vyplněno: %1.\r\n\r\nVyplní to správce programu v okně \"Nastavení\" na straně \"Globální proměnné\".")
        .arg(caption.ToText());
}
