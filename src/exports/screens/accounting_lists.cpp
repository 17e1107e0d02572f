/*
 * Reads, checks and colours the grids of accounting: a month's entries and leftovers, accounts,
 * pairs of accounts with their wage codes and formulas, conditions, and an overview of the
 * postings. Each grid hands its table, key, columns and query to EditedGrid, while AccountingList
 * adds the pick lists and refreshes them. The screen steers the grids through canAdd, saved,
 * scrolled and hasDetails, which may each be left unset. A list's name ties a picking column to
 * PickedLists(), so both places have to use the same one. canAdd has to be set before FinishGrid()
 * runs.
 */
#include "exports/screens/accounting_lists.h"
#include "controls/grid.h"
#include "core/db.h"
#include "exports/accounting_entries.h"
#include "forms/mdi_form.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/select_ticked.h"
#include <numeric>

namespace {

const TfwStyle kNotValid{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};

// kPercent has one section for positive and one for negative numbers, so a plus is written out
// too: 50 shows as +50.
constexpr char kWholeNumber[] = "0", kSum[] = ",0.00", kPercent[] = "+0.##;-0.##";

constexpr EditColumn kEntryColumns[] = {
    Band(""),
    EditColumn{"vucPomRad", "Pořadí", 60}.Format(kWholeNumber),
    {"vucNazevUct", "Název účtu", 230},
    EditColumn{"vucPen", "Částka", 110}.Format(kSum),
    Band("Má dáti"),
    {"vucUcet1", "Účet", 80},
    {"vucHS1", "Středisko", 80},
    EditColumn{"vucZZ1", "Závod", 60}.Hidden(),
    Band("Dal"),
    {"vucUcet2", "Účet", 80},
    {"vucHS2", "Středisko", 80},
    EditColumn{"vucZZ2", "Závod", 60}.Hidden(),
    Band("Segmenty"),
    {"vucZakazka", "Zakázka", 90},
    {"vucCisPrac", "Číslo zam.", 80},
};
constexpr EditColumn kUnpostedColumns[] = {
    Band("Nenaúčtované položky"),
    {"Kod", "Kód", 260},
    EditColumn{"vucErrPen", "Částka", 100}.Format(kSum),
    {"hsCislo", "Středisko", 80},
    {"vucErrCisPrac", "Zaměstnanec", 90},
    {"Skupina", "Skupina", 130},
    {"Kategorie", "Kategorie", 130},
    {"subNazev", "Subjekt", 190},
};

// PlatneLook is hidden but needed: it goes through the same key as StrediskoLook to fetch
// PlatneHS, and AccountList::StyleOf() reads it to turn an invalid centre red.
constexpr EditColumn kAccountColumns[] = {
    Band("Účet"),
    {"ucaUcet", "Číslo", 90},
    {"ucaNazev", "Název", 260},
    Band("Požadavky segmentu"),
    {"ucaKlHS", "Středisko", 75},
    EditColumn{"StrediskoLook", "Číslo střediska", 110}.Picks("ucaHS_hsId", "accountingCentres", "hsU;hsNazev;Platnost"),
    EditColumn{"PlatneLook", ""}.Picks("ucaHS_hsId", "accountingCentres", "PlatneHS").Hidden(),
    {"ucaKlZakazka", "Zakázka", 75},
    {"ucaZakazka", "Kód zakázky", 95},
    {"ucaKlCisPrac", "Číslo zaměstnance", 125},
};
constexpr EditColumn kPairColumns[] = {
    Band("Účetní souvztažnosti"),
    EditColumn{"ucuPomRad", "Pořadí", 65}.Format(kWholeNumber),
    {"ucuNazevUct", "Název", 280},
    EditColumn{"Ucet1Look", "Má dáti", 100}.Picks("ucuUcet1_ucaId", "accounts", "ucaUcet;ucaNazev"),
    EditColumn{"Ucet2Look", "Dal", 100}.Picks("ucuUcet2_ucaId", "accounts", "ucaUcet;ucaNazev"),
    EditColumn{"TypLook", "Typ", 70}.Picks("ucuTyp", "pairTypes", "Popis"),
};
// The code and its name are joined in from mdkodZVP by GetSQL(), hence read-only. Of these columns
// the condition alone is stored in ucKodyNauct.
constexpr EditColumn kPairCodeColumns[] = {
    EditColumn{"mdkodKod", "Kód", 70}.ReadOnly(),
    EditColumn{"mdkodNazev", "Název", 300}.ReadOnly(),
    EditColumn{"PodminkaLook", "Podmínka", 220}.Picks("uck_ucpId", "conditions", "ucpNazev"),
};
constexpr EditColumn kFormulaColumns[] = {
    EditColumn{"ucuPomRad", "Řádek", 70}.Format(kWholeNumber).ReadOnly(),
    EditColumn{"ucuNazevUct", "Název", 300}.ReadOnly(),
    EditColumn{"ucvProcento", "%", 80}.Format(kPercent),
};
// The digit in values1 to values5 is the ucpdPodmTyp that ConditionList::PickedLists() selects by,
// so each column has to name the list of its own type.
constexpr EditColumn kConditionColumns[] = {
    {"ucpNazev", "Název", 200},
    EditColumn{"StrediskoLook", "Středisko"}.Picks("ucpHs_ucpdId", "values1", "ucpdNazev"),
    EditColumn{"KategorieLook", "Kategorie"}.Picks("ucpKateg_ucpdId", "values2", "ucpdNazev"),
    EditColumn{"SkupinaLook", "Skupina"}.Picks("ucpSkupPrac_ucpdId", "values3", "ucpdNazev"),
    EditColumn{"OsobaLook", "Osoba"}.Picks("ucpkda_ucpdId", "values4", "ucpdNazev"),
    EditColumn{"SubjektLook", "Subjekt"}.Picks("ucpcisloZP_ucpdId", "values5", "ucpdNazev"),
};
// ucpdSeznam is read-only because ButtonPressed() writes it together with the ids in ucpdSeznamId;
// typing here would make the two disagree.
constexpr EditColumn kConditionValueColumns[] = {
    {"ucpdNazev", "Popis", 220},
    {"ucpdPlati", "Platí", 60},
    EditColumn{"ucpdSeznam", "Seznam", 420}.ReadOnly(),
    ButtonColumn("btnVyber", "Výběr"),
};
// PostingOverview::ReadAgain() hides some of these columns by field name, so a name changed here
// has to be changed there as well.
constexpr EditColumn kSchemeColumns[] = {
    Band("Řádek"),
    EditColumn{"ucuPomRad", "Pořadí", 60}.Format(kWholeNumber),
    {"ucuNazevUct", "Název", 220},
    Band("Má dáti"),
    {"ucet1", "Účet", 70},
    {"stredisko1", "Středisko", 70},
    {"zakazka1", "Zakázka", 70},
    {"cisPrac1", "Číslo zam.", 75},
    Band("Dal"),
    {"ucet2", "Účet", 70},
    {"stredisko2", "Středisko", 70},
    {"zakazka2", "Zakázka", 70},
    {"cisPrac2", "Číslo zam.", 75},
    Band("Mzdová položka"),
    {"znamenko", "+/-", 40},
    {"kod", "Kód", 260},
    {"ucpNazev", "Podmínka", 180},
};

// The keys behind the five picking columns of kConditionColumns. The first one is also where
// CheckBeforePost() points when all of them are empty.
constexpr const char* kReferences[] = {"ucpHs_ucpdId", "ucpKateg_ucpdId", "ucpSkupPrac_ucpdId", "ucpkda_ucpdId", "ucpcisloZP_ucpdId"};

// Null is not red: an account without a centre of its own has nothing that could be invalid.
bool IsShownRed(const Variant& valid) { return !valid.IsNull() && !valid.ToBool(); }

}

