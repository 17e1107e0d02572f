// What belongs to somebody or something as a relation of entities: activities of a person, of a position or of a group of them, and the
// cost centres at which a position exists. One class for all: a line of the table in relation_lists.cpp tells each from the others.
#pragma once
#include "forms/edit_list.h"

struct TfwGetActivInfo {
    const char* form; // under which it is registered
    int relationType;
    const char* masterField; // of the master's record: the parent of its relations
    const char* sql; // %1: that field's value
    std::span<const EditColumn> columns;
    bool inherits = false; // also shows relations that others bring: they are changed where they belong
};

class TfrmEI2EIDetailBase final : public TfrmEditList {
public:
    explicit TfrmEI2EIDetailBase(const FormCreation& creation);
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    void MapLookupField(QObject* control, QString& keyField, QString& fieldName) override;
    void ChooseCalledForm(FormChoice& choice) override;
    bool PrepareCalledForm(FormCall& call) override;

protected:
    Setup GetSetup() const override { return {"EI2EI", "EI2EI", "e2eID", info_.columns}; }
    QString GetSQL() const override;
    void InitNewRow(DataSet& row) override;
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& row) override;
    QString WhyKept() const override;
    void RowSaved() override;
    bool ShowOnlyOpenByDefault() const override { return false; }

private:
    bool IsOwn(int record) const;
    bool OfCentres() const;
    void TellOthers();
    const TfwGetActivInfo& info_;
};
