// The user's settings: a page for the program itself, and those of packages.
//
//   class TfrmMailConfig : public TfwConfigPage { ... Changed() after every change; ApplySettings() keeps them };
//   GetForms()->RegisterConfigPage<TfrmMailConfig>("frmMailConfig");
#pragma once
#include "base/variant.h"
#include "forms/modal_form.h"

class CustomEdit;
class QListWidget;
class TfwCustomLabel;
class TfwPageControl;
struct MainSettings;

// Its window title names it in the list of pages.
class TfwConfigPage : public QWidget, public IfwActionNotify {
public:
    using QWidget::QWidget;
    void ActionNotify(const QString&, const std::any&) override { }
    virtual void ApplySettings() { } // may throw: then the window stays open
    void Changed(); // now there is something to apply
};

class TfwConfigForm : public TfwModalForm {
public:
    using TfwModalForm::TfwModalForm;
    virtual void Changed() { }
};

struct ConfigPageInfo {
    QString formName;
    std::function<TfwConfigPage*(QWidget* owner)> create;
};

class TfrmConfig : public TfwConfigForm {
public:
    TfrmConfig(MainSettings& settings, std::function<void()> save, const std::vector<ConfigPageInfo>& pages);
    void Changed() override;
    QWidget& GetActivePage(); // of a package; the window itself while its own page is shown
    void done(int result) override;

private:
    void BuildOwnPage();
    void AddPage(const ConfigPageInfo& info);
    void ShowSettings();
    void Apply();
    void ApplyGlobalSettings();
    CustomEdit& Editor(const char* name) const;

    MainSettings& settings_;
    const std::function<void()> save_;
    QListWidget* list_;
    TfwCustomLabel* caption_;
    TfwPageControl* pages_;
    QPushButton* apply_ = nullptr;
    std::vector<TfwConfigPage*> created_;
    std::vector<Variant> globalSettings_; // as they were read
};