void ShowPicker(const char* failure, const std::function<void()>& pick)
{
    // An exception that is not an Error passes through to the caller.
    try {
        pick();
    } catch (const Error& error) {
        FwMessageDlg(QString::fromUtf8(failure) + "\r\n" + error.Text(), DialogType::Error);
    }
}

// What all of them do

void AccountingList::MakeLists()
{
    // ReadAgain() later asks for the lists by these names, so this has to have run before it.
    for (const List& list : PickedLists()) AddList(list.name, list.sql, list.key);
}

void AccountingList::ReadAgain()
{
    // The lists come first, so that the rows are then shown with the present names. A grid that
    // isn't open yet is read, an open one is reopened, and one in the middle of an edit is left
    // alone, as reopening would lose what has been typed.
    for (const List& list : PickedLists()) GetList(list.name).Refresh();
    if (!Rows().Active())
        Read();
    else if (!Rows().IsEditing())
        Rows().Reopen(true);
}

void AccountingList::FinishGrid()
{
    TfwGridView& view = View();
    view.OptionsSelection.MultiSelect = true;
    // Tests whether canAdd was given, not what it answers. A grid that has it keeps its editing
    // options, and CanAdd() asks for the answer each time.
    if (canAdd) return;
    view.OptionsData.Editing = false;
    view.OptionsData.Inserting = false;
    view.OptionsData.Deleting = false;
}

