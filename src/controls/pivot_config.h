// The dialog in which users rework a pivot: fields, groups of fields, and options. Fields and groups are copies, written back
// when the dialog is left by its button; options change at once.
#pragma once
#include "controls/pivot_grid.h"
#include "controls/settings_list.h"
#include <QDialog>

class TfwPageControl;
class TfwTabSheet;
class TfwGrid;

class TfrmPivotConfigForm : public QDialog {
public:
    explicit TfrmPivotConfigForm(QWidget* parent = nullptr);
    ~TfrmPivotConfigForm() override;
    void SetPivotGrid(TfwDBPivotGrid* grid) { grid_ = grid; }
    bool Execute(); // true when the layout was written back

    // The working tables, by the names of their columns.
    MemTable Fields, CustomTotals, FieldGroups, GroupFields;

private:
    void LoadFields();
    void LoadGroups();
    void ApplyFields();
    void ApplyGroups();
    TfwTabSheet* MakePage(TfwPageControl& pages, const char* caption);
    void MakeFieldsPage(TfwTabSheet& page);
    void MakeGroupsPage(TfwTabSheet& page);
    void MakeViewPage(TfwTabSheet& page);
    void ShowOptions();

    QPointer<TfwDBPivotGrid> grid_;
    DataSource fieldsSource_, totalsSource_, groupsSource_, groupFieldsSource_;
    std::unique_ptr<SettingsList> options_;
    TfwGrid* optionsGrid_ = nullptr;
    int nextGroup_ = 0; // none gets the number, and so the fields, of one that was deleted
    bool made_ = false;
};
