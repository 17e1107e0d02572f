// Pages of the settings dialog: passwords, and where the services outside are.
#pragma once
#include "forms/config_form.h"
#include <span>

class Node;

// A setting of _Params and its editor.
struct PageSetting {
    int code; // its group is what stands before the last three digits
    const char* editor;
    bool isSecret = false; // stored encrypted
};

// Keeps what was changed here; others may have changed the rest meanwhile.
class TfrmSettingsPage : public TfwConfigPage {
public:
    using TfwConfigPage::TfwConfigPage;
    void ApplySettings() override { Save(); }

protected:
    void Build(const QString& caption, const std::vector<Node>& groups, std::span<const PageSetting> settings);
    bool Save(); // false: nothing was changed
    virtual bool IsKept(const PageSetting&) const { return true; }
    CustomEdit& Editor(const char* name) const;

private:
    std::span<const PageSetting> settings_;
    std::vector<Variant> shown_; // as they were read
};

class TfrmConfigSys final : public TfrmSettingsPage {
public:
    explicit TfrmConfigSys(QWidget* owner);

private:
    bool IsKept(const PageSetting& setting) const override;
};

class TfrmConfigMFiles final : public TfrmSettingsPage {
public:
    explicit TfrmConfigMFiles(QWidget* owner);
};

class TfrmConfigVELDAN final : public TfrmSettingsPage {
public:
    explicit TfrmConfigVELDAN(QWidget* owner);
    void ApplySettings() override; // looks for the document store at its new address
};

class TfrmConfigGlobVar final : public TfrmSettingsPage {
public:
    explicit TfrmConfigGlobVar(QWidget* owner);
};

QString GetHelpdeskHash(); // by which the helpdesk knows this customer: a secret
