// "Oznámení záměru uplatňovat slevu na pojistném na zaměstnance": each leaves alone.
#pragma once
#include "efiling/screens/filing_screen.h"

class TfrmCSSZOZUSPOJ final : public TfrmFilings {
public:
    explicit TfrmCSSZOZUSPOJ(const FormCreation& creation);

private:
    QString Version() const override { return QStringLiteral("OZUSPOJ23"); }
    int MonthsBack() const override { return 1; } // the last closed month
    bool ShowsArchived() const override { return false; }
    bool ConfirmExport(const std::vector<int>& records) override;
    std::vector<EditColumn> MakeColumns() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    void AddFields(TfwDataSet& rows) override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    void Normalize(DataSet& record) override;
    int Build();
};