QString AccountingList::WhyKept() const
{
    // The tests run from left to right: without a key or without a row the database isn't asked,
    // and the empty text says that nothing holds the row.
    const bool isUsed = UsedKey() && !Rows().IsEmpty() && IsReferenced(UsedKey(), Rows().Value(UsedKey()));
    return isUsed ? QString::fromUtf8(kIsReferenced) : QString();
}

QStringList AccountingList::ValuesOf(const char* field, bool onlySelected) const
{
    std::vector<int> records = View().DataController.SelectedRecords();
    if (!onlySelected) {
        // The selection is overwritten by all record numbers: three rows give 0, 1, 2, and an
        // empty grid gives no values.
        records.resize(size_t(Rows().RecordCount()));
        std::iota(records.begin(), records.end(), 0);
    } else if (records.empty() && !Rows().IsEmpty()) {
        records = {CurrentRecord()};
    }
    QStringList values;
    for (const int record : records) values.append(ValueAt(record, field).ToText());
    return values;
}

void AccountingList::RowSaved()
{
    // The base class finishes its own work first; `saved` is told afterwards.
    EditedGrid::RowSaved();
    if (saved) saved();
}

void AccountingList::ApplyRowRules()
{
    // There are no rules to apply here; the call serves to tell the screen that the grid stands on
    // another row.
    if (scrolled) scrolled();
}

// The assembled month

EditedGrid::Setup MonthList::GetSetup() const
{
    if (isPosted_) return {"Ucto", "vucUcto", "vucId", kEntryColumns};
    return {"UctoErr", "vucUcto", "vucId", kUnpostedColumns};
}

QString MonthList::GetSQL() const
{
    // Both grids read vucUcto and share it out by vucErr_Id: null marks an entry, anything else an
    // item left unposted. The left joins keep an unposted item in the list even when its centre,
    // group, category or subject is missing. `period` has to be set before reading, as it starts
    // at 0.
    const char* const sql = isPosted_
        ? "SELECT * FROM vucUcto WHERE vucErr_Id IS NULL AND vuc_obdId=%1 ORDER BY vucPomRad, vucId"
        : "SELECT vucId, vucErr_mdkodId, mdkodKod+' '+mdkodNazev AS Kod, vucErrPen, hsCislo, vucErrCisPrac, S.cisPopis AS Skupina, "
          "K.cisPopis AS Kategorie, subNazev FROM vucUcto LEFT JOIN mdkodZVP ON mdkodId=vucErr_mdkodId "
          "LEFT JOIN cisStred ON hsId=vucErr_hsId LEFT JOIN cisCisel S ON S.cisId=vucErrSkupPrac_cisId "
          "LEFT JOIN cisCisel K ON K.cisId=vucErrKateg_cisId LEFT JOIN cisSubject ON subId=vucErr_subId "
          "WHERE vucErr_Id IS NOT NULL AND vuc_obdId=%1 ORDER BY vucErr_mdkodId, vucId";
    return QString::fromUtf8(sql).arg(period);
}

