// What the database knows of forms, joined with the classes that packages registered under the same names.
#pragma once
#include "controls/access.h"
#include "forms/forms_sys.h"
#include <map>

struct TfwFormRegInfo final : IfwFormRegInfo {
    QString formName;
    FormKind kind = FormKind::None;
    MDIFormClass mdiClass;
    ModalFormClass modalClass;
    EditFormClass editClass;
    DataSetBuilder dataSetBuilder; // of a single grid
    QString detailField;
    bool reuseOpenWindow = false;
    TfwParams params; // given to every opening

    // From the form's row; what is missing stays empty.
    bool rowLoaded = false;
    QString formID, viewID, packageID, caption;
    QString extInfo; // of a stored viewer: its class
    bool notAvailable = false; // no view for the user, or no right
    bool needsEverybody = false; // opens only for who sees all employees
    Variant access;

    const QString& GetFormName() const override { return formName; }
    const QString& GetFormID() const override { return formID; }
    const QString& GetViewID() const override { return viewID; }
    Variant GetAccess() const override { return access; }
    FormKind GetKind() const override { return kind; }
    bool IsAvailable() const override;
    bool CreateInContainer(TfwFormContainer& container, QWidget& host, const TfwParams& params) override;
};

// A form or container that can supply the value of fields whose names end alike.
struct TfwFormToCallItem {
    QString formName; // as stored
    QString container, form;
    QString fieldNameEnd;
};

class FormCatalog {
public:
    void Load(); // throws
    TfwFormRegInfo& Find(const QString& name); // a name met for the first time gets a registration too
    TfwFormRegInfo& FindForRegistering(const QString& name); // throws Error when a class has the name
    void Reset(const QString& name);

    QString ResolveAlias(const QString& name) const;
    QString AliasOf(const QString& name) const;
    const ContainerInfo* FindContainer(const QString& name) const;
    bool SplitContainerName(const QString& text, QString& container, QString& form) const;
    const std::vector<TfwFormToCallItem>& CallItems() const { return callItems_; }
    const TfwStyle* GetStyle(const QString& code) const;

    static constexpr char kDefaultStyle[] = ""; // of mandatory editors

private:
    struct NameLess {
        bool operator()(const QString& a, const QString& b) const { return a.compare(b, Qt::CaseInsensitive) < 0; }
    };
    void LoadForms(const QString& name); // all when empty
    void LoadContainers();
    void LoadCallItems();
    void LoadStyles();

    std::vector<std::pair<QString, QString>> aliases_; // alias, form
    std::map<QString, std::unique_ptr<TfwFormRegInfo>, NameLess> forms_;
    std::map<QString, ContainerInfo, NameLess> containers_;
    std::vector<TfwFormToCallItem> callItems_;
    std::map<QString, TfwStyle> styles_;
};
