// "Průběh zaměstnání": what happened in somebody's working life. Realized requests add their rows.
#pragma once
#include "forms/edit_list.h"

class TfrmPerHistory final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& event) override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& event) override;
    bool ShowOnlyOpenByDefault() const override { return false; }
};
