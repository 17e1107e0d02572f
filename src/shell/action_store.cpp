/*
 * Loads the actions from the database and keeps them in two kinds: main actions, made once for the
 * window, and patterns, from which each screen gets its own child actions. Load has to run first;
 * SetBuiltIn then attaches functions to main actions, and HideMissing hides those whose target
 * isn't there. Executing a main action ends in Dispatch, a child action in RunChild. Their
 * handlers refer to entries of actions_ and patterns_, so these must stay in place while the
 * actions live.
 */
#include "shell/action_store.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "shell/action_commands.h"
#include "shell/image_list.h"
#include "shell/screens.h"
#include "shell/standard_actions.h"
#include <QRegularExpression>
#include <QWidget>
#include <algorithm>

namespace {

constexpr int kChildGroup = 2;
// These stay usable even if the database denies the right, so that a user can always leave the
// program and find help.
constexpr const char* kNeverRestricted[] = {"actModulesMenu", "actExit", "actHelpMenu", "actHelp", "actAbout"};

// Makes a hint of a menu caption: "&Open..." becomes "Open".
QString WithoutDots(QString caption)
{
    static const QRegularExpression dots(QStringLiteral("\\.+$"));
    return caption.remove(dots).remove('&');
}

}

TfwActionStore::TfwActionStore(TfwImageList& images, QWidget& window, QMdiArea& area)
    : images_(images)
    , window_(window)
    , area_(area)
{
}

void TfwActionStore::Load()
{
    // noRight is 1 if a valid right object guards the action and none of the user's groups holds a
    // valid right to it. An action without a right object is thus free to all. For an action that
    // writes, a read-only right doesn't count.
    const ResultSet rows =
        GetDB()
            .Run("SELECT "
                 "A.actName,A.actGroup,A.actType,A.actHotKey,A.actIcon16,A.actSystem,A.actWrites,A.actExtInfo,L.lntShortText,L.lntLongText,"
                 "CASE WHEN EXISTS (SELECT * FROM _RightObjects WHERE rig_obtID=6 AND rigValid<>0 AND rigObjectID=A.actID) AND NOT EXISTS "
                 "(SELECT * "
                 "FROM _RightObjects R INNER JOIN _UsrGrpRights U ON R.rigID=U.ugr_rigID INNER JOIN _Users2Groups G ON "
                 "U.ugr_usgID=G.u2g_usgID WHERE "
                 "G.u2gUser_usgID=@user AND R.rig_obtID=6 AND R.rigObjectID=A.actID AND G.u2gValid<>0 AND U.ugrValid<>0 AND R.rigValid<>0 "
                 "AND (A.actWrites=0 OR U.ugrReadOnly=0)) "
                 "THEN 1 "
                 "ELSE 0 END AS noRight FROM _Actions A LEFT JOIN _LangText L ON lnt_obtID=6 AND lnt_lngID=@language AND "
                 "A.actID=L.lntObjectID "
                 "WHERE A.actGroup IN (1,2,3,4) AND A.actValid<>0 ORDER BY A.actName",
                {{"user", GetApp().GetUserID()}, {"language", GetApp().GetLanguageID()}})
            .sets.at(0);
    const bool isAdmin = GetApp().IsAdmin();
    for (int row = 0; row < rows.Rows(); ++row) {
        const auto value = [&](const char* column) { return rows.At(row, rows.Find(QLatin1StringView(column))); };
        Pattern pattern;
        pattern.name = value("actName").ToText().trimmed();
        pattern.caption = value("lntShortText").ToText().trimmed();
        if (pattern.caption.isEmpty()) pattern.caption = pattern.name;
        pattern.hint = value("lntLongText").ToText().trimmed();
        if (pattern.hint.isEmpty()) pattern.hint = WithoutDots(pattern.caption);
        pattern.extInfo = value("actExtInfo").ToText().trimmed();
        pattern.shortcut = QKeySequence::fromString(value("actHotKey").ToText().trimmed(), QKeySequence::PortableText);
        pattern.type = int(value("actType").ToInt());
        pattern.system = value("actSystem").ToBool();
        pattern.writes = value("actWrites").ToBool();
        const QByteArray icon = value("actIcon16").ToBytes();
        // An icon that is missing or can't be added gives a negative index, and the picture is
        // then chosen by name.
        pattern.imageIndex = icon.isEmpty() ? -1 : images_.Add(icon);
        if (pattern.imageIndex < 0) pattern.imageIndex = PictureOf(pattern.name);

        const int group = int(value("actGroup").ToInt());
        if (pattern.name.isEmpty())
            AddProblem(QStringLiteral("Akce bez názvu"));
        else if (group == kChildGroup)
            patterns_.push_back(pattern);
        else
            AddMainAction(pattern, group, !isAdmin && value("noRight").ToBool());
    }
    // Screens rely on these child actions. One that isn't stored is reported and replaced by a
    // plain pattern with its name as caption, so that it can still be found.
    for (const QString& needed : QString::fromLatin1(kNeededChildActions).split(' ')) {
        const bool known = std::any_of(
            patterns_.begin(), patterns_.end(), [&](const Pattern& p) { return p.name.compare(needed, Qt::CaseInsensitive) == 0; });
        if (known) continue;
        AddProblem(MissingAction(needed).Text());
        patterns_.push_back({.name = needed, .caption = needed, .hint = needed, .imageIndex = PictureOf(needed), .system = true});
    }
    // For administrators restrictions_ stays empty, which means no limits.
    if (!isAdmin) LoadRestrictions();
}

