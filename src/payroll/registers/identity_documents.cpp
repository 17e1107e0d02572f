#include "payroll/registers/identity_documents.h"
#include "core/db.h"

namespace {

constexpr int kDocuments = 7; // pin_picId

struct PersonColumns {
    int kind; // cisNumKod
    const char *number, *expiry;
};
constexpr PersonColumns kCopied[] = {{1, "kdoOPCislo", "kdoOPPlatn"}, {2, "kdoCPCislo", "kdoCPPlatn"}, {5, "kdoPTCislo", nullptr}};

bool HoldsToday(const DataSet& document)
{
    const QDate today = QDate::currentDate(), from = document.Value("pieDateFrom").ToDate(), to = document.Value("pieDateTo").ToDate();
    return (!from.isValid() || from <= today) && (!to.isValid() || today <= to);
}

}

int GetDocumentsGroup()
{
    const auto find = [] {
        return int(GetDB().Value("SELECT MAX(pinId) FROM pInfo WHERE pin_picId=@kind", {{"kind", kDocuments}}).ToInt());
    };
    if (const int group = find()) return group;
    GetDB().Run("INSERT INTO pInfo (pinId, pin_picId) SELECT ISNULL(MAX(pinId),0)+1, @kind FROM pInfo", {{"kind", kDocuments}});
    return find();
}

bool CopyDocumentToPerson(const DataSet& document)
{
    if (!HoldsToday(document)) return false;
    const qint64 kind = GetDB()
                            .Value("SELECT cisNumKod FROM cisCisel WHERE cis_tcId=1022 AND cisPristup=1 AND cisId=@id",
                                {{"id", document.Value("pieType_cisId")}})
                            .ToInt();
    const auto* const columns = std::ranges::find(kCopied, kind, &PersonColumns::kind);
    if (columns == std::end(kCopied)) return false;
    const QString expiry = columns->expiry ? QStringLiteral(", %1=@expiry").arg(columns->expiry) : QString();
    GetDB().Run(QStringLiteral("UPDATE kdOsoba SET %1=@number%2 WHERE kdoId=@person").arg(columns->number, expiry),
        {{"number", document.Value("pieDocNo")}, {"expiry", document.Value("pieDateTo")}, {"person", document.Value("pie_kdoId")}});
    return true;
}
