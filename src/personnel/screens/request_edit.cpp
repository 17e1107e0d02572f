#include "personnel/screens/request_edit.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/control_data.h"
#include "controls/label_edit.h"
#include "controls/page_control.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "forms/lookups.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/shared_data.h"
#include "personnel/screens/pickers.h"
#include "shell/guard.h"

namespace {

constexpr char kPosition[] = "grpMistoetch_pwpId", kCentre[] = "grpMistoetchHs_hsId", kProfession[] = "grpMistoetch_saaId";
constexpr char kLasting[] = "Aktivni=1 AND ISNULL(kdaBezPPV,0)=0";
constexpr char kPairOfRequest[] = "SELECT e2eID FROM EI2EI INNER JOIN cisStred ON hsEntityID=e2e_eitID WHERE e2e_esuID=@pair AND "
                                  "e2eParent_eitID=@position AND hsId=@centre";

// A former value: a text that nobody edits
Node Former(const char* field, const char* caption, const char* list, const char* shown)
{
    return Lookup(field, QString::fromUtf8(caption), list, ShdGlob().Lists().Get(list).GetKeyField(), shown).ReadOnly().Source("former");
}

Node Hours(const char* field, const char* caption) { return Number(field, QString::fromUtf8(caption)); }

}

// What all have in common

std::unique_ptr<TfwDataSet> TfrmPerEmtChangeBaseEdit::MakeDataSet()
{
    auto data = MakeRequestDataSet(GetKind());
    data->GetDataSet().setObjectName("dst" + GetFormName() + "grdMasterMain");
    data->GetDataSet().OnFieldChange = [this, before = data->GetDataSet().OnFieldChange](Field& field) {
        if (before) before(field);
        ShowRecord();
    };
    return data;
}

DataSource* TfrmPerEmtChangeBaseEdit::FindSource(const QString& name) { return ShdGlob().Lists().Source(name); }

// What a request says changes the employment: only a new one may begin with anything of it, and none with a place of work.
QStringList TfrmPerEmtChangeBaseEdit::SharedFields() const
{
    QStringList shared{"etch_statId", "etchNote"};
    if (InfoOf(GetKind()).ofPerson)
        shared += {"etchPlace_adrId", "etch_ttpId", "etch_pkaId", "etchPPVDruh_cisId", "etchPPVDoba_cisId", "etchSmeny_cisId",
            "etchPdDruh_cisId", "etchPdRozvrh", "etchPdSkut", "etchPdZakon"};
    return shared;
}

Node TfrmPerEmtChangeBaseEdit::Who(const char* name, const char* caption, const char* shown, const QString& orderBy)
{
    const bool ofPerson = InfoOf(GetKind()).ofPerson;
    const QString condition = ofPerson ? QString() : QString(kLasting);
    return Lookup(name, QString::fromUtf8(caption), ofPerson ? "persons" : "employments", ofPerson ? "kdoId" : "kdaId", shown)
        .With(OnlyValidRows([condition] { return condition; }, orderBy));
}

std::vector<Node> TfrmPerEmtChangeBaseEdit::MakeHead()
{
    const bool ofPerson = InfoOf(GetKind()).ofPerson;
    const char* const more = ofPerson ? ";kdoDatNar" : ";kdaCisPrac;kdaDatVZPV;kdaDatKonPV;DruhPPV";
    const QByteArray byNumber = QByteArray("kdoOsCis;kdoInternalName") + more, byName = QByteArray("kdoInternalName;kdoOsCis") + more;
    std::vector<Node> who{Who("OsCisloLook", "Osobní číslo", byNumber, ofPerson ? "ORDER BY kdoOsCis" : "ORDER BY kdoOsCis,kdaCisPrac")};
    if (!ofPerson)
        who.push_back(
            Who("CisloPPLook", "Číslo prac.poměru", "kdaCisPrac;kdoInternalName;kdaDatVZPV;kdaDatKonPV;DruhPPV", "ORDER BY kdaCisPrac"));
    who.push_back(Who("JmenoLook", "Příjmení a jméno", byName,
        ofPerson ? "ORDER BY kdoInternalName,kdoOsCis" : "ORDER BY kdoInternalName,kdoOsCis,kdaCisPrac")
                      .Mandatory());
    who.push_back(Date("DatNarLook", "Datum narození").ReadOnly());
    return {Group("grpIdent", ofPerson ? "Osoba" : "Pracovní poměr", std::move(who))};
}