std::unique_ptr<TfwAction> TfwActionStore::MakeAction(const Pattern& pattern, QObject* parent) const
{
    auto action = std::make_unique<TfwAction>(pattern.name, images_, parent);
    action->setText(pattern.caption);
    const QString key = pattern.shortcut.toString(QKeySequence::NativeText);
    // With a shortcut the tool tip shows it too, as in "Save (Ctrl+S)".
    action->setToolTip(key.isEmpty() ? pattern.hint : pattern.hint + " (" + key + ')');
    action->setStatusTip(pattern.hint);
    action->setShortcut(pattern.shortcut);
    action->SetImageIndex(pattern.imageIndex);
    return action;
}

void TfwActionStore::AddMainAction(const Pattern& pattern, int group, bool noRight)
{
    // The first action of a name wins; a further one is reported and dropped.
    if (Find(pattern.name)) {
        AddProblem(QStringLiteral("Akce '%1' je uložena vícekrát.").arg(pattern.name));
        return;
    }
    // The window is passed as the parent, and the store keeps a plain pointer.
    TfwAction* action = MakeAction(pattern, &window_).release();
    TfwActionInfoEx& info = actions_[pattern.name];
    info.action = action;
    info.extInfo = pattern.extInfo;
    info.system = pattern.system;
    info.type = pattern.type;
    info.group = group;
    info.noRight = noRight;
    // Holds a reference to the entry in actions_, not a copy, so a function set later by
    // SetBuiltIn is found when the action runs.
    action->OnExecute = [this, &info](TfwAction&) { Dispatch(info); };
    // Hiding is for the eye; Dispatch tests the right again on running.
    if (IsRestricted(info)) {
        action->setVisible(false);
        action->setEnabled(false);
    }
    window_.addAction(action); // shortcuts work without a menu
}

// Call it after Load: a name not found gets a hidden, disabled action in its place, and a stored
// one loaded later would be dropped as a duplicate. The problem is reported, and later calls still
// find an action.
void TfwActionStore::SetBuiltIn(const QString& name, std::function<void()> run)
{
    if (!Find(name)) {
        AddProblem(MissingAction(name).Text());
        AddMainAction({.name = name, .caption = name, .hint = name, .imageIndex = PictureOf(name), .system = true}, 3, false);
        TfwAction& standIn = *Find(name)->action;
        standIn.setVisible(false);
        standIn.setEnabled(false);
    }
    // An empty function leaves an earlier one as it is.
    if (run) Find(name)->builtIn = std::move(run);
}

// Call it once the functions of Screens() are set, as it hides what has none at that moment.
// Nothing here shows an action again.
void TfwActionStore::HideMissing()
{
    const auto leadsNowhere = [this](const QString& name, const TfwActionInfoEx& info) {
        const std::pair<const char*, bool> fromAbove[] = {{"actConfig", bool(Screens().ShowSettings)},
            {"actSystemInfo", bool(Screens().ShowSystemInfo)}, {"actDescribeForm", bool(Screens().DescribeScreen)},
            {"actFormMetadata", bool(Screens().EditDescription)}};
        // For these four the function alone decides, whatever type is stored.
        for (const auto& [action, isThere] : fromAbove)
            if (name.compare(QLatin1StringView(action), Qt::CaseInsensitive) == 0) return !isThere;
        // A form action without a name isn't hidden, though OpenForm does nothing for it.
        if (info.type == kOpensForm) return !info.extInfo.isEmpty() && !Screens().HasForm(info.extInfo);
        const QString package = info.type == kCallsPackage ? PackageCall::Read(info.extInfo).code : QString();
        // Without a code every package is addressed, so there is none to look for.
        return !package.isEmpty() && !GetAppSys().FindPackage(package);
    };
    for (auto& [name, info] : actions_)
        if (leadsNowhere(name, info)) {
            info.action->setVisible(false);
            info.action->setEnabled(false);
        }
}

TfwActionInfoEx* TfwActionStore::Find(const QString& name)
{
    const auto found = actions_.find(name);
    return found == actions_.end() ? nullptr : &found->second;
}

