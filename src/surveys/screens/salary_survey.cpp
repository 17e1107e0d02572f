/*
 * Runs the screen of the half-year or yearly salary survey, with the employer's record on one page
 * and the list of his employments on another. InitForm finds the period and gives up when it has
 * no payslips; Open reads both tables, builds them when the record is absent, and picks the page
 * to start with. The employments can be shown only once the record has a district and a kind of
 * tariff, which MissingForEmployees decides. Export stores a batch, writes the file and takes the
 * batch back when that fails.
 */
#include "surveys/screens/salary_survey.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "core/db.h"
#include "core/pump.h"
#include "exports/export.h"
#include "exports/screens/parts.h"
#include "exports/survey_documents.h"
#include "forms/lookups.h"
#include "forms/modal_form.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/month_detail.h"
#include "shell/guard.h"
#include <QDir>
#include <QStandardPaths>

namespace {

// kShares has four decimals, the same precision to which Export rounds the sum of ispzKoefPrep.
constexpr char kHours[] = "0.00", kCrowns[] = ",0.##", kShares[] = "0.0000";
constexpr int kTariffs = 330, kEducation = 190; // code lists

// One row makes one band, with the element as its caption, and one column under it. NestBands
// counts on this pairing.
struct SalaryColumn {
    const char* element; // of the document; others are only seen here
    EditColumn column;
    // Hides both the column and its band; the field is still read with the row.
    bool isHidden = false;
};
// A row may be put anywhere, since band and column are made from it together. For a column with
// Picks, the element belongs to the stored field, such as ispzKzam, not to the lookup shown.
constexpr SalaryColumn kSalaryColumns[] = {
    {"AA0126", EditColumn{"ispz_kdoId", "Ident", 50}.ReadOnly()},
    {"AA0013", EditColumn{"KZAMLook", "CZISCO", 58}.Picks("ispzKzam", "surveyedOccupations", "kzamCislo;kzamNazev")},
    {"AA0033", EditColumn{"CZEMLook", "StObc", 50}.Picks("ispzStObcan", "countries", "czemKod;czemNazev")},
    {"AA0085", {"ispzStupenInv", "StupeňInv"}},
    {"AA0091", EditColumn{"ICSELook", "ICSE", 48}.Picks("ispzIcse", "employmentStatuses", "icseKod;icseNazev")},
    {"AA0125", {"ispzZamStSpr", "ZamStSpr"}},
    {"AA0127", {"ispzTrida", "Třída", 50}},
    {"AA0128", {"ispzStupen", "Stupeň", 54}},
    {"AA0129", {"ispzDruhPlatTarifu", "DruhPlTar"}},
    {"AA0130", {"ispzDruhPPV", "DruhPPV"}},
    {"AA0131", EditColumn{"ispzTydFond", "TydFond", 62}.Format(kHours)},
    {"AA0132", EditColumn{"ispzHodOdpr", "HodOdpr", 66}.Format(kHours)},
    {"AA0133", EditColumn{"ispzHodPres", "HodPřes", 62}.Format(kHours)},
    {"AA0134", EditColumn{"ispzHodNahr", "HodNáhr", 62}.Format(kHours)},
    {"AA0135", EditColumn{"ispzHodDovol", "HodDov", 62}.Format(kHours)},
    {"AA0136", EditColumn{"ispzKoefPrep", "KoefPřep", 66}.Format(kShares)},
    {"AA0137", {"ispzKodES", "EvidStav", 62}},
    {"AA0138", EditColumn{"ispzTarif", "Tarif"}.Format(kCrowns)},
    {"AA0139", EditColumn{"ispzOOH", "OOH"}.Format(kCrowns)},
    {"AA0140", EditColumn{"ispzVedeni", "Vedení"}.Format(kCrowns)},
    {"AA0141", EditColumn{"ispzZastup", "Zastupování"}.Format(kCrowns), true},
    {"AA0142", EditColumn{"ispzProstr", "Prostředí"}.Format(kCrowns)},
    {"AA0143", EditColumn{"ispzHodnost", "Hodnostní"}.Format(kCrowns), true},
    {"AA0144", EditColumn{"ispzKVyplate", "Kč celkem"}.Format(kCrowns)},
    {"AA0145", EditColumn{"ispzKcPlat", "Plat"}.Format(kCrowns)},
    {"AA0146", EditColumn{"ispzKcSvatek", "Svátek"}.Format(kCrowns)},
    {"AA0147", EditColumn{"ispzKcPrescas", "Přesčas"}.Format(kCrowns)},
    {"AA0148", EditColumn{"ispzKcDoplDoPrum", "DoplDoPrům"}.Format(kCrowns)},
    {"AA0150", EditColumn{"ispzKcPriplCelk", "PříplCelk"}.Format(kCrowns)},
    {"AA0151", EditColumn{"ispzKcPriplVedeni", "PříplVed"}.Format(kCrowns)},
    {"AA0152", EditColumn{"ispzKcPriplZastup", "PříplZast"}.Format(kCrowns), true},
    {"AA0153", EditColumn{"ispzKcPriplOOH", "OOH"}.Format(kCrowns)},
    {"AA0154", EditColumn{"ispzKcPriplProstr", "PříplProst"}.Format(kCrowns)},
    {"AA0155", EditColumn{"ispzKcPriplHodnost", "PříplHodn"}.Format(kCrowns), true},
    {"AA0156", EditColumn{"ispzKcPriplOst", "PříplOst"}.Format(kCrowns)},
    {"AA0157", EditColumn{"ispzKcOdmCelk", "Odměny"}.Format(kCrowns)},
    {"AA0158", EditColumn{"ispzKcNahrCelk", "NáhrCelk"}.Format(kCrowns)},
    {"AA0159", EditColumn{"ispzKcNahrDov", "NáhrDov"}.Format(kCrowns)},
    {"AA0160", EditColumn{"ispzKcPodily", "DalsiPlat"}.Format(kCrowns), true},
    {"AA0161", EditColumn{"ispzKcPohotCelk", "PohotCelk"}.Format(kCrowns), true},
    {"AA0162", EditColumn{"ispzKcDoplDoMM", "MinMzda"}.Format(kCrowns)},
    {"AA0163", EditColumn{"ispzKcOstatni", "KčOstatní"}.Format(kCrowns)},
    {"AA0165", EditColumn{"ispzPrumer", "Průměr"}.Format(kHours)},
    {"AA0166", EditColumn{"ispzOdpocty", "Odpočty"}.Format(kCrowns), true},
    {"AA0167", EditColumn{"ispzPojVzp", "PojVzp"}.Format(kCrowns), true},
    {"AA0168", EditColumn{"ispzPojSoz", "PojSoz"}.Format(kCrowns), true},
    {"AA0210", {"ispzPdNemoc", "PdNemoc"}, true},
    {"AA0211", {"ispzPohlavi", "Pohlavi", 56}},
    {"AA0216", {"ispzPrerus", "Přerušení"}, true},
    {"AA0218", {"ispzKdEvidStav", "KdEvidStav"}},
    {"AA0219", {"ispzPdAbsence", "PdAbsence"}, true},
    {"AA0223", EditColumn{"KKOVLook", "Vzdělání", 60}.Picks("ispzVzdelani", "education", "cisKod;cisPopis")},
    {"AA0225", EditColumn{"ispzDobaZam", "DobaZam", 62}.Format(kHours)},
    {"AA0231", {"ispzRokNar", "Ročník", 56}},
    {"AA0237", EditColumn{"ispzKcPohotPrac", "PohotPrac"}.Format(kCrowns), true},
    {"AA0238", EditColumn{"ispzKcPohotDoma", "PohotDoma"}.Format(kCrowns), true},
    {"AA0239", EditColumn{"ispzKcPriplPres", "PříplPřesčas"}.Format(kCrowns)},
    {"AA0240", EditColumn{"ispzKcPriplMzv", "PříplMZV"}.Format(kCrowns)},
    {"AA0568", {"ispzDtVynetiES", "DtVynětíES"}},
    {"AA0603", EditColumn{"ispzKcPripNocniSmeny", "PřípNoční"}.Format(kCrowns)},
    {"AA0690", EditColumn{"NutsLook", "Pracoviště", 120}.Picks("ispzNuts4", "regions", "nutsUzemi")},
    {"AA0744", EditColumn{"ispzHodAbsence", "HodAbsence"}.Format(kHours)},
    {"AA0745", EditColumn{"ispzHodNemoc", "HodNemoc"}.Format(kHours)},
    {"AA0749", EditColumn{"ispzKcPripOstPriz", "PřípOstPřiz"}.Format(kCrowns)},
    {"AA0750", EditColumn{"ispzKcNahrNemoc", "KčNáhrNemoc", 88}.Format(kCrowns)},
    {"AA1586", EditColumn{"SmlPlatLook", "SmluvníPlat"}.Picks("ispzSmluvniPlat", "agreed", "Text")},
    {"AA1587", EditColumn{"ispzHodNahrNemoc", "HodNáhrNemoc", 96}.Format(kHours)},
    {"AA1591", {"ispzStupenRizeni", "StupŘízení"}},
    {"AA1592", EditColumn{"ispzKcPripPedCinNad", "PřípPedagNad"}.Format(kCrowns), true},
    {"AA1593", EditColumn{"ispzKcSpecPripPedPracZuct", "SpecPřípPedag"}.Format(kCrowns), true},
    {"AA1594", {"ispzSkupPraci", "SkupPrací"}},
    {"AA1595", EditColumn{"ispzKcPripProstrediPriz", "PřípProstřPřiz"}.Format(kCrowns), true},
    {"AA1596", EditColumn{"ispzKcPripProstrediZuct", "PřípProstředí", 88}.Format(kCrowns)},
    {"AA1597", EditColumn{"ispzKcPripDeleneSmeny", "PřípDělSměny", 88}.Format(kCrowns)},
    {"AA1598", EditColumn{"ispzKcSpecPripPedPracPriz", "SpecPřípPedPřiz"}.Format(kCrowns), true},
};

// Describes one lookup of the employer's record: `field` holds the stored key, and `lookup` is the
// added field showing `shown` from the list's row whose keyField equals it. `name` is the key in
// lists_, by which the editors find the list.
struct ProviderList { // to pick from
    const char *name, *keyField, *shown, *field, *lookup;
    const char* sql;
};
// The tariffs have no SQL here because CodeListSQL makes theirs at run time; MakeProvider takes
// null as the sign for that.
constexpr ProviderList kProviderLists[] = {
    {"legalForms", "pfmId", "pfmNazev", "ispoPForma", "PFormaLook", "SELECT * FROM cisPForm ORDER BY pfmNazev"},
    {"districts", "nutsKod", "nutsUzemi", "ispoNuts4", "NutsLook", "SELECT nutsKod, nutsUzemi FROM cisNuts ORDER BY nutsKod"},
    {"tariffs", "cisNumKod", "cisKodPopis", "ispoDruhPlatTarifu", "DruhPTLook", nullptr},
    {"agreements", "Kod", "Text", "ispoKolSmlouva", "KolSmlLook",
        "SELECT Kod, Text FROM (VALUES (2,'neexistuje'),(4,'vyššího stupně'),(5,'podniková')) V (Kod, Text)"},
};

}

