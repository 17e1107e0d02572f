// Names a stored filter in all languages, and says who gets it.
#pragma once
#include "controls/check_box.h"
#include "controls/mask_edit.h"
#include "forms/modal_form.h"
#include "forms/stored_filters.h"

class LangTextGrid;

class TfrmFilterEdit : public TfwModalForm {
public:
    TfrmFilterEdit(const QString& caption, const QString& object, const StoredFilter& filter);
    StoredFilter GetFilter() const; // as it was confirmed: with a name in every language
    QString GetDefaultName() const; // the English one, else the first
    void ActionNotify(const QString& name, const std::any& data) override;

private:
    bool CanBeDefault() const;
    void UpdateDefault();
    void Confirm();

    const QString object_;
    const StoredFilter filter_;
    TfwMaskEdit* owner_;
    TfwCheckBox *public_, *default_;
    LangTextGrid* names_;
};
