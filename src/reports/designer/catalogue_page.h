// What the pages of "Správa sestav" have in common. The screen asks the one in front what its actions do.
#pragma once
#include "admin/admin_lists.h"
#include "forms/mdi_form.h"
#include <QBoxLayout>

// Lists that the columns of all pages choose from.
struct CatalogueLists {
    struct List {
        List(const QString& sql, const char* keyField);
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
    };
    CatalogueLists();
    void Refresh();
    List folders, dataSets, objectGroups;
};

// A level of a grid with its rows.
struct LevelRows {
    std::unique_ptr<TfwDataSet> data;
    DataSource source{};
    TfwGridView* view = nullptr;
    IfwDEO& Rows() const { return data->GetDataSet(); }
    bool HasRecord() const { return Rows().Active() && !Rows().IsEmpty(); }
    Variant KeyBeside() const; // of the record below the current one, else above: it has the focus once the current one is deleted
};

class CataloguePage : public TfwTabSheet {
public:
    CataloguePage(const char* name, const QString& caption, TfwMDIForm& form, CatalogueLists& lists);

    virtual QWidget* Grid() const { return nullptr; } // for the toolbar
    virtual std::vector<LevelRows*> Levels() { return {}; } // the inner ones first
    virtual void Enter() = 0; // it comes to the front: everything is read again
    virtual void Close();
    virtual void UpdateActions() = 0; // those of the toolbar, none of which is offered yet
    virtual bool Run(const QString& /*action*/) { return false; } // of those that only this screen has
    virtual void NewRecord() { }
    virtual void EditRecord() { }
    virtual void DeleteRecord() { }
    virtual void EditLangText() { }
    virtual void TranslatePanel() { }

    bool Settle(bool canStay); // saves or gives up what is unsaved; false: the user stays
    void SaveRecord();
    void CancelRecord();
    bool IsEditing();

protected:
    enum class Changes { No, Yes };
    void Offer(const char* action, bool enabled, Changes changes = Changes::Yes); // shown; locked records are not changed
    LevelRows* FocusedRows(); // of the level that has the focus; nullptr: none
    void FocusGrid(); // once its rows were read again: cells that were edited took the focus with them
    void FollowMasters(TfwGridView& masters); // the details of a record are saved and closed when another gets the focus
    TfwMDIForm& form_;
    CatalogueLists& lists_;
};

// By the group that the stored record has. A new one is the user's own.
bool MayChange(const DataSet& rows, const char* groupField);
bool MayChange(const DataSet& rows, const char* groupField, int record);
// For BeforeEdit: what stands there now is changed, as much else stamps the rows of the catalogue. False: it is gone, or another's.
bool ReadToEdit(DataSet& rows, const char* groupField);
bool MayChangeGroups(); // give records to others
