/*
 * Writes a report's data as the XML statement that goes to the tax office. The form is chosen by
 * the report's number in kStatements, which leads to a list of sentences; each sentence has a text
 * table of attributes and says which rows it repeats for. TaxWriter reads the period and works out
 * its own values when it is made, then walks the sentences in their listed order. For each
 * attribute it fetches text from the current row, from the first row of a named data set or from
 * its own values. RunEpoXmlReport adds the question for a file name and the saving.
 */
#include "reports/manager/tax_office_file.h"
#include "base/error.h"
#include "base/sql_literals.h"
#include "base/system.h"
#include "base/xml_text.h"
#include "core/db.h"
#include <algorithm>
#include <array>
#include <map>
#include <span>

namespace {

// Attributes of each sentence; a form names the data set, without one it is the row being written. A year in brackets: only then.
// "Var" are values made here.

constexpr char kSender[] = R"(
VetaP?
  @c_pop         = adrCislo :Organizace
  @c_pracufo     = orgUFOKod :Organizace
  @dic           = orgDIC :Organizace
  @naz_obce      = adrMisto :Organizace
  @opr_jmeno     = orgUFOOprJmeno :Organizace
  @opr_postaveni = orgUFOOprVztahKPO :Organizace
  @opr_prijmeni  = orgUFOOprPrijmeni :Organizace
  @psc           = adr_pscKod :Organizace
  @sest_email    = odpJobEmail :Sestava
  @sest_jmeno    = odpJmeno :Sestava
  @sest_prijmeni = odpPrijmeni :Sestava
  @sest_telef    = odpJobPhone :Sestava
  @sest_titul    = odpTitul :Sestava
  @typ_ds        = "P"
  @ulice         = adrUlice :Organizace
  @zkrobchjm     = orgNazev :Organizace
)";

