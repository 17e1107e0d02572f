/*
 * Builds the queries behind the lists of sickness documents, decides which fields of a document
 * take input, and completes a document before it is stored. The input rules are data: TakesInput
 * looks a field up in kFieldRules and asks one of its two predicates. These see nothing but the
 * SicknessChoices handed in, so the caller has to bring those up to date first. The same choices
 * steer CompleteSicknessDocument, which draws a missing number from DalsiCisloDokladuND.
 */
#include "payroll/registers/sickness_documents.h"
#include "core/db.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <algorithm>

const char kSicknessKindsSQL[] =
    "SELECT mdkodId, mdkodKod, mdkodNazev, mdkodPlati, mdkodKl_typNd FROM mdkodZVP WHERE mdkodKl_Zobraz=1 AND FLOOR(mdkodId/100)=69 "
    "ORDER BY mdkodId";
const char kSicknessSupplementsSQL[] = "SELECT 1 AS KodSpec, 'Karanténní příplatek' AS Popis, 202111 AS ObdOd, 202206 AS ObdDo";
const char kReferencePeriodsSQL[] = "SELECT vkp_obdId, dbo.acfGetObdText(vkp_obdId, 'RRRR/MM') AS Obdobi FROM (SELECT DISTINCT vkp_obdId "
                                    "FROM vkpPodklPrum) T ORDER BY vkp_obdId DESC";

namespace {

using Choices = SicknessChoices;
constexpr int kCorrectionType = 1, kSicknessType = 2;
// The queries repeat this 1 as a literal, in KarantPrisp and in KodSpec of
// kSicknessSupplementsSQL, so all three change together.
constexpr int kQuarantineSupplement = 1; // mdnKlVyp
// SicknessDocumentsSQL writes the same limit as mdnZV>5 in KlPredano.
constexpr int kHandedOver = 6; // mdnZV, from here on
constexpr int kFirstDocumentsOfMonth = 1000; // YYMM001 to YYMM999
constexpr int kFirstYear = 2009; // since then the employer pays the first days

bool Never(const Choices&) { return false; }
bool Always(const Choices&) { return true; }
bool IsCorrection(const Choices& c) { return c.type == kCorrectionType; }
bool IsSickness(const Choices& c) { return c.type == kSicknessType; }
bool IsUnpaidSickness(const Choices& c) { return IsSickness(c) && !c.isOwed; }
bool IsEither(const Choices& c) { return IsCorrection(c) || IsSickness(c); }
bool IsUnpaidEither(const Choices& c) { return IsEither(c) && !c.isOwed; }
bool IsInsured(const Choices& c) { return c.type > kCorrectionType; }
bool IsUnpaidInsured(const Choices& c) { return IsInsured(c) && !c.isOwed; }
bool IsLongTermCare(const Choices& c) { return c.code == payroll::codes::kLongTermCare; }
bool IsOtherInsured(const Choices& c) { return IsInsured(c) && !IsLongTermCare(c); }
bool IsSicknessOrFamilyCare(const Choices& c) { return IsSickness(c) || c.code == payroll::codes::kFamilyCare; }
bool IsFirst(const Choices& c) { return !c.isContinued; }
bool IsFirstInHand(const Choices& c) { return IsInsured(c) && IsFirst(c) && c.state < kHandedOver; }
bool IsPaidLater(const Choices& c) { return c.isPaidLater; }
bool IsSicknessPaidLater(const Choices& c) { return IsSickness(c) && c.isPaidLater; }

struct FieldRule {
    const char* field;
    bool (*inList)(const Choices&);
    bool (*onPage)(const Choices&);
};
// A field that is missing here takes no input at all. The two columns are independent: mdnHod1den
// closes in the list once a part is owed, but stays open on the page.
constexpr FieldRule kFieldRules[] = {
    {"mdn_mdkodId", Never, Always},
    {"mdnCisRozhod", IsFirst, IsFirstInHand},
    {"mdnNemocenOd", IsUnpaidEither, IsUnpaidInsured},
    {"mdnNemocenDo", IsEither, IsInsured},
    {"mdnHod1den", IsUnpaidSickness, IsSickness},
    {"mdnHodPoslDen", IsSickness, IsSickness},
    {"mdnHodOd4Dne", Never, IsSickness},
    {"mdnPrumerMd", IsSickness, IsSickness},
    {"mdnKdProplac", IsSickness, IsOtherInsured},
    {"mdnPdProplac", IsSickness, Never},
    {"mdnPenZadrzeno", IsPaidLater, IsSicknessPaidLater},
    {"mdnCisDokOpr", IsCorrection, IsCorrection},
    {"mdnPenVd", IsCorrection, IsCorrection},
    {"mdnCisDokPrvni", Never, IsLongTermCare},
    {"mdnAlkohol", Never, IsSicknessOrFamilyCare},
    {"mdnOdchNeplOd", Never, IsSickness},
    {"mdnKracDavky", Never, IsSickness},
    {"mdnNeplaceno", Never, IsSickness},
    {"mdnKlVyp", Never, IsSickness},
    {"mdnCSSZROOd", Never, IsFirstInHand},
    {"mdnCSSZDatumOd", Never, IsFirstInHand},
    {"mdnCSSZHod1Den", Never, IsInsured},
    {"mdnCSSZPd1Den", Never, IsInsured},
    {"mdnCSSZHodPoslDen", Never, IsInsured},
    {"mdnCSSZPDPoslDen", Never, IsInsured},
};

}

