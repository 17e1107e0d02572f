// "Nastavení e-mailových adres a hesel": who gets payslips by e-mail, where, and which password opens them.
#pragma once
#include "forms/edited_grid.h"

class PdfPasswordCell;

class MailPeople final : public EditedGrid {
public:
    explicit MailPeople(TfwMDIForm& form);
    ~MailPeople() override;
    void SetUp(); // once the grid is registered
    void MakePasswords(); // for the selected people who have none; asks whether to replace those that can't be read
    bool TakeChange() { return std::exchange(isChanged_, false); } // since it was asked last

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CanAdd() const override { return false; }
    bool CheckBeforePost(DataSet& person) override;
    void AfterPostHook(DataSet&) override { isChanged_ = true; }
    void RowSaved() override { } // nothing in it depends on others
    void ApplyRowRules() override; // offers the addresses that are known of the person

private:
    std::unique_ptr<PdfPasswordCell> password_;
    Variant offeredFor_;
    bool isChanged_ = false, isBusy_ = false;
};