// Stands once, so each attribute is fixed text or names where its value comes from. The account
// values stay empty in statements that begin after 2011, when no accounts are read.
constexpr char kAdvances[] = R"(
VetaD?
  @c_komds      = Ucet2FU1 :Var
  @c_komds2     = Ucet2FU2 :Var
  @c_ufo_cil    = UFOKod :Var
  @dokument     = "VD6"
  @k_bank       = BankaFU1 :Var
  @k_bank2      = BankaFU2 :Var
  @k_uladis     = "DPZ"
  @kc_dpzii01   = ZalDanSpocit :Soucty
  @kc_dpzii02   = RokDanPrepl :Soucty
  @kc_dpzii03a  = BonusCelk :Soucty
  @kc_dpzii08   = VyuctCelk :Soucty
  @kc_dpzii09   = BankaPen :Soucty
  @kc_dpzii10   = RozdilCelk :Soucty
  @pbu          = Ucet1FU1 :Var
  @pbu2         = Ucet1FU2 :Var
  @poc_zam1     = Zam1 :Soucty
  @poc_zam2     = Zam2 :Soucty
  @poc_zam3     = Zam3 :Soucty
  @poc_zam4     = Zam4 :Soucty
  @poc_zam5     = Zam5 :Soucty
  @poc_zam6     = Zam6 :Soucty
  @poc_zam7     = Zam7 :Soucty
  @poc_zam8     = Zam8 :Soucty
  @poc_zam9     = Zam9 :Soucty
  @poc_zam10    = Zam10 :Soucty
  @poc_zam11    = Zam11 :Soucty
  @poc_zam12    = Zam12 :Soucty
  @uhrndopl     = RokBonusDopl :Soucty
  @uhrnprepl    = RokDanPrepl :Soucty
  @vdadpz_typ   = "B"
  @zdobd_od     = ObdobiDatZac :Sestava
  @zdobd_do     = ObdobiDatKon :Sestava
)";
// Columns without a set belong to the row being written, here of "Vyuctovani".
constexpr char kAdvancesMonth[] = R"(
VetaO?
  @kc_dpzi01 = ZalDanSpocit
  @kc_dpzi02 = ZalDanPen
  @kc_dpzi04 = RokDanPrepl
  @kc_dpzi05 = BonusCelk
  @kc_dpzi08 = UpravyCelk
  @kc_dpzi09 = VyuctCelk
  @kc_dpzi11 = BankaPen
  @mesic     = mesId
)";
// The twelve KlMesic columns don't come as numbers: ValueText turns them into "A" or "N".
constexpr char kForeignerTo2015[] = R"(
VetaC?
  @m_c_pasu      = CisloPT
  @m_c_pop_or    = adrCislo
  @m_d_naroz     = kdoDatNar
  @m_dic         = kdoDIC
  @m_jmeno       = kdoJmeno
  @m_k_stat      = StatDanRez
  @m_kc_pojistne = Pojistne
  @m_kc_prijmy   = PrijDan
  @m_kc_zakldane = ZakladDane
  @m_kc_zalohy   = DanCelk
  @m_mes_zuct1   = KlMesic01
  @m_mes_zuct2   = KlMesic02
  @m_mes_zuct3   = KlMesic03
  @m_mes_zuct4   = KlMesic04
  @m_mes_zuct5   = KlMesic05
  @m_mes_zuct6   = KlMesic06
  @m_mes_zuct7   = KlMesic07
  @m_mes_zuct8   = KlMesic08
  @m_mes_zuct9   = KlMesic09
  @m_mes_zuct10  = KlMesic10
  @m_mes_zuct11  = KlMesic11
  @m_mes_zuct12  = KlMesic12
  @m_naz_obce    = adrMisto
  @m_prijmeni    = kdoPrijmeni
  @m_psc         = adr_pscKod
  @m_rod_c       = kdoRodCislo
  @m_ulice       = adrUlice
)";
constexpr char kTownship[] = R"(
VetaB?
  @c_obce_zuj = adrKodZUJ
  @naz_zko    = nutsUzemi
  @poc_zam    = pocet
)";
// Goes through "Vyuctovani" a second time, after kAdvancesMonth, and takes just the rows where
// VracDan isn't 0.
constexpr char kRefund[] = R"(
VetaG?
  @mesic_06    = mesId
  @uhrnprepl_c = VracDan
)";
// Repeats the columns of kAdvancesMonth except the month, from the first row of "Soucty"; a change
// to one table usually concerns the other.
constexpr char kAdvancesSums[] = R"(
VetaS?
  @s_kc_dpzi01 = ZalDanSpocit :Soucty
  @s_kc_dpzi02 = ZalDanPen :Soucty
  @s_kc_dpzi04 = RokDanPrepl :Soucty
  @s_kc_dpzi05 = BonusCelk :Soucty
  @s_kc_dpzi08 = UpravyCelk :Soucty
  @s_kc_dpzi09 = VyuctCelk :Soucty
  @s_kc_dpzi11 = BankaPen :Soucty
)";
// Takes the place of kForeignerTo2015 over the same rows. Their periods don't overlap, so a
// statement has one or the other.
constexpr char kForeigner[] = R"(
VetaH?
  @h_k_stat      = StatDanRez
  @h_prijmeni    = kdoPrijmeni
  @h_jmeno       = kdoJmeno
  @h_d_naroz     = kdoDatNar
  @h_naz_obce    = adrMisto
  @h_ulice       = adrUlice
  @h_c_pop_or    = adrCislo
  @h_psc         = adr_pscKod
  @h_dic         = kdoDIC
  @h_typ_dic     = kdoTypDanIdent
  @h_c_pasu      = CisloPT
  @h_typ_pasu    = TypDoklZnak
  @h_k_stat_pasu = pie_czemKod
  @h_kc_prijmy   = PrijCelk
  @h_kc_mzdy     = PrijDan
  @h_kc_odmeny   = PrijStat
  @h_kc_zalohy   = DanZal
  @h_sraz_dan    = DanSraz
  @h_delka_vyk   = DelkaZam
)";

