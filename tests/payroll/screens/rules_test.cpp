// Rules that know no window.
#include "core/fw_data_set.h"
#include "core/select_parser.h"
#include "forms/lookups.h"
#include "payroll/registers/bank_details.h"
#include "payroll/registers/birth_numbers.h"
#include "payroll/registers/deductions.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/sickness_documents.h"
#include "payroll/registers/texts.h"
#include "payroll/registers/vacations.h"
#include "payroll/registers/wage_code_rules.h"
#include "payroll/screens/free_numbers.h"
#include "payroll/screens/net_income.h"
#include "payroll/screens/payroll_data.h"
#include <payroll_test.h>

// Checks payroll rules by comparing the results of direct calls with fixed values. The plain tests
// pass text and numbers to functions and need no database. Those built on PayrollTest first put
// its database into a known state with SQL, call the rule and then look at its result, the stored
// rows or the messages the observer gathered. Lists and settings are kept in memory by ShdGlob, so
// a test that changes their tables has to refresh or reload them before it asks again. Several
// expected numbers depend on the current period being May 2026.
TEST(BirthNumbers, TellBirthdayAndSex)
{
    // An empty error means the number is accepted, and a null birthday skips the date checks. The
    // month also carries sex and series: 59 is September plus 50 for a woman, 21 is January plus
    // 20 for the second series, and 71 is January plus 70 for both. Ten digits have to divide by
    // 11. In 7801233540 the first nine leave a remainder of 10, which is written as 0.
    const struct {
        const char* text;
        const char* error;
        const char* born;
        bool female = false;
    } cases[] = {
        {"", "", nullptr},
        {"7402231573", "", "1974-02-23"},
        {"7959073056", "", "1979-09-07", true},
        {"0555104055", "", "2005-05-10", true},
        {"535101123", "", "1953-01-01", true}, // nine digits have no check digit
        {"201231001", "", "1920-12-31"},
        {"7801233540", "", "1978-01-23"}, // a remainder of ten stood as 0
        {"8801233530", "mod 11", nullptr}, // but not later
        {"0421010007", "", "2004-01-01"}, // the second series of a day
        {"0371010003", "datum", nullptr}, // only since 2004
        {"0471010001", "", "2004-01-01", true},
        {"7402231574", "mod 11", nullptr},
        {"5301011234", "délka 9", nullptr}, // a year that has not come yet is the one before
        {"560101123", "délka 10", nullptr},
        {"7413011234", "datum", nullptr},
        {"74022315", "délka", nullptr},
        {"740223/1573", "nepovolený znak", nullptr},
    };
    for (const auto& c : cases) {
        QString error;
        // The return value and the text have to agree: true leaves the error empty, false puts the
        // short reason in brackets after the common wording.
        EXPECT_EQ(CheckRodneCislo(c.text, error), !*c.error) << c.text;
        EXPECT_EQ(error, *c.error ? QStringLiteral("Chybné rodné číslo (%1)").arg(c.error) : QString()) << c.text;
        // An empty number is accepted although no birthday can be read from it, so being accepted
        // isn't enough to go on to the conversion.
        if (!c.born) continue;
        QDate born;
        EXPECT_TRUE(RodneCisloToDate(c.text, born));
        EXPECT_EQ(born.toString(Qt::ISODate), c.born);
        EXPECT_EQ(IsFemaleRodneCislo(c.text), c.female) << c.text;
    }
}

// A period is a number made of year times 100 plus month, so plain addition would leave the
// calendar at the turn of a year. Fourteen months before 202402 is 202212: two steps reach
// December 2023 and twelve more the December before.
TEST(Periods, RollOverTheYear)
{
    EXPECT_EQ(IncObdobi(202412, 1), 202501);
    EXPECT_EQ(IncObdobi(202402, -14), 202212);
    EXPECT_EQ(IncObdobi(202401, -13), 202212);
    // Counting months would give 202310 here and 202503 below. ShiftObdobi stops at the nearest
    // month of the neighbouring year instead, December before or January after.
    EXPECT_EQ(ShiftObdobi(202406, -8), 202312);
    EXPECT_EQ(ShiftObdobi(202406, 9), 202501);
    EXPECT_EQ(DateToObdobi(QDate(2024, 5, 31)), 202405);
    // A date that isn't set gives the second argument back, so an open end can stand for the last
    // period.
    EXPECT_EQ(DateToObdobi({}, kLastObdobi), kLastObdobi);
    EXPECT_EQ(FormatObdobi(202405, true, '/') + ' ' + FormatObdobi(202405, false, '/'), "2024/5 5/2024");
}

