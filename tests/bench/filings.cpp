// How long a clerk waits for statements of incomes from agreements: built with their check, checked again, written as a document. Then
// for the overview of a month's premiums, the pension records of a year, registrations with the authority, claims for benefits and the
// monthly report.
//   bench_filings [EMPLOYEES]
#include "core/factory.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/documents/agreement_incomes.h"
#include "efiling/documents/benefit_claims.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/pension_records.h"
#include "efiling/documents/premium_overview.h"
#include "efiling/employer_report/monthly_checks.h"
#include "efiling/employer_report/monthly_document.h"
#include "efiling/employer_report/monthly_report.h"
#include "efiling/employer_report/registrations.h"
#include "payroll/calc/run.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/texts.h"
#include "sample_company.h"
#include <QCoreApplication>

namespace {

// kFirst lies well above 2000, the limit under which CopyMonth looks for the sample company's
// people, so the two groups don't mix.
constexpr int kUsualSize = 10000, kFirst = 100001, kPeriod = 202604;

// The order matters: the addresses join the subjects inserted just before them. One number from #n
// serves as the person's and the employment's key, which is why kdaPracPom needs IDENTITY_INSERT.
// Each person gets two payslip rows for 202604, three for 202512 and a wage sheet for every month
// from 202501 to 202512.
const char* const kPeople[] = {
    "INSERT INTO kdOsoba "
    "(kdoId,kdoOsCis,kdoInternalName,kdoPrijmeni,kdoJmeno,kdoRodCislo,kdoCisloZp_subId,kdoDatNar,kdoRodJmeno,kdoRodMisto,kdoZvSoz_cisId) "
    "SELECT id,id,'Osoba '+CONVERT(varchar(10),id),'Osoba','Jan',id,2,'1980-05-05','Osoba','Brno',41501 FROM #n",
    "INSERT INTO cisSubject (sub_tsId,sub_kdoId,subNazev) SELECT 1,id,'Osoba' FROM #n",
    "INSERT INTO cisAdresy (adr_subId,adrUlice,adrCislo,adrMisto,adr_pscKod,adrDefault) SELECT subId,'Polní','1','Lhota','59999',1 FROM "
    "cisSubject "
    "INNER JOIN #n ON id=sub_kdoId",
    "SET IDENTITY_INSERT kdaPracPom ON INSERT INTO kdaPracPom "
    "(kdaId,kdaArchiv,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaDatVzPV,kdaDruhCinSoz_cisId) SELECT id,0,id,id,1,"
    "'2026-01-01',(SELECT MIN(cisId) FROM cisCisel WHERE cis_tcId=431 AND cisNumKod=7) FROM #n SET IDENTITY_INSERT kdaPracPom OFF",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen,vpaDruhPomeru,vpaSoz) SELECT 202604,id,id,code,5000,7,1 "
    "FROM "
    "#n CROSS JOIN (VALUES (1200),(1315)) C (code)",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen) SELECT 202512,id,id,code,2000 FROM #n CROSS JOIN (VALUES "
    "(7000),(8500),(8524)) C (code)",
    "INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkd_kdoId,vkdDruhCinSoz,vkdPPVDruh,vkdKdCelk,vkdKdDZ,vkdZaklSOZ) SELECT "
    "202500+mesId,id,id,'1',1,30,30,30000 FROM #n CROSS JOIN (VALUES (1),(2),(3),(4),(5),(6),(7),(8),(9),(10),(11),(12)) M (mesId)",
};

