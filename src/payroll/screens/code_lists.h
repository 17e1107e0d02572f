// "Systémové číselníky": all code lists on the left, what the chosen one holds on the right. Called from a field it shows one list.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/mdi_form.h"
#include <span>

class TfwGrid;
class TfwGridColumn;
class TfwPageControl;
struct CodeTable;
struct GridColumn;

class TfrmCisel final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmCisel() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void NewRecord() override;
    void EditRecord() override;
    void DeleteRecord() override;
    void ReturnValue() override;

private:
    struct List { // of one table
        const CodeTable* table; // nullptr: the numbered lists
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        TfwGrid* grid;
        IfwDEO& Rows() const { return data->GetDataSet(); }
        Variant ValueAt(int record, const char* field) const;
    };
    void MakeTypes(QWidget& panel);
    void MakeList(int number, std::span<const GridColumn> columns);
    void ShowList();
    void ArrangeEntries(); // some numbered lists have columns of their own
    void ListChanged(const List& list); // others read it too
    void ReadTypes(int list); // and show that one
    static bool AskListName(QString& name);

    IfwDEO& Types() const { return types_->GetDataSet(); }
    int Number() const { return int(Types().Value("tcId").ToInt()); } // of the list shown
    bool IsUsersList() const;
    bool AreTypesActive() const { return &ActiveToolBar() == typesBar_; }
    bool IsDelivered(const List& list, int record) const; // users can't change it
    bool MayEdit(const List& list, const QString& field, int record) const;
    bool CanBeReturned() const;
    QString WhyStays(const List& list) const;

    std::unique_ptr<TfwDataSet> types_;
    DataSource srcTypes_;
    TfwGrid* grdTypy_ = nullptr;
    IfwToolBar* typesBar_ = nullptr;
    QWidget* typesPanel_ = nullptr;
    TfwPageControl* pages_ = nullptr;
    std::vector<std::unique_ptr<List>> lists_;
    List* shown_ = nullptr;
};
