// Packages: the parts of the program (payroll, personnel ...) that register under a four-letter code and hear its notifications.
#pragma once
#include <QString>
#include <any>
#include <memory>
#include <vector>

// Hears named notifications such as "can_MainFrmCreated". What `data` holds is up to the sender: mostly a TfwParams*.
class IfwActionNotify {
public:
    virtual ~IfwActionNotify() = default;
    virtual void ActionNotify(const QString& name, const std::any& data) = 0;
};

struct Package {
    QString code;
    std::shared_ptr<IfwActionNotify> notify;
};

class TfwPackages {
public:
    ~TfwPackages() { Release(); }

    // Throws Error for a code that has not four characters or is taken. A package that comes after the main window hears of it
    // at once, and stays only when that went well.
    void Register(std::shared_ptr<IfwActionNotify> package, const QString& code);
    const Package* Find(const QString& code) const;
    // To the package of the code; to all, in the order of their registration, when there is none.
    void Notify(const QString& code, const QString& name, const std::any& data) const;
    // "_MainFrmCreated_" tells all packages and stops at the first that fails; "_Destroy_" releases them. False after an error,
    // which the user was shown.
    bool Command(const QString& command);

private:
    bool TellMainFormCreated(const Package& package);
    void Release(); // the last one first

    std::vector<Package> packages_;
    bool mainFormCreated_ = false;
};