TEST(Helpers, KeepTheirWord)
{
    // The space before "from dual" stays behind when the clause is dropped, hence the blank at the
    // end of the expected text.
    EXPECT_EQ(ConvertSQLToMSSQL("select nvl(a,0)||b from dual"), "select ISNULL(a,0)+b ");
    // Text longer than the width is cut from the left as well: of seven letters the last five
    // remain.
    EXPECT_EQ(PadLeft("42", 5, '0') + PadLeft("abcdefg", 5, '0'), "00042cdefg");
    EXPECT_EQ(FilterPrintable("12\r\n3é4"), "1234");
    EXPECT_EQ(GetSQLWithoutOrderBy("SELECT a FROM t WHERE b=1 ORDER BY a"), "SELECT a FROM t WHERE b=1");
}

// The country code and check digits go to the end as 00, letters become numbers from A=10 to Z=35,
// and the check digits are 98 less the remainder by 97. A Czech account is the bank code, the
// prefix filled to six digits and the number filled to ten, so an empty prefix becomes 000000.
TEST(BankDetails, IbansHaveTheirCheckDigits)
{
    EXPECT_EQ(SestavIBAN("", "2651314432", "0100"), "CZ2301000000002651314432");
    EXPECT_EQ(SestavIBAN("19", "2000145399", "0800"), "CZ6508000000192000145399");
    EXPECT_EQ(MakeIban("WEST12345698765432", "GB"), "GB82WEST12345698765432"); // letters count in the account too
    EXPECT_TRUE(KontrolaIBAN("CZ6508000000192000145399"));
    EXPECT_FALSE(KontrolaIBAN("CZ6508000000192000145398"));
    EXPECT_FALSE(KontrolaIBAN("CZ65 0800"));
}

TEST_F(PayrollTest, BankDetailsAreCheckedInTheirOrder)
{
    MemTable record;
    record.Define({{"cucUcet1", FieldType::String, 6}, {"cucUcet2", FieldType::String, 10}, {"cuc_banId", FieldType::Integer},
        {"cucKonstantni", FieldType::String, 4}, {"cucVariabilni", FieldType::String, 10}, {"cucSpecificky", FieldType::String, 10}});
    record.Open();
    const Variant bank = Value("SELECT banId FROM cisBanka WHERE banKod='0800'");
    // Rows with several faults prove the order prefix and number, bank, constant symbol, variable
    // symbol, because just the first fault is reported. Account numbers use weights by position:
    // 2000145399 adds up to 121, which divides by 11, while the same number ending in 8 gives 120
    // and is refused.
    const struct {
        const char *prefix, *number, *constant, *variable;
        bool known;
        const char* problem;
    } cases[] = {
        {"19", "2000145399", "0308", "rrrrmm01", true, ""},
        {"", "2000145399", "", "", true, ""},
        {"1", "2000145399", "", "", true, "Chybné předčíslí účtu!"},
        {"19", "2000145398", "9", "x", false, "Chybné číslo účtu!"},
        {"19", "", "", "", true, "Chybné číslo účtu!"},
        {"19", "2000145399", "9", "x", false, "Chybný kód banky!"},
        {"19", "2000145399", "0309", "x", true, "Chybný konstantní symbol!"},
        {"19", "2000145399", "0308", "12a", true, "Chybný variabilní symbol!"},
    };
    for (const auto& c : cases) {
        // The observer keeps adding to its messages, so without this the text of an earlier case
        // would be joined to the next one.
        observer.messages.clear();
        record.Append();
        record.SetValue("cucUcet1", c.prefix);
        record.SetValue("cucUcet2", c.number);
        record.SetValue("cuc_banId", c.known ? bank : Variant(-1));
        record.SetValue("cucKonstantni", c.constant);
        record.SetValue("cucVariabilni", c.variable);
        EXPECT_EQ(KontrolaBankSpojeni(record, "cuc", true), !*c.problem) << c.problem;
        EXPECT_EQ(observer.messages.join('|'), c.problem);
        record.Post();
    }
    // The lambda moves to the first record before it hands out the field. That record holds
    // rrrrmm01, which passed in the loop with the last argument true and is refused here with
    // false.
    EXPECT_FALSE(KontrolaSymbolu(
        [&]() -> const Field& {
            record.First();
            return record.FieldByName("cucVariabilni");
        }(),
        false));
}