// An attribute marked [2012] is written when the statement begins in 2012, whatever month it ends
// in.
constexpr char kWithheld[] = R"(
VetaD?
  @c_drp        = "772"
  @c_ufo_cil    = UFOKod :Var
  @dapdps_forma = "B"
  @dokument     = "VD2"
  @k_uladis     = "DPS"
  @kc_dpsii01   = DanSpocit :Soucty
  @kc_dpsii02   = DanPenRuc :Soucty [2012]
  @kc_dpsii03   = DanPen :Soucty [2012]
  @kc_dpsii04   = BankaPen :Soucty
  @kc_dpsii05   = RozdilCelk :Soucty
  @zdobd_od     = ObdobiDatZac :Sestava
  @zdobd_do     = ObdobiDatKon :Sestava
)";
constexpr char kWithheldMonth[] = R"(
VetaO?
  @kc_dpsi01  = DanSpocit
  @kc_dpsi02  = DanPen
  @kc_dpsi03  = "0"
  @kc_dpsi04  = "0" [2012]
  @kc_dpsi05  = "0" [2012]
  @kc_dpsi06  = "0"
  @kc_dpsi08  = "0" [2012]
  @kc_dpsi08a = DanSpocit
  @kc_dpsi10  = BankaPen
  @mesic      = mesId
)";
// The sums to kWithheldMonth, attribute by attribute without the month; the fixed zeros and their
// years must match there and here.
constexpr char kWithheldSums[] = R"(
VetaS?
  @s_kc_dpsi01  = DanSpocit :Soucty
  @s_kc_dpsi02  = DanPen :Soucty
  @s_kc_dpsi03  = "0"
  @s_kc_dpsi04  = "0" [2012]
  @s_kc_dpsi05  = "0" [2012]
  @s_kc_dpsi06  = "0"
  @s_kc_dpsi08  = "0" [2012]
  @s_kc_dpsi08a = DanSpocit :Soucty
  @s_kc_dpsi10  = BankaPen :Soucty
)";
// Uses the names of the first place, which are filled anew for each account before the sentence is
// written.
constexpr char kWithheldAccount[] = R"(
VetaA?
  @fu_pbu     = Ucet1FU1 :Var
  @fu_c_komds = Ucet2FU1 :Var
  @fu_k_bank  = BankaFU1 :Var
)";

// Month and year come from the beginning of the period, not from the data.
constexpr char kPensionMonth[] = R"(
VetaD?
  @c_ufo_cil      = UFOKod :Var
  @dokument       = "HL1"
  @hlas_typ       = "B"
  @k_uladis       = "PDS"
  @kc_pojcelk     = vkdDuchSpor :Soucty
  @kc_pojzaklcelk = vkdZaklSoz :Soucty
  @mesic          = Mesic :Var
  @rok            = Rok :Var
)";
// PDS_c_rad and PDS_onz_vz are counted anew for each row while the set is walked. The second is
// empty for periods up to 2013.
constexpr char kPensionSaver[] = R"(
VetaC?
  @c_popl       = kdoRodCislo
  @c_rad        = PDS_c_rad :Var
  @jmeno        = kdoJmeno
  @kc_pojzaklad = vkdZaklSoz
  @kc_pojzaloha = vkdDuchSpor
  @kc_srazaloha = vkdDuchSpor
  @ozn_vz       = PDS_onz_vz :Var
  @prijmeni     = kdoPrijmeni
)";

constexpr char kPensionYear[] = R"(
VetaD?
  @c_ufo_cil = UFOKod :Var
  @dokument  = "VD1"
  @k_uladis  = "PDS"
  @pojobd_do = ObdobiDatKon :Sestava
  @pojobd_od = ObdobiDatZac :Sestava
  @vda_typ   = "B"
)";
constexpr char kPensionSaverYear[] = R"(
VetaC?
  @c_popl       = kdoRodCislo
  @jmeno        = kdoJmeno
  @kc_pojzaloha = vkdDuchSpor
  @prijmeni     = kdoPrijmeni
  @zal_obd_1    = E1
  @zal_obd_2    = E2
  @zal_obd_3    = E3
  @zal_obd_4    = E4
  @zal_obd_5    = E5
  @zal_obd_6    = E6
  @zal_obd_7    = E7
  @zal_obd_8    = E8
  @zal_obd_9    = E9
  @zal_obd_10   = E10
  @zal_obd_11   = E11
  @zal_obd_12   = E12
)";
// Here "Soucty" is walked row by row, unlike in the other forms, where its first row holds the
// sums; the total has a set of its own, "Uhrn".
constexpr char kPensionYearMonth[] = R"(
VetaS?
  @kc_pojcelk    = vkdDuchSpor
  @kc_poslzaloha = vkdDuchSpor
  @mesic         = Mes
)";
constexpr char kPensionYearSum[] = R"(
VetaU?
  @u_kc_pojcelk    = vkdDuchSpor :Uhrn
  @u_kc_poslzaloha = vkdDuchSpor :Uhrn
)";

