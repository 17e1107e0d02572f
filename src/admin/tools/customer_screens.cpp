/*
 * Supplies the edit lists of several customers, all built on TfrmEditList, to which they give
 * columns, SQL, calculated fields and rules for editing. Two of them show withheld overtime from
 * mdZadrzeno: only the hours can be changed there, and the amounts are computed from the row.
 * Another maps outside wage codes to the program's own and refuses contents that the chosen code
 * doesn't take. The last one keeps notes for payslips, for one employment or for all visible ones.
 */
#include "admin/tools/customer_screens.h"
#include "controls/grid.h"
#include "core/db.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/registers/wage_code_inputs.h"
#include <QKeyEvent>

namespace {

namespace codes = payroll::codes;

// Named once because the columns, UseOf and the formulas must all mean the same field.
constexpr char kOvertimeHours[] = "mdzHod";

// Comes first in both overtime lists, so their own bands are numbered from 2.
constexpr EditColumn kWhoWorked[] = {
    Band("Zaměstnanec"),
    {"kdaCisPrac", "Číslo", 60},
    {"kdoInternalName", "Příjmení a jméno", 170},
    Band("Pracovní zařazení"),
    {"hsCislo", "HS", 50},
    {"hsNazev", "Název HS", 130},
    {"saaProfCis", "Profese", 60},
    {"saaProfNazev", "Název profese", 130},
};
constexpr EditColumn kWithheldColumns[] = {
    {"mdzZakazka", "Zakázka", 80},
    Band("Přesčasy"),
    {"Obdobi", "Období", 65},
    {"mdkodKod", "Kód", 50},
    {kOvertimeHours, "Hodiny", 65},
    {"mdzPrumerPPU", "Průměr", 70},
    {"mdzProcento", "Procento", 70},
    {"KcPrescas", "Kč", 80},
};

constexpr EditColumn kBankColumns[] = {
    Band("Banka přesčasů"),
    {"Obdobi", "Období", 65},
    {kOvertimeHours, "Hodiny", 65},
    {"KcZaklMzda", "ZáklMzda", 80},
    {"KcPremie", "Premie", 80},
    {"KcOsobOhod", "OsobOhod", 80},
    {"KcCelkem", "KčCelkem", 85},
    Band("Pomocné položky"),
    {"Narok", "Narok"},
    {"ZV", "ZV", 40},
    {"kdaPdZakon", "kdaPdZakon"},
    {"KoefPd", "KoefPd"},
    {"ZaklHod", "ZaklHod"},
    {"ZaklMes", "ZaklMes"},
    {"PremProc", "PremProc"},
    {"PremHod", "PremHod"},
    {"PremMes", "PremMes"},
    {"OsobProc", "OsobProc"},
    {"OsobHod", "OsobHod"},
    {"OsobMes", "OsobMes"},
};
// Counted from 0 over the joined columns: Zaměstnanec 0, Pracovní zařazení 1, Banka přesčasů 2,
// Pomocné položky 3. A band added before it shifts this number.
constexpr int kAuxiliaryBand = 3;

// From this ZV on, the basic wage is monthly and has to be divided into hours.
constexpr int kFirstMonthlyWageKind = 60;

// Of the hours, by the first kind of the rate that the employee has.
double AmountOfRate(const DataSet& row, const char* percent, const char* hourly, const char* monthly)
{
    // Reads KoefPd and KcZaklMzda from the row, so both must be set before the call. For 10 hours,
    // a fund of 174 and a basic amount of 2000: 20 percent gives 400; otherwise an hourly 15 gives
    // 150; otherwise a monthly 3480 gives 3480/174*10 = 200. Without a rate it is 0.
    const auto value = [&](const char* field) { return row.Value(field).ToDouble(); };
    const double hours = value(kOvertimeHours), fund = value("KoefPd");
    if (value(percent) > 0) return value("KcZaklMzda") * value(percent) / 100;
    if (value(hourly) > 0) return hours * value(hourly);
    return value(monthly) > 0 && fund != 0 ? value(monthly) / fund * hours : 0;
}

void ValueBankedHours(DataSet& row)
{
    const auto value = [&](const char* field) { return row.Value(field).ToDouble(); };
    // Without the entitlement the amounts are emptied, not set to 0, so the row shows no valuation
    // at all.
    if (!row.Value("Narok").ToBool()) {
        for (const char* amount : {"KoefPd", "KcZaklMzda", "KcPremie", "KcOsobOhod", "KcCelkem"}) row.SetValue(amount, {});
        return;
    }
    // The fund is that of the current period's year, even if the hours come from an earlier one.
    const double fund = payroll::PrumernyMesicniFond(ShdGlob().CurrentPeriod().year, value("kdaPdZakon"));
    row.SetValue("KoefPd", fund);
    // A monthly 34800 with a fund of 174 makes 200 an hour, so 10 hours are worth 2000. With a
    // fund of 0 the hourly rate is used, which avoids dividing by zero.
    const double perHour = value("ZV") < kFirstMonthlyWageKind || fund == 0 ? value("ZaklHod") : value("ZaklMes") / fund;
    row.SetValue("KcZaklMzda", value(kOvertimeHours) * perHour);
    // The basic amount must be in the row by now, as a percentage is taken from it.
    row.SetValue("KcPremie", AmountOfRate(row, "PremProc", "PremHod", "PremMes"));
    row.SetValue("KcOsobOhod", AmountOfRate(row, "OsobProc", "OsobHod", "OsobMes"));
    // Reads back the three amounts just set. Nothing is rounded here.
    row.SetValue("KcCelkem", value("KcZaklMzda") + value("KcPremie") + value("KcOsobOhod"));
}

// Of a rate that changes within the month the later one counts.
QString RatesOfNow()
{
    // Builds a subquery with one row for each employment. ROW_NUMBER keeps the latest rate of each
    // code, by start date and then by the higher kdmId. At most one row per code is left, so MAX
    // doesn't compare anything: it only turns rows into columns.
    const PayrollPeriod& now = ShdGlob().CurrentPeriod();
    const auto rate = [](int code, const char* column, const char* name) {
        return QStringLiteral(", MAX(CASE WHEN kdm_mdkodId=%1 THEN %2 END) AS %3").arg(code).arg(column, name);
    };
    QString columns = rate(codes::kBasicWage, "kdmSazbaHod", "ZaklHod") + rate(codes::kBasicWage, "kdmSazbaMes", "ZaklMes");
    // Makes six columns, PremProc to OsobMes. The names must match those in GetSQL and
    // ValueBankedHours, and the codes those in the IN list below, or a column would stay null.
    for (const auto& [code, name] : {std::pair(codes::kPremium + 1, "Prem"), {codes::kSalaryPremium, "Osob"}})
        for (const auto& [column, kind] : {std::pair("kdmProcento", "Proc"), {"kdmSazbaHod", "Hod"}, {"kdmSazbaMes", "Mes"}})
            columns += rate(code, column, (QByteArray(name) + kind).constData());
    return QStringLiteral("(SELECT kdm_kdaId%1 FROM (SELECT M.*, ROW_NUMBER() OVER(PARTITION BY kdm_kdaId, kdm_mdkodId ORDER BY kdmDatZac "
                          "DESC, kdmId DESC) AS age FROM kdMesSazby M WHERE kdm_mdkodId IN (%2,%3,%4) AND "
                          "dbo.acfPlati4Obdobi(kdmDatZac, kdmDatKonec, %5)=1) R WHERE age=1 GROUP BY kdm_kdaId)")
        .arg(columns)
        .arg(codes::kBasicWage)
        .arg(codes::kPremium + 1)
        .arg(codes::kSalaryPremium)
        .arg(now.obdId);
}

}