// Employments

SalaryList::SalaryList(TfwMDIForm& form, const SurveyPeriod& period)
    : EditedGrid(form)
    , period_(period)
    , columns_{Band("Zaměstnanec"), EditColumn{"ispzCisPrac", "Číslo", 55}.ReadOnly(),
          EditColumn{"CeleJmenoLook", "Jméno", 150}.Picks("ispz_kdaId", "surveyed", "kdoInternalName").ReadOnly()}
{
    // The initial columns form band 0, so the first element, AA0126, gets band 1 and every other
    // one follows in the order of the table.
    for (const SalaryColumn& known : kSalaryColumns) {
        columns_.push_back(Band(known.element));
        columns_.push_back(known.isHidden ? known.column.Hidden() : known.column);
    }
}

// Call it once, after MakeGrid: it needs the bands and items of the view, and it adds a band of
// its own.
void SalaryList::NestBands()
{
    constexpr int kRoomForElement = 60;
    TfwGridBands& bands = View().Bands;
    // The count before Add is the index of the band added below, under which all element bands are
    // put.
    const int ofDocument = bands.Count();
    // An element's code has to fit above its column, so a column of 50 is widened to 60 and one of
    // 88 stays.
    for (int i = 0; i < View().ItemCount(); ++i) View().Items(i).Width = std::max(View().Items(i).Width(), kRoomForElement);
    bands.Items(0).FixedKind = FixedKind::Left;
    bands.Add().Caption = QStringLiteral("Přenášené údaje");
    for (int i = 1; i < ofDocument; ++i) {
        bands.Items(i).BandIndex = ofDocument;
        // Band i belongs to row i - 1 of the table because band 0 is the employee's. Without this
        // a hidden column would leave its empty band behind.
        bands.Items(i).Visible = !kSalaryColumns[i - 1].isHidden;
    }
}

