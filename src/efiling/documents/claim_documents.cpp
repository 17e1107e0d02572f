#include "core/query_rows.h"
#include "efiling/documents/benefit_claims.h"
#include "payroll/registers/sickness_work.h"

// What the documents hold. Words: a benefit's letter; `confirmed` when the employer confirms what he earned, `paid` when the office is told
// what to pay; a column that holds something.

namespace {

constexpr char kNotice[] = R"(
dokument
  kodOSSZ         = nempriKodOSSZ
  druhDavky       = nempriKodDavky
  opravnePodani   = nempriOprava :N
  cisloRozhodnuti = nempriCisRozhod
  zahranicni      = nempriZahranicni :N
pojistenec
  jmeno      = nempriJmeno
  prijmeni   = nempriPrijmeni
  rodneCislo = nempriRodCislo
  kontakt?
    telefon = nempriPojistenecTelef
    email   = nempriPojistenecEmail
zamestnani
  VSZamestnavatel    = nempriOrgVS
  ICZamestnavatel    = nempriOrgIC
  nazevZamestnavatel = nempriOrgNazev
  zamestnanOd        = nempriDatVznikPoj
  zamestnanDo        = nempriDatKonPV
  druhCinnosti       = nempriDruhCinn
rozhodneObdobi [confirmed]
  rozhodneObdobiOd = nempriRODatumOd
  rozhodneObdobiDo = nempriRODatumDo
  seznamObdobi [nempriROPocObdCelk]
    +Months
  zapocitatelnyPrijemCelkem = nempriROPrijemCelk [nempriROPocObdCelk]
  vylouceneDnyCelkem        = nempriROVyloucCelk [nempriROPocObdCelk]
  pravdepodobnaVysePrijmu   = nempriROPravPrij :whole
davka
  +Benefit
dalsiSdeleni = nempriDalsiSdeleni
kontaktPracovnik?
  telefon            = nempriKontaktTelef
  email              = nempriKontaktEmail
  kontaktniPracovnik = nempriKontaktJmeno
platebniSpojeni
  +Payment
+Attachments
)";

// In an element named after the benefit. Days are ranges that belong to the payroll's document.
constexpr char kNoticeBenefit[] = R"(
oseVznik    = nempriAkceVznik :N [O]
oseTrvani   = nempriAkceTrvani :N [O]
oseUkonceni = nempriAkceUkonceni :N [O]
dloVznik    = nempriAkceVznik :N [D]
dloTrvani   = nempriAkceTrvani :N [D]
dloUkonceni = nempriAkceUkonceni :N [D]
potvrzeniZamestnavatele [confirmed]
  pracoval                 = LPracoval :N
  pocetOdpracovanychHodin  = nempriHod1Den
  pracovniDoba             = nempriSmena1Den
  prijemMalyRozsah         = nempriPrijZMR :whole
  pobiraDuchod             = LDuchod :N [N V M]
  druhDuchodu              = nempriDruhDuch25 [N V M] [LDuchod]
  jeStudentem              = nempriStudent :N [N V O D]
  spadaDoPrazdnin          = nempriPrazdniny :N0 [N V O D]
  dobaVolnaPrvniZamestnani = nempriDovolena :N [N V]
  prevedenaNaJinouPraci    = nempriPrevedena :N [O D]
  datumNaJinouPraci        = nempriDtPrevedena [O D] [nempriPrevedena]
  volnoBezNahrady          = LNeplVolno :N [N O D]
  volnoBezNahradyOd        = nempriNeplVolnoOd [N O D]
  volnoBezNahradyDo        = nempriNeplVolnoDo [N O D]
  nastupujePPM             = nempriNastupPPM :N [N V M]
  narozeniDitete           = nempriDiteDtNaroz [N V M]
  prevedenaNaJinouPraci    = nempriPrevedena :N [N V M]
  datumNaJinouPraci        = nempriDtPrevedena [N V M] [nempriPrevedena]
  exekuce                  = nempriExekuce :N [N V M]
  insolvence               = nempriInsolvence :N [N V M]
