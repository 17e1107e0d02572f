// "Archivace neaktivních osob a pracovních poměrů": what may go to the archive beside what is in it, and buttons that move it.
#pragma once
#include "admin/tools/archive.h"
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/mdi_form.h"

class TfwButton;
class TfwGrid;
class TfwPageControl;

class TfrmArchivKD final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmArchivKD() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void UpdateActionStates() override;
    bool RefreshData(bool soft) override;
    bool CloseQuery() override;
    void FormClosing() override;

private:
    struct List {
        std::unique_ptr<TfwDataSet> rows;
        DataSource source;
        TfwGrid* grid = nullptr;
        TfwButton *some = nullptr, *all = nullptr; // move its rows to the other one
    };
    struct Page {
        explicit Page(Archive kind)
            : of(kind)
        {
        }
        Archive of;
        List lists[2]; // those that may go to the archive, and those in it
        bool mayMove = false;
    };
    void MakePage(Page& page, const char* caption, const char* action);
    void MakeList(Page& page, bool archived, const char* name, QWidget& parent);
    QWidget* MakeButtons(Page& page, QWidget& parent);
    void PageShown();
    void ReadLists(bool onlyClosed);
    void UpdateButtons();
    void MoveAll(Page& page, bool fromArchive);
    void Move(Page& page, bool fromArchive, const std::vector<int>& records);

    TfwPageControl* pages_ = nullptr;
    Page lists_[2] = {Page(Archive::Employments), Page(Archive::Persons)};
};
