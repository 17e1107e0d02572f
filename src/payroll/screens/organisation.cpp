/*
 * Builds the screen for the employer's single record: TfrmOrganizPages supplies the data set and
 * its pages, and TfrmOrganizBase embeds them in a window, connecting the toolbar and the lists
 * below to the same record. Code fields are shown through lookups into the shared lists, described
 * once in kOrganisationLookups and used both for the data set and for the editors. Fields that the
 * database may lack are looked for first, and their controls are left out or made read-only.
 * InitForm builds everything, while the record is opened only by the first ApplyCallParams.
 */
#include "payroll/screens/organisation.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/lookups.h"
#include "payroll/registers/organisation.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/shared_package.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

constexpr int kUnusualFacts = 502; // code list
constexpr int kLinesOfHighestPage = 35, kLogoLines = 10; // of the offices

constexpr char kRegionCode[] = "KrajFUKod", kRegionName[] = "KrajFUNazev"; // calculated

// Fields that show a row of a list by its key.
constexpr struct OrganisationLookup {
    const char *name, *keyField, *list, *listKey, *shown;
} kOrganisationLookups[] = {
    {"VydalICLook", "orgVydalIC_czemKod", "countries", "czemKod", "czemNazevKod"},
    {"OkecLook", "org_okecId", "activities", "okecId", "okecIdNazev"},
    {"FinKontLook", "org_fikId", "financialControls", "fikId", "fikNazev"},
    {"PFormLook", "org_pfmId", "legalForms", "pfmId", "pfmIdNazev"},
    {"KolSmlLook", "orgKolSml_cisId", "cis260", "cisId", "cisNumKodPopis"},
    {"SpecSkutLook", "orgSpecPravSkut_cisId", "cis502", "cisId", "cisPopis"},
    {"KrajUPKodLook", "orgKrajUPKod", "cis501", "cisKod", "cisKod;cisPopis"},
    {"KrajUPNazevLook", "orgKrajUPKod", "cis501", "cisKod", "cisPopis;cisKod"},
    {"KontaktLook", "orgKrajUPKontakt_kdoId", "contactPersons", "kdoId", "kdoInternalName"},
    {"KontaktTelefLook", "orgKrajUPKontakt_kdoId", "contactPersons", "kdoId", "KontaktMobil"},
    {"KontaktEmailLook", "orgKrajUPKontakt_kdoId", "contactPersons", "kdoId", "kdoJobEmail"},
};

// Of the employer's row among the subjects
constexpr std::pair<const char*, const char*> kMirroredFields[] = {
    {"subNazev", "orgNazev"}, {"subZkracNazev", "orgZkracNazev"}, {"subICO", "orgICO"}, {"subDIC", "orgDIC"}};

}

TfrmOrganizPages::TfrmOrganizPages(TfwMDIForm& host, bool isCentral)
    : TfwRecordForm(host)
    , isCentral_(isCentral)
{
}

// The two tables are joined without a condition between them, so the result is one record only
// while each side yields one row. InitForm calls CheckOrganisationRows before this query is used.
std::unique_ptr<TfwDataSet> TfrmOrganizPages::MakeDataSet()
{
    auto data = std::make_unique<TfwDataSet>("SELECT O.*, subId, sub_tsId, subNazev, subZkracNazev, subICO, subDIC FROM sysOrganiz O, "
                                             "cisSubject WHERE sub_tsId=0",
        TfwDataSetOptions{.table = "sysOrganiz", .keyField = "orgId"});
    IfwDEO& organisation = data->GetDataSet();
    // The fields have to be known before FindField can tell which of the key fields exist; a
    // lookup without its key field is skipped.
    data->PrepareFields();
    for (const OrganisationLookup& lookup : kOrganisationLookups)
        if (organisation.FindField(lookup.keyField))
            data->AddLookup(lookup.name, lookup.keyField, QString(lookup.shown).section(';', 0, 0),
                ShdGlob().Lists().Get(lookup.list).GetDataSet(), lookup.listKey);
    for (const char* field : {kRegionCode, kRegionName}) data->AddField(FieldType::String, field, 100);
    // The subject's columns are filled from the employer's, so the name and numbers are typed once
    // and both rows stay in agreement.
    for (const auto& [ofSubject, field] : kMirroredFields) data->AddAutoFill(ofSubject, AutoFill::CopyOfField, false, field);
    organisation.OnCalcFields = [](DataSet& row) {
        QString code, name;
        // The region isn't stored but derived from the tax office code whenever fields are
        // calculated. An empty or non-numeric code becomes 0 here.
        GetCiselPopis(row.Value("orgUFOKod").ToText().toInt(), code, name);
        row.SetValue(kRegionCode, code);
        row.SetValue(kRegionName, name);
    };
    // Put off with Later, so that the employer is reloaded after the post has finished and not in
    // the middle of it.
    organisation.AfterPostLast = [this](DataSet&) { Later(this, [] { Guarded([] { ReloadEmployer(); }); }); };
    return data;
}