zadostODavku [P M O D]
  odeDne   = nempriZDavkaOd
  doDne    = nempriZDavkaDo [O D]
  duvodPece = nempriZDuvodZadosti [M]
  deti [M] [nempriZDuvodZadosti]
    dite
      +Person
      poradoveCisloDitete = "1"
  dite [P]
    +Person
  osetrovanaOsoba? [O D]
    +Person
  duvodOtcovske      = nempriZDuvodZadosti [P]
  kodVztah           = nempriZKodRodVztah [D]
  onemocnela         = nempriZDuvodOSE1Onemocnela :N0 [O]
  narizenaKarantena  = nempriZDuvodOSE2Karantena :N0 [O]
  nemuzePecovatODite = nempriZDuvodOSE4NemuzePecovat :N0 [O]
  uzavrenaSkola [O] [nempriZDuvodOSE3ZavrenaSkola]
    nazevZarizeniSkoly = nempriZSkolaNazev
    ICZarizeniSkoly    = nempriZSkolaICO
  jeStridani            = nempriZStridani :N [D]
  spolecnaDomacnost     = nempriZSpolDom :N [O]
  jeOsamely             = nempriZOsamely :N [O]
  vPeciDiteDo16Let      = nempriZPeceDiteDo16 :N [O]
  narokNaPPMjinouOsobou = nempriZJinaNarokNaPPM :N [O D]
  narokNaRPjinaOsobaNecerpaVolnoNeboOSVC = nempriZJinaNarokNaRPaOSVC :N [O] [nempriZJinaNarokNaPPM]
  jinaFOParagraf57      = nempriZJinaParagraf57 :N [O D] [nempriZJinaNarokNaPPM]
  spolecnaDomacnost     = nempriZSpolDom :N [D]
  pecovalOsobne         = nempriZPecovalOsobne :N [O D]
  pecovalVeDnech? [O D]
    +CareDays
  kodRodVztah           = nempriZKodRodVztah [O]
podkladyProVyplatDavky [paid]
  pracovalPoslDenPD         = nempriVPracovalPoslDen :N [O]
  pracovniDobaPoslDenPD     = nempriVPoslDenSmenaHod
  pocetOdpracHodinPoslDenPD = nempriVPoslDenOdprHod
  datumNavratDoPrace        = nempriVDatumNavratu [D]
  planovaneSmeny            = nempriVPlanovaneSmeny :N
  planovaneSmenyOdpracoval  = nempriVOdpracovalVsechnySmeny :N [P O] [nempriVPlanovaneSmeny]
  datumNavratDoPrace        = nempriVDatumNavratu [P]
  seznamRozvrhuSmen? [D]
    +ShiftDays
  seznamPraceVeDnech?
    +WorkDays
  maVolno                   = nempriVNeplVolno :N [D]
  pracovniVolno? [D]
    +DaysOff
)";

constexpr char kPerson[] = R"(
jmeno         = nempriZOsobaJmeno
prijmeni      = nempriZOsobaPrijmeni
rodneCislo    = nempriZOsobaRodCislo :RC
datumNarozeni = nempriZOsobaDatNaroz
)";

constexpr char kMonth[] = R"(
kalendarniMesic     = Obdobi :MM
kalendarniRok       = Obdobi :RRRR
zapocitatelnyPrijem = Prijem
vylouceneDny        = Vylouc
)";

constexpr char kPayment[] = R"(
vyplatitUcetCR     = account :N
vyplatitUcetCizina = abroad :N
vyplatitAdresa     = address :N
vyplatitHotovost   = cash :N
adresa? [address]
  obec        = adrMisto
  ulice       = adrUlice
  cisloPopis  = adrCisloPopis
  cisloOrient = adrCisloOrient
  psc         = adr_pscKod :PSC
