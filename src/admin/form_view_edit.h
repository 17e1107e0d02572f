// A view of a form: a new one, or the name of one that stands.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/modal_form.h"

class CustomEdit;
class LangTextGrid;

class TfrmFormViewEdit final : public TfwModalForm {
public:
    // Without `view` a new one of the form is made, on demand with the controls of `current`.
    TfrmFormViewEdit(const QString& formID, const QString& view, const QString& current);
    ~TfrmFormViewEdit() override;
    const QString& View() const { return view_; } // once it is confirmed

private:
    void Build();
    void ShowOthers(bool shown);
    void FollowName();
    void Confirm();
    void MakeRight();

    QString formID_, view_, current_;
    TfwDataSet objectGroups_;
    DataSource objectGroupSource_;
    CustomEdit *name_ = nullptr, *objectGroup_ = nullptr, *copies_ = nullptr;
    LangTextGrid* others_ = nullptr;
    TfwButton* ok_ = nullptr;
};
