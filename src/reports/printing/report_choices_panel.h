// Below the reports of the panel "Reporty": what the focused one asks for, its stored filters and orders, or the records that are picked
// for it. What was chosen for a report comes back with it until the program ends.
#pragma once
#include "base/properties.h"
#include "controls/combo_edit.h"
#include "controls/lookup_edit.h"
#include "reports/manager/report_run.h"
#include "reports/manager/report_tree.h"
#include "reports/printing/main_action.h"
#include <QWidget>
#include <map>

class IfwDEO;
class QBoxLayout;
class TfrmFilterParams;
class TfrmRepManagerSelect;
class TfwButton;

class ReportChoicesPanel : public QWidget, public IfwParamProvider {
public:
    // `procedureOf`: which procedure of the program makes the report and wants an answer to all its questions; empty: none
    ReportChoicesPanel(std::function<QString(const QString& code)> procedureOf, QWidget* parent);
    ~ReportChoicesPanel() override;

    const OfferedReport& Report() const { return report_; } // without a key when none has the focus
    bool IsContextReport() const { return isContext_; }
    void Show(const OfferedReport& report, bool isContext); // with what was chosen for it before

    void ForgetAnswers(); // another month is open: what was answered is asked anew
    bool GetParamValue(const QString& name, Variant& value) override; // for lists from which answers are picked
    bool PostEditing(); // false: what is being typed was refused
    ReportRun MakeRun() const;
    QString LanguageCode() const; // in which it is printed
    std::function<void()> OnLanguageChanged;

private:
    struct MemorizedParams {
        Variant filter, sortGroup;
        TfwProperties answers;
        QStringList proposed; // of times, when they were given
    };
    TfwImageComboBox* AddChoice(QBoxLayout& rows, const char* name, const char* picture, std::initializer_list<QWidget*> buttons);
    void AddLanguage();
    void AddSelection(QBoxLayout& rows);
    void Remember();
    QStringList ProposeTimes();
    void LoadOptions();
    void UpdateStates();
    void FilterChanged();
    void EditFilters();
    void EditSortGroups();
    void ToggleSelection();
    void SelectionClosed();
    void SetAutoHide(bool autoHide); // of the side panel, which stays open
    void AddPickedRecords(ReportChoices& choices) const;
    int Language() const; // that of the user, if he has emptied it
    bool PicksRecords() const { return report_.kind == 1 && !isContext_; }
    const StoredChoice* ChosenFilter() const; // nullptr: none

    MainAction editFilters_, cancelFilter_, editSorts_, cancelSort_;
    const std::function<QString(const QString& code)> procedureOf_;
    TfrmFilterParams* params_;
    QWidget *filterRow_, *selectRow_;
    TfwImageComboBox *cboFilter, *cboSort;
    TfwLookupComboBox* cboSelect;
    TfwButton* btnSelect;

    OfferedReport report_;
    bool isContext_ = false;
    bool loading_ = false;
    std::vector<StoredChoice> filters_;
    std::map<QString, MemorizedParams> memorized_; // by report
    QStringList proposed_;
    QString selectionSQL_; // of records that can be picked: FilterID, UserCode
    std::unique_ptr<IfwDEO> selection_; // those in cboSelect
    DataSource selectionSource_;
    QPointer<TfrmRepManagerSelect> selectionWindow_; // where several can be picked
    bool wasAutoHide_ = false; // of the side panel, before that window opened
};