DataSource* TfrmOrganizPages::FindSource(const QString& name) { return ShdGlob().Lists().Source(name); }

// Pages

Node TfrmOrganizPages::LookupOf(const char* name, const char* caption, const QString& condition)
{
    // The name must be one of kOrganisationLookups, because the result of the search is
    // dereferenced at once.
    const auto& lookup = *std::ranges::find_if(kOrganisationLookups, [&](const auto& one) { return !qstrcmp(one.name, name); });
    return Lookup(name, QString::fromUtf8(caption), lookup.list, lookup.listKey, lookup.shown)
        .With(OnlyValidRows([condition] { return condition; }))
        .With([this, keyField = lookup.keyField](QWidget& control) { AddFormCall(*this, control, keyField); });
}

std::vector<Node> TfrmOrganizPages::MakePages()
{
    // Centrally only the basic data are shown; offices, surveys and logo belong to the employer's
    // own screen.
    if (isCentral_) return {MainPage()};
    std::vector<Node> pages{MainPage(), OfficesPage(), SurveysPage()};
    if (GetApp().IsBuiltInAdmin())
        pages.push_back(Page("tabLogo", "Logo",
            {Group("grpLogo", "Logo",
                {Edit("TfwImageProperties", "orgLogo", "Obrázek").Set("Caption", "Vkládá se pravým tlačítkem myši").Wide(kLogoLines)})}));
    return pages;
}

Node TfrmOrganizPages::MainPage()
{
    const Node activity = Text("orgCZNACEKod", "Okruh EČ (kód CZ-NACE)");
    std::vector<Node> groups = {Group("grpZaklUdaje", "Základní údaje",
        {Text(isCentral_ ? "orgNazevP" : "orgNazev", "Název").Wide(),
            Text(isCentral_ ? "orgZkracNazevP" : "orgZkracNazev", "Zkrácený název"), Text("orgICO", "IČO"), Text("orgDIC", "DIČ"),
            LookupOf("VydalICLook", "Stát, který vydal IČO"), Text("orgZapisOR", "Zápis v obchodním rejstříku").Wide(),
            Data().FindField("orgCZNACEKod") ? activity : activity.Free().ReadOnly()})};
    if (!isCentral_)
        groups.push_back(
            Group("grpZavod", "Závod", {Text("orgPPZ", "Číslo závodu"), Text("orgVOJ", "Číslo vnitřní organizační jednotky (VOJ)")}));
    return Page("tabZaklUdaje", "Základní údaje", std::move(groups));
}

Node TfrmOrganizPages::OfficesPage()
{
    std::vector<Node> groups = {
        Group("grpCSSZ", "Registrace ke správě sociálního zabezpečení",
            {Text("orgVariabilni", "Variabilní symbol"), Text("orgOSSZKod", "Kód OSSZ"), Text("orgOSSZNazev", "Název OSSZ").Wide()}),
        Group("grpFU", "Příslušnost k finančnímu úřadu",
            {Text("orgUFOKod", "Územní pracoviště"), Text("orgUFONazev", "Název"), Text(kRegionCode, "Krajský finanční úřad").ReadOnly(),
                Text(kRegionName, "Název").ReadOnly()}),
        Group("grpOprOsoba", "Oprávněná osoba",
            {Text("orgUFOOprPrijmeni", "Příjmení"), Text("orgUFOOprJmeno", "Jméno"),
                Text("orgUFOOprVztahKPO", "Vztah k právnické osobě").Wide()})};
    const bool hasLabourOffice = Data().FindField("orgKrajUPKod");
    if (hasLabourOffice) {
        // VisiblePersonsCondition is appended to an existing WHERE, so 1=1 gives it something to
        // follow. The contact can be chosen only from persons whom this user may see.
        const QString visible = "kdoId IN (SELECT kdoId FROM kdOsoba WHERE 1=1" + VisiblePersonsCondition() + ')';
        groups.push_back(Group("grpUP", "Příslušnost k úřadu práce",
            {LookupOf("KrajUPKodLook", "Kód"), LookupOf("KrajUPNazevLook", "Název"), LookupOf("KontaktLook", "Kontaktní osoba", visible),
                Text("KontaktTelefLook", "Telefon").ReadOnly(), Text("KontaktEmailLook", "E-mail").ReadOnly()}));
    }
    // The tab's caption mentions the labour office only if its group is on the page.
    return Page("tabUrady", hasLabourOffice ? QStringLiteral("ČSSZ/FÚ/ÚP") : QStringLiteral("ČSSZ/FÚ"), std::move(groups));
}