EditedGrid::Setup SalaryList::GetSetup() const { return {"Zamest", "ispMFZam", "ispzId", columns_}; }

QString SalaryList::GetSQL() const
{
    // Rows are found by the last month of the period, such as 202606. The second sort key gives a
    // fixed order to several employments under one number.
    return QStringLiteral("SELECT * FROM ispMFZam WHERE ispz_obdId=%1 ORDER BY ispzCisPrac, ispzId").arg(period_.End());
}

void SalaryList::MakeLists()
{
    // Keyed by the employment, not the person: somebody with two employments is in the list twice,
    // each time under the same name.
    AddList("surveyed", "SELECT kdaId, kdoInternalName FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId", "kdaId");
    AddList("education", CodeListSQL(kEducation, "cisKod"), "cisKod");
    AddList("agreed", "SELECT Kod, Text FROM (VALUES (1,'ano'),(2,'ne')) V (Kod, Text)", "Kod");
    AddList("surveyedOccupations", "SELECT CONVERT(int, kzamKod) AS kzamCislo, kzamNazev FROM cisKzam WHERE kzamUroven=0 ORDER BY kzamKod",
        "kzamCislo");
}

// Making the screen

TfrmExportISP::~TfrmExportISP()
{
    // This must go before the data sets and sources its editors are bound to.
    delete card_; // its editors show the record
    // There is no list when InitForm ended early for want of payslips.
    if (employees_) delete employees_->GetGrid().data();
}

