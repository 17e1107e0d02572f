// The lists that every screen of filings has.
#pragma once
#include "forms/edited_grid.h"

struct FilingType;

void RequireChangeable(const FilingType& type, int record); // throws Error when the office has it
// Why a record can't be deleted; with `confirmed`, the states in which the user wants it to go, only when it has another one by now.
QString WhyFilingKept(const FilingType& type, int record, const QStringList& confirmed);

// How the lists of filings tell what became of a record
constexpr EditColumn kStateColumns[] = {Band("Podání"), EditColumn{"StavText", "stav", 100}.ReadOnly(),
    EditColumn{"Datum", "datum", 85}.ReadOnly(), EditColumn{"Davka", "dávka", 50}.ReadOnly()};
constexpr char kBatchOfRecord[] = "eipId AS Davka, eipHodnI5 AS StavKod, eipHodnS1 AS StavText, eipHodnD1 AS Datum, eipHodnS2 AS CorrId, "
                                  "CONVERT(BIT, CASE WHEN eipHodnI5 IN (1, 2) THEN 0 ELSE 1 END) AS Editable";

extern const char kPensionKinds[]; // as the office called them until 2024: Kod, Popis

// "Protokol o kontrole": what the last check found in one record.
class FindingList final : public EditedGrid {
public:
    FindingList(TfwMDIForm& form, const FilingType& type)
        : EditedGrid(form)
        , type_(type)
    {
    }
    void Show(int record);

private:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CanAdd() const override { return false; }
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
    const FilingType& type_;
    int record_ = 0;
};

// The files that go with one record.
class AttachmentList final : public EditedGrid {
public:
    AttachmentList(TfwMDIForm& form, const FilingType& type)
        : EditedGrid(form)
        , type_(type)
    {
    }
    void MakePage(QWidget& page); // with its buttons
    void Show(int record, bool isChangeable);

private:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CanAdd() const override { return false; } // a file is picked
    FieldUse UseOf(const QString&, int) const override { return isChangeable_ ? FieldUse::Edited : FieldUse::Shown; }
    bool CheckBeforePost(DataSet& row) override;
    void RowSaved() override;
    void Add();
    void Remove();
    void UpdateButtons();
    const FilingType& type_;
    int record_ = 0;
    bool isChangeable_ = false;
    class TfwButton *add_ = nullptr, *remove_ = nullptr, *save_ = nullptr, *cancel_ = nullptr; // the last two: of a comment
};

// "Přehled o provedených transakcích": the batches of a screen's documents. Their state and identifier can be set by hand.
class BatchList : public EditedGrid {
public:
    BatchList(TfwMDIForm& form, const FilingType& type)
        : EditedGrid(form)
        , type_(type)
    {
    }
    int from = 0; // the first month shown
    bool isOneMonth = false; // it is the only one
    std::vector<EditColumn> more = {}; // behind the others
    std::function<void(const QString& column)> pressed; // a button among them
    std::function<bool(int batch, const QString& state)> asks; // before its state is set by hand; false: the row stays as it is
    std::function<void(int batch, int before)> stored; // its state was set by hand: within the transaction
    const FilingType* second = nullptr; // another kind of documents, whose batches stand here too
    QStringList confirmed; // states in which the user wants one to be deleted
    std::function<void()> changed; // a state, or one is gone: records may be open again

private:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString&) const override { return {}; } // states know no validity
    bool AskBeforePost(DataSet& row) override;
    bool CheckBeforePost(DataSet& row) override;
    void AfterPostHook(DataSet& row) override;
    void RowSaved() override;
    void ButtonPressed(const QString& column) override;
    QString WhyKept() const override;
    bool CanAdd() const override { return false; }
    QString WhyForbidden() const; // it may hold people whom the user doesn't see
    const FilingType& type_;
    mutable std::vector<EditColumn> columns_;
    int before_ = 0; // the state of the row that is being posted
};
