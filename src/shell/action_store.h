// The actions of the main window and the patterns for those of the screens: read once from the database, cut to the user's rights.
#pragma once
#include "base/variant.h"
#include "shell/actions.h"

class IfwScreens;
class QMdiArea;

enum ActionType { kOpensSubmenu = 1, kCallsPackage, kTellsScreen, kOpensForm = 5, kStartsFile };
constexpr int kGridActions = 4; // the group of actions over the rows of a grid

struct TfwActionInfoEx : TfwActionInfo {
    int type = 0;
    int group = 0;
    bool noRight = false; // somebody guards it, and no group of the user has the right, or only one to read for an action that writes
    std::function<void()> builtIn; // runs in place of what the type says
};

class TfwActionStore {
public:
    TfwActionStore(TfwImageList& images, QWidget& window, QMdiArea& area);
    void Load();
    void SetScreens(IfwScreens* screens) { screens_ = screens; }
    // What the main window itself does. An action that the database lacks gets a hidden stand-in, so that a bad row locks out nobody.
    void SetBuiltIn(const QString& name, std::function<void()> run);
    void HideMissing(); // entries that would lead to a form or package that isn't there

    TfwActionInfoEx* Find(const QString& name); // nullptr when missing
    static bool IsRestricted(const TfwActionInfoEx& info);
    IfwAction* GetAction(const QString& name, bool silent);
    TfwAction& GetActionObject(const QString& name); // throws Error
    bool Run(const QString& name); // false: missing, restricted or disabled

    void CreateChildActions(TfwChildActionList& target);
    const TfwFormChildActionsRestrict* Restrictions(const QString& formName) const;
    void UpdateStandardActions(); // enabled and ticked by the focused editor and the open windows

    const QStringList& Problems() const { return problems_; } // rows that were skipped, for administrators
    void AddProblem(const QString& text) { problems_.append(text); }

private:
    struct Pattern { // of a child action
        QString name, caption, hint;
        QString extInfo = {};
        QKeySequence shortcut = {};
        int imageIndex = -1, type = 0;
        bool system = false, writes = false;
    };
    void LoadRestrictions();
    std::unique_ptr<TfwAction> MakeAction(const Pattern& pattern, QObject* parent) const;
    void AddMainAction(const Pattern& pattern, int group, bool noRight);
    void Dispatch(TfwActionInfoEx& info);
    void RunType(int type, const QString& name, const QString& extInfo);
    void OpenForm(const QString& extInfo);
    void RunFile(const QString& extInfo);
    void RunChild(const Pattern& pattern);
    IfwScreens& Screens() const;

    TfwImageList& images_;
    QWidget& window_;
    QMdiArea& area_;
    IfwScreens* screens_ = nullptr;
    std::map<QString, TfwActionInfoEx, ActionNameLess> actions_;
    std::vector<Pattern> patterns_;
    std::map<QString, TfwFormChildActionsRestrict, ActionNameLess> restrictions_;
    QStringList problems_;
};
