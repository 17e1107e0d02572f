// Claims for sickness benefits, ends of incapacity and overviews of premiums: the employer's own copies of what offices got electronically.
#include "payroll/registers/periods.h"
#include "reports/procedures/claim_columns.h"
#include "reports/procedures/insurance/insurance_reports.h"

namespace {

// #Filings#: those that are selected on their screen, if it is in front, else those of the header's months. False: there is no layout.
bool LetFilings(TacContainer& r, const QString& prefix, const char* beforeProc = nullptr)
{
    // The prefix names both the screen's parameter and the table's columns: "nempri" stands for
    // nempri_obdId and nempriId. A zero means that the report was started from the panel, or that
    // the screen gave no month.
    const int shown = r.FromSelection ? 0 : int(r.Value(prefix + "_obdId").ToInt());
    r.ForPeriod(shown);
    // This holds for the panel. If a screen is in front, the rows picked there replace it below.
    r.Let("Filings", prefix + "_obdId BETWEEN #PeriodFrom# AND #PeriodTo#");
    if (shown == 0) return true;
    r.LetPicked(prefix + "Id");
    // Here the month no longer limits the rows. The 1=1 gives #Picked# a condition to follow, so
    // that the text stays valid in a WHERE.
    r.Let("Filings", "1=1 #Picked#");
    // The layout is looked up only for filings from a screen, and only if the caller names a
    // procedure. Callers must stop on false, before they ask for any data.
    return !beforeProc || r.SetReportForPeriod(beforeProc);
}

// A number of exactly 18 characters is split after the eighth: '123456789012345678' becomes
// '12345678-9012345678'. Any other length stays as it is, and NULL stays NULL.
constexpr char kAsWritten[] =
    "CASE WHEN LEN(nempriCisRozhod)=18 THEN LEFT(nempriCisRozhod,8)+'-'+RIGHT(nempriCisRozhod,10) ELSE nempriCisRozhod END";

// What holds for the claimant: columns of 0 or 1, printed as sentences
constexpr struct {
    // Some words stand here twice because the queries name the columns differently: Pam752Data
    // makes lSkupPrac and lPrevod, Pam7523Data lStudent and lPrevedena. A query with both names of
    // a pair would print the sentence twice. A new circumstance needs a row here and a column of
    // that name in the query.
    const char *column, *words;
} kCircumstances[] = {{"lHod1Den", "první den pracoval"}, {"lStudent", "je žákem nebo studentem"}, {"lSkupPrac", "je žákem nebo studentem"},
    {"lPrazdniny", "je zaměstnán o prázdninách"}, {"lDovolena", "je zaměstnán po dobu volna v jiném zaměstnání"},
    {"lPrevedena", "byla převedena na jinou práci"}, {"lPrevod", "byla převedena na jinou práci"},
    {"lPPMdo4Let", "nastupuje na PPM do čtyř let věku předchozího dítěte"}, {"lExekuce", "má exekuční srážky ze mzdy"},
    {"lInsolvence", "je v insolvenci"}, {"lZahranicni", "je pojištěn v cizině"}};

void DescribeCircumstances(ReportTable& claims)
{
    // The field has to be added before the loop can write to it.
    claims.Fields("Okolnosti:t");
    for (const ReportRow& claim : claims) {
        QStringList sentences;
        // Has comes first because neither query makes all of these columns.
        for (const auto& [column, words] : kCircumstances)
            if (claim.Has(column) && claim.Int(column) == 1) sentences.append(QString::fromUtf8(words));
        // A claim with lHod1Den and lExekuce set gets two lines, in the order of the table above;
        // one with no circumstance gets an empty text.
        claim["Okolnosti"] = sentences.join('\n');
    }
}

// Forms cross one of two words out.
QString CrossedOut(const char* column, const char* condition, const char* yes, const char* no)
{
    // Each call makes two columns, so "Duchod" gives aDuchod with the words and lDuchod with 1 or
    // 0. A condition that is NULL counts as no. The text ends in a comma, so calls can be strung
    // together, but another column has to follow the last one.
    return QStringLiteral("CASE WHEN %2 THEN '%3' ELSE '%4' END AS a%1, CASE WHEN %2 THEN 1 ELSE 0 END AS l%1, ")
        .arg(QLatin1StringView(column), QLatin1StringView(condition), QString::fromUtf8(yes), QString::fromUtf8(no));
}

// Two tables of months share these columns, PodklPrum and Prijmy, so both have to supply Mesic,
// Prijem and Vylouceno under these names.
const std::vector<TRepColumnsRec> kMonthsOfIncome{{"Mesic", "Měsíc"}, {"Prijem", "Příjem", Summed}, {"Vylouceno", "Vyloučené dny", Summed}};

}