// The names are compared without regard to case, as they come from the database.
bool TfwActionStore::IsRestricted(const TfwActionInfoEx& info)
{
    const auto isIt = [&](const char* name) {
        return info.action->objectName().compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0;
    };
    return info.noRight && std::none_of(std::begin(kNeverRestricted), std::end(kNeverRestricted), isIt);
}

// A restricted action is treated like a missing one: null if silent, otherwise an exception.
IfwAction* TfwActionStore::GetAction(const QString& name, bool silent)
{
    TfwActionInfoEx* info = Find(name);
    if (info && !IsRestricted(*info)) return &info->GetProxy();
    if (silent) return nullptr;
    throw MissingAction(name);
}

// Unlike GetAction this also returns a restricted action, so a caller can reach its object without
// gaining the right to run it.
TfwAction& TfwActionStore::GetActionObject(const QString& name)
{
    if (const TfwActionInfoEx* info = Find(name)) return *info->action;
    throw MissingAction(name);
}

// False for an unknown or restricted name, otherwise what Execute returns.
bool TfwActionStore::Run(const QString& name)
{
    TfwActionInfoEx* info = Find(name.trimmed());
    return info && !IsRestricted(*info) && info->action->Execute();
}

// The handlers keep references to the patterns, so patterns_ must not grow or shrink after this
// call.
void TfwActionStore::CreateChildActions(TfwChildActionList& target)
{
    for (const Pattern& pattern : patterns_) {
        std::unique_ptr<TfwAction> action = MakeAction(pattern, nullptr);
        // Hidden at first; showing it is left to the screen.
        action->setVisible(false);
        // A pattern with neither a screen command nor a type gets no handler here, nor does one
        // that just opens a form.
        if (FindScreenCommand(pattern.name) || (pattern.type && pattern.type != kOpensForm))
            action->OnExecute = [this, &pattern](TfwAction&) { RunChild(pattern); };
        target.Register(std::move(action), pattern.extInfo, pattern.system).writes = pattern.writes;
    }
}

void TfwActionStore::UpdateStandardActions()
{
    for (auto& [name, info] : actions_) {
        // Restricted actions are skipped, or they would be enabled again here.
        const StandardAction* standard = info.system && !IsRestricted(info) ? FindStandardAction(name) : nullptr;
        if (!standard) continue;
        info.action->setEnabled(standard->isEnabled(area_));
        // isChecked is empty for commands that have no checked state.
        if (standard->isChecked) info.action->SetChecked(standard->isChecked());
    }
}

// Null means that nothing is restricted on that form.
const TfwFormChildActionsRestrict* TfwActionStore::Restrictions(const QString& formName) const
{
    const auto found = restrictions_.find(formName);
    return found == restrictions_.end() ? nullptr : &found->second;
}

// A right object below that of a form or of its data set guards a child action there.
void TfwActionStore::LoadRestrictions()
{
    // Returns what the user may not do: guarded actions for which no group of theirs has a
    // sufficient right. The parent right object says where: type 3 is a form itself, type 28 a
    // data set, whose form is then looked up.
    for (QueryRows row(
             "SELECT F.frmName,D.dstName,A.actName FROM _RightObjects R INNER JOIN _Actions A ON A.actID=R.rigObjectID AND "
             "A.actValid<>0 "
             "INNER JOIN _RightObjects P ON P.rigID=R.rigParent_rigID AND P.rigValid<>0 "
             "LEFT JOIN _DataSets D ON P.rig_obtID=28 AND D.dstID=P.rigObjectID AND D.dstValid<>0 "
             "INNER JOIN _Forms F ON F.frmID=CASE WHEN P.rig_obtID=3 THEN P.rigObjectID ELSE D.dst_frmID END AND F.frmValid<>0 AND "
             "F.frmType<>1 AND F.frmID=dbo.FormName2FormID(F.frmName) "
             "WHERE R.rig_obtID=6 AND R.rigValid<>0 AND NOT EXISTS (SELECT * FROM _UsrGrpRights U INNER JOIN _Users2Groups G ON "
             "U.ugr_usgID=G.u2g_usgID WHERE U.ugr_rigID=R.rigID AND G.u2gUser_usgID=@user AND G.u2gValid<>0 AND U.ugrValid<>0 "
             "AND (A.actWrites=0 OR U.ugrReadOnly=0))",
             {{"user", GetApp().GetUserID()}});
         row.Next();) {
        TfwFormChildActionsRestrict& form = restrictions_[row.Text("frmName")];
        // No data set name means that the action is restricted on the form as a whole; otherwise
        // it goes to the list of that data set.
        const Variant& dataSet = row["dstName"];
        (dataSet.IsNull() ? form.form : form.dataSets[dataSet.ToText()]).append(row.Text("actName"));
    }
}
