/*
 * Two editable grids hold what one person's annual settlement is made of: the incomes of the year
 * and the benefits of the children. Show keeps the person and reads the rows, and both queries
 * take their condition from OfPerson, so the person and the year in the limits have to be right
 * before a read. A change in the incomes is first carried into the settlement by helpers such as
 * FollowChangedIncome and CountIntoSettlement, and then announced through SettlementChanged. The
 * children's total isn't announced here but can be asked for with Benefit.
 */
#include "payroll/monthly/annual_tax_details.h"
#include "controls/grid.h"
#include "core/db.h"

namespace {

constexpr char kUnchangeable[] = "Výchozí hodnoty nelze měnit";

constexpr EditColumn kIncomeColumns[] = {
    Band("Zaměstnání"),
    EditColumn{"rdaKlZapocteno", "Započteno", 75}.ReadOnly(),
    {"rdaPopis", "Popis", 170},
    {"rdaZamestnanOd", "Od"},
    {"rdaZamestnanDo", "Do"},
    Band("Úhrn"),
    {"rdaPrijCelk", "příjmů", 90},
    {"rdaOdpPoj", "pojistného"},
    {"rdaDanZal", "záloh na daň", 90},
    {"rdaBonusVyplac", "bonusů", 75},
    Band("Nezdanitelné částky"),
    {"rdaOdpDary", "dary", 75},
    {"rdaOdpUrok", "úroky", 75},
    {"rdaOdpPPS", "penzijní připojištění", 125},
    {"rdaOdpDPS", "doplňkové spoření", 125},
    {"rdaOdpPenze", "penzijní pojištění", 110},
    {"rdaOdpZivot", "životní pojištění", 105},
    {"rdaOdpDIP", "investiční produkt", 110},
    {"rdaOdpPDP", "dlouhodobá péče", 110},
    Band("Slevy na dani"),
    {"rdaDanSnizManz", "manžel/ka", 75},
    {"rdaDanSnizInvC", "invalidita 1. a 2. st.", 120},
    {"rdaDanSnizInvP", "invalidita 3. st.", 100},
    {"rdaDanSnizInvT", "ZTP/P", 70},
    {"rdaDanSnizExekuce", "zastavená exekuce", 115},
};

constexpr EditColumn kChildColumns[] = {
    Band("Dítě"),
    EditColumn{"kddInternalName", "Jméno", 180}.ReadOnly(),
    EditColumn{"kddRC", "Rodné číslo", 90}.ReadOnly(),
    Band("Počet měsíců: 1. dítě"),
    {"rdzPocMesPor1", "celkem", 70},
    {"rdzPocMesInv1", "z toho ZTP/P", 90},
    Band("2. dítě"),
    {"rdzPocMesPor2", "celkem", 70},
    {"rdzPocMesInv2", "z toho ZTP/P", 90},
    Band("3. a další dítě"),
    {"rdzPocMesPor3", "celkem", 70},
    {"rdzPocMesInv3", "z toho ZTP/P", 90},
    Band("Celkem"),
    EditColumn{"PocetMesicu", "Měsíců", 65}.ReadOnly(),
    {"rdzUplatneno", "Uplatněno", 90},
    EditColumn{"NarokCelk", "Nárok", 90}.ReadOnly(),
};

}

void AnnualTaxList::Show(int kdoId)
{
    kdoId_ = kdoId;
    Read();
}

// The text starts with WHERE, so callers may append only further AND conditions. With year 2024
// and person 17, OfPerson("rda_rokId", "rda_kdoId") gives " WHERE rda_rokId=2024 AND
// rda_kdoId=17". The limits are held by reference, so the year is the one valid when the SQL is
// built.
QString AnnualTaxList::OfPerson(const char* year, const char* person) const
{
    return QStringLiteral(" WHERE %1=%2 AND %3=%4").arg(year).arg(limits_.year).arg(person).arg(kdoId_);
}

// Incomes of the year

void AnnualIncomes::Make(QWidget& parent)
{
    MakeGrid(parent);
    // The settlement follows while the values of the row can still be read. SettlementChanged
    // waits for AfterDelete, so that whoever listens finds the row gone.
    Rows().BeforeDeleteLast = [this](DataSet& row) {
        FollowDeletedIncome(row);
        return true;
    };
    Rows().AfterDelete = [this](DataSet&) { SettlementChanged(); };
}

void AnnualIncomes::FitToYear() { HideColumns({"rdaOdpPoj"}, !Limits().TaxesInsurance()); }

EditedGrid::Setup AnnualIncomes::GetSetup() const { return {"RDADet", "rdaRokVyrDan", "rdaId", kIncomeColumns}; }

// A row whose rdaTyp is 0, negative or null stays out of this list although it belongs to the same
// person and year.
QString AnnualIncomes::GetSQL() const
{
    return "SELECT * FROM rdaRokVyrDan" + OfPerson("rda_rokId", "rda_kdoId") + " AND rdaTyp>0 ORDER BY rdaTyp, rdaId";
}

bool AnnualIncomes::IsOwnRow() const { return Rows().Active() && Rows().Value("rdaTyp").ToInt() == payroll::kOwnYear; }

// Year and person are the ones that GetSQL asks for; without them the new row would be missing
// after the next read.
void AnnualIncomes::InitNewRow(DataSet& row)
{
    row.SetValue("rda_rokId", Limits().year);
    row.SetValue("rda_kdoId", Person());
    row.SetValue("rdaTyp", int(payroll::kEntered));
}

// The employer's own row skips the question, because CheckBeforePost refuses it in any case.
bool AnnualIncomes::AskBeforePost(DataSet& row) { return IsOwnRow() || IsIncomeWanted(row); }