bool TfrmExportISP::HasResults() const
{
    // For six months of 2026 this looks from 202601 to 202606, for the whole year up to 202612.
    // One payslip is enough.
    return GetDB().Exists("vpaVyplPaska WHERE vpa_obdId BETWEEN @from AND @to", {{"from", period_.Start()}, {"to", period_.End()}});
}

bool TfrmExportISP::InitForm(const TfwParams&)
{
    period_ = FindSurveyPeriod();
    if (!HasResults()) {
        FwMessageDlg(QStringLiteral("Pro období %1 nejsou žádná data").arg(period_.Text()), DialogType::Information);
        return false;
    }
    employees_ = std::make_unique<SalaryList>(*this, period_);
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcISP");
    Filled(Client()).addWidget(pages_);
    // The employments' page is made first and the employer's is added in MakeProvider; this order
    // has to agree with kEmployees and kProvider.
    TfwTabSheet* const page = AddSheet(*pages_, "tabZamest", "Údaje o zaměstnancích");
    employees_->MakeGrid(*page);
    employees_->FwRows().InsertForbidden = employees_->FwRows().DeleteForbidden = true;
    employees_->NestBands();
    Filled(*page).addWidget(employees_->GetGrid());
    RegisterGrids({employees_->GetGrid()});
    MakeProvider();
    MakeBar();
    // The handlers are attached last, since they use the record, its card and the buttons, all of
    // which must exist by then.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet& next) { return MayShow(pages_->indexOf(&next)); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    return true;
}