ucetCZ? [account]
  predcisli  = cucUcet1
  ucetCislo  = cucUcet2
  specSymbol = cucSpecificky
  bankaKod   = banKod
ucetZahranicni? [abroad]
  stat = cucIBAN :country [2025]
  IBAN = cucIBAN
)";

constexpr char kAnnex[] = R"(
dokument
  zahranicni     = nempriZahranicni :N
  cisloPotvrzeni = nempriCisRozhod
  poznamka
  kodOSSZ        = nempriKodOSSZ
  nazevOSSZ
  druhDavky      = nempriKodDavky
  opravnePodani  = nempriOprava :N
pojistenec
  jmeno      = nempriJmeno
  prijmeni   = nempriPrijmeni
  rodneCislo = nempriRodCislo
zamestnani
  VSZamestnavatel    = nempriOrgVS
  ICZamestnavatel    = nempriOrgIC
  nazevZamestnavatel = nempriOrgNazev
  zamestnanOd        = nempriDatVznikPoj
  zamestnanDo        = nempriDatKonPV
  druhCinnosti       = nempriDruhCinn
rozhodneObdobi
  rozhodneObdobiOd = nempriRODatumOd
  rozhodneObdobiDo = nempriRODatumDo
  polozky
    +Months
  zapocitatelnyPrijemCelkem = nempriROPrijemCelk
  vylouceneDnyCelkem        = nempriROVyloucCelk
  pravdepodobnaVysePrijmu   = nempriROPravPrij
potvrzeniZamestnavatele
  pocetOdpracovanychHodin = nempriHod1Den
  pracovniDoba            = nempriSmena1Den
prilohaStrana2
  pracoval                 = LPracoval :N
  prijemMalyRozsah         = nempriPrijZMR
  pobiraDuchod             = LDuchod :N
  druhDuchodu              = nempriDruhDuch
  jeStudentem              = nempriStudent :N
  spadaDoPrazdnin          = nempriPrazdniny :N
  dobaVolnaPrvniZamestnani = nempriDovolena :N
  volnoBezNahrady          = LNeplVolno :N
  volnoBezNahradyOd        = nempriNeplVolnoOd
  volnoBezNahradyDo        = nempriNeplVolnoDo
  nastupujePPM             = nempriNastupPPM :N
  narozeniDitete           = nempriDiteDtNaroz
  prevedenaNaJinouPraci    = nempriPrevedena :N
  datumNaJinouPraci        = nempriDtPrevedena [nempriPrevedena]
  exekuce                  = nempriExekuce :N
  insolvence               = nempriInsolvence :N
  dalsiSdeleni             = nempriDalsiSdeleni
  kontaktniPracovnik       = nempriKontaktJmeno
  kontaktniTelefon         = nempriKontaktTelef
  kontaktniEmail           = nempriKontaktEmail
  +Attachments
platebniSpojeni [N]
  +Payment
)";

constexpr BenefitKind kBenefitKinds[] = {{"NEM", "NEM", 'N', 0}, {"VPM", "VPM", 'V', 6970}, {"OPP", "OPP", 'P', 6990},
    {"PPM", "PPM", 'M', 6980}, {"OSE", "OCR", 'O', 6910}, {"DLO", "DLO", 'D', 6911}};

constexpr QLatin1StringView kWithPayment("POD"); // they tell what their payment is computed from

enum PayWay { kCash = 1, kToAddress, kToAccount, kAbroad }; // nempriVyplatitZpusob

// One record on its way into either document.
class Claim {
public:
    Claim(XmlText& xml, const FilingRecords& records, const BenefitKind& kind, bool isNotice)
        : xml_(xml)
        , records_(records)
        , kind_(kind)
        , isNotice_(isNotice)
    {
    }
    void Write(const XmlTable& document) const;

private:
    Variant ValueOf(const QString& column) const;
    QString Text(const QString& column, const QString& form) const;
    bool Holds(const QString& word) const;
    void WriteMonths() const;
    void WriteDays(QChar type) const;
    void WriteAttachments() const;
    void WriteBenefit() const;
    void Insert(const XmlTable& part) const;

