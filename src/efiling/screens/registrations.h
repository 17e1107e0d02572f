// "ČSSZ - přihlášky / odhlášky": beginnings and ends of insured employments.
#pragma once
#include "efiling/screens/filing_screen.h"

// Supplies TfrmFilings with the SQL additions, columns, lists, record page and commands of one
// kind of filing through private overrides, so the base class drives the screen and this class
// adds only its constructor and GetParamValue to the public side.
class TfrmZmenySocPoj final : public TfrmFilings {
public:
    explicit TfrmZmenySocPoj(const FormCreation& creation);
    bool GetParamValue(const QString& name, Variant& value) override; // "sszDtAkce": of the current record

private:
    QString Version() const override { return QStringLiteral("ONZ22"); }
    int MonthsBack() const override { return 3; }
    bool ShowsArchived() const override { return false; }
    bool HasAttachments() const override { return true; }
    // Returned as a bare pointer, so the text has to outlive the call, as a string literal does.
    const char* MoreFields() const override;
    const char* MoreTables() const override;
    std::vector<EditColumn> MakeColumns() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    void RecordShown() override;
    FieldUse UseOf(const QString& field, int record) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    void FieldChanged(Field& field) override;
    int BuildChosen();
    void FillForLabourOffice();
};