std::vector<Node> TfrmPerEmtChangeBaseEdit::MakePages()
{
    std::vector<Node> event{Date("etchDate", QString::fromUtf8(InfoOf(GetKind()).date)).Mandatory()};
    for (Node& node : MakeEvent()) event.push_back(std::move(node));
    std::vector<Node> pages{Page("tabZaklUdaje", "Základní údaje",
        {Group("grpDoklad", "Doklad",
             {Text("etchDocNo", "Číslo dokladu").ReadOnly(), Text("StavLook", "Stav").ReadOnly(),
                 Date("etchSysDate", "Datum pořízení").ReadOnly(), Date("etchRealizedDate", "Datum realizace").ReadOnly(),
                 Date("etchCheckedDate", "Datum schválení"), Date("etchSignDate", "Datum podpisu"),
                 PickFrom(*this, "etch_statId", "Zástupce společnosti", "representatives", "statName")}),
            Group("grpUdalost", "Událost", std::move(event))})};
    if (std::vector<Node> job = MakeJob(); !job.empty()) pages.push_back(Page("tabSpecifikace", "Specifikace", std::move(job)));
    pages.push_back(Page("tabTexty", "Texty",
        {Group("grpPoznamka", "Interní poznámka", {Notes("etchDesc", "").Wide(3)}),
            Group("grpTisk", "Text pro tisk", {Edit("TfwRichEditProperties", "etchNote", "").Wide(8)})}));
    std::vector<Node> texts;
    for (int i = 1; i <= 4; ++i) texts.push_back(Text(QStringLiteral("etchText%1").arg(i), QStringLiteral("Text %1").arg(i)).Wide());
    pages.push_back(Page("tabOstatni", "Ostatní", {Group("grpOstatni", "Ostatní údaje", std::move(texts))}));
    return pages;
}

bool TfrmPerEmtChangeBaseEdit::InitEditForm()
{
    if (!TfwRecordForm::InitEditForm()) return false;
    findChild<TfwPageControl*>()->setCurrentIndex(0);
    return true;
}

bool TfrmPerEmtChangeBaseEdit::IsOpen() const
{
    const Variant state = Data().Value("etch_stsId");
    return state.IsNull() || RequestState(state.ToInt()) == RequestState::New;
}

void TfrmPerEmtChangeBaseEdit::Lock(const char* control, bool locked)
{
    RequireControl<CustomEdit>(*this, control).OwnProperties().ReadOnly = locked;
}

// An approved request can still be signed, nothing else in it changes. Locked editors keep the focus: keys go on working.
void TfrmPerEmtChangeBaseEdit::ShowRecord()
{
    if (!Data().Active() || Data().IsEmpty()) return;
    const bool isOpen = IsOpen(), isApproved = Data().Value("etch_stsId").ToInt() == int(RequestState::Approved);
    for (CustomEdit* const edit : DescendantsOf<CustomEdit>(*this))
        if (edit->Binding()) edit->OwnProperties().ReadOnly = !isOpen && !(isApproved && edit->Binding()->FieldName() == "etchSignDate");
    for (int i = 0; i < 4; ++i)
        if (auto* const label = dynamic_cast<TfwCustomLabel*>(FindControl(*this, QStringLiteral("lblgrpOstatnietchText%1").arg(i + 1))))
            label->SetCaption(GetApp().GetParam(kRequestSettings, InfoOf(GetKind()).texts + i).ToText());
}

bool TfrmPerEmtChangeBaseEdit::LoadRecord(const TfwParams& params)
{
    if (!TfwRecordForm::LoadRecord(params)) {
        FwMessageDlg(InLanguage("Upravovaný záznam nebyl nalezen.", "Editing record not found."), DialogType::Information);
        return false;
    }
    ShowRecord();
    return true;
}