void TfrmExportISP::MakeProvider()
{
    // Opens without rows; ReadLists puts in the SQL for the period. Until then the data set serves
    // for attaching lookups, events and editors.
    provider_ =
        std::make_unique<TfwDataSet>("SELECT * FROM ispMFOrg WHERE 1=0", TfwDataSetOptions{.table = "ispMFOrg", .keyField = "ispoId"});
    provider_->InsertForbidden = provider_->DeleteForbidden = true;
    for (const ProviderList& known : kProviderLists) {
        // Both stay in lists_ for as long as the screen lives, as the record's lookups and the
        // editors go on using them.
        auto& [rows, source] = lists_[known.name];
        rows = std::make_unique<TfwDataSet>(known.sql ? QString::fromUtf8(known.sql) : CodeListSQL(kTariffs),
            TfwDataSetOptions{.keyField = known.keyField, .editable = false});
        rows->Refresh();
        source = std::make_unique<DataSource>();
        source->SetDataSet(&rows->GetDataSet());
        // For the district: NutsLook shows the nutsUzemi of the row whose nutsKod equals
        // ispoNuts4.
        provider_->AddLookup(known.lookup, known.field, known.shown, rows->GetDataSet(), known.keyField);
    }
    IfwDEO& record = provider_->GetDataSet();
    record.setObjectName("dstOrg");
    // The kind of tariff as it was before the edit; ProviderSaved needs it to recognize the
    // employments that merely followed the employer.
    record.AfterEdit = [this](DataSet& row) { tariffBefore_ = row.Value("ispoDruhPlatTarifu"); };
    record.AfterPost = [this](DataSet&) { ProviderSaved(); };
    providerSource_.SetDataSet(&record);
    providerSource_.setParent(this); // who may only read finds the editors locked

    // Makes an editor for one of kProviderLists. The result of the search is used without a test,
    // so the lookup's name has to be in that table.
    const auto pick = [](const char* lookup, const char* caption) {
        const ProviderList& known =
            *std::ranges::find_if(kProviderLists, [&](const ProviderList& one) { return !qstrcmp(one.lookup, lookup); });
        return Lookup(lookup, QString::fromUtf8(caption), known.name, known.keyField, known.shown).With(OnlyValidRows());
    };
    // An empty name means the record itself, any other a list from lists_; at() throws for a name
    // that is not there.
    FormBuilder builder([this](const QString& name) { return name.isEmpty() ? &providerSource_ : lists_.at(name).second.get(); });
    // The read-only figures are not for typing. Of these, ispoPocZamPrep is summed from the
    // employments at each export.
    builder.AddPages(
        {::Page("tabOrg", QStringLiteral("Údaje o poskytovateli"),
            {Group("grpSchema", "Schéma", {Text("ispoVerze", "Verze").Wide(), Text("ispoNameSpace", "NameSpace").Wide()}),
                Group("grpPredkladatel", "Předkladatel",
                    {Text("ispoPredkladatelIco", "IČO").Wide(), Text("ispoPredkladatelNazev", "Název").Wide()}),
                Group("grpAutor", "Autor dat",
                    {Text("ispoAutorDat", "Jméno").Wide(), Text("ispoEmail", "E-mail").Wide(), Text("ispoTelefon", "Telefon").Wide()}),
                Group("grpZamestnavatel", "Zaměstnavatel",
                    {Text("ispoIco", "IČO").Wide(), Text("ispoKodZariz", "Kód zařízení").Wide(), pick("NutsLook", "Kód okresu").Wide(),
                        pick("PFormaLook", "Právní forma").Wide(), pick("DruhPTLook", "Druh platového tarifu").Wide(),
                        pick("KolSmlLook", "Kolektivní smlouva").Wide()}),
                Group("grpPocty", "Počet zaměstnanců a mzdové prostředky",
                    {Number("ispoPocZamRoz", "Počet zaměstnanců rozpočtovaný").Wide(),
                        Number("ispoPocZamFyz", "Počet zaměstnanců fyzický").ReadOnly().Wide(),
                        Number("ispoPocZamPrep", "Počet zaměstnanců průměrný přepočtený").ReadOnly().Wide(),
                        Money("ispoMzdRozpoc", "Objem prostředků na platy zaměstnanců rozpočtovaný").Wide(),
                        Money("ispoMzdMimoRoz", "Mimorozpočtové zdroje na platy celkem").Wide(),
                        Money("ispoMzdVyplac", "Platy zaměstnanců včetně mimorozpočtových zdrojů").ReadOnly().Wide()})})},
        *pages_);
    // The page exists only after AddPages.
    card_ = pages_->GetPage(kProvider);
}

