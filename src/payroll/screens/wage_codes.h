// "Mzdové kódy": all amounts, hours and days are booked under one. Codes are switched on and off here, never added or deleted.
#pragma once
#include "forms/edit_list.h"

class TfwTabControl;

class TfrmMdkod final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void RefreshForm() override;
    void ActiveChanged(bool active) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    FieldUse UseOf(const QString& field, int record) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;

private:
    void ChooseTab(int index);
    void ShowTab();
    void ShowPeriod();
    bool CanBeSwitched(int record) const; // "Použít"

    int tab_ = 0;
    TfwTabControl* tbcTyp_ = nullptr;
};