    XmlText& xml_;
    const FilingRecords& records_;
    const BenefitKind& kind_;
    const bool isNotice_;
};

Variant Claim::ValueOf(const QString& column) const
{
    const auto has = [&](const char* name) { return HoldsSomething(records_[name]); };
    const char* const pension = isNotice_ ? "nempriDruhDuch25" : "nempriDruhDuch";
    if (column == "LPracoval") return has("nempriHod1Den") && has("nempriSmena1Den");
    if (column == "LDuchod") return has(pension) && records_[pension].ToText() != QLatin1StringView("N");
    if (column == "LNeplVolno") return has("nempriNeplVolnoOd");
    constexpr std::pair<const char*, PayWay> kWays[] = {
        {"cash", kCash}, {"address", kToAddress}, {"account", kToAccount}, {"abroad", kAbroad}};
    for (const auto& [name, way] : kWays)
        if (column == QLatin1StringView(name)) return records_["nempriVyplatitZpusob"] == int(way);
    return records_[column];
}

QString Claim::Text(const QString& column, const QString& form) const
{
    const Variant value = ValueOf(column);
    if (form == "whole") return value.IsNull() ? QString() : QString::number(qRound64(value.ToDouble()));
    if (form == "country") return value.ToText().left(2);
    if (form == "N")
        return isNotice_            ? QString::number(HoldsSomething(value))
            : HoldsSomething(value) ? "A"
                                    : "N"; // also without a value: the schema wants one
    return FormatFilingValue(value, form);
}

bool Claim::Holds(const QString& word) const
{
    if (word.size() == 1) return word[0] == QLatin1Char(kind_.letter);
    if (word == "2025") return isNotice_;
    const bool goesOn = HoldsSomething(records_["nempriAkceTrvani"]) || HoldsSomething(records_["nempriAkceUkonceni"]);
    if (word == "confirmed") return strchr("NVPM", kind_.letter) || HoldsSomething(records_["nempriAkceVznik"]);
    if (word == "paid") return kWithPayment.contains(QLatin1Char(kind_.letter)) && (kind_.letter == 'P' || goesOn);
    return HoldsSomething(ValueOf(word));
}

void Claim::Insert(const XmlTable& part) const
{
    static const XmlTable person(kPerson), payment(kPayment);
    part.Write(
        xml_, [this](const QString& column, const QString& form) { return Text(column, form); },
        [this](const QString& word) { return Holds(word); },
        {{"Months", [this] { WriteMonths(); }}, {"Benefit", [this] { WriteBenefit(); }}, {"Person", [this] { Insert(person); }},
            {"Payment", [this] { Insert(payment); }}, {"Attachments", [this] { WriteAttachments(); }},
            {"CareDays", [this] { WriteDays('O'); }}, {"WorkDays", [this] { WriteDays('P'); }}, {"ShiftDays", [this] { WriteDays('R'); }},
            {"DaysOff", [this] { WriteDays('V'); }}});
}

void Claim::Write(const XmlTable& document) const
{
    const XmlText::Element record(xml_, "datovaVeta", {{"poradoveCislo", QString::number(records_.Number())}});
    Insert(document);
}

void Claim::WriteBenefit() const
{
    static const XmlTable benefit(kNoticeBenefit);
    const XmlText::Element element(xml_, QString(kind_.code).toLower());
    Insert(benefit);
}

void Claim::WriteMonths() const
{
    static const XmlTable month(kMonth);
    const int count = std::min(int(records_["nempriROPocObdCelk"].ToInt()), 12);
    for (int i = 1; i <= count; ++i) {
        const XmlText::Element element(xml_, isNotice_ ? "obdobi" : "polozka");
        month.Write(xml_,
            [&](const QString& column, const QString& form) { return records_.Text("nempriRO" + column + QString::number(i), form); });
    }
}