// Everybody was sick once a quarter, one in twenty is in April.
const char* const kBenefits[] = {
    "EXEC CopyTable 'kdOsoba','zkdOsoba','kdo_obdId',202604",
    "INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkd_kdoId,vkdDruhCinSoz,vkdDatVznikPoj) SELECT 202604,id,id,'1','2020-01-01' FROM #n",
    "INSERT INTO vkpPodklPrum (vkp_kdaId,vkp_obdId,vkpPenSOZ,vkpKdVylouc) SELECT id,obdId,30000,1 FROM #n CROSS JOIN cisObdobi WHERE obdId "
    "BETWEEN "
    "202504 AND 202603",
    "INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kdsZpOdes_cisId) SELECT id,7900,(SELECT MIN(cisId) FROM cisCisel WHERE cis_tcId=340 AND "
    "cisNumKod=1) "
    "FROM #n",
    "INSERT INTO vpnDavkyNP (vpn_kdaId,vpn_kdoId,vpn_obdId,vpn_mdkodId,vpnZV,vpnCisDokl,vpnCisRozhod,vpnNemocenOd,vpnNemocenDo,vpnNemocDo,"
    "vpnCSSZDatumOd,vpnCSSZRODatumOd,vpnCSSZRODatumDo) SELECT "
    "id,id,obdId,6900,5,obdId%10000*1000+id%1000,'A1234567',obdDatZac,obdDatKon,obdDatKon,"
    "DATEADD(day,14,obdDatZac),'2025-04-01','2026-03-31' FROM #n CROSS JOIN cisObdobi WHERE obdId IN (202506,202509,202512) OR "
    "(obdId=202604 AND "
    "id%20=0)",
};

// The numbers go into #n first, then each statement makes the rows of all people at once. A count
// of 10,000 gives 100001 to 110000. The table #n is left in place, since main runs the statements
// of kBenefits on it later.
void MakePeople(int count)
{
    std::vector<Variant> ids;
    for (int id = kFirst; id < kFirst + count; ++id) ids.push_back(id);
    GetDB().Run("CREATE TABLE #n (id int NOT NULL PRIMARY KEY)");
    GetDB().InsertRows("#n", {"id"}, ids);
    GetDB().RunInTransaction([] {
        for (const char* const statement : kPeople) GetDB().Run(QString::fromUtf8(statement));
        return true;
    });
}

// The sample company's people and their month, again and again. Rows of a copy have keys of their own.
constexpr int kMonth = 202605, kSamplePeople = 62, kApart = 1'000'000;

void CalculateMonth()
{
    // Answers yes to whatever the calculation asks, so that it runs through without a clerk.
    struct : payroll::RunObserver {
        bool Ask(const QString&) override { return true; }
    } clerk;
    // The cast is not checked at run time: the default factory has to be a TfwDSFactory.
    static_cast<TfwDSFactory&>(*GetDBSys().GetDefaultFactory()).With([&](Database& database) {
        payroll::Run({.userId = GetApp().GetUserID(), .userName = "admin", .sessionId = "0"}, database, clerk);
    });
}

