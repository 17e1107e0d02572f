// Dialogs of the screen of competences.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/modal_form.h"
#include "personnel/competence_records.h"

class CustomEdit;
class TfwButton;
class TfwGrid;

// "Parametry stavu požadavku": one result for all who were chosen.
class TfrmPerZpeStavPar final : public TfwModalForm {
public:
    explicit TfrmPerZpeStavPar(int chosen);
    void Propose(const CompetenceResult& result); // what an order says of it; empty values change nothing
    const CompetenceResult& GetResult() const { return result_; }
    void accept() override;

private:
    CustomEdit& Editor(const char* name) const;
    int Choice(const char* name) const; // of a group of buttons; -1: none
    void ShowState();
    QString ReadResult(); // what is wrong; empty: nothing
    CompetenceResult result_;
    bool isShowing_ = false;
};

// "Konfigurace - Plán způsobilostí": in which colours a day is shown that comes soon.
class TfrmPerZpusobConfig final : public TfwModalForm {
public:
    TfrmPerZpusobConfig();
    bool IsChanged() const { return isChanged_; }

private:
    bool Save();
    void ShowSample(int band);
    bool isChanged_ = false;
};

// "Kontrola evidence způsobilostí": what people had before they came.
class TfrmPerZpeKontrola final : public TfwModalForm {
public:
    explicit TfrmPerZpeKontrola(const QString& conditions, bool ofOnePerson);
    ~TfrmPerZpeKontrola() override;
    bool IsChanged() const { return isChanged_; }

private:
    void Read();
    void Write();
    const QString conditions_;
    std::unique_ptr<TfwDataSet> rows_;
    DataSource source_;
    CustomEdit* days_ = nullptr;
    TfwGrid* grid_ = nullptr;
    TfwButton* write_ = nullptr;
    bool isChanged_ = false;
};

void ShowCompetenceHistory(const Variant& person, const Variant& competence);