bool TfrmPerEmtChangeBaseEdit::NewRecord(const TfwParams& params)
{
    if (!TfwRecordForm::NewRecord(params)) return false;
    findChild<TfwPageControl*>()->setCurrentIndex(0);
    ShowRecord();
    return true;
}

bool TfrmPerEmtChangeBaseEdit::SaveRecord(TfwSaveInfo& info)
{
    if (!PostFocusedEditor()) return false;
    if (!Data().IsEditing()) return true;
    if (const QStringList missing = MissingInRequest(Data()); !missing.isEmpty()) {
        FwMessageDlg(MissingValuesText(missing), DialogType::Information);
        return false;
    }
    if (!TfwRecordForm::SaveRecord(info)) return false;
    TfwParams saved; // as it is stored now: whoever approves it decides about that
    saved.SetValue(QStringLiteral("ID"), GetKeyValue());
    return LoadRecord(saved);
}

// The record is read again then, and so are its rates.
void TfrmPerEmtChangeBaseEdit::CancelRecord()
{
    TfwRecordForm::CancelRecord();
    ShowRecord();
    if (Host().Container()) Host().Container()->FireCallbacks(QStringLiteral("fc_AfterMasterSeek"));
}

bool TfrmPerEmtChangeBaseEdit::DeleteRecord(const TfwParams& params)
{
    DeleteRequest(int(params.GetValue("ID").ToInt()));
    return true;
}

// The job

std::vector<Node> TfrmPerEmtChangeSpecBaseEdit::MakeEvent()
{
    return {PickFrom(*this, "etchPlace_adrId", "Místo výkonu práce", "workAddresses", "adrMisto;adrUlice")};
}

std::vector<Node> TfrmPerEmtChangeSpecBaseEdit::MakeJob()
{
    const auto pick = [this](const char* field, const char* caption, const char* list, const char* shown) {
        return PickFrom(*this, field, caption, list, shown);
    };
    std::vector<Node> place{pick("etch_pwpId", "Pracovní pozice", "workPlaces", "pwpName;pwpCode"),
        pick("etchHs_hsId", "Útvar", "costCentres", "hsCisloNazev"),
        pick("etch_saaId", "Sazebník profesí", "professions", "saaProfNazev;saaProfCis")};
    if (ShdGlob().HasWorkPlaces()) {
        place.push_back(Button("btnCall", "Vybrat...", [this] {
            Guarded([this] { GetForms()->CallForm(*this, &RequireControl(*this, "grpMistobtnCall"), true, "wpdummy", "wplist"); });
        }).Hint("Výběr z tabulky pracovních míst"));
        place.push_back(Button("btnDelete", "Zrušit", [this] { Guarded([this] { ClearPosition(); }); }));
    }
    return {Group("grpMisto", "Pracovní místo", std::move(place)),
        Group("grpPPV", "Pracovně právní vztah",
            {pick("etchPPVDruh_cisId", "Druh PPV", "cis140", "cisPopis"),
                pick("etchPPVDoba_cisId", "Sjednaná doba PP", "cis150", "cisPopis"),
                pick("etchEsDruh_cisId", "Mimoevidenční stav", "cis171", "cisPopis"), Date("etchDatKonPV", "Sjednaný konec PP"),
                pick("etch_posId", "Pracoviště", "orgStructure", "posName;posCode")}),
        Group("grpDoba", "Pracovní doba",
            {pick("etchSmeny_cisId", "Směnnost", "cis370", "cisPopis"),
                pick("etchPdDruh_cisId", "Rozvržení prac.doby", "cis390", "cisPopis"),
                pick("etch_pkaId", "Pracovní kalendář", "calendars", "pkaNazev;pkaTPK"), Hours("etchPdRozvrh", "Poč.prac.dnů v týdnu"),
                Hours("etchPdSkut", "Skutečná prac.doba"), Hours("etchPdZakon", "Zákonná prac.doba")})};
}