// What the payroll knows of the month's claims
static void Pam752Data(TacContainer& r)
{
    // Periods are numbers of year and month, so this is January 2010, and comparing them as
    // integers follows the calendar.
    constexpr int kWithoutEarlierLeaves = 201001;
    r.ForPeriod();
    // What is ticked here becomes #Claims#, the list of ids that the queries below are limited to.
    // The column ID therefore has to hold vpnId.
    r.Choose("Claims", R"(
            SELECT vpnId AS ID, kdaCisPrac AS CisPrac, kdoInternalName AS Jmeno, hsCislo AS CisStred, kdaVS AS VS, vpnCisDokl, vpnCisRozhod, vpnNemocenOd, vpnNemocenDo
            FROM vpnDavkyNP JOIN acvZamestnanci ON kda_obdId=vpn_obdId AND kdaId=vpn_kdaId WHERE vpn_obdId=#Period# AND vpnZV=5 AND vpn_kdaId IN (#Employments#)
            ORDER BY kdaCisPrac, vpnCisDokl, vpnId)",
        {{"CisPrac", "Číslo"}, {"Jmeno", "Jméno"}, {"CisStred", "HS"}, {"VS", "VS"}, {"vpnCisDokl", "Číslo Dokladu"},
            {"vpnCisRozhod", "Číslo Rozhodnutí"}, {"vpnNemocenOd", "Datum od"}, {"vpnNemocenDo", "Datum do"}});
    // These conditions use DuchodDruh and FirstWorked, which the inner query of CSSZ names, so
    // they can stand only in its outer SELECT. The l columns among them also feed
    // DescribeCircumstances, apart from lDuchod, which has no sentence there.
    r.Let("Answers",
        CrossedOut("Duchod", "DuchodDruh IS NOT NULL", "pobírá    XXX", "XXX    nepobírá")
            + CrossedOut("SkupPrac", "vkdSkupPrac IN (3,4,6)", "je    XXX", "XXX    není")
            + CrossedOut("Hod1Den", "FirstWorked>0", "ano   XXX", "XXX    ne")
            + CrossedOut("Prazdniny", "vpnCSSZPrazdniny=1", "spadá    XXX", "XXX    nespadá")
            + CrossedOut("Dovolena", "vpnCSSZDovolena=1", "má    XXX", "XXX    nemá")
            + CrossedOut("PPMdo4Let", "vpnCSSZpredDiteDo4let=1", "nastupuje    XXX", "XXX    nenastupuje")
            + CrossedOut("Prevod", "vpnCSSZprevod=1", "byla    XXX", "XXX    nebyla"));
    // The inner query names values that the outer one tests: Druh is the wage code without its
    // last digit, so 6901 counts as 690. Hours and shift of the first day come from the newest row
    // of the same employment and document that has either of them; OUTER APPLY keeps a claim that
    // has no such row. DuchodDruh is filled only for the listed kinds of pension, which is what
    // the answer about a pension rests on. An end of employment after the period is left out, and
    // deductions count only from 2011 on.
    ReportTable& claims = r.Query("CSSZ", R"(
            SELECT C.*, #Answers# CASE WHEN vpn_obdId/100>2010 AND vpnCSSZExekuce=1 THEN 1 ELSE 0 END AS lExekuce,
              CASE Druh WHEN 690 THEN 'nemocenské' WHEN 691 THEN 'ošetřovné' WHEN 697 THEN 'vyrovnávací příspěvek v těhotenství a mateřství' WHEN 698 THEN 'peněžitou pomoc v mateřství' END AS DruhDavky,
              CASE Druh WHEN 690 THEN 1 ELSE 0 END AS KlNem, CASE Druh WHEN 691 THEN 1 ELSE 0 END AS KlOCR, CASE Druh WHEN 697 THEN 1 ELSE 0 END AS KlVPM, CASE Druh WHEN 698 THEN 1 ELSE 0 END AS KlPPM,
              CASE Druh WHEN 690 THEN vpnCisRozhod ELSE '' END AS DokladNem, CASE Druh WHEN 691 THEN vpnCisRozhod ELSE '' END AS DokladOCR
            FROM (
              SELECT V.*, vpn_mdkodId/10 AS Druh, kdaId, kda_kdoId, kdaCisPrac, kdoPrijmeni+' '+ISNULL(kdoJmeno,'') AS PrijmeniJmeno, kdoInternalName AS JmenoSlozene, hsCislo, hsNazev, kdaVS,
                COALESCE(RodneCislo,kdoCisloPojSZ,CONVERT(varchar(10),kdoDatNar,104)) AS RodneCislo, COALESCE(kdoRodCislo,kdoCisloPojSZ,CONVERT(varchar(10),kdoDatNar,104)) AS RodneCislo1,
                CASE WHEN kdaDatVznikPoj IS NOT NULL AND #Period#>=201001 THEN kdaDatVznikPoj ELSE kdaDatVZPV END AS kdaDatVZPV, kdaDatVznikPoj,
                CASE WHEN kdaDatKonPV<=#DateTo# THEN kdaDatKonPV END AS kdaDatKonPV, DruhCinn_SOZ+' '+DruhCinn_Popis AS DruhCinnSoz, vkdPenSoz, vkdSkupPrac, vkdZMR,
                CASE WHEN vkdZMR=1 THEN vkdPenSoz ELSE 0 END AS ZaklSoz, D.cisPopis AS DuchodDruh, FirstWorked, FirstShift
              FROM vpnDavkyNP V JOIN acvZamestnanci ON kda_obdId=vpn_obdId AND kdaId=vpn_kdaId JOIN vkdMzdList ON vkd_obdId=vpn_obdId AND vkd_kdaId=vpn_kdaId
              LEFT JOIN cisCisel D ON D.cisId=vkdDuchDruh_cisId AND D.cisNumKod IN (11,12,13,21,22,23,31,32,33,41,42,43)
              OUTER APPLY (SELECT TOP 1 F.vpnCSSZHod1Den AS FirstWorked, F.vpnCSSZPd1Den AS FirstShift FROM vpnDavkyNP F
                WHERE F.vpn_kdaId=V.vpn_kdaId AND F.vpnCisDokl=V.vpnCisDokl AND (F.vpnCSSZHod1Den>0 OR F.vpnCSSZPd1Den>0) ORDER BY F.vpnId DESC) F
              WHERE vpnId IN (#Claims#)) C ORDER BY vpnCisDokl, vpnId)");
    // This has to come before the columns are listed, as it adds Okolnosti, which is one of them.
    DescribeCircumstances(claims);
    claims.Persons().Down().Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Zaměstnanec"}, {"RodneCislo", "Rodné číslo"},
        {"DruhDavky", "Žádá o"}, {"vpnCisDokl", "Doklad"}, {"vpnCisRozhod", "Číslo rozhodnutí"}, {"vpnNemocenOd", "Od"},
        {"vpnNemocenDo", "Do"}, {"DruhCinnSoz", "Druh činnosti"}, {"kdaDatVZPV", "Vznik pojištění"}, {"kdaDatKonPV", "Konec zaměstnání"},
        {"DuchodDruh", "Důchod"}, {"ZaklSoz", "Příjem ze zaměstnání malého rozsahu"}, {"FirstWorked", "Hodiny první den"},
        {"FirstShift", "Směna první den"}, {"vpnCSSZHrubyPrij", "Pravděpodobný příjem"}, {"Okolnosti", "Zaměstnanec"}});
    // The current period reads its bases from another source than earlier ones. Both must have the
    // same vkp columns, since the query below is written once for the two.
    r.Let("Bases", r.Period == r.CurrentPeriod ? "aVkpPodklPrum" : "VkpPodklPrum");
    // Prijem and Vylouceno repeat vkpPenSOZ and vkpKdVylouc under the names that kMonthsOfIncome
    // expects. The order by claim and then month matters: the correction below goes through each
    // claim's months from the last one back.
    ReportTable& bases = r.Query("PodklPrum", R"(
            SELECT B.*, vpnId, vkp_obdId%100 AS Mes, vkp_obdId/100 AS Rok, dbo.acfGetObdText(vkp_obdId,'MM/RRRR') AS Mesic, vkpPenSOZ AS Prijem, vkpKdVylouc AS Vylouceno
            FROM vpnDavkyNP JOIN #Bases# B ON vkp_kdaId=vpn_kdaId AND vkp_obdId BETWEEN vpnCSSZRoOdVkp_obdId AND vpnCSSZRoDoVkp_obdId
            WHERE vpnId IN (#Claims#) AND vpn_kdaId IN (#Employments#) ORDER BY vpnId, vkp_obdId)");
    bases.Detail("CSSZ", "vpnId", "vpnId").Title("Rozhodné období").Columns(kMonthsOfIncome);
    // From 2010 on the condition is never true, so PodklPN still exists with its columns but has
    // no rows.
    r.Let("Before", r.Period < kWithoutEarlierLeaves ? "1=1" : "1=0");
    // Takes earlier incapacities that ended less than 380 days before this one began, or during
    // it. Both ends count as days, so the 1st to the 5th gives Kd 5. A claim without vpnNemocenDo
    // finds none, because a comparison with NULL doesn't hold.
    r.Query("PodklPN", R"(
            SELECT P.*, vpnId, DATEDIFF(day,vpdNemocenOd,vpdNemocenDo)+1 AS Kd FROM vpnDavkyNP JOIN vpdPodpDoba P ON vpd_kdaId=vpn_kdaId AND vpdNemocenDo>DATEADD(day,-380,vpnNemocenOd) AND vpdNemocenDo<vpnNemocenDo
            WHERE #Before# AND vpnId IN (#Claims#) AND vpn_kdaId IN (#Employments#) ORDER BY vpd_kdaId, vpdNemocenOd)")
        .Detail("CSSZ", "vpnId", "vpnId");
    // This has to run before the sums below, which read the corrected days.
    for (const ReportRows& claim : bases.Runs("vpnId")) {
        int excluded = 0;
        for (int i = claim.Count(); i-- > 0;) { // an absence that was taken back comes off the months before
            const ReportRow month = claim.At(i);
            // Only a negative remainder is carried to the month before; min drops a positive one,
            // which is already written to its own month. With 10, 3 and -5 days the last month
            // becomes 0 and carries -5, the middle one has -2 and becomes 0, the first gets 8. The
            // total stays 8. What is still negative after the first month is dropped.
            excluded = std::min(excluded, 0) + month.Int("vkpKdVylouc");
            // Both copies of the days are written: the printed column shows Vylouceno, the sums
            // add vkpKdVylouc.
            month.Set({{"vkpKdVylouc", std::max(excluded, 0)}, {"Vylouceno", std::max(excluded, 0)}});
        }
    }
    // One row for each claim that has months in PodklPrum; a claim without any gets no row here.
    ReportTable& sums = r.Table("PodklPrumSum", "vpnId:i CelkPenSoz CelkKdVylouc").Detail("CSSZ", "vpnId", "vpnId");
    for (const ReportRow& month : bases) {
        const ReportRow sum = sums.Row({{"vpnId", month["vpnId"]}});
        sum.Add("CelkPenSoz", month.Number("vkpPenSOZ"));
        sum.Add("CelkKdVylouc", month.Number("vkpKdVylouc"));
    }
}

// Annexes until 2024 and notices since then
static void Pam7523Data(TacContainer& r)
{
    // A filing keeps its months side by side in numbered columns, nempriROObdobi1 to
    // nempriROObdobi12, and the same for income and excluded days.
    constexpr int kMonths = 12;
    // Has to come first: the list of claims below needs #Filings#, and without a layout there is
    // nothing to choose for.
    if (!LetFilings(r, "nempri", "BFpam7523")) return;
    r.Let("AsWritten", kAsWritten);
    // Names come from the filing itself, and the employment is joined loosely, so a filing is
    // still offered if its employment has no row in the last month. Number, centre and VS are then
    // empty.
    r.Choose("Claims", R"(
            SELECT nempriId AS ID, kdaCisPrac AS CisPrac, nempriPrijmeni+' '+nempriJmeno AS Jmeno, hsCislo AS CisStred, kdaVS AS VS, nempri_vpnCisDokl, nempriCisRozhod, nempriKodDavky
            FROM sszNemPri LEFT JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=nempri_kdaId WHERE #Filings# AND nempri_kdaId IN (#Employments#) ORDER BY kdaCisPrac, nempriId)",
        {{"CisPrac", "Číslo"}, {"Jmeno", "Jméno"}, {"CisStred", "HS"}, {"VS", "VS"}, {"nempri_vpnCisDokl", "Číslo Dokladu"},
            {"nempriCisRozhod", "Číslo Rozhodnutí"}, {"nempriKodDavky", "Kód dávky"}});
    QStringList columns;
    // Splits each period, so 202403 gives ObdMes 3 and ObdRok 2024. Qt reads the remainder's %100
    // as place marker %10 and a 0. It survives because one arg call fills only the lowest marker,
    // %1; a second call on this text would spoil it.
    for (int i = 1; i <= kMonths; ++i)
        columns.append(QStringLiteral("nempriROObdobi%1%100 AS ObdMes%1, nempriROObdobi%1/100 AS ObdRok%1").arg(i));
    // The numbers are values of nempriTypDavky. Each kind gets a column that is 1 for its own
    // type, such as KlOCR for type 1, so at most one of them is set in a row.
    for (const auto& [kind, code] : {std::pair("Nem", 0), {"OCR", 1}, {"DLO", 2}, {"VPM", 7}, {"PPM", 8}, {"OPP", 9}}) {
        columns.append(QStringLiteral("CASE nempriTypDavky WHEN %2 THEN 1 ELSE 0 END AS Kl%1").arg(kind).arg(code));
        // Only types 0 to 2 have a field for the number of the decision. It is NULL unless the
        // filing is of that type.
        if (code < 3) columns.append(QStringLiteral("CASE nempriTypDavky WHEN %2 THEN #AsWritten# END AS Doklad%1").arg(kind).arg(code));
    }
    // The first names are those that DescribeCircumstances looks for, the second ones are columns
    // of sszNemPri. A mistyped first name would only make its sentence vanish. NULL counts as 0.
    for (const auto& [name, column] : {std::pair("lStudent", "nempriStudent"), {"lPrazdniny", "nempriPrazdniny"},
             {"lDovolena", "nempriDovolena"}, {"lPPMdo4Let", "nempriNastupPPM"}, {"lPrevedena", "nempriPrevedena"},
             {"lExekuce", "nempriExekuce"}, {"lInsolvence", "nempriInsolvence"}, {"lZahranicni", "nempriZahranicni"}})
        columns.append(QStringLiteral("CASE WHEN %2=1 THEN 1 ELSE 0 END AS %1").arg(name, column));
    // One column from 1 to 3 is spread over three marks; any other value leaves them all 0.
    for (const auto& [name, way] : {std::pair("lDoplHotovost", 1), {"lDoplSlozenkou", 2}, {"lDoplKonto", 3}})
        columns.append(QStringLiteral("CASE nempriVyplatitZpusob WHEN %2 THEN 1 ELSE 0 END AS %1").arg(name).arg(way));
    // The joined text still contains #AsWritten#, so that name has to be set as well before the
    // query runs.
    r.Let("Columns", columns.join(", "));
    // The kind of pension is in one of two columns with different codes, so '1' and 'S' both read
    // as old-age. A code that isn't listed leaves the words NULL while lDuchod is still 1.
    // Employment, account, bank and address are joined loosely, so a filing without them is
    // printed all the same. The unpaid leave is marked only if both its dates are filled in.
    ReportTable& claims = r.Query("CSSZ", R"(
            SELECT N.*, kdaId, kdaCisPrac, hsCislo, hsNazev, kdaVS, DruhCinn_Popis AS TxtDruhCinn, U.*, banKod, banNazev, A.*, #Columns#, #AsWritten# AS nempriCisRozhod_1,
              nempriPrijmeni+' '+ISNULL(nempriJmeno,'') AS JmenoSlozene, CASE WHEN nempriHod1Den>0 THEN 1 ELSE 0 END AS lHod1Den,
              CASE WHEN COALESCE(nempriDruhDuch,nempriDruhDuch25)>'' THEN 1 ELSE 0 END AS lDuchod,
              CASE COALESCE(nempriDruhDuch,nempriDruhDuch25) WHEN '1' THEN 'starobní' WHEN 'S' THEN 'starobní' WHEN '2' THEN 'invalidní 3.stupně' WHEN 'I3' THEN 'invalidní 3.stupně'
                WHEN '8' THEN 'invalidní 1. nebo 2.stupně' WHEN 'I1' THEN 'invalidní 1. nebo 2.stupně' END AS TxtDruhDuchod,
              CASE WHEN nempriNeplVolnoOd IS NOT NULL AND nempriNeplVolnoDo IS NOT NULL THEN 1 ELSE 0 END AS lNeplacVolno,
              CASE WHEN adrCast>'' THEN adrMisto+' - '+adrCast ELSE adrMisto END AS a_MistoSlozene, dbo.acfGetBankUcet(nempriVyplatit_cucId,1,1,0) AS Ucet,
              (SELECT COUNT(*) FROM sszPrilohy WHERE sszprilUloha LIKE 'NEMPRI%' AND sszpril_ParentId=nempriId) AS pocetPriloh
            FROM sszNemPri N LEFT JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=nempri_kdaId LEFT JOIN cisUcet U ON cucId=nempriVyplatit_cucId LEFT JOIN cisBanka ON banId=cuc_banId
            LEFT JOIN cisAdresy A ON adrId=nempriVyplatit_adrId WHERE nempriId IN (#Claims#) ORDER BY nempriId)");
    // lHod1Den comes from the query itself, the other marks from the list of columns built above.
    DescribeCircumstances(claims);
    claims.Persons().Down().Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Zaměstnanec"}, {"nempriRodCislo", "Rodné číslo"},
        {"nempriKodDavky", "Dávka"}, {"nempri_vpnCisDokl", "Doklad"}, {"nempriCisRozhod_1", "Číslo rozhodnutí"},
        {"nempriZDavkaOd", "Žádá od"}, {"nempriZDavkaDo", "Žádá do"}, {"nempriDtSestaveni", "Sestaveno"},
        {"nempriDtPredani", "Předáno zaměstnavateli"}, {"nempriNazevOSSZ", "OSSZ"}, {"TxtDruhCinn", "Druh činnosti"},
        {"nempriDatVznikPoj", "Vznik pojištění"}, {"nempriDatKonPV", "Konec zaměstnání"}, {"TxtDruhDuchod", "Důchod"},
        {"nempriHod1Den", "Hodiny první den"}, {"nempriSmena1Den", "Směna první den"},
        {"nempriPrijZMR", "Příjem ze zaměstnání malého rozsahu"}, {"nempriNeplVolnoOd", "Volno bez náhrady od"},
        {"nempriNeplVolnoDo", "Volno bez náhrady do"}, {"nempriRODatumOd", "Rozhodné období od"}, {"nempriRODatumDo", "Rozhodné období do"},
        {"nempriROPravPrij", "Pravděpodobný příjem"}, {"Okolnosti", "Zaměstnanec"}, {"Ucet", "Vyplatit na účet"},
        {"a_MistoSlozene", "Vyplatit na adresu"}, {"pocetPriloh", "Přílohy"}, {"nempriDalsiSdeleni", "Sdělení"}});
    // Turns the numbered columns of a filing into rows, a month each, so that they can be printed
    // and summed as a table under the claim.
    ReportTable& months = r.Table("Prijmy", "nempriId:i Mesic:t Prijem Vylouceno")
                              .Detail("CSSZ", "nempriId", "nempriId")
                              .Title("Rozhodné období")
                              .Columns(kMonthsOfIncome);
    for (const ReportRow& claim : claims)
        for (int i = 1; i <= kMonths; ++i) {
            const QString place = QString::number(i);
            // A place with period 0 is unused and gets no row. The loop goes on after it, so a gap
            // between the months loses nothing that follows.
            if (const int month = claim.Int("nempriROObdobi" + place))
                months.Add({{"nempriId", claim["nempriId"]}, {"Mesic", FormatObdobi(month, false, '/')},
                    {"Prijem", claim.Number("nempriROPrijem" + place)}, {"Vylouceno", claim.Number("nempriROVylouc" + place)}});
        }
}

// What is deducted from the claimant's wage: the office goes on with it
static void Pam7529Data(TacContainer& r)
{
    // No procedure is named, so no layout is looked up by period here.
    if (!LetFilings(r, "nempri")) return;
    r.Let("AsWritten", kAsWritten);
    // Codes 7300 to 7399 without 7380 count, if a debt or an instalment is above zero and the
    // deduction is valid in its month. The same condition chooses which claims are offered and
    // which deductions are printed, so that an offered claim has something to show.
    r.Let("Garnished", R"(
            kds_mdkodId/100=73 AND kds_mdkodId<>7380 AND ISNULL(kdsDluh,0)+ISNULL(kdsSplatka,0)+ISNULL(kdsSplatkaM,0)>0 AND dbo.acfPlati4Obdobi(kdsDatZac,kdsDatKonec,kds_obdId)=1)");
    // Deductions are taken as they stood in the month in which the filing was handed over, not in
    // the report's period. They are joined by person, not by employment. A filing without
    // nempriDtPredani therefore finds none.
    r.Let("Claiming", "sszNemPri JOIN zkdSrazky ON kds_kdoId=nempri_kdoId AND kds_obdId=dbo.acfGetDate2Obdobi(nempriDtPredani)");
    // The join gives a filing once for each of its deductions, so DISTINCT is needed: somebody
    // with three deductions is offered once.
    r.Choose("Claims", R"(
            SELECT DISTINCT nempriId AS ID, kdaCisPrac AS CisPrac, kdoInternalName AS Jmeno, hsCislo AS CisStred, nempri_vpnCisDokl, nempriCisRozhod
            FROM #Claiming# JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=nempri_kdaId WHERE #Filings# AND #Garnished# AND kdaId IN (#Employments#) ORDER BY kdaCisPrac, nempriId)",
        {{"CisPrac", "Číslo"}, {"Jmeno", "Jméno"}, {"CisStred", "HS"}, {"nempri_vpnCisDokl", "Číslo Dokladu"},
            {"nempriCisRozhod", "Číslo Rozhodnutí"}});
    // The filing's id is named ID here, and the deductions below refer to that name. Unlike in the
    // other procedures, renaming it to nempriId would break their link.
    r.Query("CSSZ", R"(
            SELECT nempriId AS ID, kdaId, kdaCisPrac AS CisPrac, kdoInternalName AS Jmeno, kdoInternalName AS JmenoSlozene, hsCislo, hsNazev, kdaVS AS VS,
              nempri_vpnCisDokl AS [Číslo Dokladu], nempriCisRozhod AS [Číslo Rozhodnutí], RodneCislo, nempriNazevOSSZ, nempri_vpnCisDokl, #AsWritten# AS nempriCisRozhod_1
            FROM sszNemPri JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=nempri_kdaId WHERE nempriId IN (#Claims#))")
        .Persons()
        .Down()
        .Columns({{"CisPrac", "Číslo"}, {"JmenoSlozene", "Zaměstnanec"}, {"RodneCislo", "Rodné číslo"}, {"nempri_vpnCisDokl", "Doklad"},
            {"nempriCisRozhod_1", "Číslo rozhodnutí"}, {"nempriNazevOSSZ", "OSSZ"}});
    r.Let("Maintenance", kMonthlyMaintenance);
    // This text falls back on a column Ucet, so it can stand only outside the subquery that names
    // the account.
    r.Let("Payee", kPayeeOfClaim);
    // Stands first in the CASE for DluznaCastka, so that such a debt is NULL whatever the other
    // columns say. After it comes the debt on the payslip if above zero, then kdsDluh, and the
    // instalments where kdsDluh is 0 or NULL: a kdsSplatka of 1500 alone gives 1500.
    r.Let("Unnamed", kUnnamedDebt);
    // Limits the two grouped subqueries to the people concerned. Payslip lines are summed for each
    // deduction and month, while the debt is read from the line with the lowest id. Wage sheets
    // are summed for each person and month, since a deduction belongs to the person and there may
    // be several employments.
    r.Let("Claimants", "SELECT nempri_kdoId FROM sszNemPri WHERE nempriId IN (#Claims#)");
    // Codes are gathered into groups for sorting: 7300, 731x and 732x keep theirs, 7301, 7302 and
    // 733x become 7330, the rest 7350. The protected amount is capped by the base: with Zaklad
    // 12000 and Nezabavitelne 15000, vkdExNezabav is 12000 and MoznoZabavit the missing 3000; with
    // Zaklad 20000 they are 15000 and 0. The payee's account is the deduction's own, else the
    // subject's default one, else its account with the lowest id.
    r.Query("csszEX", R"(
            SELECT S.*, #Maintenance#, #Payee#, CASE WHEN kds_mdkodId=7300 OR kds_mdkodId/10 IN (731,732) THEN kds_mdkodId WHEN kds_mdkodId IN (7301,7302) OR kds_mdkodId/10=733 THEN 7330 ELSE 7350 END AS exe_mdkodId,
              CASE WHEN kds_mdkodId=7300 OR kds_mdkodId/10=732 THEN 'přednostní pohledávka - výživné' WHEN kds_mdkodId/10=731 THEN 'insolvence'
                WHEN kds_mdkodId IN (7301,7302) OR kds_mdkodId/10=733 THEN 'přednostní pohledávka' ELSE 'nepřednostní pohledávka' END AS mdkodNazev,
              CASE WHEN #Unnamed# THEN NULL WHEN vpaDluh>0 THEN vpaDluh WHEN ISNULL(kdsDluh,0)=0 THEN ISNULL(kdsSplatka,0)+ISNULL(kdsSplatkaM,0) ELSE kdsDluh END AS DluznaCastka, ISNULL(kdsDoklad,Ucet) AS Doklad,
              kds_obdId/100 AS obd_Rok, kds_obdId%100 AS obd_Mes, CASE WHEN Zaklad<Nezabavitelne THEN Zaklad ELSE Nezabavitelne END AS vkdExNezabav,
              CASE WHEN Zaklad>=Nezabavitelne THEN 0 ELSE Nezabavitelne-Zaklad END AS MoznoZabavit
            FROM (
              SELECT D.*, nempriId, nempriDtPredani, nempriKodOSSZ, nempriNazevOSSZ, nempriRodCislo, nempri_vpnCisDokl, nempriCisRozhod, #AsWritten# AS nempriCisRozhod_1, nempriOrgVS, nempriOrgIC,
                nempriOrgNazev, nempriKontaktJmeno, nempriKontaktTelef, nempriKontaktEmail, kdaCisPrac, kdoInternalName AS JmenoSlozene, ISNULL(kdoOsobExM,0) AS kdoOsobExM, R.cisPopis AS RodStav,
                Z.cisNumKod AS ZvPrisp, O.cisNumKod AS ZpOdes, U.*, banKod, dbo.acfGetBankUcet(kds_cucId,1,1,0) AS Ucet,
                dbo.acfGetBankUcet(ISNULL(kds_cucId,(SELECT TOP 1 cucId FROM cisUcet WHERE cuc_subId=kds_subId ORDER BY ISNULL(cucDefault,0) DESC, cucId)),1,1,0) AS UcetPrijemce, ISNULL(vpaPen,0) AS vpaPen, (SELECT vpaDluh FROM vpaVyplPaska WHERE vpaId=FirstLine) AS vpaDluh, vkdExNezabavZakl, vkdZakladEx, vkdExZaklCelk,
                ISNULL(vkdExZaklCelk,0) AS Zaklad, ISNULL(ExNezabav,0) AS Nezabavitelne
              FROM sszNemPri JOIN zkdSrazky D ON kds_kdoId=nempri_kdoId AND kds_obdId=dbo.acfGetDate2Obdobi(nempriDtPredani)
              JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=nempri_kdaId LEFT JOIN cisCisel R ON R.cisId=kdoRodStav_cisId LEFT JOIN cisCisel Z ON Z.cisId=kdsZvPrisp_cisId
              LEFT JOIN cisCisel O ON O.cisId=kdsZpOdes_cisId LEFT JOIN cisUcet U ON cucId=kds_cucId LEFT JOIN cisBanka ON banId=cuc_banId
              LEFT JOIN (SELECT vpa_kdsId, vpa_obdId, SUM(vpaPen) AS vpaPen, MIN(vpaId) AS FirstLine FROM vpaVyplPaska WHERE vpa_kdsId IS NOT NULL AND vpa_kdoId IN (#Claimants#) GROUP BY vpa_kdsId, vpa_obdId) L
                ON vpa_kdsId=kdsId AND vpa_obdId=kds_obdId
              LEFT JOIN (SELECT vkd_kdoId, vkd_obdId, SUM(vkdExNezabavZakl) AS vkdExNezabavZakl, SUM(vkdExNezabav) AS ExNezabav, SUM(vkdZakladEx) AS vkdZakladEx, SUM(vkdExZaklCelk) AS vkdExZaklCelk
                FROM vkdMzdList WHERE vkd_kdoId IN (#Claimants#) GROUP BY vkd_kdoId, vkd_obdId) M ON vkd_kdoId=kds_kdoId AND vkd_obdId=kds_obdId
              WHERE nempriId IN (#Claims#) AND kdaId IN (#Employments#) AND #Garnished#) S
            ORDER BY kds_kdoId, exe_mdkodId, kdsDatDoruc)")
        .Detail("CSSZ", "nempriId", "ID")
        .Title("Srážky")
        .Columns({{"mdkodNazev", "Druh pohledávky"}, {"Prijemce", "Ve prospěch"}, {"UcetPrijemce", "Účet"}, {"Doklad", "Číslo"},
            {"kdsDatDoruc", "Doručeno"}, {"Vyzivne", "Výživné měsíčně"}, {"DluznaCastka", "Dluh"}, {"vpaPen", "Sraženo"},
            {"vkdExNezabav", "Nezabavitelná částka"}, {"MoznoZabavit", "Lze ještě odečíst"}});
}

// Ends of incapacity, with the days on which somebody worked meanwhile
static void Pam753Data(TacContainer& r)
{
    // Sets #Filings# for the list below, and the period whose last month the employments are
    // joined by.
    if (!LetFilings(r, "hzupn", "BFpam753")) return;
    // The ticked ids become #Ends#. The employment is joined loosely, as the name is taken from
    // the notice.
    r.Choose("Ends", R"(
            SELECT hzupnId AS ID, kdaCisPrac AS CisPrac, hzupnPrijmeni+' '+hzupnJmeno AS Jmeno, hsCislo AS CisStred, kdaVS AS VS, hzupn_vpnCisDokl, hzupnCisRozhod
            FROM sszHZUPN LEFT JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=hzupn_kdaId WHERE #Filings# AND hzupn_kdaId IN (#Employments#) ORDER BY kdaCisPrac, hzupnId)",
        {{"CisPrac", "Číslo"}, {"Jmeno", "Jméno"}, {"CisStred", "HS"}, {"VS", "VS"}, {"hzupn_vpnCisDokl", "Číslo Dokladu"},
            {"hzupnCisRozhod", "Číslo Rozhodnutí"}});
    // Vratil is 'ne' for NULL too, so a notice without an answer reads as not returned.
    r.Query("HZUPN", R"(
            SELECT H.*, kdaId, kdaCisPrac, hsCislo, hsNazev, kdaVS, hzupnPrijmeni+' '+ISNULL(hzupnJmeno,'') AS JmenoSlozene, CASE WHEN hzupnNavrat=1 THEN 'ano' ELSE 'ne' END AS Vratil
            FROM sszHZUPN H LEFT JOIN acvZamestnanci ON kda_obdId=#PeriodTo# AND kdaId=hzupn_kdaId WHERE hzupnId IN (#Ends#) ORDER BY hzupnId)")
        .Persons()
        .Down()
        .Columns(
            {{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Zaměstnanec"}, {"hzupnRodCislo", "Rodné číslo"}, {"hzupn_vpnCisDokl", "Doklad"},
                {"hzupnCisRozhod", "Číslo rozhodnutí"}, {"hzupnNazevOSSZ", "OSSZ"}, {"hzupnDtVyhotoveni", "Vyhotoveno"},
                {"Vratil", "Vrátil se do práce"}, {"hzupnNavratDatum", "Dne"}, {"hzupnNavratNeDuvod", "Důvod, proč ne"},
                {"hzupnNavratOdprHod", "Hodiny poslední den"}, {"hzupnNavratSmenaHod", "Směna poslední den"}});
    // The query takes work of all the chosen employments, whichever notices were ticked. The link
    // by employment and document number then puts each row under its own notice, so work during
    // another incapacity of the same person doesn't appear there.
    r.Query("PPPN", "SELECT * FROM SSZPracePriND WHERE pndTyp='P' AND pnd_kdaId IN (#Employments#) ORDER BY pnd_kdaId, pndDtPraceOd")
        .Detail("HZUPN", "pnd_kdaId;pndCisDokl", "hzupn_kdaId;hzupn_vpnCisDokl")
        .Title("Práce při nemoci")
        .Columns({{"pndDtPraceOd", "Od"}, {"pndDtPraceDo", "Do"}});
}

// Overviews of premiums as they were filed, with those for whom a discount was claimed
static void Pam762Data(TacContainer& r)
{
    // One overview chosen by id goes before the months and before a selection on the screen. If
    // FromSelection is set, the id is ignored and LetFilings decides.
    if (const int chosen = r.FromSelection ? 0 : int(r.Value("pvpojId").ToInt()); chosen > 0) { // in the panel of reports
        r.Let("Filings", "pvpojId=" + QString::number(chosen));
        // The month has to be read from the filing, because only its id is known, while the layout
        // and the query of employees depend on the period.
        const ReportRows filing = r.Rows("SELECT pvpoj_obdId FROM sszPVPoj WHERE #Filings#");
        // The id is a kept parameter, so its row may be gone by now.
        if (filing.Count() == 0) return r.NoData("Přehled už neexistuje.");
        // The period has to be set before the layout is looked up for it.
        r.ForPeriod(filing.At(0).Int("pvpoj_obdId"));
        if (!r.SetReportForPeriod("BFpam762")) return;
    } else if (!LetFilings(r, "pvpoj", "BFpam762"))
        return;
    // The record of sending is joined loosely, so an overview that has none is printed with those
    // columns empty. A pvpojTyp other than N, S and Z is shown as it is.
    r.Query("SSZ", R"(
            SELECT P.*, CASE pvpojTyp WHEN 'N' THEN 'Řádné' WHEN 'S' THEN 'Storno' WHEN 'Z' THEN 'Oprava' ELSE pvpojTyp END AS TypPodani, eipId AS ExpCislo, eipDatExp AS ExpDtOdeslani,
              eipHodnD1 AS ExpDtPotvrzeni, eipHodnS1 AS ExpStav, eipHodnS2 AS ExpID, eipUserName AS ExpOdeslal
            FROM sszPVPoj P LEFT JOIN eiParams ON eipId=pvpoj_eipId WHERE #Filings# ORDER BY pvpoj_obdId, pvpojTyp, pvpojId)")
        .Down()
        .Columns({{"TypPodani", "Podání"}, {"ExpCislo", "Dávka"}, {"ExpDtOdeslani", "Odesláno"}, {"ExpStav", "Stav"},
            {"ExpDtPotvrzeni", "Stav ze dne"}, {"ExpID", "Identifikátor"}, {"ExpOdeslal", "Odeslal"}, {"pvpojNazevOSSZ", "OSSZ"},
            {"pvpojOrgVS", "Variabilní symbol"}, {"pvpojDtVyhotoveni", "Vyhotoveno"}, {"pvpojPocZam", "Zaměstnanců se slevou"},
            {"pvpojUhrnVZSleva", "Jejich vyměřovací základy"}, {"pvpojUhrnPojSleva", "Sleva na pojistném"},
            {"pvpojUhrnPojSlevaDuch", "Sleva pracujících důchodců"}, {"pvpojUhrnPojZamestnanec", "Pojistné zaměstnanců"},
            {"pvpojUhrnPojFirmaCelk", "Pojistné zaměstnavatele"}, {"pvpojUhrnPojKUhrade", "K úhradě"}});
    // Chosen by months and employments, not by #Filings#, so rows of other overviews of the same
    // months may come along. The link by pvpojId puts each one under its own overview. Both ways
    // of choosing above have set the period that this relies on.
    r.Query("ZamSl", R"(
            SELECT Z.*, pvpojzsPrijmeni+' '+ISNULL(pvpojzsJmeno,'') AS JmenoSlozene FROM sszPVPojZamSleva Z
            WHERE pvpojzs_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND pvpojzs_kdaId IN (#Employments#) ORDER BY pvpojzsPrijmeni, pvpojzsJmeno, pvpojzsId)")
        .Detail("SSZ", "pvpojzs_pvpojId", "pvpojId")
        .Title("Zaměstnanci se slevou")
        .Columns({{"JmenoSlozene", "Jméno"}, {"pvpojzsRodCislo", "Rodné číslo"}, {"pvpojzsDuvodSlevy", "Důvod"},
            {"pvpojzsPDTyden", "Hodin týdně"}, {"pvpojzsVymZaklad", "Vyměřovací základ", Summed}});
}

// Codes in one string share a procedure, which doesn't ask which of them was called: a change to
// its tables or column names reaches all of them.
const ReportProcedures kClaims{{"pam752 pam7521 pam7522", Pam752Data},
    {"pam7523 pam7524 pam7525 pam7526 pam7527 pam7528 pam75281", Pam7523Data}, {"pam7529", Pam7529Data}, {"pam753", Pam753Data},
    {"pam762", Pam762Data}};
