// "Import dat": a month's inputs from files and other programs, the batches that came of them, and the schemas that describe the files.
#pragma once
#include "forms/mdi_form.h"
#include "imports/screens/import_lists.h"
#include "imports/screens/import_page.h"

class TfwPageControl;

class TfrmImportDat final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmImportDat() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void RefreshForm() override;
    void DeleteRecord() override;

private:
    enum Page { kImport, kBatches, kSchemas };
    void MakePage(const char* name, const char* caption, std::initializer_list<std::pair<EditedGrid*, const char*>> lists);
    bool CanLeave(int next);
    void PageChanged();
    void SchemaChosen();
    std::array<EditedGrid*, 3> Lists() { return {&definitions_, &schemas_, &batches_}; }

    SchemaList schemas_{*this};
    DefinitionList definitions_{*this, schemas_};
    ImportBatchList batches_{*this};
    std::unique_ptr<ImportPage> import_;
    TfwPageControl* pages_ = nullptr;
    IfwToolBar* definitionBar_ = nullptr;
    bool areCompleted_ = false; // schemas have all fields of the catalogue
};