// Multiplies the calculated month by shifting the keys: the person 5 comes back as 1,000,005,
// 2,000,005 and so on. A person's key and the columns that refer to it move by the same amount, so
// the rows of a copy belong together.
void CopyMonth(int copies)
{
    // The columns under keys are those to be shifted, the rest is copied as it is. The condition
    // picks the originals: in the live tables by a key below @apart, which is 2000 here and leaves
    // out the people from MakePeople, in the others by the month.
    const struct {
        const char *table, *keys, *condition;
    } kTables[] = {
        {"kdOsoba", "kdoId kdoOsCis", "kdoId<@apart"},
        {"kdaPracPom", "kdaId kda_kdoId kdaCisPrac", "kdaId<@apart"},
        {"zkdOsoba", "kdoId kdoOsCis", "kdo_obdId=@month"},
        {"zkdaPracPom", "kdaId kda_kdoId kdaCisPrac", "kda_obdId=@month"},
        {"kddRodPrisl", "kddId kdd_kdoId", "kdd_kdoId<@apart"},
        {"vzdDetiZvyhod", "vzd_kddId vzd_kdoId", "vzd_obdId=@month"},
        {"vkdMzdList", "vkd_kdaId vkd_kdoId", "vkd_obdId=@month"},
        {"vpaVyplPaska", "vpa_kdaId vpa_kdoId", "vpa_obdId=@month"},
        {"vpnDavkyNP", "vpn_kdaId vpn_kdoId", "vpn_obdId=@month"},
    };
    std::vector<Variant> numbers;
    // The products fit an int up to 2147 copies.
    for (int i = 1; i <= copies; ++i) numbers.push_back(i * kApart);
    GetDB().Run("CREATE TABLE #copies (apart int NOT NULL PRIMARY KEY)");
    GetDB().InsertRows("#copies", {"apart"}, numbers);
    // The columns are read from the database, so a new one is copied with no change here. Only a
    // renamed key or a new reference to a person or an employment needs a change in the table
    // above.
    for (const auto& [table, keys, condition] : kTables) {
        const QStringList moved = QString(keys).split(' ');
        QStringList columns, values;
        bool hasOwnKeys = false;
        QueryRows all(QStringLiteral("SELECT name, is_identity FROM sys.columns WHERE object_id=OBJECT_ID('%1')").arg(table));
        while (all.Next()) {
            const QString name = all.Text("name");
            // An identity column that isn't shifted is left out, and the database numbers the new
            // rows itself.
            if (all.Bool("is_identity") && !moved.contains(name)) continue;
            // True when a shifted column is an identity, as its value is then written explicitly
            // and the server refuses that without IDENTITY_INSERT.
            hasOwnKeys = hasOwnKeys || all.Bool("is_identity");
            columns.append(name);
            values.append(moved.contains(name) ? name + "+apart" : name);
        }
        const QString identity = hasOwnKeys ? QStringLiteral("SET IDENTITY_INSERT %1 %2 ") : QString();
        // For kdOsoba this selects kdoId+apart, kdoOsCis+apart and the other columns, joined with
        // every row of #copies, so one statement makes all copies. IDENTITY_INSERT goes off in the
        // same run, because a session can have it on for one table at a time.
        GetDB().Run((hasOwnKeys ? identity.arg(table, "ON") : QString())
                + QStringLiteral("INSERT INTO %1 (%2) SELECT %3 FROM %1 CROSS JOIN #copies WHERE %4")
                      .arg(table, columns.join(','), values.join(','), condition)
                + (hasOwnKeys ? ' ' + identity.arg(table, "OFF") : QString()),
            {{"month", kMonth}, {"apart", 2000}});
    }
    // The copies took over the identifiers of their originals, so they are made anew from the
    // keys, which differ. The person 1,000,005 gets 1001000005: ten digits, as many as the text
    // may have.
    GetDB().Run("UPDATE kdOsoba SET kdoOsobaID=CONVERT(varchar(10), 1000000000+kdoId)");
    GetDB().Run("UPDATE kdaPracPom SET kdaPpvID=CONVERT(varchar(10), 1000000000+kdaId)");
}

}

