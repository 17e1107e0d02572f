#include "payroll/registers/dependants.h"
#include "core/db.h"
#include "payroll/registers/birth_numbers.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr int kKinds = 132, kChild = 1;
constexpr int kLastOrder = 3;

Variant StoredId(const DataSet& member) { return member.State() == DataSetState::Insert ? 0 : member.Value("kddId").ToInt(); }

bool HasReliefNow(const DataSet& member)
{
    return GetDB().Exists("kdcKdZmeny WHERE kdc_tcId=300 AND kdc_kddId=@id AND dbo.acfPlati4Obdobi(kdcDatumOd, kdcDatumDo, "
                          "@now)=1",
        {{"id", StoredId(member)}, {"now", ShdGlob().CurrentPeriod().obdId}});
}

// The months paid so far tell since when the child has had this order.
QDate StartOfOrder(const DataSet& member)
{
    const Variant first =
        GetDB().Value("SELECT MIN(vzd_obdId) FROM vzdDetiZvyhod WHERE vzd_kddId=@id AND vzd_obdId>ISNULL((SELECT MAX(vzd_obdId) FROM "
                      "vzdDetiZvyhod WHERE vzd_kddId=@id AND ISNULL(vzdPoradi,0)<>@order),0)",
            {{"id", StoredId(member)}, {"order", member.Value("kddPoradi")}});
    return first.IsNull() ? ShdGlob().CurrentPeriod().from : QDate(int(first.ToInt() / 100), int(first.ToInt() % 100), 1);
}

// False: no such order.
bool CompleteOrder(DataSet& child)
{
    if (!child.Value("kddPoradi").IsNull() && child.Value("kddPoradi").ToInt() == 0) child.SetValue("kddPoradi", {});
    const Variant order = child.Value("kddPoradi");
    if (order.IsNull()) {
        child.SetValue("kddUplatnitOd", {});
        return true;
    }
    if (order.ToInt() < 1 || order.ToInt() > kLastOrder) return false;
    if (child.State() == DataSetState::Insert || child.FieldByName("kddPoradi").IsChanged()
        || child.FieldByName("kddUplatnitOd").IsChanged())
        child.SetValue("kddUplatnitOd", StartOfOrder(child));
    return true;
}

}

bool IsChild(const Variant& kind) { return !kind.IsNull() && kind.ToInt() == ShdGlob().FindCodeListId(kKinds, kChild); }

QString CheckMemberNumber(const DataSet& member, const QString& digits)
{
    QString problem;
    if (digits.isEmpty() || !CheckRodneCislo(digits, problem)) return problem;
    const bool isTaken = GetDB().Exists("kddRodPrisl WHERE kddRC=@number AND kdd_kdoId=@person AND kddId<>@id",
        {{"number", digits}, {"person", member.Value("kdd_kdoId")}, {"id", StoredId(member)}});
    return isTaken ? QStringLiteral("Duplicitní rodné čislo!") : QString();
}

bool CompleteDependant(IfwDEO& member)
{
    const auto refuse = [&](const QString& text, const char* field) {
        member.Refusal = text;
        member.FieldByName(field).FocusControl();
        return false;
    };
    const auto text = [&](const char* field) { return member.Value(field).ToText().trimmed(); };
    if (const QString problem = CheckMemberNumber(member, text("kddRC")); !problem.isEmpty()) return refuse(problem, "kddRC");
    if (!member.Value("kddVyzivovane").ToBool() && HasReliefNow(member))
        return refuse(QStringLiteral("Na dítě je uplatňována sleva!"), "kddVyzivovane");
    if (IsChild(member.Value("kddTypOsoby_cisId")) && !CompleteOrder(member))
        return refuse(QStringLiteral("Pořadí mimo povolený rozsah (1 - %1)").arg(kLastOrder), "kddPoradi");
    member.SetValue("kddInternalName", QString(text("kddPrijmeni") + ' ' + text("kddJmeno")));
    return true;
}
