// Names between hash signs.
#include "core/tools.h"

namespace {

bool IsMacroChar(QChar c) { return c.isLetterOrNumber() || QStringView(u"_%*+").contains(c); }

// The next macro from `from` on: its name, with `at` on its first hash sign; empty when there is none.
QString FindMacro(const QString& text, qsizetype from, qsizetype& at)
{
    // Every hash sign is tried as an opening one, also one that has just failed as a closing one.
    // In "#a b#c#" the first stops at the space, the second gives the name c.
    for (at = text.indexOf('#', from); at >= 0; at = text.indexOf('#', at + 1)) {
        qsizetype end = at + 1;
        while (end < text.size() && IsMacroChar(text[end])) ++end;
        if (end > at + 1 && end < text.size() && text[end] == '#') return text.mid(at + 1, end - at - 1);
    }
    return {};
}

}

// In "x#A#y" the macro is at 1, so copying goes on from 1+1+2=4, at the y. A replacement isn't
// searched for macros again. Where the callback answers false, the macro stays as it was written.
QString ReplaceMacros(const QString& text, const std::function<bool(const QString& name, QString& value)>& value)
{
    QString result;
    qsizetype from = 0, at = 0;
    for (QString name = FindMacro(text, 0, at); !name.isEmpty(); name = FindMacro(text, from, at)) {
        result += QStringView(text).mid(from, at - from);
        from = at + name.size() + 2;
        QString replacement;
        result += value(name, replacement) ? replacement : '#' + name + '#';
    }
    return result + text.mid(from);
}

QStringList CollectMacroNames(const QString& text)
{
    QStringList names;
    ReplaceMacros(text, [&](const QString& name, QString&) {
        // The first spelling of a name is kept, in order of appearance.
        if (!names.contains(name, Qt::CaseInsensitive)) names.append(name);
        return false;
    });
    return names;
}