bool AnnualIncomes::CheckBeforePost(DataSet& row)
{
    // The refusal comes before FollowChangedIncome, so a rejected edit leaves the settlement as it
    // was.
    if (IsOwnRow()) return Refuse(QString::fromUtf8(kUnchangeable));
    FollowChangedIncome(row);
    return true;
}

void AnnualIncomes::RowSaved()
{
    EditedGrid::RowSaved();
    SettlementChanged();
}

QString AnnualIncomes::WhyKept() const { return IsOwnRow() ? QString::fromUtf8(kUnchangeable) : QString(); }

// A row that is already counted in offers to be taken out. An uncounted row offers to be added,
// and so does an empty list, where no row is active.
const char* AnnualIncomes::CountingText() const
{
    if (IsOwnRow()) return "Výchozí";
    return Rows().Active() && Rows().Value("rdaKlZapocteno").ToBool() ? "Odečíst" : "Přičíst";
}

// CountIntoSettlement writes to the database and not through the grid, so the rows are reopened
// after the transaction to show the new state, and SettlementChanged comes last.
void AnnualIncomes::Count()
{
    GetDB().RunInTransaction([&] {
        OnDatabase([&](Database& database) { CountIntoSettlement(database, Limits(), int(Rows().Value("rdaId").ToInt())); });
        return true;
    });
    Rows().Reopen(true);
    SettlementChanged();
}

// Children

void AnnualChildren::Make(QWidget& parent)
{
    MakeGrid(parent);
    // Both fields are worked out from the row again at each recalculation, so they follow typing
    // before anything is stored. Months 5, 0 and 7 for the three orders give a PocetMesicu of 12.
    Rows().OnCalcFields = [this](DataSet& row) {
        const auto child = RowOf<payroll::ChildYear>(row);
        row.SetValue("PocetMesicu", child.rdzPocMesPor1 + child.rdzPocMesPor2 + child.rdzPocMesPor3);
        row.SetValue("NarokCelk", BenefitOfChild(child, Limits()));
    };
    View().OptionsView.Footer = true;
    for (const char* total : {"rdzUplatneno", "NarokCelk"})
        View().DataController.SetSummary(FindItem(total)->Data(), SummaryKind::Sum, false);
}

EditedGrid::Setup AnnualChildren::GetSetup() const { return {"RDZ", "rdzDanZvyhod", "rdzId", kChildColumns}; }

QString AnnualChildren::GetSQL() const
{
    return "SELECT rdzDanZvyhod.*, kddPoradi, kddInternalName, kddRC FROM rdzDanZvyhod LEFT JOIN kddRodPrisl ON rdz_kddId=kddId"
        + OfPerson("rdz_rokId", "rdz_kdoId") + " ORDER BY kddPoradi, rdzId";
}

// These two aren't in the SELECT. Their names have to match the columns in kChildColumns and the
// values set in OnCalcFields.
void AnnualChildren::AddFields(TfwDataSet& data)
{
    data.AddField(FieldType::Integer, "PocetMesicu");
    data.AddField(FieldType::Float, "NarokCelk");
}

// The entitlement is stored anew with each post, but the claimed amount is filled in only where it
// is null. With a benefit of 12000 an empty claim becomes 12000, while an entered 0 or 9000 stays.
bool AnnualChildren::CheckBeforePost(DataSet& child)
{
    const double benefit = BenefitOfChild(RowOf<payroll::ChildYear>(child), Limits());
    child.SetValue("rdzNarokCelk", benefit);
    if (child.Value("rdzUplatneno").IsNull()) child.SetValue("rdzUplatneno", benefit);
    return true;
}

// The inner IS NOT NULL matters: a single null among the ids would make NOT IN true for no one,
// and nobody would be offered. OfPerson supplies the WHERE that this AND continues.
QString AnnualChildren::OfferedSQL() const
{
    return QStringLiteral("SELECT kddId, kddInternalName, kddRC, kddPoradi FROM kddRodPrisl WHERE kdd_kdoId=%1 AND kddVyzivovane=1 AND "
                          "kddId NOT IN (SELECT rdz_kddId FROM rdzDanZvyhod%2 AND rdz_kddId IS NOT NULL) ORDER BY kddPoradi, kddId")
        .arg(Person())
        .arg(OfPerson("rdz_rokId", "rdz_kdoId"));
}

// The inserts run one by one, because each takes the highest rdzId plus 1, which includes the row
// just added. In an empty table MAX is null and the first id is 1. One transaction covers them
// all, so a failure doesn't leave half of the chosen children.
void AnnualChildren::Add(const QStringList& dependants)
{
    GetDB().RunInTransaction([&] {
        for (const QString& kddId : dependants)
            GetDB().Run("INSERT INTO rdzDanZvyhod (rdzId, rdz_rokId, rdz_kdoId, rdz_kddId, rdzTyp) SELECT ISNULL(MAX(rdzId),0)+1, @year, "
                        "@person, @child, @type FROM rdzDanZvyhod",
                {{"year", Limits().year}, {"person", Person()}, {"child", kddId.toInt()}, {"type", int(payroll::kAddedChild)}});
        return true;
    });
    Read();
    Rows().Last();
    GetGrid()->setFocus();
    View().Controller.FocusFirstTyped(); // their months
}

// Adds up the calculated entitlement of the loaded rows, not the claimed rdzUplatneno. Without
// rows the result is 0.
double AnnualChildren::Benefit() const
{
    double sum = 0;
    const int field = Rows().FieldByName("NarokCelk").Index();
    for (int record = 0; record < Rows().RecordCount(); ++record) sum += Rows().ValueAt(record, field).ToDouble();
    return sum;
}
