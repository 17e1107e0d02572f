// "Výkaz příjmů zaměstnanců na DPP": what agreements to perform work paid.
#pragma once
#include "efiling/documents/agreement_incomes.h"
#include "efiling/screens/filing_screen.h"

class TfrmCSSZVPDPP final : public TfrmFilings {
public:
    explicit TfrmCSSZVPDPP(const FormCreation& creation);

private:
    QString PageName() const override { return QStringLiteral("vpdpp"); }
    QString Version() const override { return QStringLiteral("VPDPP24"); }
    std::vector<EditColumn> MakeColumns() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    int Build(AgreementStatement kind);
};