// Where a position fixes them, cost centre and profession come with it.
void TfrmPerEmtChangeSpecBaseEdit::ShowRecord()
{
    TfrmPerEmtChangeBaseEdit::ShowRecord();
    if (!Data().Active() || Data().IsEmpty()) return;
    const bool isOpen = IsOpen(), isFree = Data().Value("etch_pwpId").IsEmpty(), fixesCentre = ShdGlob().PositionFixesCostCentre();
    Lock(kPosition, !isOpen || fixesCentre);
    Lock(kCentre, !isOpen || (!isFree && fixesCentre));
    Lock(kProfession, !isOpen || (!isFree && ShdGlob().PositionFixesProfession()));
    for (const char* const button : {"grpMistobtnCall", "grpMistobtnDelete"})
        if (QWidget* const found = FindControl(*this, button)) found->setEnabled(isOpen);
}

bool TfrmPerEmtChangeSpecBaseEdit::PrepareCalledForm(FormCall& call)
{
    if (call.fieldName != "wplist") return TfrmPerEmtChangeBaseEdit::PrepareCalledForm(call);
    const Variant pair = GetDB().Value(kPairOfRequest,
        {{"pair", relation::kCentreOfPosition}, {"position", Data().Value("etch_pwpId")}, {"centre", Data().Value("etchHs_hsId")}});
    if (!pair.IsNull()) call.handler.SetLocateID(pair);
    return true;
}

bool TfrmPerEmtChangeSpecBaseEdit::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    if (!ConfirmValidItem(data)) return false;
    if (keyField != "wpdummy") return TfrmPerEmtChangeBaseEdit::AcceptLookupValue(data, keyField, check);
    if (!Data().IsEditing() && !Data().Edit()) return false;
    for (const auto& [field, source] : {std::pair("etch_pwpId", "pwpId"), {"etchHs_hsId", "hsId"}, {"etch_saaId", "saaId"}})
        Data().SetValue(field, data.GetFieldValue(source));
    return true;
}

void TfrmPerEmtChangeSpecBaseEdit::ClearPosition()
{
    if (!Data().IsEditing() && !Data().Edit()) return;
    for (const char* const field : {"etch_pwpId", "etchHs_hsId", "etch_saaId"}) Data().SetValue(field, {});
}

// A new employment

std::vector<Node> TfrmPerEmtChangeNewEdit::MakeEvent()
{
    std::vector<Node> event = TfrmPerEmtChangeSpecBaseEdit::MakeEvent();
    event.push_back(PickFrom(*this, "etch_ttpId", "Typ zkušební doby", "probationPeriods", "ttpName"));
    event.push_back(Date("etchTestPeriodEnd", "Zkušební doba do"));
    event.push_back(Check("etchDotation", "Dotace").Set("ImmediatePost", true));
    event.push_back(PickFrom(*this, "etch_dotnId", "Typ dotace", "subsidies", "dotnName"));
    event.push_back(Money("etchDotationSum", "Částka dotace"));
    event.push_back(Date("etchDotationDate", "Dotace do data"));
    return event;
}

void TfrmPerEmtChangeNewEdit::ShowRecord()
{
    TfrmPerEmtChangeSpecBaseEdit::ShowRecord();
    if (!Data().Active() || Data().IsEmpty()) return;
    const bool isSubsidised = IsOpen() && Data().Value("etchDotation").ToBool();
    for (const char* const edit : {"grpUdalostetch_dotnId", "grpUdalostetchDotationSum", "grpUdalostetchDotationDate"})
        Lock(edit, !isSubsidised);
}

// A change

TfrmPerEmtChangeUpdEdit::~TfrmPerEmtChangeUpdEdit() { srcFormer_.SetDataSet(nullptr); }

DataSource* TfrmPerEmtChangeUpdEdit::FindSource(const QString& name)
{
    if (name != "former") return TfrmPerEmtChangeSpecBaseEdit::FindSource(name);
    if (!former_) {
        former_ = std::make_unique<TfwDataSet>(FormerEmploymentSQL({}, {}), TfwDataSetOptions{.editable = false});
        srcFormer_.SetDataSet(&former_->GetDataSet());
    }
    return &srcFormer_;
}