// The number is the year and month, 2605, followed by three digits. An empty month starts at 001,
// otherwise the highest number gets one added.
TEST_F(PayrollTest, SicknessDocumentsAreNumberedByMonth)
{
    GetDB().Run("DELETE FROM mdNemDav");
    EXPECT_EQ(DalsiCisloDokladuND(), 2605001);
    GetDB().Run("INSERT INTO mdNemDav (mdnCisDok) VALUES (2605017)");
    EXPECT_EQ(DalsiCisloDokladuND(), 2605018);
    // Numbers in this second table count too. After 999 the next one would run into 2606000,
    // another month, so an error is expected instead.
    GetDB().Run("INSERT INTO ssznempri (nempri_vpnCisDokl) VALUES (2605999)");
    EXPECT_THROW(DalsiCisloDokladuND(), Error);
    GetDB().Run("DROP TABLE ssznempri");
    EXPECT_THROW(DalsiCisloDokladuND(), Error); // and never 0
}

TEST_F(PayrollTest, FreeNumbersLieBetweenTheUsedOnes)
{
    GetDB().Run("DELETE FROM kdaPracPom");
    GetDB().Run("INSERT INTO kdaPracPom (kdaCisPrac) VALUES (1),(2),(5),(5),(9)");
    // The upper bound comes before the lower one, as in FindFreeNumbers. With whole set the bounds
    // are not applied, so 0 and 0 still give the gaps up to the highest used number, 9, and
    // nothing behind it.
    const auto free = [](bool whole, int upper, int lower) {
        QStringList numbers;
        FindFreeNumbers(numbers, NumberKind::Employment, whole, upper, lower);
        return numbers.join(' ');
    };
    EXPECT_EQ(free(false, 10, 1), "3..4 6..8 10");
    EXPECT_EQ(free(true, 0, 0), "3..4 6..8");
    EXPECT_EQ(free(false, 2, 1), "Žádná volná čísla");
}

TEST_F(PayrollTest, EverySharedListCanBeRead)
{
    for (const char* name : {"persons", "employments", "contactPersons", "personStatuses", "years", "periods", "usedPeriods",
             "closedPeriods", "costCentres", "validCostCentres", "professions", "calendars", "workPlaces", "workPlacesByCentre",
             "orgStructure", "workAddresses", "insurers", "unions", "agencies", "banks", "postcodes", "countries", "regions",
             "fieldsOfStudy", "occupations", "employmentStatuses", "schoolStaff", "wageCodes", "submissionStates", "cis140"})
        EXPECT_NO_THROW(ShdGlob().Lists().Get(name)) << name;
    EXPECT_THROW(ShdGlob().Lists().Get("cisBanka"), Error);
    // The work place ends today and has to count as valid still. The list was already read in the
    // loop above, so it needs the refresh to see the new row.
    GetDB().Run("INSERT INTO pWorkPlace (pwpId, pwpCode, pwpName, pwp_kzamKod, pwpTo) VALUES ('SKL', 'SKL', 'Skladník', '1', CONVERT(DATE, "
                "GETDATE()))");
    ShdGlob().Lists().Refresh("workPlaces");
    EXPECT_TRUE(ShdGlob().Lists().Get("workPlaces").GetDataSet().Value("Plati").ToBool()) << "its last day";
    EXPECT_EQ(ShdGlob().FindCodeListId(140, 10), 14010);
    EXPECT_EQ(ShdGlob().Lists().Get("persons").GetDataSet().RecordCount(), Value("SELECT COUNT(*) FROM kdOsoba").ToInt());
}

