// Report data sets where they are edited: those of a report, or all of them. The same rules hold in both lists.
#pragma once
#include "reports/designer/catalogue_page.h"
#include "reports/designer/command_column.h"

class DataSetRows : public LevelRows {
public:
    enum class Of { Report, All };
    explicit DataSetRows(Of whose);
    void SetUp(TfwGridView& view, CatalogueLists& lists);
    void ShowCommandButtons() { command_.SetUp(*view); } // stored layouts know nothing of them
    bool MayChangeCurrent() const { return HasRecord() && MayChange(Rows(), "dst_otgID"); }
    std::function<void()> OnSaved;

private:
    bool CheckName(DataSet& row) const;
    bool BeforePost(DataSet& row);
    CommandColumn command_;
    Of whose_;
    std::pair<QString, QString> renamed_; // from, to: by the post under way
};

// Workbooks and letters find a data set by its name alone.
constexpr char kCheckTemplate[] = "Je nutné zkontrolovat šablonu sestavy. U některých datových množin došlo ke změně jejich názvu.";

// Asks for the name of a new data set. Empty: given up, or there is one of that name.
QString AskDataSetName(const QString& proposed);
