// The package "SHDL" in the main window: its caption, and the documents that belong to a record.
#pragma once
#include "core/packages.h"
#include "payroll/registers/shared_data.h"

class SharedPackage final : public IfwActionNotify {
public:
    void ActionNotify(const QString& name, const std::any& data) override;

private:
    std::shared_ptr<TdmoShdGlob> data_ = MakeShdGlob(); // gone with the packages
};

void UpdateAppCaption();
void ReloadEmployer(); // its data were changed
// The documents of the record in hand, at the address of setting group 12.
void PrepareDocumentLink(int settingCode, const Variant& objectId);