int main(int argc, char** argv)
{
    const QCoreApplication app(argc, argv);
    const SampleCompany company;
    company.LogIn();
    const std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();
    shared->LoadOrganizace();
    const int size = argc > 1 ? atoi(argv[1]) : kUsualSize;
    // Runs before MakePeople, so the month is calculated for the sample company alone. CopyMonth
    // takes its rows as the originals much later.
    CalculateMonth();
    MakePeople(size);

    // The steps hand their results on: the missing statements are built, those made are checked
    // and then written. None can be left out or moved without changing what the next one measures.
    const FilingType& type = LookupFilingType("VPDPP");
    QStringList missing;
    std::vector<int> made;
    MeasureRows("offered", [&] {
        missing = ReadFirstColumn(MissingStatementsSQL(AgreementStatement::Income, kPeriod));
        return missing.size();
    });
    MeasureRows("built", [&] {
        made = BuildAgreementStatements(AgreementStatement::Income, kPeriod, missing);
        return made.size();
    });
    MeasureRows("checked", [&] {
        CheckFilings(type, made);
        return made.size();
    });
    MeasureRows("written", [&] {
        XmlText xml;
        FilingRecords records(type, made);
        type.write(xml, records, {});
        // The bytes are thrown away. They are asked for so that the time includes turning the
        // document into its final coding.
        xml.Bytes(XmlText::Coding::Silent);
        return records.Written().size();
    });
    // The end of the year for which kPeople made twelve wage sheets a person.
    constexpr int kYearsEnd = 202512;
    MeasureRows("overview", [] { return BuildPremiumOverview(kYearsEnd) > 0; });
    std::vector<int> pensions;
    MeasureRows("pensions read", [] { return ReadPensionEmployments(kYearsEnd, {}).size(); });
    MeasureRows("pensions built", [&] {
        pensions = BuildPensionRecords(kYearsEnd, {});
        return pensions.size();
    });
    MeasureRows("pensions checked", [&] {
        CheckPensionRecords(pensions);
        return pensions.size();
    });
    constexpr int kRegistered = 500;
    // Splits the made people by their number. The even ones get an identifier and an end of
    // employment, the odd ones keep neither, so there is something to find for both actions below.
    GetDB().Run("UPDATE kdaPracPom SET kdaPpvID=kdaId, kdaDatKonPV='2026-04-30' WHERE kdaId>=@first AND kdaId%2=0", {{"first", kFirst}});
    for (const auto& [action, name] :
        {std::pair(ReportedAction::Registration, "registrations"), {ReportedAction::Deregistration, "those who left"}}) {
        QStringList due;
        MeasureRows(name, [&] {
            // The whole list of those due is timed, while building takes its first 500 at most.
            // Its time therefore doesn't grow with a larger company.
            due = ReadFirstColumn(ReportableEmploymentsSQL(action));
            return due.size();
        });
        MeasureRows("  built", [&] { return SestavitRegZec(action, due.mid(0, kRegistered)).records.size(); });
    }
    // Added this late so that the earlier measures run without the sickness rows.
    GetDB().RunInTransaction([] {
        for (const char* const statement : kBenefits) GetDB().Run(QString::fromUtf8(statement));
        return true;
    });
    const FilingType& notice = LookupFilingType("NEMPRI25");
    QStringList benefits;
    MeasureRows("benefits", [&] {
        benefits = ReadFirstColumn(UntoldBenefitsSQL(notice, kPeriod, QDate(2026, 5, 1)));
        return benefits.size();
    });
    std::vector<int> claims;
    MeasureRows("  built, checked", [&] {
        // With 10,000 people one in twenty makes 500 rows for April, as many as are taken here.
        claims = BuildFromBenefits(notice, benefits.mid(0, 500)).made;
        return claims.size();
    });
    MeasureRows("  written", [&] {
        XmlText xml;
        FilingRecords records(notice, claims);
        notice.write(xml, records, {});
        xml.Bytes(XmlText::Coding::Silent);
        return records.Written().size();
    });
    // The division rounds down: 10,000 / 62 gives 161 copies, which is 9,982 people beside the 62
    // originals. Below 62 there are no copies.
    CopyMonth(size / kSamplePeople);
    MeasureRows("monthly report", [] {
        SestavitSouhrnMesZec(kMonth);
        SestavitMesZec(kMonth);
        // The report is counted from its table, so this short query is part of the time.
        return size_t(GetDB().Value("SELECT COUNT(*) FROM jmhMesZec").ToInt());
    });
    // The number shown here is that of blocking findings, not of people.
    MeasureRows("  checked", [] { return size_t(KontrolaMesZec(kMonth).blocking); });
    MeasureRows("  bundle written", [] {
        XmlText xml;
        // The forms are counted before the coding, but returned after it, so that both are in the
        // time.
        const size_t forms = CreateXMLMesZec(xml, {.period = kMonth, .identifier = NewGuidString(), .bundle = {.count = 7}}).size();
        xml.Bytes(XmlText::Coding::Silent);
        return forms;
    });
    return 0;
}
