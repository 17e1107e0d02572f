/*
 * Lists the benefits of the employment in hand from periods before the current one, and fills in
 * what a row typed by hand lacks. The master row supplies the keys: GetSQL selects by them and
 * InitNewRow copies them into a new row, dated to the last closed period. CheckBeforePost then
 * refuses incomplete rows and derives the document number and wage code from what was entered.
 */
#include "payroll/screens/support_periods.h"
#include "controls/grid_view.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"

namespace codes = payroll::codes;

namespace {

constexpr int kDocumentsOfMonth = 1000; // document numbers are YYMM001 and on; YYMM000 stands for one from elsewhere

constexpr EditColumn kBenefitColumns[] = {
    EditColumn{"vpdCisDoklad", "Číslo dokladu", 100}.ReadOnly(),
    EditColumn{"NazevLook", "Druh dávky", 200}.Picks("vpdKodND", "benefitKinds", "mdkodNazev;KodNd"),
    EditColumn{"KodNdLook", ""}.Picks("vpdKodND", "benefitKinds", "KodNd").Hidden(),
    {"vpdNemocenOd", "Začátek dávky", 110},
    {"vpdNemocenDo", "Konec dávky", 110},
};
constexpr const char* kMandatory[][2] = {{"vpdKodND", "Druh dávky"}, {"vpdNemocenOd", "Začátek dávky"}, {"vpdNemocenDo", "Konec dávky"}};

const TfwStyle kGivenNumber{.Color = QColor(0xC0, 0xC0, 0xC0), .TextColor = {}, .Bold = {}};

}

TfrmEditList::Setup TfrmPracPomerPodklPD::GetSetup() const { return {"PodklPD", "vpdPodpDoba", "vpdId", kBenefitColumns}; }

void TfrmPracPomerPodklPD::MakeLists()
{
    // KodNd is counted from kIllness, which itself gets 60; the code one higher gets 61. The row
    // stores this number, not mdkodId.
    AddList("benefitKinds",
        QStringLiteral("SELECT mdkodId, mdkodNazev, mdkodId-%1+60 AS KodNd FROM mdkodZVP WHERE %2 AND mdkodKl_typND=2 ORDER BY KodNd")
            .arg(QString::number(codes::kIllness), codes::kDocumentedBenefits.In("mdkodId")),
        "KodNd");
}

QString TfrmPracPomerPodklPD::GetSQL() const
{
    return QStringLiteral("SELECT * FROM vpdPodpDoba WHERE vpd_obdId<%1 AND vpd_kdaId=%2 ORDER BY vpd_obdId")
        .arg(QString::number(ShdGlob().CurrentPeriod().obdId), KeyText(MasterValue("kdaId")));
}

// Without a closed period there is no obdId that InitNewRow could give the row.
bool TfrmPracPomerPodklPD::CanAdd() const { return HasMaster() && ShdGlob().LastClosedPeriod().obdId > 0; }

void TfrmPracPomerPodklPD::InitNewRow(DataSet& benefit)
{
    benefit.SetValue("vpd_kdaId", MasterValue("kdaId"));
    benefit.SetValue("vpd_kdoId", MasterValue("kda_kdoId"));
    benefit.SetValue("vpd_obdId", ShdGlob().LastClosedPeriod().obdId);
    benefit.SetValue("vpdZlikvid", true);
}

bool TfrmPracPomerPodklPD::CheckBeforePost(DataSet& benefit)
{
    // The kind is also refused when it is 0. Comparing pointers is enough here, because field is
    // taken from kMandatory itself.
    for (const auto& [field, caption] : kMandatory)
        if (const Variant value = benefit.Value(field); value.IsNull() || (field == kMandatory[0][0] && value.ToInt() == 0))
            return Refuse(QStringLiteral("Není vyplněn povinný údaj (%1)").arg(QString::fromUtf8(caption)), field);
    const QDate end = benefit.Value("vpdNemocenDo").ToDate();
    // A number with a remainder, such as 2403001, leaves the row as it is. One ending in 000 is
    // worked out again at each post, so it follows a changed end date.
    if (benefit.Value("vpdCisDoklad").ToInt() % kDocumentsOfMonth != 0) return true; // the run finds its own rows by these numbers
    // An end in March 2024 gives (24 * 100 + 3) * 1000 = 2403000.
    benefit.SetValue("vpdCisDoklad", (end.year() % 100 * 100 + end.month()) * kDocumentsOfMonth);
    // The kind 60 becomes wage code 6090.
    benefit.SetValue("vpd_mdkodId", benefit.Value("vpdKodND").ToInt() * 100 + 90);
    return true;
}

const TfwStyle* TfrmPracPomerPodklPD::StyleOf(int, const TfwGridColumn& column) const
{
    return column.FieldName() == "vpdCisDoklad" ? &kGivenNumber : nullptr;
}