// Withheld overtime

FieldUse TfrmWithheldOvertime::UseOf(const QString& field, int) const
{
    return field == kOvertimeHours ? FieldUse::Edited : FieldUse::Shown;
}

bool TfrmGribelPrescasy::InitForm(const TfwParams& params)
{
    // An aggregate without GROUP BY returns a row even for an empty table; HAVING drops it, so no
    // stray dash gets into the title.
    months_ = GetDB()
                  .Value("SELECT ' '+dbo.acfGetObdText(MIN(mdz_obdId), 'RRRR/MM')+' - '+dbo.acfGetObdText(MAX(mdz_obdId), 'RRRR/MM') "
                         "FROM mdZadrzeno HAVING COUNT(*)>0")
                  .ToText();
    return TfrmWithheldOvertime::InitForm(params);
}

void TfrmGribelPrescasy::DoBeforeShow()
{
    TfrmWithheldOvertime::DoBeforeShow();
    // Appended after the base method, so that a title set there isn't lost.
    setWindowTitle(windowTitle() + months_);
}

TfrmEditList::Setup TfrmGribelPrescasy::GetSetup() const
{
    // Static, so the joined columns are built once and outlive the returned Setup.
    static const std::vector<EditColumn> columns = JoinColumns(kWhoWorked, kWithheldColumns);
    return {"Prescasy", "mdZadrzeno", "mdzId", columns};
}

