// The lists on the screen of competences: the plan, orders, and who takes part in them. Its records are the screen's own list.
#pragma once
#include "forms/edited_grid.h"

class CompetencePlanList final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    QString conditions; // " AND ..": of what is shown
    bool CanAdd() const override { return false; }

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    mutable std::map<std::pair<qint64, qint64>, TfwStyle> styles_; // by colours
};

class CompetenceOrderList final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;
    QString conditions;
    std::function<void()> saved;
    Variant CurrentOrder() const; // zpoId; null: none, or a new one

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    FieldUse UseOf(const QString& field, int record) const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& order) override;
    void RowSaved() override;
    QString WhyKept() const override;
};

class ParticipantList final : public EditedGrid {
public:
    ParticipantList(TfwMDIForm& form, CompetenceOrderList& orders)
        : EditedGrid(form)
        , orders_(orders)
    {
    }
    std::function<void()> written;
    bool CanAdd() const override { return false; } // they are chosen from a list
    void ShowOrders(); // that they can be moved to
    bool Takes(const Variant& competence) const; // the order is for it

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    FieldUse UseOf(const QString& field, int record) const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& participant) override;
    void AfterPostHook(DataSet&) override { written(); }

private:
    CompetenceOrderList& orders_;
};
