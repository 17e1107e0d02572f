/*
 * Splits each word at its first colon and offers it to AcceptParam, which puts known names into
 * fields and sends the others to the bag. Known names match in any letter case, and a repeated one
 * overwrites the earlier value.
 */
#include "shell/exe_params.h"
#include "base/system.h"

bool TfwExeParams::Parse(const QStringList& words)
{
    for (const QString& word : words) {
        const qsizetype colon = word.indexOf(':');
        // Without a colon, left(-1) gives the whole word. "Action:a:b" has the value "a:b".
        const QString name = word.left(colon).trimmed(), value = colon < 0 ? QString() : word.mid(colon + 1);
        if (AcceptParam(name, value)) bag_.SetValue(name, value);
    }
    return IsValid();
}

bool TfwCoreExeParams::AcceptParam(const QString& name, const QString& value)
{
    const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    const auto number = [&](int fallback) {
        bool ok = false;
        const int read = value.toInt(&ok);
        return ok ? read : fallback;
    };
    if (is("User"))
        user = value;
    else if (is("Action"))
        action = value;
    else if (is("DbId"))
        database = number(-1);
    else if (is("DomainLogin"))
        domainLogin = TfwDomainInfo::IsDomainAccountOfOtherMachine();
    else if (is("Lang"))
        language = number(0);
    else
        return true;
    return false;
}

// "DbId:0" counts as given, "Lang:0" doesn't, and words that only fill the bag leave this false.
bool TfwCoreExeParams::IsValid() const { return !user.isEmpty() || domainLogin || !action.isEmpty() || language > 0 || database != -1; }