QString TfrmGribelPrescasy::GetSQL() const
{
    // The inner joins leave out a row whose wage code, cost centre, profession or person isn't
    // found.
    return "SELECT Z.*, mdkodKod, hsCislo, hsNazev, saaProfCis, saaProfNazev, kdaCisPrac, kdoInternalName, dbo.acfGetObdText(mdz_obdId, "
           "'RRRR/MM') AS Obdobi FROM mdZadrzeno Z INNER JOIN mdkodZVP ON mdkodId=mdz_mdkodId INNER JOIN cisStred ON hsId=mdz_hsId INNER "
           "JOIN saaProfese ON saaId=mdz_saaId INNER JOIN kdaPracPom ON kdaId=mdz_kdaId INNER JOIN kdOsoba ON kdoId=kda_kdoId WHERE 1=1"
        + VisibleEmploymentsCondition() + " ORDER BY kdoInternalName, kdaCisPrac, mdz_obdId, mdzId";
}

void TfrmGribelPrescasy::AddFields(TfwDataSet& rows)
{
    rows.AddField(FieldType::Float, "KcPrescas");
    Rows().OnCalcFields = [](DataSet& row) {
        const auto value = [&](const char* field) { return row.Value(field).ToDouble(); };
        // An average of 250, 10 hours and 25 percent give 625, rounded by ZaokrouhliNa with 0 as
        // the fields are read.
        row.SetValue("KcPrescas", payroll::ZaokrouhliNa(0, value("mdzPrumerPPU") * value(kOvertimeHours) * value("mdzProcento") / 100));
    };
}

bool TfrmPrescasyTUMEK::InitForm(const TfwParams& params)
{
    if (!TfrmWithheldOvertime::InitForm(params)) return false;
    // The bands exist only after the base method has built the view. The band is hidden, but its
    // fields stay in the row for the calculation.
    View().Bands.Items(kAuxiliaryBand).Visible = false;
    return true;
}

TfrmEditList::Setup TfrmPrescasyTUMEK::GetSetup() const
{
    static const std::vector<EditColumn> columns = JoinColumns(kWhoWorked, kBankColumns);
    return {"Prescasy", "mdZadrzeno", "mdzId", columns};
}

QString TfrmPrescasyTUMEK::GetSQL() const
{
    // Cost centre and profession come from the employment here, not from the withheld row, and by
    // left joins, so a row without them still shows. Narok is 1 only for a kdaLimitHod above 0;
    // null counts as 0.
    return "SELECT Z.*, hsCislo, hsNazev, saaProfCis, saaProfNazev, kdaCisPrac, kdoInternalName, kdaPdZakon, cisNumKod AS ZV, CONVERT(BIT, "
           "CASE WHEN kdaLimitHod>0 THEN 1 ELSE 0 END) AS Narok, dbo.acfGetObdText(mdz_obdId, 'RRRR/MM') AS Obdobi, ZaklHod, ZaklMes, "
           "PremProc, PremHod, PremMes, OsobProc, OsobHod, OsobMes FROM mdZadrzeno Z INNER JOIN kdaPracPom ON kdaId=mdz_kdaId INNER JOIN "
           "kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId LEFT JOIN saaProfese ON saaId=kda_saaId LEFT JOIN cisCisel ON "
           "cisId=saaZv_cisId LEFT JOIN "
        + RatesOfNow() + " S ON kdm_kdaId=kdaId WHERE 1=1" + VisibleEmploymentsCondition()
        + " ORDER BY kdoInternalName, kdaCisPrac, mdz_obdId, mdzId";
}