Node TfrmOrganizPages::SurveysPage()
{
    std::vector<Node> groups = {Group("grpISPV", "ISPV/JMHZ",
        {LookupOf("OkecLook", "Ekonomická činnost").Wide(), LookupOf("FinKontLook", "Finanční kontrola"),
            LookupOf("PFormLook", "Právní forma"), LookupOf("KolSmlLook", "Typ kolektivní smlouvy", "cisObdobiOd > 202600").Wide()})};
    if (Data().FindField("orgSpecPravSkut_cisId"))
        groups.push_back(Group("grpSpecSkut", "Specifická právní skutečnost",
            {LookupOf("SpecSkutLook", "Specifická právní skutečnost"),
                Date("orgDatSpecPravSkut", "Datum nastání specifické právní skutečnosti")}));
    return Page("tabISPV", "ISPV/JMHZ", std::move(groups));
}

bool TfrmOrganizPages::PrepareCalledForm(FormCall& call)
{
    // Opening another form deactivates this one, and ActiveChanged would then ask about pending
    // changes. The flag prevents that and is cleared by Later, once the present call is over.
    isCalling_ = true;
    Later(this, [this] { isCalling_ = false; });
    if (call.fieldName.compare(QLatin1StringView("orgSpecPravSkut_cisId"), Qt::CaseInsensitive) != 0) return true;
    // The called form shows code lists in general, so it has to be told which one to open. Other
    // fields need no such value and go on with the default handling.
    call.handler.SetMasterValue("TypCis", kUnusualFacts);
    return call.handled = true;
}

// The screen

bool TfrmOrganizBase::InitForm(const TfwParams&)
{
    // Checked before anything is built, as the pages rely on the rows of the employer being in
    // order.
    if (const QString problem = CheckOrganisationRows(); !problem.isEmpty()) {
        FwMessageDlg(problem, DialogType::Error);
        return false;
    }
    pages_ = new TfrmOrganizPages(*this, IsCentral());
    pages_->setObjectName(GetFormName());
    if (!pages_->InitEditForm()) return false;
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(pages_);
    ToolBar().SetRecordCounterVisible(false);
    // The toolbar has to work on the record inside the pages, since the window itself holds no
    // data.
    dynamic_cast<IfwToolBarSys&>(ToolBar()).SetDataSet(&pages_->Record());
    if (Container()) {
        Container()->SetMasterDataSet(&pages_->Record());
        // The master part gets room for the highest page: with a line of 16 pixels, 35 lines make
        // 560.
        Container()->SetParam("fc_DefaultMasterHeight", fontMetrics().height() * kLinesOfHighestPage);
    }
    return true;
}

// A repeated call finds the record open and leaves it as it is, together with any edits in
// progress.
bool TfrmOrganizBase::ApplyCallParams(const TfwParams&, bool repeated) { return repeated || pages_->Record().Open(); }

void TfrmOrganizBase::FormClosing() { pages_->CloseRecord(); }

void TfrmOrganizBase::ActiveChanged(bool active)
{
    TfwMDIForm::ActiveChanged(active);
    // Leaving the window settles unsaved changes, except while it is closing, while a form is
    // being opened from one of its fields, or while it serves a lookup column.
    if (!active && !IsClosing() && !pages_->IsCalling() && !GetLookupColumn()) CheckPendingChanges(false);
}

void TfrmOrganizBase::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    // With a single record there is nothing to move to, add or delete. Repeated on each update,
    // after the base has set its own states.
    for (const char* action : {"actNew", "actDelete", "actFirst", "actPrior", "actNext", "actLast"})
        ToolBar().GetAction(action).SetVisible(false);
}
