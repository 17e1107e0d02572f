#include "efiling/screens/pension_records.h"
#include "controls/grid.h"
#include "core/db.h"
#include "efiling/documents/filing_types.h"
#include "exports/screens/parts.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/shared_data.h"
#include <QBoxLayout>

namespace {

constexpr char kRecordCountry[] = "relAdrStatLook";
const TfwStyle kIncomplete{.Color = QColor(Qt::red), .TextColor = QColor(Qt::white), .Bold = {}};

constexpr EditColumn kCourseColumns[] = {Band("2. Průběh pojištění v daném roce"), {"relpKod1", "1", 30}, {"relpKod2", "2", 30},
    {"relpKod3", "3", 35}, {"relpZMR", "MR", 35}, {"relpDatumOd", "Od", 85}, {"relpDatumDo", "Do", 85}, {"relpDnyCinn", "Dny", 45},
    {"relpM1", "1", 25}, {"relpM2", "2", 25}, {"relpM3", "3", 25}, {"relpM4", "4", 25}, {"relpM5", "5", 25}, {"relpM6", "6", 25},
    {"relpM7", "7", 25}, {"relpM8", "8", 25}, {"relpM9", "9", 25}, {"relpM10", "10", 25}, {"relpM11", "11", 25}, {"relpM12", "12", 25},
    {"relpM13", "1-12", 40}, {"relpDobyVylouc", "Vylouč.doby", 80}, {"relpVymerZaklad", "Vyměřovací základ", 115},
    {"relpDobyOdecet", "Doby odečt.", 80}};
constexpr EditColumn kExcludedColumns[] = {Band("Vojenská služba (V), civilní služba (C), PPM/PP (M)"), {"relvDruh1", "Druh", 45},
    {"relvDatumOd1", "Od", 85}, {"relvDatumDo1", "Do", 85}, {"relvDruh2", "Druh", 45}, {"relvDatumOd2", "Od", 85},
    {"relvDatumDo2", "Do", 85}};

constexpr char kAsNow[] = "btnZnovu";
constexpr EditColumn kEmployerColumns[] = {EditColumn{"OK", "OK", 35}.ReadOnly(), EditColumn{"relOrgObdId", "K období", 70}.ReadOnly(),
    {"relOrgNazev", "Název", 200}, {"relOrgICO", "IČO", 75}, {"relOrgVariabilni", "Variabilní symbol", 110},
    {"relOrgOSSZKod", "Kód OSSZ", 70}, {"relOrgOSSZNazev", "Název OSSZ", 180}, {"relOrgAdrUlice", "Ulice", 110},
    {"relOrgAdrCislo", "Číslo", 50}, {"relOrgAdrMisto", "Obec", 110}, {"relOrgAdrPSC", "PSČ", 55},
    ButtonColumn(kAsNow, "podle údajů o organizaci"), EditColumn{"Zavada", "Popis závady", 400}.ReadOnly()};

struct Letters { // that a field takes; small ones become large
    const char *field, *allowed;
    int most = 1;
};
constexpr Letters kLetters[] = {{"relpKod1", "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"}, {"relpKod2", "+DMNPRV"}, {"relpKod3", "+S"},
    {"relpM", "X"}, {"relvDruh", "123456789CMV", 2}};

}

const TfrmRELDP::Part TfrmRELDP::kCourse{"Prubeh", "relPrubehPoj", "relpId", "relp_relId", kCourseColumns};
const TfrmRELDP::Part TfrmRELDP::kExcluded{"Vyneti", "relVynetiES", "relvId", "relv_relId", kExcludedColumns};

// What belongs to a record

void TfrmRELDP::PartList::Show(int record, bool isChangeable)
{
    isChangeable_ = isChangeable;
    if (std::exchange(record_, record) != record) Read();
}

QString TfrmRELDP::PartList::GetSQL() const
{
    return QStringLiteral("SELECT * FROM %1 WHERE %2=%3 ORDER BY %4").arg(part_.table, part_.owner).arg(record_).arg(part_.keyField);
}

void TfrmRELDP::PartList::FieldChanged(Field& field)
{
    const auto letters =
        std::ranges::find_if(kLetters, [&](const Letters& one) { return field.Name().startsWith(QLatin1StringView(one.field)); });
    if (letters == std::end(kLetters) || !field.AsString().size()) return;
    QString text;
    for (const QChar letter : field.AsString().toUpper())
        if (QString(letters->allowed).contains(letter)) text += letter;
    text.truncate(letters->most);
    if (text != field.AsString()) Rows().SetValue(field.Name(), text.isEmpty() ? Variant() : Variant(text));
}

