#include "payroll/registers/identity_documents.h"
#include "core/query_rows.h"

namespace {

constexpr int kDocuments = 7; // pin_picId

struct PersonColumns {
    int kind; // cisNumKod
    const char *number, *expiry;
};
constexpr PersonColumns kCopied[] = {{1, "kdoOPCislo", "kdoOPPlatn"}, {2, "kdoCPCislo", "kdoCPPlatn"}, {5, "kdoPTCislo", nullptr}};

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

bool CopyDocumentToPerson(const Variant& person, const Variant& type, const Variant& formerNumber)
{
    const qint64 kind =
        GetDB().Value("SELECT cisNumKod FROM cisCisel WHERE cis_tcId=1022 AND cisPristup=1 AND cisId=@id", {{"id", type}}).ToInt();
    const auto* const columns = std::ranges::find(kCopied, kind, &PersonColumns::kind);
    if (columns == std::end(kCopied)) return false;
    QueryRows latest(
        "SELECT TOP 1 pieDocNo, pieDateTo, CASE WHEN CONVERT(DATE, GETDATE())<=dbo.acfGetNull2Date(pieDateTo,1) THEN 1 ELSE 0 END AS "
        "Plati FROM pInfo2Entity INNER JOIN pInfo ON pinId=pie_pinId AND pin_picId=@documents WHERE pie_kdoId=@person AND "
        "pieType_cisId=@type AND dbo.acfGetNull2Date(pieDateFrom,0)<=CONVERT(DATE, GETDATE()) ORDER BY Plati DESC, pieDateFrom DESC, "
        "pieID DESC",
        {{"documents", kDocuments}, {"person", person}, {"type", type}});
    const bool isFound = latest.Next(), holds = isFound && latest.Bool("Plati");
    if (!holds && formerNumber.IsEmpty()) return false;
    const QString expiry = columns->expiry ? QStringLiteral(", %1=@expiry").arg(columns->expiry) : QString();
    std::vector<SqlParameter> values{{"number", isFound ? latest["pieDocNo"] : Variant()}, {"person", person}};
    if (columns->expiry) values.push_back({"expiry", isFound ? latest["pieDateTo"] : Variant()});
    if (!holds) values.push_back({"former", formerNumber});
    const QString ifStillThere = holds ? QString() : QStringLiteral(" AND %1=@former").arg(columns->number);
    return GetDB()
               .Run(QStringLiteral("UPDATE kdOsoba SET %1=@number%2 WHERE kdoId=@person%3").arg(columns->number, expiry, ifStillThere),
                   values)
               .affected
        > 0;
}
