// "Hlášení zaměstnavatele o ukončení pracovní neschopnosti": who came back to work, and when.
#pragma once
#include "efiling/screens/filing_screen.h"

// Supplies the filing screen with the type, version and contents of HZUPN documents; the base
// class calls these overrides to build the list, the record's page and the commands. The list
// starts three months back and leaves out archived employments.
class TfrmCSSZHZUPN final : public TfrmFilings {
public:
    explicit TfrmCSSZHZUPN(const FormCreation& creation);

private:
    QString Version() const override { return QStringLiteral("HZUPN20"); }
    int MonthsBack() const override { return 3; }
    bool ShowsArchived() const override { return false; }
    const char* MoreFields() const override;
    const char* MoreTables() const override;
    std::vector<EditColumn> MakeColumns() const override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    QString RecordName() const override;
    void RecordShown() override;
    FieldUse UseOf(const QString& field, int record) const override;
    void Normalize(DataSet& record) override;
    struct SicknessWork GetWork() const;
    void EditWork();
};
