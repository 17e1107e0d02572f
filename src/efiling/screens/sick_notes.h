// "ČSSZ - E-neschopenky": what doctors told the office, what becomes of it here, and how it came.
#pragma once
#include "efiling/documents/sick_notes.h"
#include "forms/edit_list.h"

class TfwButton;
class TfwPageControl;
struct SickNoteQuestion;

// The form's own list holds the notes, and two inner grids hold the items and the log. The
// overrides speak for the notes; DeleteRecord and UpdateActionStates also look at the current tab.
class TfrmCSSZDZDPN final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void RefreshForm() override;
    void UpdateActionStates() override;
    void DeleteRecord() override;

private:
    class ItemList final : public EditedGrid { // "Polozky": each notification once, and how its import ended
    public:
        using EditedGrid::EditedGrid;

    private:
        Setup GetSetup() const override;
        QString GetSQL() const override;
        bool CanAdd() const override { return false; }
        FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
        const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    };
    // One row for each download or file read. Opening its XML requires the right to see everybody,
    // which WhyKept expresses as a text that is empty when nothing objects.
    class RunList final : public EditedGrid { // "Protokol o provedených transakcích"
    public:
        using EditedGrid::EditedGrid;

    private:
        Setup GetSetup() const override;
        QString GetSQL() const override;
        bool CanAdd() const override { return false; }
        FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
        void ButtonPressed(const QString& column) override;
        QString WhyKept() const override;
    };

    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void AddFields(TfwDataSet& rows) override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CanAdd() const override { return false; } // they come from the office
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    QString WhyKept() const override;
    void ButtonPressed(const QString& column) override;
    void ApplyRowRules() override;
    void MakeBar(QWidget& page);
    void MakePages();
    // Works from the values in the grid's record, so it can answer for rows other than the current
    // one, as colouring needs.
    SickNoteAction ActionOf(int record) const;

    void Download();
    void ReadFile();
    void FinishImports();
    // Needs a run whose answer is already stored; silent leaves the summary to the caller.
    void Import(int run, bool silent);
    void ReadAgain();

    // Both lists are built on this form, but get their grids only in MakePages.
    ItemList items_{*this};
    RunList runs_{*this};
    // Null until MakePages; methods that the base class can call earlier have to test it.
    TfwPageControl* outer_ = nullptr;
    CustomEdit *cboZobrazit_ = nullptr, *status_ = nullptr; // what the action of the current note does
    SickNotesShown shown_ = SickNotesShown::Active;
};
