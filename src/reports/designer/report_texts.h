// The page "Jazyky": what the elements and columns of the current report are called, in all languages.
#pragma once
#include "admin/text_items.h"
#include "reports/designer/catalogue_page.h"

class ReportsPage;

class ReportTextsPage final : public CataloguePage {
public:
    ReportTextsPage(TfwMDIForm& form, CatalogueLists& lists, ReportsPage& reports);
    ~ReportTextsPage() override;
    QWidget* Grid() const override { return grid_; }
    std::vector<LevelRows*> Levels() override { return {&rows_}; }
    void Enter() override;
    void UpdateActions() override;
    bool Run(const QString& action) override;
    void NewRecord() override;
    void DeleteRecord() override;
    void EditLangText() override;
    void TranslatePanel() override;

private:
    TextItems& Items() const { return static_cast<TextItems&>(*rows_.data); }
    QStringList SelectedItems() const; // frcID
    bool EditLongTexts();
    void SwitchSelected();
    void Changed(); // the texts, past the rows

    ReportsPage& reports_;
    TfwGrid* grid_;
    LevelRows rows_;
};

// Asks, makes the report's text items fit its layout and data, and says when it is done. False: nothing was done.
bool AskAndLocalizeReport(const QString& repID);