TEST_F(PayrollTest, PeriodsAreMadeOnceAndCountedAgain)
{
    EXPECT_TRUE(ShdGlob().EnsureObdobi(2025, 4)); // Good Friday and Easter Monday
    EXPECT_TRUE(ShdGlob().EnsureObdobi(2015, 4)); // Good Friday is a holiday since 2016
    // The wiped count shows what a second call does to an existing period: it counts the working
    // days again but leaves the state 2 alone. April 2025 has 22 weekdays less two holidays, thus
    // 20, and April 2015 has 22 less one, thus 21.
    GetDB().Run("UPDATE cisObdobi SET obdPocPd=0,obdStav=2 WHERE obdId=202504");
    EXPECT_TRUE(ShdGlob().EnsureObdobi(2025, 4));
    EXPECT_EQ(Rows("SELECT obdId,obdPocPd,obdPocSv,obdStav FROM cisObdobi WHERE obdId<202601 ORDER BY obdId"),
        QStringList({"201504|21|1|0", "202504|20|2|2"}));
    // 261 is the number of weekdays in 2025, with holidays not taken off.
    EXPECT_EQ(Rows("SELECT rokText,rokPocetPd FROM cisRok WHERE rokId=2025"), QStringList("2025|261"));

    GetDB().Run("UPDATE cisObdobi SET obdAktualni=0");
    EXPECT_THROW(ShdGlob().SetCurrentPeriod(), Error);
}

TEST_F(PayrollTest, CustomersHaveTheirWageCodes)
{
    EXPECT_EQ(GetKodZakaznika(), "4ALL");
    constexpr char kShown[] =
        "SELECT COUNT(*) FROM mdkodZVP WHERE mdkodKl_Zobraz=1 AND mdkodId IN (100,500,1202,1312,1313,1314,1316,4069,5900,5901,7781,7782)";
    EXPECT_EQ(Value(kShown), 0) << "a new company";
    EXPECT_TRUE(UpdateWageCodeVisibility(true));
    EXPECT_EQ(Value(kShown), 12) << "the built-in administrator changes all";
    EXPECT_TRUE(UpdateWageCodeVisibility(false));
    EXPECT_EQ(Value(kShown), 0);
    GetDB().Run("UPDATE _Organization SET sogType=123");
    ShdGlob().LoadSettings();
    EXPECT_EQ(GetKodZakaznika(), "VERBOS");
    int type = -1;
    EXPECT_TRUE(FindCodeListOfField("adr_pscKod", type) && type == 11);
    EXPECT_TRUE(FindCodeListOfField("kdzpCisloZP_subId", type) && type == 10) << "a notice's insurer";
    // Zero is a valid type, so callers have to go by the returned bool and not by the number.
    EXPECT_TRUE(FindCodeListOfField("kds_cucId", type) && type == 0);
    EXPECT_FALSE(FindCodeListOfField("kdoJmeno", type));
}

TEST_F(PayrollTest, DeductionsThatAskHowTheyAreWorkedOutOfferAWay)
{
    const QStringList codes = Rows("SELECT mdkodId FROM mdkodZVP WHERE mdkodKl_zvprisp=1 AND mdkodKl_Zobraz=1 AND mdkodKl_Ucto=0");
    // Without this an empty result would let the loop below pass without checking a single code.
    EXPECT_GT(codes.size(), 5);
    for (const QString& code : codes)
        EXPECT_TRUE(GetDB().Exists("cisCisel WHERE cis_tcId=350 AND " + MethodsOfCode(code.toInt()))) << code.toStdString();
}

TEST_F(PayrollTest, VacationFollowsTheEmployment)
{
    auto row = GetDB().CreateDS("SELECT * FROM kdaPracPom WHERE kdaId=1002", true);
    row->Open();
    EXPECT_FALSE(KontrolaNarokuDovolene(*row)); // nothing changed
    row->Edit();
    row->SetValue("kdaDovPocTydnu", 5);
    EXPECT_TRUE(KontrolaNarokuDovolene(*row));
    EXPECT_EQ(row->State(), DataSetState::Edit);
    // Five weeks come to 200 for this employment, 40 for each week. The row is still being edited,
    // so the rule has set the value without posting it.
    EXPECT_EQ(row->Value("kdaDovNezkr"), 200);
}