bool TfrmRELDP::PartList::CheckBeforePost(DataSet& row)
{
    RequireChangeable(screen_.Type(), record_);
    if (&part_ == &kCourse) return true;
    for (const char* number : {"1", "2"}) {
        int filled = 0;
        for (const char* column : {"relvDruh", "relvDatumOd", "relvDatumDo"}) filled += !row.Value(column + QString(number)).IsEmpty();
        if (filled != 3 && (filled > 0 || *number == '1'))
            return Refuse(QStringLiteral("Položka \"Druh\", \"Od\" a \"Do\" musí být vyplněna!\r\n\r\nPro zrušení celého záznamu o "
                                         "mimoevidenčním stavu\r\npoužijte tlačítko \"Smazat (Ctrl+Del)\""));
    }
    return true;
}

void TfrmRELDP::PartList::RowSaved()
{
    EditedGrid::RowSaved();
    screen_.CheckRecordAgain();
}

QString TfrmRELDP::PartList::WhyKept() const
{
    const bool isOpen = LockingState(screen_.Type(), record_).isEmpty(); // a colleague may have sent it
    return isOpen ? QString() : QStringLiteral("Odeslaný evidenční list se mění jen opravným.");
}

// Employers

EditedGrid::Setup TfrmRELDP::EmployerList::GetSetup() const { return {"Organizace", "relOrganiz", "relOrgObdId", kEmployerColumns}; }

QString TfrmRELDP::EmployerList::GetSQL() const
{
    const int first = screen_.FirstPeriod();
    return QStringLiteral(
        "SELECT *, CASE WHEN relOrgCorrect=1 THEN '' ELSE '!!!' END AS OK, CASE WHEN relOrgCorrect=1 THEN '' ELSE '%3' END AS Zavada "
        "FROM relOrganiz WHERE relOrgObdId BETWEEN %1 AND %2 ORDER BY relOrgObdId DESC")
        .arg(first)
        .arg(first + 11)
        .arg(QString::fromUtf8(kEmployerIncomplete));
}

void TfrmRELDP::EmployerList::RowSaved()
{
    EditedGrid::RowSaved();
    screen_.Rows().Reopen(true); // records show it, too
}

bool TfrmRELDP::EmployerList::CheckBeforePost(DataSet& row)
{
    const bool isComplete = IsEmployerComplete([&](const char* column) { return row.Value(column); });
    row.SetValue("relOrgCorrect", isComplete);
    if (!isComplete) Rows().Notice = QString::fromUtf8(kEmployerIncomplete);
    return true;
}

void TfrmRELDP::EmployerList::ButtonPressed(const QString&)
{
    if (!screen_.IsEditable() || Rows().IsEmpty()) return;
    StorePensionEmployer(int(Rows().Value("relOrgObdId").ToInt()));
    Read();
    screen_.Rows().Reopen(true);
}

const TfwStyle* TfrmRELDP::EmployerList::StyleOf(int record, const TfwGridColumn& column) const
{
    return column.FieldName() == "OK" && !ValueAt(record, "OK").ToText().isEmpty() ? &kIncomplete : nullptr;
}

// The screen

TfrmRELDP::TfrmRELDP(const FormCreation& creation)
    : TfrmFilings(creation, LookupFilingType("RELDP"))
{
}

bool TfrmRELDP::InitForm(const TfwParams& params)
{
    if (ShdGlob().LastClosedPeriod().obdId == 0) {
        FwMessageDlg(QStringLiteral("Nebylo zpracováno žádné období"), DialogType::Information);
        return false;
    }
    if (!TfrmFilings::InitForm(params)) return false;
    for (const Part* part : {&kCourse, &kExcluded})
        FwRows().AddSubDataSet(
            TfwDataSet::SubKind::BeforeDelete, QStringLiteral("DELETE FROM %1 WHERE %2=#relId#").arg(part->table, part->owner));
    return true;
}

void TfrmRELDP::RefreshFromMaster()
{
    TfrmFilings::RefreshFromMaster();
    if (employers_.GetGrid()) employers_.FollowMonth(); // another year
}

void TfrmRELDP::FormClosing()
{
    TfrmFilings::FormClosing();
    for (EditedGrid* const list : std::initializer_list<EditedGrid*>{&course_, &excluded_, &employers_})
        if (list->GetGrid()) list->FwRows().Close();
}