void TfrmExportISP::MakeBar()
{
    ChoiceBar bar(Client(), [](const QString&) { return nullptr; });
    edObdobi_ = bar.Add("Období", Text("edObdobi", {}).ReadOnly(), 90);
    // The period follows from the current month and cannot be chosen here, so the field is kept
    // out of the tab order.
    edObdobi_->Input()->setFocusPolicy(Qt::NoFocus);
    QBoxLayout& line = bar.AddButtons();
    btnSestavit_ = AddButton(line, *this, "btnSestavit", "&Sestavit", [this] { Build(); });
    btnExport_ = AddButton(line, *this, "btnExport", "&Export", [this] { Export(); });
    bar.Finish();
}

// What it shows

bool TfrmExportISP::ApplyCallParams(const TfwParams&, bool repeated)
{
    // A repeated call keeps the page and what is being typed.
    if (!repeated) Open();
    return true;
}

// Used for the first opening as well as for a move to another period. A user who may not edit gets
// an empty screen where nothing was built.
void TfrmExportISP::Open()
{
    edObdobi_->SetEditValue(period_.Text());
    ReadLists();
    // The employer's record stands for the whole survey: without it both tables are built and read
    // once more.
    if (provider_->IsEmpty() && IsEditable()) {
        BuildIspData(period_);
        ReadLists();
    }
    pages_->setCurrentIndex(kProvider);
    // Starts on the employments when there are some and nothing is missing. Asking
    // MissingForEmployees directly avoids a warning about a page the user did not ask for.
    if (!employees_->Rows().IsEmpty() && MissingForEmployees().isEmpty()) pages_->setCurrentIndex(kEmployees);
    // Called outright, because setting the page that is already current need not raise a change;
    // the toolbar has to be connected in any case.
    PageChanged();
}

void TfrmExportISP::ReadLists()
{
    // The data set is closed before its SQL changes to that of the present period.
    provider_->Close();
    provider_->SetSQL(QStringLiteral("SELECT * FROM ispMFOrg WHERE ispo_obdId=%1 ORDER BY ispoId").arg(period_.End()));
    provider_->Refresh();
    employees_->Read();
    // Comes after the reads and counts in the database itself, not in the rows shown.
    UpdateButtons();
}

void TfrmExportISP::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    if (IsProviderShown())
        FocusFirstEditor(*card_);
    else
        employees_->GetGrid()->setFocus();
}

void TfrmExportISP::FormClosing()
{
    provider_->Close();
    employees_->Rows().Close();
}

void TfrmExportISP::RefreshForm()
{
    if (CheckPendingChanges(true)) ReadLists();
}

bool TfrmExportISP::IsProviderShown() const { return pages_->currentIndex() == kProvider; }

// Employments are looked at once it is known where and by which kind of tariff they are paid.
QString TfrmExportISP::MissingForEmployees() const
{
    const DataSet& record = provider_->GetDataSet();
    // Tested before the values, which only an existing record can have. One reason is returned at
    // a time, the first that applies; an empty text means that nothing is missing.
    if (provider_->IsEmpty()) return QStringLiteral("Údaje o poskytovateli nejsou sestaveny.");
    if (record.Value("ispoNuts4").IsEmpty()) return QStringLiteral("Doplňte \"Kód okresu\".");
    if (record.Value("ispoDruhPlatTarifu").IsEmpty())
        return QStringLiteral("Doplňte \"Druh platového tarifu\". Jeho hodnoty se zadávají v \"Systémových číselnících\", číselník \"Druhy "
                              "mzdových tarifů\".");
    return {};
}

