// What a person earned with other employers: the annual settlement of his tax adds it up.
#pragma once
#include "payroll/core/edit_list.h"

class TfrmOsobaPodklRVD final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& income) override;
    bool CheckBeforePost(DataSet& income) override;
};
