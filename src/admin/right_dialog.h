// The dialog in which a right object is added or moved: what it guards, where it hangs, and how it is called when it guards nothing.
#pragma once
#include "controls/custom_edit.h"
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/lang_text_grid.h"
#include "forms/modal_form.h"

class TfrmRightsEdit : public TfwModalForm {
public:
    TfrmRightsEdit(const QString& right, const QString& parent); // an empty right adds one below `parent`
    const QString& Key() const { return right_; }

private:
    CustomEdit& Find(const char* name) const;
    void LayOut();
    void ShowStored();
    int Type() const; // 0: none is chosen
    QString Parent() const;
    bool HasOwnTexts() const;
    bool IsActionOnScreen() const; // an action's right below that of a form or data set: it holds there only
    void TypeChosen();
    void ParentChosen();
    void ReadObjects();
    void UpdateState();
    void Save();
    bool Write(const QString& id);

    QString right_;
    TfwDataSet parents_, types_, objects_;
    DataSource parentSource_, typeSource_, objectSource_;
    LangTextGrid* texts_ = nullptr;
    QString typedText_; // in the user's language, while it is being typed
    class TfwButton *ok_ = nullptr, *copy_ = nullptr;
    bool listFollowsParent_ = false, isShowing_ = false;
};