QString TfrmRELDP::Version() const { return QStringLiteral("ELDP09"); }

bool TfrmRELDP::ConfirmExport(const std::vector<int>& records)
{
    if (FirstPeriod() / 100 < payroll::kActivitiesTold) {
        FwMessageDlg(QStringLiteral("Verzi 1 již nelze exportovat!"), DialogType::Information);
        return false;
    }
    return TfrmFilings::ConfirmExport(records);
}

bool TfrmRELDP::HasFaulty(const std::vector<int>& records)
{
    return TfrmFilings::HasFaulty(records)
        || GetDB().Exists("relDP LEFT JOIN relOrganiz ON relOrgObdId=rel_obdId WHERE ISNULL(relOrgCorrect, 0)=0 AND relId IN ("
            + KeyTexts(records).join(',') + ')');
}

const char* TfrmRELDP::MoreFields() const
{
    return ", K.cisPopis AS TypELPopis, CASE WHEN relZaRok>2008 THEN 2 ELSE 1 END AS VerzeEL, relOrgNazev, relOrgICO, relOrgVariabilni, "
           "relOrgOSSZKod, relOrgOSSZNazev, relOrgAdrUlice, relOrgAdrCislo, relOrgAdrMisto, relOrgAdrPSC";
}

const char* TfrmRELDP::MoreTables() const
{
    return " LEFT JOIN cisCisel K ON K.cis_tcId=420 AND K.cisKod=relTyp LEFT JOIN relOrganiz ON relOrgObdId=rel_obdId";
}

std::vector<EditColumn> TfrmRELDP::MakeColumns() const
{
    return {{"kdoInternalName", "příjmení a jméno, titul", 170}, {"relDatNar", "datum narození", 95}, {"relRodCislo", "rodné číslo", 85},
        {"relDatVZPV", "dt.vzniku PP", 85}, {"relDatVznikPoj", "dt.vzniku poj.", 85}, {"relDatKonPV", "dt.ukončení PP", 95},
        {"hsCislo", "číslo HS", 60}, {"hsNazev", "název HS", 110}, {"relTyp", "Typ", 40}, {"VerzeEL", "verze", 45},
        {"relZaRok", "za rok", 50}, {"relOd_obdId", "obdobi od", 70}, {"rel_obdId", "obdobi do", 70}, {"relDatumEL", "ze dne", 85},
        EditColumn{kRecordCountry, "Stát", 120}.Picks("relAdrStat", "countries", "czemKodNazev").Hidden()};
}

std::vector<Node> TfrmRELDP::MakeRecordPage()
{
    return {Group("grpEL", "Evidenční list důchodového pojištění",
                {Whole("relZaRok", "za rok"), Text("TypELPopis", "Typ"), Date("relOpravaELzeDne", "Oprava ze dne")}),
        Group("grpOsoba", "1. Identifikace pojištěnce",
            {Text("relPrijmeni", "Příjmení (poslední)"), Text("relJmeno", "Jméno"), Text("relTitul", "Titul"),
                Text("relRodJmeno", "Rodné příjmení"), Text("relRodCislo", "Rodné číslo pojištěnce"), Date("relDatNar", "Datum narození"),
                Text("relRodMisto", "Místo narození"), Text("relAdrUlice", "Ulice"), Text("relAdrCislo", "Číslo domu"),
                Text("relAdrMisto", "Obec"), Text("relAdrPosta", "Pošta"), Text("relAdrPSC", "PSČ"), Picker(kRecordCountry, "Stát"),
                Date("relDatVznikPoj", "Výdělečná činnost od"), Date("relDatumEL", "Datum vyhotovení ELDP")}),
        Group("grpOrganizace", "3. Identifikační údaje zaměstnavetele",
            {Text("relOrgNazev", "Název"), Text("relOrgICO", "IČO"), Text("relOrgVariabilni", "Variabilní symbol"),
                Text("relOrgOSSZKod", "Kód OSSZ"), Text("relOrgOSSZNazev", "Název OSSZ"), Text("relOrgAdrUlice", "Ulice"),
                Text("relOrgAdrCislo", "Číslo"), Text("relOrgAdrMisto", "Obec"), Text("relOrgAdrPSC", "PSČ")})};
}

FieldUse TfrmRELDP::UseOf(const QString& field, int record) const
{
    const bool isFixed = field == "relZaRok" || field == "TypELPopis" || field.startsWith("relOrg");
    return IsChangeable(record) && !isFixed ? FieldUse::Edited : FieldUse::Shown;
}