// Accounts

EditedGrid::Setup AccountList::GetSetup() const { return {"UctovaOsnova", "ucaSeznam", "ucaId", kAccountColumns}; }

QString AccountList::GetSQL() const { return QStringLiteral("SELECT * FROM ucaSeznam ORDER BY ucaUcet, ucaId"); }

std::vector<AccountingList::List> AccountList::PickedLists() const
{
    // PlatneHS is worked out for the current period, so the red colour speaks of that period. The
    // inner query is wrapped so that its flag can also be put into words for the drop-down.
    return {{"accountingCentres", "hsId",
        "SELECT C.*, CASE WHEN PlatneHS=1 THEN 'platné' ELSE 'neplatné' END AS Platnost FROM ("
            + AccountingCentresSQL(ShdGlob().CurrentPeriod().obdId) + ") C ORDER BY hsU"}};
}

FieldUse AccountList::UseOf(const QString& field, int record) const
{
    if (!canAdd) return FieldUse::Shown;
    // A fixed centre can be chosen only on an account whose ucaKlHS is ticked.
    if (field == "ucaHS_hsId") return ValueAt(record, "ucaKlHS").ToBool() ? FieldUse::Optional : FieldUse::None;
    return field == "ucaUcet" || field == "ucaNazev" ? FieldUse::Edited : FieldUse::Optional;
}

void AccountList::FieldChanged(Field& field)
{
    // For any other field the number stays empty and nothing happens. Typing 521 ticks ucaKlHS,
    // which in turn opens the centre in UseOf(); changing it to 321 afterwards leaves the tick as
    // it is.
    const QString number = field.Name() == "ucaUcet" ? field.AsString() : QString();
    if (number.startsWith('5') || number.startsWith('6')) Rows().SetValue("ucaKlHS", true); // costs and revenues are told apart by centres
}

bool AccountList::CheckBeforePost(DataSet& row)
{
    if (!RequireValues({"ucaUcet"})) return false;
    // The row itself is left out by its id, otherwise saving an unchanged account would find its
    // own number. Refuse() is reached only when another account has it.
    return !GetDB().Exists(
               "ucaSeznam WHERE ucaUcet=@number AND ucaId<>@id", {{"number", row.Value("ucaUcet")}, {"id", row.Value("ucaId").ToInt()}})
        || Refuse(QStringLiteral("Zadané %1 již existuje v seznamu").arg(QStringLiteral("číslo účtu")), "ucaUcet");
}

const TfwStyle* AccountList::StyleOf(int record, const TfwGridColumn& column) const
{
    return column.FieldName() == "StrediskoLook" && IsShownRed(ValueAt(record, "PlatneLook")) ? &kNotValid : nullptr;
}

// Pairs of accounts, and what is posted to them

EditedGrid::Setup PairList::GetSetup() const { return {"UctySeznam", "ucUctySeznam", "ucuId", kPairColumns}; }

QString PairList::GetSQL() const { return QStringLiteral("SELECT * FROM ucUctySeznam ORDER BY ucuPomRad, ucuId"); }

