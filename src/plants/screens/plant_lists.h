// The lists on the screen of plants.
#pragma once
#include "forms/edited_grid.h"

class PlantList final : public EditedGrid { // of the enterprise
public:
    using EditedGrid::EditedGrid;
    std::function<void()> saved;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override { return QStringLiteral("SELECT * FROM GSeznamZZ ORDER BY gzzCislo"); }
    bool CheckBeforePost(DataSet& plant) override;
    void RowSaved() override { saved(); }
    QString WhyKept() const override;
};

// What can be read of a month, straight from the plants' databases
class ReadyPlantList final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    std::function<void()> chosen;
    int period = 0;
    void AskPlants(); // each on its own: one that is missing keeps no other from working
    int LastClosed(int record) const; // 0: none, or its database can't be read

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& data) override;
    bool CanAdd() const override { return false; }
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
    void ApplyRowRules() override { chosen(); }
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    struct State {
        int lastClosed = 0;
        QString problem;
    };
    std::map<int, State> states_; // by plant
};

class TransferList final : public EditedGrid { // all that came in
public:
    using EditedGrid::EditedGrid;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CanAdd() const override { return false; }
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
};
