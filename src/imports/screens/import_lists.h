// The grids on the screen of imports: schemas, where each of their fields stands in the source, and the batches.
#pragma once
#include "forms/edited_grid.h"
#include "imports/schemas.h"

// Three grids on one base class, for schemas, their definitions and batches, which report to the
// screen through callbacks instead of knowing it. The schema list stands in the centre:
// definitions ask it for the current schema and its format. Callbacks are called without a check,
// so the screen must set them before the grids are read.
class SchemaList final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    std::function<void()> chosen, saved;
    int CurrentSchema() const; // 0: none, or a new one
    ImportFormat Format() const;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    bool CheckBeforePost(DataSet& schema) override;
    void AfterPostHook(DataSet& schema) override;
    void RowSaved() override { saved(); }
    void ApplyRowRules() override { chosen(); }
    std::optional<QString> GetLookupFilter(const QString& column) const override;
};

// Holds a reference to the schema list, which must live at least as long; the screen therefore
// declares the schemas first.
class DefinitionList final : public EditedGrid {
public:
    DefinitionList(TfwMDIForm& form, SchemaList& schemas)
        : EditedGrid(form)
        , schemas_(schemas)
    {
    }
    bool CanAdd() const override;
    // True for a row that places the values of one wage code, false for a field's general row.
    bool IsOfWageCode(int record) const;
    void ShowPlaces(); // the columns of the schema's format

protected:
    Setup GetSetup() const override;
    // Reads the definitions of all schemas; the screen ties the list to the current one.
    QString GetSQL() const override { return QStringLiteral("SELECT * FROM importUsrDef ORDER BY isu_isId, isu_mdkodId, isuId"); }
    void MakeLists() override;
    void InitNewRow(DataSet& definition) override;
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& definition) override;
    QString WhyKept() const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    SchemaList& schemas_;
};

// Cells are only shown and no rows can be added. What a user can do is cancel a batch by its
// button or delete the record of one without rows.
class ImportBatchList final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    std::function<void()> chosen;
    // Asked at each press of the button, so it follows the screen's present state.
    std::function<bool()> canCancel;
    bool HasRows() const; // of the current batch, that are still there

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
    bool CanAdd() const override { return false; }
    QString WhyKept() const override;
    void ApplyRowRules() override { chosen(); }
    void ButtonPressed(const QString& column) override;
};