// Answers whether the user may go to that page. Pending changes are saved first, so that a
// district just typed already counts. The employer's page has no further condition.
bool TfrmExportISP::MayShow(int page)
{
    if (!CheckPendingChanges(true)) return false;
    const QString missing = page == kEmployees ? MissingForEmployees() : QString();
    if (!missing.isEmpty()) FwMessageDlg(missing, DialogType::Warning);
    return missing.isEmpty();
}

void TfrmExportISP::PageChanged()
{
    // The toolbar works either on the grid or on the record. For the record the grid is taken off
    // first, and then the data set is given.
    ToolBar().SetGrid(IsProviderShown() ? nullptr : employees_->GetGrid().data());
    if (IsProviderShown()) dynamic_cast<IfwToolBarSys&>(ToolBar()).SetDataSet(&provider_->GetDataSet());
    UpdateButtons();
}

// Counts only rows marked correct, in the shown period. The numbers are kept because
// UpdateActionStates uses them, and Build takes employments_ to decide whether to ask.
void TfrmExportISP::UpdateButtons()
{
    const auto count = [&](const char* rows) { return int(GetDB().Value(rows, {{"end", period_.End()}}).ToInt()); };
    providers_ = count("SELECT COUNT(*) FROM ispMFOrg WHERE ispo_obdId=@end AND ispoCorrect=1");
    employments_ = count("SELECT COUNT(*) FROM ispMFZam WHERE ispz_obdId=@end AND ispzCorrect=1");
    UpdateToolbar();
}

void TfrmExportISP::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    for (const char* const action : {"actNew", "actDelete"}) ToolBar().GetAction(action).SetVisible(false);
    // Both steps are offered on the employments' page only, and so not before the employer's
    // record has what that page requires.
    const bool mayWrite = IsEditable() && !IsProviderShown();
    btnSestavit_->setEnabled(mayWrite);
    // The document needs exactly one correct employer and at least one correct employment: with
    // one and 0, or two and 40, the button stays disabled.
    btnExport_->setEnabled(mayWrite && providers_ == 1 && employments_ > 0);
}

// In another half-year the survey is another one.
void TfrmExportISP::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    // Unlike the survey of averages, this one does not react to a calculated month. Unsaved input
    // keeps the old period on the screen.
    if (name != kMonthChanged || HasUnsavedInput()) return;
    const SurveyPeriod now = FindSurveyPeriod();
    // A move from one month to another within the same period ends here; a move from 202606 to
    // 202612 goes on and opens the other survey.
    if (now.End() == period_.End()) return;
    period_ = now;
    Open();
}

// Changes

// What was typed last is still in its editor.
bool TfrmExportISP::CheckPendingChanges(bool canStay)
{
    // Editors are posted before the inherited check, which would otherwise not know of the last
    // value. If posting fails, the answer is false at once. Without a card, or with the
    // employments shown, there is nothing to post.
    return (!card_ || !IsProviderShown() || PostEditors(*card_)) && TfwMDIForm::CheckPendingChanges(canStay);
}

void TfrmExportISP::SaveRecord()
{
    // A value the editor cannot post stops the save.
    if (!IsProviderShown() || PostEditors(*card_)) TfwMDIForm::SaveRecord();
}