// Compared by address and not by text, so a sentence must use this constant itself and not a
// literal with the same letters.
constexpr char kAccounts[] = "Accounts"; // of the tax office, to which was paid: walked like a data set
// Periods are year times 100 plus month, so March 2012 is 201203 and they compare as plain
// numbers. These two bounds let any such period through.
constexpr int kFirstPeriod = 0, kLastPeriod = 999999;
constexpr int kLastWithAccounts = 201112, kLastOldForeigner = 201512, kFirstForeigner = 201601;

// A sentence without a data set is written with no current row, so its attributes must all name a
// set or be fixed text.
struct Sentence {
    const char* attributes;
    const char* rows = nullptr; // the data set of whose rows each makes one; nullptr: it stands once
    const char* onlyWith = nullptr; // a column that isn't 0
    int from = kFirstPeriod, to = kLastPeriod; // in which the statement begins
};

// The order here is the order in the file. The same data set may serve several sentences, as
// "Vyuctovani" and "Nerezidenti" do.
constexpr Sentence kAdvancesForm[] = {{kAdvances}, {kSender}, {kAdvancesMonth, "Vyuctovani"},
    {.attributes = kForeignerTo2015, .rows = "Nerezidenti", .to = kLastOldForeigner}, {kTownship, "Priloha1"},
    {kRefund, "Vyuctovani", "VracDan"}, {kAdvancesSums}, {.attributes = kForeigner, .rows = "Nerezidenti", .from = kFirstForeigner}};
constexpr Sentence kWithheldForm[] = {{kWithheld}, {kSender}, {kWithheldMonth, "Vyuctovani"}, {kWithheldSums},
    {.attributes = kWithheldAccount, .rows = kAccounts, .to = kLastWithAccounts}};
constexpr Sentence kPensionMonthForm[] = {{kPensionMonth}, {kSender}, {kPensionSaver, "Rozpis"}};
constexpr Sentence kPensionYearForm[] = {
    {kPensionYear}, {kSender}, {kPensionSaverYear, "Rozpis"}, {kPensionYearMonth, "Soucty"}, {kPensionYearSum}};

// The form gives both the name of the XML element and the beginning of the file name.
struct Statement {
    const char *report, *form;
    std::span<const Sentence> sentences;
    int paidBy = 0; // the wage code of payments to the tax office
};
constexpr Statement kStatements[] = {
    {"pam8701", "DPZVD6", kAdvancesForm, 7100},
    {"pam871", "DPSVD2", kWithheldForm, 7114},
    {"pam772", "PDSHL1", kPensionMonthForm},
    {"pam873", "PDSVD1", kPensionYearForm},
};

// Gives nullptr for a report that has no such file, which HasTaxOfficeFile relies on. The result
// points into the constant table and stays valid.
const Statement* FindStatement(const QString& report)
{
    const auto found =
        std::ranges::find_if(kStatements, [&](const Statement& known) { return report.compare(known.report, Qt::CaseInsensitive) == 0; });
    return found == std::end(kStatements) ? nullptr : &*found;
}

struct TaxOffice {
    int number, territory;
};
// Territories are whole hundreds, since FindTaxOffice rounds a code down before it searches.
constexpr TaxOffice kTaxOffices[] = {{451, 2000}, {452, 2100}, {453, 2200}, {454, 2300}, {455, 2400}, {456, 2500}, {457, 2600}, {458, 2700},
    {459, 2800}, {460, 2900}, {461, 3000}, {462, 3100}, {463, 3200}, {464, 3300}, {13, 4000}};

// A missing column, a record past the end and a null give empty text instead of an error, so a
// form may name columns that a report doesn't have.
QString ValueText(const DataSet& data, int record, const QString& column)
{
    const Field* const field = data.FindField(column);
    if (!field || record >= data.RecordCount()) return {};
    const Variant value = data.ValueAt(record, field->Index());
    // Stands before the test for null, so these columns come as one of the two letters and not as
    // empty text.
    if (column.startsWith("KlMesic", Qt::CaseInsensitive)) return value.ToInt() == 1 ? "A" : "N";
    if (value.IsNull()) return {};
    // Day and month have no leading zeros: 5 March 2015 gives "5.3.2015".
    if (value.GetType() == Variant::Type::DateTime) return value.ToDate().toString("d.M.yyyy");
    if (value.GetType() == Variant::Type::Double) return VarToSQLNum(value);
    const QString text = value.ToText().trimmed();
    // "CZ12345678" becomes "12345678". The name is compared exactly, so the column must be written
    // "orgDIC" in the tables above.
    return column == "orgDIC" ? QString(text).remove("CZ", Qt::CaseInsensitive) : text;
}