std::vector<AccountingList::List> PairList::PickedLists() const
{
    // The types are fixed in the query instead of a table. InitNewRow() and IsFormula() rely on
    // the letters K and X.
    return {{"accounts", "ucaId", "SELECT ucaId, ucaUcet, ucaNazev FROM ucaSeznam ORDER BY ucaUcet"},
        {"pairTypes", "Typ", "SELECT Typ, Popis FROM (VALUES ('K','kódy'),('X','vzorec')) T (Typ, Popis)"}};
}

FieldUse PairList::UseOf(const QString& field, int record) const
{
    if (field != "ucuTyp") return AccountingList::UseOf(field, record);
    // hasDetails() takes no record and speaks of the current row, so the type is locked on that
    // row alone. Comparing the records first also saves the call for the others.
    return canAdd && !(record == CurrentRecord() && hasDetails && hasDetails()) ? FieldUse::Optional : FieldUse::Shown;
}

int PairList::CurrentPair() const
{
    // A stored row that is being edited still gives its id; only one being inserted counts as
    // none.
    return Rows().Active() && !Rows().IsEmpty() && Rows().State() != DataSetState::Insert ? int(Rows().Value("ucuId").ToInt()) : 0;
}

// Unlike CurrentPair(), this also takes in a row that is still being inserted.
bool PairList::IsFormula() const { return Rows().Active() && !Rows().IsEmpty() && Rows().Value("ucuTyp").ToText() == "X"; }

void PairList::InitNewRow(DataSet& row) { row.SetValue("ucuTyp", "K"); }

bool PairList::CheckBeforePost(DataSet&) { return RequireValues({"ucuUcet1_ucaId", "ucuUcet2_ucaId"}); }

EditedGrid::Setup PairCodeList::GetSetup() const { return {"KodyNauct", "ucKodyNauct", "uckId", kPairCodeColumns}; }

QString PairCodeList::GetSQL() const
{
    // Either flag is enough for a code to be valid: mdkodPlati=0 with mdkodKl_ucto=1 gives
    // JePlatny 1. The query takes the codes of all pairs, not just of one.
    return QStringLiteral("SELECT ucKodyNauct.*, mdkodKod, mdkodNazev, CASE WHEN mdkodPlati=1 OR mdkodKl_ucto=1 THEN 1 ELSE 0 END AS "
                          "JePlatny FROM ucKodyNauct INNER JOIN mdkodZVP ON mdkodId=uck_mdkodId ORDER BY uck_mdkodId, uckId");
}

std::vector<AccountingList::List> PairCodeList::PickedLists() const
{
    return {{"conditions", "ucpId", "SELECT ucpId, ucpNazev FROM ucPodminky ORDER BY ucpNazev"}};
}

const TfwStyle* PairCodeList::StyleOf(int record, const TfwGridColumn&) const
{
    // The column isn't looked at, so an invalid wage code turns its whole row red.
    return IsShownRed(ValueAt(record, "JePlatny")) ? &kNotValid : nullptr;
}

EditedGrid::Setup FormulaList::GetSetup() const { return {"VypNauct", "ucVypNauct", "ucvId", kFormulaColumns}; }

QString FormulaList::GetSQL() const
{
    // The number and name shown are those of the pair that ucvTypX_ucuId points to, which is why
    // the grid keeps them read-only and leaves just the percentage to edit.
    return QStringLiteral("SELECT ucVypNauct.*, ucuPomRad, ucuNazevUct FROM ucVypNauct INNER JOIN ucUctySeznam ON ucuId=ucvTypX_ucuId "
                          "ORDER BY ucuPomRad, ucvId");
}

// Conditions

EditedGrid::Setup ConditionList::GetSetup() const { return {"Podminky", "ucPodminky", "ucpId", kConditionColumns}; }

QString ConditionList::GetSQL() const { return QStringLiteral("SELECT * FROM ucPodminky ORDER BY ucpNazev, ucpId"); }

