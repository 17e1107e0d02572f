// The lists on the screen of the survey of average earnings.
#pragma once
#include "forms/edited_grid.h"
#include "surveys/earnings_survey.h"

// What the screen shows; it reads the lists again when that changes.
struct ShownSurvey {
    const TFormInfo info;
    Quarter quarter;
    std::function<void()> saved; // a row was corrected, and checked again
};

class SurveyRows final : public EditedGrid { // rows of one kind
public:
    enum class Kind { Employer, Employees };
    SurveyRows(TfwMDIForm& form, const ShownSurvey& shown, Kind kind);

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void AddFields(TfwDataSet& data) override;
    bool CheckBeforePost(DataSet& row) override;
    void RowSaved() override { shown_.saved(); }
    bool CanAdd() const override { return false; } // they are only built
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    const ShownSurvey& shown_;
    const Kind kind_;
    const std::vector<EditColumn> columns_;
};

class SurveyFindings final : public EditedGrid { // of the row that has the focus
public:
    SurveyFindings(TfwMDIForm& form, const ShownSurvey& shown)
        : EditedGrid(form)
        , shown_(shown)
    {
    }

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CanAdd() const override { return false; }
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    const ShownSurvey& shown_;
};
