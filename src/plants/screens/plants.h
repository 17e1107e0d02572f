// "Seznam závodů": the plants of an enterprise, and how the headquarters takes their months over, from their databases or from files.
#pragma once
#include "forms/mdi_form.h"
#include "plants/screens/plant_lists.h"

class TfwButton;
class TfwPageControl;
class TfwTabSheet;

// Holds its lists by value, while their grids are widgets that the destructor deletes itself. The
// lists report back through functions that InitForm sets.
class TfrmPZSeznamZZ final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmPZSeznamZZ() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void RefreshForm() override;
    void UpdateActionStates() override;

private:
    // The values are page indexes and also positions in Lists(): 0 for plants, 1 for databases, 2
    // for files. The AddPage calls in InitForm must keep the same order, or the toolbar would work
    // with the wrong grid.
    enum Page { kPlants, kDatabases, kFiles };
    TfwTabSheet& AddPage(const char* name, const char* caption, EditedGrid& list);
    void MakeDatabaseBar(TfwTabSheet& page);
    void MakeFileBar(TfwTabSheet& page);
    std::array<EditedGrid*, 3> Lists() { return {&plants_, &databases_, &files_}; }
    void ChoosePeriod();
    void PageChanged();
    void ReadPage();
    bool MayImport() const;
    QStringList ChosenTables() const;
    void ImportDatabase();
    void ImportFiles();

    PlantList plants_{*this};
    ReadyPlantList databases_{*this};
    TransferList files_{*this};
    TfwPageControl* pages_ = nullptr;
    // Set by InitForm by way of MakeDatabaseBar; the other methods use them without a test.
    CustomEdit *cboObdobi_ = nullptr, *ckbMzdy_ = nullptr, *ckbHPU_ = nullptr, *ckbISPV_ = nullptr;
    TfwButton *btnImport_ = nullptr, *btnNacist_ = nullptr;
};