QString SicknessDocumentsSQL(const QString& condition)
{
    // D sums up the earlier months of each employment and document: 500 from vpnZV 4 and 200 from
    // vpnZV 3 leave a Doplatit of 300. A balance of 0 isn't joined and shows as NULL, while the
    // document itself stays in the list. The condition follows the ON clause, so without its WHERE
    // it would only narrow the join and drop no document.
    return QStringLiteral(
        "SELECT N.*, ISNULL(mdnDatumOd, mdnNemocenOd) AS Zacatek, CONVERT(BIT, CASE WHEN mdnKlVyp=1 THEN 1 ELSE 0 END) AS KarantPrisp, "
        "CONVERT(BIT, CASE WHEN mdnZV>5 THEN 1 ELSE 0 END) AS KlPredano, vpnCisDokl, Doplatit FROM mdNemDav N LEFT JOIN (SELECT vpn_kdaId, "
        "vpnCisDokl, SUM(CASE WHEN vpnZV=4 THEN ISNULL(vpnPenZadrzeno,0) WHEN vpnZV=3 AND vpn_mdkodId % 10<8 THEN -ISNULL(vpnPenNahrVd,0) "
        "ELSE 0 END) AS Doplatit FROM vpnDavkyNP WHERE vpn_obdId<%1 AND vpn_mdkodId<>%3 GROUP BY vpn_kdaId, vpnCisDokl) D ON "
        "vpn_kdaId=mdn_kdaId AND vpnCisDokl=mdnCisDok AND Doplatit<>0 %2 ORDER BY mdnId")
        .arg(QString::number(ShdGlob().CurrentPeriod().obdId), condition)
        .arg(payroll::codes::kQuarantineAllowance);
}