// The kind of tariff is the employer's: his employments have it, too, unless somebody gave them another one.
void TfrmExportISP::ProviderSaved()
{
    const Variant tariff = provider_->GetDataSet().Value("ispoDruhPlatTarifu");
    // If the kind changes from 3 to 5, employments with 3 get 5, while one set to 4 by hand stays.
    // ISNULL lets an employment without a kind count as 0. An unchanged kind touches nothing.
    if (tariff != tariffBefore_)
        GetDB().Run("UPDATE ispMFZam SET ispzDruhPlatTarifu=@tariff WHERE ispz_obdId=@end AND ISNULL(ispzDruhPlatTarifu,0)=@before",
            {{"tariff", tariff}, {"end", period_.End()}, {"before", tariffBefore_.ToInt()}});
    // Put off because this still runs inside AfterPost of the record. The employments were changed
    // past their data set, so they have to be read again.
    Later(this, [this] { Guarded([this] { employees_->Rows().Reopen(true); }); });
}

// Steps

void TfrmExportISP::Build()
{
    if (!CheckPendingChanges(true)) return;
    // Asks only when correct employments would be replaced. After a refusal the counts are taken
    // afresh and nothing else happens.
    if (employments_ > 0 && !ConfirmDataAgain()) return UpdateButtons();
    BuildIspData(period_);
    // The build writes to the tables directly, so both the record and the list are out of date
    // until this read.
    ReadLists();
    employees_->GetGrid()->setFocus();
}

// Only proposes a place and a name, and creates nothing. Export takes an empty answer as a
// cancelled dialog.
QString TfrmExportISP::AskForFile() const
{
    const auto last = FindLastBatch({.group = "STATIS", .subgroup = "ISPMF"});
    // Offers the folder of the previous export of this survey, or the user's documents when there
    // was none.
    const QString folder = last ? QFileInfo(last->fileName).path() : QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    // IČO 12345678 gives 12345678ISP2026P.XML for half of 2026 and 12345678ISP2026R.XML for the
    // whole year.
    const QString name = FillText("%sISP%d%s.XML",
        {provider_->GetDataSet().Value("ispoIco").ToText().trimmed(), period_.year, QString(period_.months == 12 ? "R" : "P")});
    return GetObserver().AskFile(
        {.save = true, .filter = QStringLiteral("Datový soubor ve formátu XML|*.xml"), .folder = QDir(folder).filePath(name)});
}

void TfrmExportISP::Export()
{
    constexpr char kNothing[] = "Export neproveden";
    // The file's name and the namespace come from the record, so what is still being typed has to
    // be saved first.
    if (!CheckPendingChanges(true)) return;
    SalaryNamespace(provider_->GetDataSet().Value("ispoNameSpace").ToText()); // nothing can leave without it
    const QString file = AskForFile();
    if (file.isEmpty()) {
        FwMessageDlg(kNothing, DialogType::Warning);
        return;
    }
    // at(0) throws when no such format is known, and that happens before a batch is stored.
    const ExportBatch batch{.format = ReadExportFormats("STATIS", "ISPMF").at(0), .period = period_.End(), .fileName = file};
    // The batch must be in the database first, because the export reads it back by its id.
    const int id = AddBatch(batch);
    try {
        // The prepare step stores the sum of the recalculated shares with the employer: 1, 0.5 and
        // 0.75 give 2.25. The sum covers all employments of the period, whether marked correct or
        // not.
        const ExportResult result = ExportFormatToTextFile(
            ReadBatch(id), {.group = "STATIS", .subgroup = "ISPMF", .prepare = [this] {
                                GetDB().Run("UPDATE ispMFOrg SET ispoPocZamPrep=(SELECT ROUND(SUM(ispzKoefPrep),4) FROM ispMFZam WHERE "
                                            "ispz_obdId=@end) WHERE ispo_obdId=@end",
                                    {{"end", period_.End()}});
                            }});
        FwMessageDlg(FillText("Export úspěšně dokončen,\r\rpřevedeno %d záznamů.", {result.records}), DialogType::Information);
    } catch (const Error& error) {
        // A failed export leaves no batch, so AskForFile will not offer its folder next time.
        // Exceptions of other types pass through.
        RemoveBatch(id);
        FwMessageDlg(error.Text() + "\r\n\r\n" + kNothing, DialogType::Warning);
    }
    // The prepare step changed the record in the database past this data set. Reading it again
    // shows the new sum, after a failure too.
    provider_->Refresh();
}
