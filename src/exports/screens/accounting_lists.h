// The grids on the screen of accounting: a month's entries, and the definitions that they are made by.
#pragma once
#include "exports/posting_definitions.h"
#include "forms/edited_grid.h"

// The user learns which picker it was that couldn't be made.
void ShowPicker(const char* failure, const std::function<void()>& pick);
constexpr char kTickingFailed[] = "Chyba při vytváření formuláře \"FrmVyberKRP\".";

class AccountingList : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    std::function<bool()> canAdd; // none: nothing is edited here
    std::function<void()> saved, scrolled;

    void ReadAgain(); // with the lists that its columns pick from: other grids change them
    void FinishGrid(); // once it is registered
    QStringList ValuesOf(const char* field, bool onlySelected = false) const; // without a selection the current row is meant

protected:
    struct List {
        const char *name, *key;
        QString sql;
    };
    virtual std::vector<List> PickedLists() const { return {}; }
    virtual const char* UsedKey() const { return nullptr; } // rows that others name by it are kept

    void MakeLists() override;
    FieldUse UseOf(const QString&, int) const override { return canAdd ? FieldUse::Edited : FieldUse::Shown; }
    std::optional<QString> GetLookupFilter(const QString&) const override { return {}; } // they know no validity
    bool CanAdd() const override { return canAdd && canAdd(); }
    QString WhyKept() const override;
    void RowSaved() override;
    void ApplyRowRules() override;
};

// The assembled month

class MonthList final : public AccountingList {
public:
    MonthList(TfwMDIForm& form, bool isPosted)
        : AccountingList(form)
        , isPosted_(isPosted)
    {
    }
    int period = 0;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;

private:
    const bool isPosted_; // entries, else what no rule took
};

// Definitions

class AccountList final : public AccountingList {
public:
    using AccountingList::AccountingList;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    std::vector<List> PickedLists() const override;
    const char* UsedKey() const override { return "ucaId"; }
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    bool CheckBeforePost(DataSet& row) override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
};

class PairList final : public AccountingList {
public:
    using AccountingList::AccountingList;
    std::function<bool()> hasDetails; // wage codes, or rows of its formula: then the type stays
    int CurrentPair() const; // 0: none, or a new one
    bool IsFormula() const;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    std::vector<List> PickedLists() const override;
    FieldUse UseOf(const QString& field, int record) const override;
    void InitNewRow(DataSet& row) override;
    bool CheckBeforePost(DataSet& row) override;
};

class PairCodeList final : public AccountingList { // picked by the screen
public:
    using AccountingList::AccountingList;

protected:
    bool CanAdd() const override { return false; }
    Setup GetSetup() const override;
    QString GetSQL() const override;
    std::vector<List> PickedLists() const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
};

class FormulaList final : public AccountingList { // picked by the screen
public:
    using AccountingList::AccountingList;

protected:
    bool CanAdd() const override { return false; }
    Setup GetSetup() const override;
    QString GetSQL() const override;
};

class ConditionList final : public AccountingList {
public:
    using AccountingList::AccountingList;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    std::vector<List> PickedLists() const override;
    const char* UsedKey() const override { return "ucpId"; }
    bool CheckBeforePost(DataSet& row) override;
};

class ConditionValueList final : public AccountingList {
public:
    using AccountingList::AccountingList;
    ConditionKind kind = ConditionKind::Categories;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    const char* UsedKey() const override { return "ucpdId"; }
    void InitNewRow(DataSet& row) override;
    bool CheckBeforePost(DataSet& row) override;
    void ButtonPressed(const QString& column) override;
};

class PostingOverview final : public AccountingList {
public:
    using AccountingList::AccountingList;
    void ReadAgain(); // shows the columns that something stands in

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override { return PostingOverviewSQL(); }
};