std::vector<AccountingList::List> ConditionList::PickedLists() const
{
    std::vector<List> lists;
    for (const char* const name : {"values1", "values2", "values3", "values4", "values5"})
        lists.push_back({name, "ucpdId",
            QStringLiteral("SELECT ucpdId, ucpdNazev FROM ucPodmDef WHERE ucpdPodmTyp=%1 ORDER BY ucpdNazev").arg(QChar(name[6]))});
    return lists;
}

bool ConditionList::CheckBeforePost(DataSet& row)
{
    // A condition needs at least one of the five references; its name is asked for only after
    // that.
    const bool hasAny = std::ranges::any_of(kReferences, [&](const char* field) { return !row.Value(field).IsNull(); });
    return hasAny ? RequireValues({"ucpNazev"}) : Refuse(QStringLiteral("Neni uvedena žádná podmínka"), kReferences[0]);
}

EditedGrid::Setup ConditionValueList::GetSetup() const { return {"PodmDef", "ucPodmDef", "ucpdId", kConditionValueColumns}; }

QString ConditionValueList::GetSQL() const
{
    return QStringLiteral("SELECT * FROM ucPodmDef WHERE ucpdPodmTyp=%1 ORDER BY ucpdNazev, ucpdId").arg(int(kind));
}

void ConditionValueList::InitNewRow(DataSet& row)
{
    // GetSQL() selects by the same number, so a row without it would be missing after the next
    // reading.
    row.SetValue("ucpdPodmTyp", int(kind));
    row.SetValue("ucpdPlati", true); // the listed ones are meant, unless somebody says otherwise
}

bool ConditionValueList::CheckBeforePost(DataSet&) { return RequireValues({"ucpdNazev"}); }

void ConditionValueList::ButtonPressed(const QString&)
{
    // An empty grid has no row to write to, unless a new one is just being typed.
    if (!CanAdd() || (Rows().IsEmpty() && !Rows().IsEditing())) return;
    ShowPicker(kTickingFailed, [&] {
        TfrmHromVyber dialog(QStringLiteral("Výběr ze seznamu"), ConditionValuesSQL(kind));
        // The stored ids are tidied before they are ticked: "12, 7,,30" becomes 12, 7 and 30.
        dialog.Ids = Rows().Value("ucpdSeznamId").ToText().remove(' ').split(',', Qt::SkipEmptyParts);
        // Cancelling, or ticking nothing, leaves the row as it was. Edit() comes last, so that the
        // row isn't put into editing for nothing, and if it refuses, neither field is changed.
        if (!dialog.Execute() || dialog.Ids.isEmpty() || !(Rows().IsEditing() || Rows().Edit())) return;
        // Ids and codes are written together, as the codes are what the user sees of the ids. The
        // row isn't posted here.
        Rows().SetValue("ucpdSeznamId", dialog.Ids.join(','));
        Rows().SetValue("ucpdSeznam", dialog.Codes.join(','));
    });
}

// All of it at a glance

EditedGrid::Setup PostingOverview::GetSetup() const { return {"Prehled", "ucKodyNauct", "uckId", kSchemeColumns}; }

void PostingOverview::ReadAgain()
{
    // The base method isn't virtual, so calling this through an AccountingList would refresh the
    // rows but leave the columns as they were.
    AccountingList::ReadAgain();
    const auto any = [](const char* sql) { return GetDB().GetInt(sql) > 0; };
    const bool orders = any("SELECT COUNT(*) FROM ucaSeznam WHERE ucaKlZakazka=1"),
               people = any("SELECT COUNT(*) FROM ucaSeznam WHERE ucaKlCisPrac=1"), conditions = any("SELECT COUNT(*) FROM ucPodminky");
    // The answer is passed on either way, so columns hidden earlier can come back once an account
    // or a condition calls for them.
    HideColumns({"zakazka1", "zakazka2"}, !orders);
    HideColumns({"cisPrac1", "cisPrac2"}, !people);
    HideColumns({"ucpNazev"}, !conditions);
}
