// Identity documents and cards of a person: below the person, or on their own.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmOsobaPrukazy final : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override;
    bool GetParamValue(const QString& name, Variant& value) override; // ":Filter" is the current document

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& document) override;
    bool CheckBeforePost(DataSet& document) override;
    void AfterPostHook(DataSet& document) override;
    QString WhyKept() const override;

private:
    void FollowFormerDocument();

    int group_ = 0;
    struct {
        Variant person, type, number;
    } former_; // what the document was before it was posted or deleted
};
