// "Akce": what menus, popup menus and toolbars offer, one of these groups at a time.
#pragma once
#include "forms/single_grid.h"

// The overrides add the checks, rights and menu clean-up of actions to the steps that the base
// form runs for a record.
class TfrmActions final : public TfrmSingleGrid {
public:
    using TfrmSingleGrid::TfrmSingleGrid;
    ~TfrmActions() override;

    bool InitForm(const TfwParams& params) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void AfterInsertRecord(DataSet& row) override;
    bool BeforePostRecord(DataSet& row) override;
    void AfterPostRecord(DataSet& row) override;
    bool DeleteCurrentRecord() override;
    void EditLangText() override;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    bool ShowGroup(int group);
    void SetColumnsForGroup();
    void SetUpColumns();
    CellUse UseOf(const TfwGridColumn& cell, int record) const;
    bool TakesHotKey() const;
    void TakeHotKey(const QString& key);

    // A place in kGroups, not a value of actGroup.
    int group_ = 0;
    // Read by the lookup column. It is destroyed before the base form, so the destructor clears
    // the columns first.
    std::unique_ptr<TfwDataSet> objectGroups_;
};
