// Tax reliefs of the person whose employment is in hand, also those for each child.
#pragma once
#include "payroll/screens/dated_codes.h"

class TfrmPracPomerDanSlevy final : public TfrmKdcZmenyBase {
public:
    using TfrmKdcZmenyBase::TfrmKdcZmenyBase;
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;
    void DeleteRecord() override;

protected:
    int GetCodeListType() const override { return 300; }
    Setup GetSetup() const override;
    void MakeLists() override;
    FieldUse UseOf(const QString& field, int record) const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    void RowSaved() override;

private:
    void TellOthers(); // who show reliefs too
};