void TfrmRELDP::AddBelowRecord(QWidget& page, QBoxLayout& rows)
{
    for (PartList* const list : {&course_, &excluded_}) {
        auto* const part = new QWidget(&page);
        list->MakeGrid(*part);
        Filled(*part).addWidget(list->GetGrid());
        rows.addWidget(part, 1);
        AddLowerList(*part, *list);
        list->Rows().AfterDeleteLast = [this](DataSet&) { CheckRecordAgain(); };
    }
}

void TfrmRELDP::RecordShown()
{
    const bool isOld = Rows().Value("relZaRok").ToInt() < payroll::kActivitiesTold, isChangeable = IsChangeable(CurrentRecord());
    course_.Show(CurrentKey(), isChangeable);
    excluded_.Show(CurrentKey(), isChangeable);
    course_.HideColumns({"relpZMR"}, isOld);
    excluded_.GetGrid()->parentWidget()->setVisible(isOld);
}

void TfrmRELDP::AddPages(TfwPageControl& pages)
{
    pages.GetPage(0)->SetCaption(QStringLiteral("Pojištěnci"));
    TfwTabSheet& page = *AddSheet(pages, "tabOrganizace", "Organizace");
    employers_.MakeGrid(page);
    Filled(page).addWidget(employers_.GetGrid());
    RegisterGrids({employers_.GetGrid()});
    employers_.Read();
}

// Making records

std::vector<TfrmFilings::Command> TfrmRELDP::MakeCommands()
{
    return {{"Nový EL - standardní", [this] { return BuildChosen(PensionRecordKind::Standard); }},
        {"Nový EL - mimořádný", [this] { return BuildChosen(PensionRecordKind::Extraordinary); }},
        {"Opravný EL", [this] { return Correct(); }, true, true},
        {"Kontrola EL",
            [this] {
                CheckRecordAgain();
                return CurrentKey();
            },
            true}};
}

int TfrmRELDP::BuildChosen(PensionRecordKind kind)
{
    const QString caption = QStringLiteral("Výběr zaměstnanců pro sestavení EL");
    const QString months =
        QStringLiteral("SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM')+CASE WHEN obdStav=1 THEN ' !!! Neuzavřené !!!' ELSE '' "
                       "END AS Obdobi FROM cisObdobi WHERE obdId BETWEEN %1 AND %2 AND obdStav>0 ORDER BY obdId DESC")
            .arg(FirstPeriod())
            .arg(FirstPeriod() + 11);
    Variant period =
        GetDB().Value("SELECT MAX(obdId) FROM cisObdobi WHERE obdStav=2 AND obdId BETWEEN @from AND @from+11", {{"from", FirstPeriod()}});
    if (!InputSelectDlg(caption, QStringLiteral("Sestavit do období:"), months, "obdId", "Obdobi", period) || period.IsNull()) return 0;
    const QStringList employments = Choose(caption, EmploymentsWithoutRecordSQL(kind, int(period.ToInt())),
        {{"kdaId", {}, true}, {"kdaCisPrac", QStringLiteral("Číslo")}, {"kdoInternalName", QStringLiteral("Příjmení a jméno, titul")},
            {"kdoDatNar", QStringLiteral("Dt.narození")}, {"hsCislo", QStringLiteral("Číslo HS")}, {"hsNazev", QStringLiteral("Název HS")},
            {"DatVznik", QStringLiteral("Dt.vzniku pojištění")}, {"DatKonec", QStringLiteral("Dt.ukončení PPV")},
            {"duchStarobni", QStringLiteral("Starobní důchod")}, {"relDoObdobi", "Sestaveno do"}});
    if (employments.isEmpty()) return 0;
    const CursorGuard busy;
    const int first = BuildPensionRecords(int(period.ToInt()), employments).front();
    employers_.Read();
    return first;
}

int TfrmRELDP::Correct()
{
    const bool hasOther = GetDB().Exists("relDP C INNER JOIN relDP R ON R.relId=@record AND C.rel_kdaId=R.rel_kdaId AND "
                                         "C.relOpravaELzeDne=R.relDatumEL",
        {{"record", CurrentKey()}});
    if (hasOther && !Asks(QStringLiteral("K vybranému EL již existuje opravný EL.\r\n\r\n Pokračovat?"))) return 0;
    return CorrectPensionRecord(CurrentKey());
}