// Throws for a set that the report lacks, in contrast to a missing column in ValueText.
const DataSet& Set(const Report& report, const QString& name)
{
    const ReportSet* const found = report.FindSet(name);
    if (!found || !found->data) throw Error(QStringLiteral("Sestava nemá data \"%1\".").arg(name));
    return *found->data;
}

// An empty set gives an empty Variant, the value as it is stored and not as ValueText would write
// it.
Variant FirstValue(const Report& report, const QString& set, const QString& column)
{
    const DataSet& data = Set(report, set);
    return data.RecordCount() ? data.ValueAt(0, data.FieldByName(column).Index()) : Variant();
}

// Made for one statement and one call of Write(), since the XML gathers in a member that is never
// emptied.
class TaxWriter {
public:
    TaxWriter(const Report& report, const Statement& statement)
        : report_(report)
        , statement_(statement)
        , from_(Text("Sestava", "ObdobiOd").toInt())
        , to_(Text("Sestava", "ObdobiDo").toInt())
    {
        const int office = FindTaxOffice(Text("Organizace", "orgUFOKod").toInt());
        // For 201203 the month is "3" and the year "2012". An unknown office is left empty, so the
        // 0 doesn't get into the file.
        variables_ = {{"UFOKod", office == 0 ? QString() : QString::number(office)}, {"Mesic", QString::number(from_ % 100)},
            {"Rok", QString::number(from_ / 100)}};
        // Needs the period, and must come before the loop below, which hands out the accounts
        // found.
        if (from_ <= kLastWithAccounts) ReadAccounts();
        // The forms have room for two accounts. With fewer, the names of the missing place have no
        // value and are written as empty text.
        for (size_t i = 0; i < std::min<size_t>(accounts_.size(), 2); ++i) SetAccount(int(i) + 1, accounts_[i]);
    }
    TaxOfficeFile Write()
    {
        {
            // Both elements live in this inner block, so the form ends first, then the document,
            // and both before the bytes are taken.
            const XmlText::Element document(xml_, "Pisemnost");
            const XmlText::Element form(xml_, statement_.form);
            // The beginning of the period alone decides: a statement from 201512 gets the older
            // sentence on foreigners, one from 201601 the newer.
            for (const Sentence& sentence : statement_.sentences)
                if (from_ >= sentence.from && from_ <= sentence.to) Write(sentence);
        }
        // Read without ValueText, so the prefix that the attribute loses stays in the file name:
        // "DPZVD6_CZ12345678_201512.xml" for a period that ends in December 2015.
        const QString payer = FirstValue(report_, "Organizace", "orgDIC").ToText();
        return {QStringLiteral("%1_%2_%3.xml").arg(statement_.form, payer).arg(to_), xml_.Bytes(XmlText::Coding::Windows1250)};
    }

private:
    using Account = std::array<QString, 3>; // prefix, number, bank