QString FirstLongTermCaresSQL()
{
    // A document counts as a first one when mdnCisDokPrvni is NULL or 0. It can come from both
    // tables and from several months, so the grouping folds such rows into one with the earliest
    // start. The visibility condition follows 1=1 directly and has to be empty or begin with AND.
    return QStringLiteral(
        "SELECT kdaId, Doklad, CisloRozh, MIN(DavkaOd) AS DavkaOd FROM (SELECT mdn_kdaId AS kdaId, mdnCisDok AS Doklad, mdnCisRozhod AS "
        "CisloRozh, ISNULL(mdnDatumOd, mdnNemocenOd) AS DavkaOd FROM mdNemDav WHERE mdn_mdkodId=%2 AND ISNULL(mdnCisDokPrvni,0)=0 UNION "
        "ALL SELECT vpn_kdaId, vpnCisDokl, vpnCisRozhod, vpnDatumOd FROM vpnDavkyNP WHERE vpn_mdkodId=%2 AND vpnZV=5 AND vpn_obdId<%1) T "
        "WHERE 1=1%3 GROUP BY kdaId, Doklad, CisloRozh ORDER BY Doklad DESC")
        .arg(ShdGlob().CurrentPeriod().obdId)
        .arg(payroll::codes::kLongTermCare)
        .arg(OfVisibleEmployments("kdaId"));
}

bool TakesInput(const SicknessChoices& choices, const QString& field, bool inList)
{
    const auto rule = std::ranges::find_if(kFieldRules, [&](const FieldRule& one) { return field == one.field; });
    return rule != std::end(kFieldRules) && (inList ? rule->inList : rule->onPage)(choices);
}

int DalsiCisloDokladuND()
{
    // Period 202604 gives 2604, and its numbers run from 2604001 to 2604999. Both tables are
    // searched, so the next number lies above those used in either.
    const int month = ShdGlob().CurrentPeriod().obdId % 10000;
    const Variant last =
        GetDB().Value("SELECT MAX(mdnCisDok) FROM (SELECT mdnCisDok FROM mdNemDav WHERE FLOOR(mdnCisDok/1000)=@month UNION ALL "
                      "SELECT nempri_vpnCisDokl FROM sszNemPri WHERE FLOOR(nempri_vpnCisDokl/1000)=@month) t",
            {{"month", month}});
    // With no number so far, max() starts from 2604000 and the result is 2604001. After 2604999
    // comes 2605000, whose month part 2605 no longer matches, and that ends in the Error.
    const int next = std::max(int(last.ToInt()), month * kFirstDocumentsOfMonth) + 1;
    if (next / kFirstDocumentsOfMonth != month) throw Error(QStringLiteral("V tomto měsíci již není volné číslo dokladu."));
    return next;
}

bool CompleteSicknessDocument(IfwDEO& document, const SicknessChoices& choices)
{
    const auto refuse = [&](const char* field, const QString& why) {
        document.FieldByName(field).FocusControl();
        document.Refusal = why;
        return false;
    };
    // Both checks come before the first SetValue, so a refused document keeps what was entered.
    if (choices.code == 0) return refuse("mdn_mdkodId", QStringLiteral("Položka \"Kód\" musí být vyplněna!"));
    // An invalid QDate has the year 0, so a missing start fails the same comparison. Corrections
    // aren't checked.
    if (IsInsured(choices) && document.Value("mdnNemocenOd").ToDate().year() < kFirstYear) // without a start too
        return refuse("mdnNemocenOd", QStringLiteral("Chybné datum začátku dávky"));
    if (!IsSickness(choices) && document.Value("mdnKlVyp").ToInt() == kQuarantineSupplement) document.SetValue("mdnKlVyp", {});
    // Except for long-term care, a document keeps its link to a first one only while earlier
    // months owe it a part.
    if (!choices.isOwed && !IsLongTermCare(choices)) document.SetValue("mdnCisDokPrvni", {});
    // A number given before stays. A full month leaves here as the Error of DalsiCisloDokladuND,
    // not through Refusal.
    if (document.Value("mdnCisDok").ToInt() == 0) document.SetValue("mdnCisDok", DalsiCisloDokladuND());
    return true;
}

bool HasAverageBase(const Variant& kdaId, const QString& period)
{
    // "2026/04" becomes 202604, the form of vkp_obdId. kReferencePeriodsSQL offers its periods as
    // such texts.
    return GetDB().Exists("vkpPodklPrum WHERE vkp_kdaId=@employment AND vkp_obdId=@period",
        {{"employment", kdaId}, {"period", QString(period).remove('/').toInt()}});
}
