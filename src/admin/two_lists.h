// Two editable lists below each other, the lower one with what belongs to the upper one's record. The records of both have texts in all
// languages.
#pragma once
#include "admin/admin_lists.h"
#include "forms/mdi_form.h"
#include "forms/translation.h"

class TwoListsForm : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TwoListsForm() override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void SaveRecord() override;
    void EditLangText() override;
    void TranslatePanel() override;

protected:
    struct List {
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        TfwGrid* grid = nullptr;
        IfwToolBar* toolbar = nullptr;
        int objectType = 0; // of its texts
        IfwDEO& Rows() const { return data->GetDataSet(); }
        TfwGridView& View() const { return *grid->ActiveView(); }
    };
    // Of the table with the key "<prefix>ID". `condition` begins with AND.
    void MakeList(List& list, const char* name, const QString& table, const QString& prefix, int objectType, const QString& order,
        const QString& condition = {});
    void LayOut(const char* masterField); // of the lower list: holds the upper record's key
    void DeleteGrids(); // by whoever keeps lists that their columns read
    bool HasUpperRecord() const { return !upper_.Rows().IsEmpty() && !upper_.Rows().IsEditing(); } // a saved one
    const List& ActiveList() const { return lower_.toolbar == &ActiveToolBar() ? lower_ : upper_; }

    List upper_, lower_;
    TranslatedTexts translated_ = TranslatedTexts::ShortcutAndName;
};
