// The page "Sestavy": all reports of the catalogue, and below each one its data sets and filters.
#pragma once
#include "reports/designer/data_set_rows.h"

class ReportsPage final : public CataloguePage {
public:
    ReportsPage(TfwMDIForm& form, CatalogueLists& lists);
    ~ReportsPage() override;
    QWidget* Grid() const override { return grid_; }
    std::vector<LevelRows*> Levels() override { return {&dataSets_, &filters_, &reports_}; }
    void Enter() override;
    void UpdateActions() override;
    bool Run(const QString& action) override;
    void NewRecord() override;
    void EditRecord() override;
    void DeleteRecord() override;
    void EditLangText() override;
    void TranslatePanel() override;

    bool HasReport() const { return reports_.HasRecord(); }
    bool MayChangeReport() const { return HasReport() && MayChange(reports_.Rows(), "rep_otgID"); }
    QString Report() const { return Value("repID"); } // the current one
    QString Value(const char* field) const { return HasReport() ? reports_.Rows().Value(field).ToText().trimmed() : QString(); }
    void Open(const QString& repID); // on this one; on the first when there is none
    void Reload(); // something of the reports is another; the panel "Reporty" hears of it too
    void ReportChanged(const QString& repID); // by another window
    void ArrangeColumns(); // once stored layouts have been laid over them

protected:
    void keyPressEvent(QKeyEvent* event) override; // Delete takes the report out of its folder

private:
    void MakeReports();
    void MakeFilters();
    bool ShowDetails();
    bool BeforePost(DataSet& report);
    bool IsFile(int record) const; // a workbook or a letter
    bool HasLayout() const;
    void AskAboutFile();
    void LoadFile(bool isWorkbook, const QString& title);
    void SaveFile(bool isWorkbook, const QString& title) const;
    void Show(const QString& repID); // one that is new or another now
    void Build(); // draws its layout
    void EditFolders();
    void Import();
    void CopyAndReplaceDataSet();
    void RunDialog(bool (*dialog)(const QString& repID)); // it answers whether the report is another now

    TfwGrid* grid_;
    LevelRows reports_, filters_;
    DataSetRows dataSets_{DataSetRows::Of::Report};
    std::unique_ptr<CommandColumn> command_;
    std::unique_ptr<EditProperties> fileButton_;
    std::optional<QByteArray> file_; // chosen, and written with the report
};