void Claim::WriteDays(QChar type) const
{
    const auto day = [](QDate date) { return date.toString(Qt::ISODate); };
    for (const auto& [from, to] : ReadDayRanges(
             {.type = type, .kdaId = int(records_["nempri_kdaId"].ToInt()), .document = int(records_["nempri_vpnCisDokl"].ToInt())})) {
        const XmlText::Element element(xml_, "obdobi");
        xml_.Add("od", day(from));
        xml_.Add("do", day(to));
    }
}

void Claim::WriteAttachments() const
{
    const std::vector<FilingAttachment> files = records_.Attachments();
    if (files.empty() && isNotice_) return;
    const XmlText::Element list(xml_, "prilohy", {{"coun", QString::number(files.size())}});
    int number = 0;
    for (const FilingAttachment& file : files) {
        const XmlText::Element element(xml_, "priloha");
        xml_.Add("nazev", QStringLiteral("Priloha_%1").arg(++number));
        xml_.Add("typ", file.mimeType);
        if (!file.note.isEmpty()) xml_.Add("komentar", file.note);
        xml_.Add("base64data", file.base64);
    }
}

void WriteClaims(XmlText& xml, FilingRecords& records, const XmlTable& document, bool isNotice)
{
    while (records.Next()) {
        const QString code = records.Text("nempriKodDavky");
        if (const BenefitKind* const kind = FindBenefitKind(code))
            Claim(xml, records, *kind, isNotice).Write(document);
        else
            records.LeaveOut(QStringLiteral("%1 %2: Neidentifikovatelný kód dávka \"%3\"")
                                 .arg(records.Text("nempriPrijmeni"), records.Text("nempriJmeno"), code));
    }
}

}

const char kClaimRecords[] =
    "SELECT t.*, adrMisto, adrUlice, adrCisloPopis, adrCisloOrient, adr_pscKod, cucUcet1, cucUcet2, cucSpecificky, "
    "cucIBAN, banKod FROM sszNemPri t LEFT JOIN cisAdresy ON adrId=nempriVyplatit_adrId LEFT JOIN cisUcet ON "
    "cucId=nempriVyplatit_cucId LEFT JOIN cisBanka ON banId=cuc_banId WHERE #RECORDS#";

const BenefitKind* FindBenefitKind(const QString& code)
{
    const auto found = std::ranges::find_if(kBenefitKinds,
        [&](const BenefitKind& kind) { return code == QLatin1StringView(kind.code) || code == QLatin1StringView(kind.annexCode); });
    return found == std::end(kBenefitKinds) ? nullptr : found;
}

QStringList ColumnsOfNotice(QChar letter)
{
    const XmlTable::Words words = [&](const QString& word) {
        if (word.size() == 1) return word[0] == letter;
        return word != "paid" || kWithPayment.contains(letter); // what a column decides can be filled in
    };
    QStringList columns = XmlTable(kNoticeBenefit).Columns(words);
    if (QStringLiteral("PMOD").contains(letter)) columns += XmlTable(kPerson).Columns(words);
    return columns;
}

void WriteNempri20Body(XmlText& xml, FilingRecords& records, const QString&)
{
    static const XmlTable annex(kAnnex);
    const XmlText::Element root(xml, "NEMPRI", {{"xmlns", SchemaName("nem/NEMPRI20")}, {"version", "2020.0"}});
    WriteClaims(xml, records, annex, false);
}

void WriteNempri25Body(XmlText& xml, FilingRecords& records, const QString&)
{
    static const XmlTable notice(kNotice);
    const XmlText::Element root(xml, "NEMPRI", {{"xmlns", SchemaName("nem/NEMPRI25")}, {"version", "1.0"}});
    WriteClaims(xml, records, notice, true);
}