void TfrmPrescasyTUMEK::AddFields(TfwDataSet& rows)
{
    // The table doesn't have these fields; they must be added before ValueBankedHours can set
    // them.
    for (const char* amount : {"KoefPd", "KcZaklMzda", "KcPremie", "KcOsobOhod", "KcCelkem"}) rows.AddField(FieldType::Float, amount);
    Rows().OnCalcFields = ValueBankedHours;
}

// Wage codes of an outside system

namespace {

// These are the values of kodDruh, and MakeLists offers the same numbers with their texts; both
// must change together.
enum Content { kMoney, kDays, kHours, kHoursAndMoney };

constexpr EditColumn kConversionColumns[] = {
    {"kodUsrId", "Kód IFS", 90},
    EditColumn{"KodLook", "Kód Korvat", 90}.Picks("kod_mdkodId", "codes", "mdkodKod;mdkodNazev"),
    EditColumn{"NazevLook", "Popis", 260}.Picks("kod_mdkodId", "codes", "mdkodNazev;mdkodKod").Beside(),
    EditColumn{"ObsahLook", "Obsah", 110}.Picks("kodDruh", "contents", "Obsah"),
    EditColumn{"KlDny", "KlDny"}.ReadOnly(),
    EditColumn{"KlHod", "KlHod"}.ReadOnly(),
    EditColumn{"KlPen", "KlPen"}.ReadOnly(),
};
bool IsOfCode(const QString& field) { return field == "KlDny" || field == "KlHod" || field == "KlPen"; }

const TfwStyle kShownOfCode{.Color = QColor(0xC0, 0xC0, 0xC0), .TextColor = {}, .Bold = {}}; // silver

}

// The usual key for deleting does nothing here: a lost row would make an import leave out money.
bool TfrmMdkodVERBOS::event(QEvent* event)
{
    if (event->type() == QEvent::ShortcutOverride && static_cast<QKeyEvent*>(event)->matches(QKeySequence::DeleteEndOfWord)) {
        // Accepting this event tells Qt that the key belongs to the widget, so a shortcut bound to
        // it doesn't fire.
        event->accept();
        return true;
    }
    return TfrmEditList::event(event);
}

TfrmEditList::Setup TfrmMdkodVERBOS::GetSetup() const { return {"Konverze", "mdkodVERBOS", "kodUsrId", kConversionColumns}; }

void TfrmMdkodVERBOS::MakeLists()
{
    // Only codes of the range 0-5 are offered.
    AddList("codes", EnteredWageCodesSQL(CodeList("0-5").In("mdkodId")), "mdkodId");
    AddList("contents", "SELECT Druh, Obsah FROM (VALUES (0,'Kč'),(1,'Dny'),(2,'Hodiny'),(3,'Hodiny + Kč')) D (Druh, Obsah)", "Druh");
}

void TfrmMdkodVERBOS::AddFields(TfwDataSet& rows)
{
    for (const char* flag : {"KlDny", "KlHod", "KlPen"}) rows.AddField(FieldType::Boolean, flag);
    Rows().OnCalcFields = [](DataSet& row) {
        // What the code takes is looked up for each row and only shown; CheckBeforePost asks the
        // same function, so the flags agree with what it refuses.
        const WageCodeInputs inputs = InputsOfWageCode(int(row.Value("kod_mdkodId").ToInt()));
        row.SetValue("KlDny", inputs.days);
        row.SetValue("KlHod", inputs.hours);
        row.SetValue("KlPen", inputs.amountKind > 0);
    };
}

FieldUse TfrmMdkodVERBOS::UseOf(const QString& field, int) const { return IsOfCode(field) ? FieldUse::Shown : FieldUse::Edited; }

const TfwStyle* TfrmMdkodVERBOS::StyleOf(int, const TfwGridColumn& column) const
{
    // Null leaves the usual look.
    return IsOfCode(column.FieldName()) ? &kShownOfCode : nullptr;
}

