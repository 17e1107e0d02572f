// "Seznam hospodářských středisek": the units to which employments and wages are booked, and who sees the people of which.
#pragma once
#include "forms/edit_list.h"

class TfrmSeznamHS final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void ApplyCalledFormState() override;
    bool LocateKey(const Variant& key) override; // hsId as a number, hsEntityID as a text
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CheckBeforePost(DataSet& centre) override;
    void RowSaved() override;
    QString WhyKept() const override;

private:
    static void TellOthers();
};

void DefineVisibleCentres(); // "Definice přístupu na střediska"