std::vector<Node> TfrmPerEmtChangeUpdEdit::MakeEvent()
{
    std::vector<Node> event = TfrmPerEmtChangeSpecBaseEdit::MakeEvent();
    event.push_back(Date("etchContractDate", "Dt. uzavř.smlouvy"));
    return event;
}

std::vector<Node> TfrmPerEmtChangeUpdEdit::MakeJob()
{
    std::vector<Node> job = TfrmPerEmtChangeSpecBaseEdit::MakeJob();
    job.push_back(Group("grpPuvodniPPV", "Původní pracovně právní vztah",
        {Former("etchPPVDruh_cisId", "Druh PPV", "cis140", "cisPopis"),
            Former("etchPPVDoba_cisId", "Sjednaná doba PP", "cis150", "cisPopis"),
            Former("etchEsDruh_cisId", "Mimoevidenční stav", "cis171", "cisPopis"),
            Date("etchDatKonPV", "Sjednaný konec PP").ReadOnly().Source("former"),
            Former("etch_posId", "Pracoviště", "orgStructure", "posName")}));
    job.push_back(Group("grpPuvodniDoba", "Původní pracovní doba",
        {Former("etchSmeny_cisId", "Směnnost", "cis370", "cisPopis"),
            Former("etchPdDruh_cisId", "Rozvržení prac.doby", "cis390", "cisPopis"),
            Former("etch_pkaId", "Pracovní kalendář", "calendars", "pkaNazev"),
            Hours("etchPdRozvrh", "Poč.prac.dnů v týdnu").ReadOnly().Source("former"),
            Hours("etchPdSkut", "Skutečná prac.doba").ReadOnly().Source("former"),
            Hours("etchPdZakon", "Zákonná prac.doba").ReadOnly().Source("former")}));
    job.push_back(Group("grpPuvodniMisto", "Původní pracovní místo",
        {Former("etch_pwpId", "Pracovní pozice", "workPlaces", "pwpCodeName"),
            Former("etchHs_hsId", "Útvar", "costCentres", "hsCisloNazev"),
            Former("etch_saaId", "Sazebník profesí", "professions", "saaProfNazev")}));
    job.push_back(Button("BtnMalaRealizace", "Prodloužit hned", [this] {
        Guarded([this] { Extend(); });
    }).Hint("Zapíše sjednanou dobu a konec do pracovního poměru, který právě končí."));
    return job;
}

void TfrmPerEmtChangeUpdEdit::ShowRecord()
{
    TfrmPerEmtChangeSpecBaseEdit::ShowRecord();
    if (!Data().Active() || Data().IsEmpty()) return;
    const QString sql = FormerEmploymentSQL(Data().Value("etchID"), Data().Value("etch_kdaId"));
    if (!former_->GetDataSet().Active() || former_->GetDataSet().GetBaseSQL() != sql) {
        former_->Close();
        former_->SetSQL(sql);
        former_->Refresh();
    }
    Enable("BtnMalaRealizace", !Data().IsEditing() && CanExtendNow(Data()));
}

void TfrmPerEmtChangeUpdEdit::Extend()
{
    if (GetApp().IsBuiltInAdmin() && FwMessageDlg(QStringLiteral("Zapsat?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
        return;
    try {
        ExtendEmployment(int(Data().Value("etchID").ToInt()));
    } catch (const Error& error) {
        FwMessageDlg("Neprovedeno!\r\n\r\n" + error.Text(), DialogType::Error);
    }
    ShowRecord();
}

// An end

std::vector<Node> TfrmPerEmtChangeEndEdit::MakeEvent()
{
    return {PickFrom(*this, "etchRPVDuvod_cisId", "Způsob ukončení PPV", "cis180", "cisPopis").Mandatory(),
        PickFrom(*this, "etchRPVProc_cisId", "Důvod ukončení PPV", "cis1012", "cisPopis"), Date("etchContractDate", "Dt. uzavř.smlouvy")};
}
