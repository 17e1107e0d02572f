/*
 * Keeps packages under codes of four characters and passes actions to one of them or to all. Each
 * is to hear once that the main form exists: Command tells those already registered, Register
 * tells those that come later. Release forgets them all and clears that state, so the cycle can
 * begin again.
 */
#include "core/packages.h"
#include "base/error.h"
#include "core/observer.h"

namespace {
constexpr int kCodeLength = 4;
}

void TfwPackages::Register(std::shared_ptr<IfwActionNotify> package, const QString& code)
{
    const QString trimmed = code.trimmed();
    if (trimmed.size() != kCodeLength || !package) throw Error(QStringLiteral("Chybný parametr %1!").arg("RegisterActionNotifyCatcher"));
    if (Find(trimmed)) throw Error(QStringLiteral("Notifikátor akcí \"%1\" již existuje!").arg(trimmed));
    Package added{trimmed, std::move(package)};
    // A latecomer is told before it is kept; if that fails, it isn't registered.
    if (!mainFormCreated_ || TellMainFormCreated(added)) packages_.push_back(std::move(added));
}

// Ignores case. The pointer holds only until the list changes.
const Package* TfwPackages::Find(const QString& code) const
{
    for (const Package& package : packages_)
        if (package.code.compare(code, Qt::CaseInsensitive) == 0) return &package;
    return nullptr;
}

void TfwPackages::Notify(const QString& code, const QString& name, const std::any& data) const
{
    // A code that nobody registered, such as an empty one, sends the action to all.
    if (const Package* package = Find(code)) {
        package->notify->ActionNotify(name, data);
        return;
    }
    for (const Package& package : std::vector(packages_)) // one may register another
        package.notify->ActionNotify(name, data);
}

bool TfwPackages::TellMainFormCreated(const Package& package)
{
    QString problem;
    try {
        package.notify->ActionNotify(QStringLiteral("can_MainFrmCreated"), {});
        return true;
    } catch (const SilentAbort&) {
        // A silent abort counts as success and shows nothing.
        return true;
    } catch (const Error& error) {
        problem = error.Text();
    } catch (const std::exception& error) {
        problem = QString::fromUtf8(error.what());
    }
    FwMessageDlg(QStringLiteral("Chyba v načítání aplikace:") + '\n' + problem, DialogType::Error);
    return false;
}

// Answers false only when a package fails at the news of the main form; unknown commands answer
// true.
bool TfwPackages::Command(const QString& command)
{
    if (command.compare(QLatin1StringView("_Destroy_"), Qt::CaseInsensitive) == 0) Release();
    if (command.compare(QLatin1StringView("_MainFrmCreated_"), Qt::CaseInsensitive) != 0) return true;
    mainFormCreated_ = true;
    // A copy, because a package may register another while it is told. The flag is already set, so
    // Register tells the new one itself. The first failure stops the round.
    const std::vector<Package> told = packages_;
    return std::all_of(told.begin(), told.end(), [this](const Package& package) { return TellMainFormCreated(package); });
}

// Lets go of the packages in the reverse order of their registration.
void TfwPackages::Release()
{
    while (!packages_.empty()) packages_.pop_back();
    mainFormCreated_ = false;
}