    // The first row stands for the whole set, as in the sets with one row for the report or the
    // organisation.
    QString Text(const QString& set, const QString& column) const { return ValueText(Set(report_, set), 0, column); }
    void ReadAccounts()
    {
        // Grouping gives each account once, in the order of its first payment: payments to A, B
        // and A give A, B. So the first two accounts are those that were paid first.
        const SqlResult found =
            GetDB().Run("SELECT vhpUcet1, vhpUcet2, vhpBanka FROM vhpPriBanka WHERE vhp_obdId BETWEEN @from AND @to AND "
                        "vhp_mdkodId=@code AND vhpOdeslano=1 GROUP BY vhpUcet1, vhpUcet2, vhpBanka ORDER BY MIN(vhpId)",
                {{"from", from_}, {"to", to_}, {"code", statement_.paidBy}});
        const ResultSet& rows = found.sets.at(0);
        for (int row = 0; row < rows.Rows(); ++row)
            accounts_.push_back(
                {rows.At(row, 0).ToText().trimmed(), rows.At(row, 1).ToText().trimmed(), rows.At(row, 2).ToText().trimmed()});
    }
    // Place 1 fills Ucet1FU1, Ucet2FU1 and BankaFU1. The names must stand in the order of the
    // parts of Account.
    void SetAccount(int place, const Account& account)
    {
        constexpr const char* kNames[] = {"Ucet1FU", "Ucet2FU", "BankaFU"};
        for (size_t i = 0; i < account.size(); ++i) variables_[kNames[i] + QString::number(place)] = account[i];
    }
    void Write(const Sentence& sentence)
    {
        const XmlTable table(sentence.attributes);
        // The data may be nullptr, which is fine as long as the sentence names a set for each
        // column. The year of the beginning is passed along to settle the attributes with a year
        // in brackets.
        const auto write = [&](const DataSet* data, int record) {
            table.Write(
                xml_,
                [&](const QString& column, const QString& set) {
                    // A name that was never set gives empty text; a misspelt one in the tables
                    // isn't reported.
                    if (set == "Var") return variables_[column];
                    return set.isEmpty() ? ValueText(*data, record, column) : Text(set, column);
                },
                XmlTable::AnyOf({QString::number(from_ / 100)}));
        };
        if (!sentence.rows) return write(nullptr, 0);
        if (sentence.rows == kAccounts) {
            for (const Account& account : accounts_) {
                // Overwrites the first place, which afterwards keeps the last account. The form
                // that uses this has the sentence at its end, so nothing reads the place later.
                SetAccount(1, account);
                write(nullptr, 0);
            }
            return;
        }
        const DataSet& data = Set(report_, sentence.rows);
        QString person;
        int ofPerson = 0;
        for (int record = 0; record < data.RecordCount(); ++record) {
            // Tested before anything is counted, so a skipped row doesn't touch the count for a
            // person, though it still takes up a row number.
            if (sentence.onlyWith && data.ValueAt(record, data.FieldByName(sentence.onlyWith).Index()).ToDouble() == 0) continue;
            const QString key = ValueText(data, record, "vkd_kdoId");
            // Counts rows of the same person that follow each other: A, A, B gives 1, 2, 1, but A,
            // B, A gives 1, 1, 1, so the set must come sorted by person. The test of the record
            // keeps an empty first key from matching the empty start value.
            ofPerson = std::exchange(person, key) == key && record > 0 ? ofPerson + 1 : 1;
            variables_["PDS_c_rad"] = QString::number(record + 1);
            if (from_ / 100 > 2013) variables_["PDS_onz_vz"] = QString::number(ofPerson);
            write(&data, record);
        }
    }

    // Must stay ahead of from_ and to_: members are set up in the order of declaration, and these
    // two are read through it.
    const Report& report_;
    const Statement& statement_;
    const int from_, to_;
    std::map<QString, QString> variables_;
    std::vector<Account> accounts_;
    XmlText xml_;
};

}

bool HasTaxOfficeFile(const QString& report) { return FindStatement(report) != nullptr; }

// The number comes from the report's own data, so a report whose number isn't in kStatements ends
// in an error here.
TaxOfficeFile WriteEpoXml(const Report& report)
{
    const QString number = FirstValue(report, "Sestava", "Cislo").ToText();
    const Statement* const statement = FindStatement(number);
    if (!statement) throw Error(QStringLiteral("Chybný parametr \"%1\"").arg(number));
    return TaxWriter(report, *statement).Write();
}

void RunEpoXmlReport(const Report& report)
{
    // The statement is made before the user is asked for a file, so an error in the data shows up
    // first. An empty answer ends it with nothing written.
    const TaxOfficeFile made = WriteEpoXml(report);
    const QString file =
        GetObserver().AskFile({.save = true, .filter = QStringLiteral("Datový soubor ve formátu XML|*.xml"), .folder = made.name});
    if (file.isEmpty()) return;
    WriteFile(file, made.content);
    FwMessageDlg(QStringLiteral("Export úspěšně dokončen"), DialogType::Information);
}

// The whole division cuts the last two digits: 2612 becomes 2600 and gives 457. A code outside the
// table gives 0.
int FindTaxOffice(int territorialCode)
{
    const auto found = std::ranges::find(kTaxOffices, territorialCode / 100 * 100, &TaxOffice::territory);
    return found == std::end(kTaxOffices) ? 0 : found->number;
}
