// The page "Strom sestav": which reports each screen offers beside its lists, and what these print.
#pragma once
#include "reports/designer/catalogue_page.h"

class TfwDBTreeList;

class ReportTreePage final : public CataloguePage {
public:
    ReportTreePage(TfwMDIForm& form, CatalogueLists& lists);
    ~ReportTreePage() override;
    void Enter() override;
    void Close() override { rows_.Close(); }
    void UpdateActions() override { }

private:
    TfwDataSet rows_;
    DataSource source_;
    TfwDBTreeList* tree_;
};