bool TfrmMdkodVERBOS::CheckBeforePost(DataSet& row)
{
    if (!RequireValues({"kodUsrId"})) return false;
    // An outside code may stay without a code of ours; its content isn't tested then.
    if (row.Value("kod_mdkodId").IsNull()) return true;
    const WageCodeInputs inputs = InputsOfWageCode(int(row.Value("kod_mdkodId").ToInt()));
    const Variant stored = row.Value("kodDruh");
    // Null must not pass for 0, which means money; -1 fails the range test below.
    const qint64 content = stored.IsNull() ? -1 : stored.ToInt();
    if (content < kMoney || content > kHoursAndMoney) return Refuse(QStringLiteral("Neznámý obsah"), "kodDruh");
    // Content 3 needs both: a code with hours but without an amount is refused here, one with an
    // amount but without hours by the next test.
    if ((content == kMoney || content == kHoursAndMoney) && inputs.amountKind == 0)
        return Refuse(QStringLiteral("Kód nepovoluje Kč"), "kodDruh");
    if ((content == kHours || content == kHoursAndMoney) && !inputs.hours)
        return Refuse(QStringLiteral("Kód nepovoluje hodiny"), "kodDruh");
    // Refuse is reached only for days on a code that doesn't take them.
    return content != kDays || inputs.days || Refuse(QStringLiteral("Kód nepovoluje dny"), "kodDruh");
}

// Notes on payslips

namespace {

// infProtokol is divided by zprUloha; this value marks the notes of this screen, both when reading
// and in new rows.
constexpr char kNoteTask[] = "TEXT_VP";

constexpr EditColumn kNoteColumns[] = {
    EditColumn{"ObdobiLook", "Období", 70}.Picks("zpr_obdId", "periods", "Obdobi"),
    EditColumn{"CisloLook", "Číslo", 70}.Picks("zpr_kdaId", "employments", "kdaCisPrac;kdoInternalName"),
    EditColumn{"JmenoLook", "Příjmení a jméno", 180}.Picks("zpr_kdaId", "employments", "kdoInternalName;kdaCisPrac").Beside(),
    {"zprZprava", "Text", 420},
    {"zprCode", "Kód", 60},
    {"zprValue", "Hodnota", 80},
};

}

TfrmEditList::Setup TfrmPelgarZpravyVP::GetSetup() const { return {"ZpravyVP", "infProtokol", "zprId", kNoteColumns}; }

QString TfrmPelgarZpravyVP::GetSQL() const
{
    // An employment_ of 0 means no single employment: the notes of all visible ones are listed.
    return QStringLiteral("SELECT * FROM infProtokol WHERE zprUloha='%1'").arg(kNoteTask)
        + (employment_ != 0 ? QStringLiteral(" AND zpr_kdaId=%1").arg(employment_) : QString()) + OfVisibleEmployments("zpr_kdaId")
        + " ORDER BY zpr_obdId DESC, zprId";
}

bool TfrmPelgarZpravyVP::ApplyCallParams(const TfwParams& params, bool)
{
    // Must be set before the refresh, because GetSQL builds its condition from it.
    employment_ = int(params.GetValue("LocateID").ToInt());
    RefreshFromMaster();
    // Goes to the employee's note for the current period, if there is one.
    if (employment_ != 0) Rows().Locate("zpr_kdaId;zpr_obdId", {employment_, ShdGlob().CurrentPeriod().obdId});
    return true;
}

// Somebody else's notes come only after the one that is being typed.
void TfrmPelgarZpravyVP::CallInitialization(const TfwParams& params)
{
    // If the pending note can't be settled, the call is dropped and the screen stays with its
    // present employment.
    if (CheckPendingChanges(true)) TfrmEditList::CallInitialization(params);
}

void TfrmPelgarZpravyVP::InitNewRow(DataSet& row)
{
    // Without it the new note would be missing from this list at the next reading.
    row.SetValue("zprUloha", kNoteTask);
    row.SetValue("zpr_obdId", ShdGlob().CurrentPeriod().obdId);
    row.SetValue("zprDatumKdy", GetDB().GetServerDate());
    // The user can't fill this in himself when the screen is open for one employment, as UseOf
    // only shows the field.
    if (employment_ != 0) row.SetValue("zpr_kdaId", employment_);
}

FieldUse TfrmPelgarZpravyVP::UseOf(const QString& field, int) const
{
    // For one employment the period is fixed as well, so new notes keep the current period that
    // InitNewRow gives them.
    return employment_ != 0 && (field == "zpr_obdId" || field == "zpr_kdaId") ? FieldUse::Shown : FieldUse::Edited;
}
