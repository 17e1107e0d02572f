// Documents of sickness benefits: a list, and each of them on a page. Whose they are, each screen says.
#pragma once
#include "forms/edit_list.h"
#include "payroll/registers/sickness_documents.h"
#include "payroll/registers/sickness_work.h"

class TfrmNemDavkyBase : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void RefreshFromMaster() override;
    void TreeStateChanged() override;

protected:
    virtual QString GetCondition() const = 0; // "WHERE .." on mdNemDav; empty: all
    virtual Variant GetEmploymentKey() const = 0; // whose a new document is

    Setup GetSetup() const override; // with columns of the person outside a container
    QString GetSQL() const override { return SicknessDocumentsSQL(GetCondition()); }
    void MakeLists() override;
    std::vector<Node> MakeRecordPage() override;
    void InitNewRow(DataSet& document) override { document.SetValue("mdn_kdaId", GetEmploymentKey()); }
    FieldUse UseOf(const QString& field, int record) const override;
    void ApplyRowRules() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet&) override { return CompleteSicknessDocument(Rows(), ChoicesOf(CurrentRecord())); }
    void RowSaved() override;
    QString WhyKept() const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    SicknessChoices ChoicesOf(int record) const;
    SicknessWork GetWork() const; // of the current document, by the days of the current month
    void ShowField(const char* control, bool shown);
    void FocusFirstInput(int type);
    void ShowPartialDays();
    void PartialDayTicked(const char* hours, const char* shift, bool ticked);
    void ShowWork();
    void EditWork();

    int shownRecord_ = -1; // mdnId of the document on the page; 0: a new one
    int newType_ = 0; // of a new document, once its kind is chosen
    bool showingDays_ = false;
};

// Of the employment above.
class TfrmPracPomerNemDavky final : public TfrmNemDavkyBase {
public:
    using TfrmNemDavkyBase::TfrmNemDavkyBase;

protected:
    QString GetCondition() const override { return "WHERE mdn_kdaId=" + KeyText(GetEmploymentKey()); }
    Variant GetEmploymentKey() const override { return MasterValue("kdaId"); }
};
