/*
 * Describes the lines of a yearly wage sheet as captions with SQL expressions over vkdMzdList, and
 * builds the tables of employees that go with them. SheetSum turns one line into an aggregate for
 * a query. ListEmployees makes the table List and has to come first: the other functions attach
 * their tables to it by kdoId, and AddInsurers rewrites its column Pojistovny. The period, the
 * dates and the choice of people reach the queries through names between # signs kept in the
 * container, so they must be set before these functions are called.
 */
#include "reports/procedures/yearly/wage_sheet.h"
#include "reports/procedures/yearly/year_papers.h"

// Rates, norms, averages and what these are made of have no total. Days and hours also count a sickness told late, from the month before.
const std::vector<SheetLine> kEmploymentLines{{"měsíční mzda (plat)", "vkdPlat", NoTotal}, {"základní tarifní mzda", "vkdTarif", NoTotal},
    {"typ pracovního kalendáře", "vkdTPK", NoTotal | Since2020}, {"skutečná pracovní doba", "vkdPdSkut", NoTotal},
    {"zákonná pracovní doba", "vkdPdZakon", NoTotal}, {"průměr pro PPU/hod", "vkdPrumerPPU", NoTotal},
    {"zdaněné příjmy", "vkdPenZdanTab+vkdPenZdanZal+vkdPenZdanSr3+vkdPenZdanSr4+vkdPenZdanSr5+vkdPenZdanSr6"},
    {"přípočty k dani", "vkdPripDan+vkdPripDanSr"}, {"nezdaněné příjmy", "vkdPenNezdan-vkdPrevod"}, {"nemocenské dávky", "vkdPenNemDav"},
    {"započítatelné příjmy pro zdr.pojištění", "vkdPrijVZP"}, {"započítatelné příjmy pro soc.pojištění", "vkdPrijSOZ"},
    {"přípočty k zdr.pojištění", "vkdPripVZP"}, {"Vyměřovací základ zdravotního pojištění", "vkdZaklVZP", Always},
    {"základ zdravotního pojištění nad limit", "vkdZaklVzpNadMax"}, {"přípočty k soc.pojištění", "vkdPripSoz"},
    {"Vyměřovací základ sociálního pojištění", "vkdZaklSOZ", Always}, {"základ sociální pojištění nad limit", "vkdZaklSozNadMax"},
    {"  z toho riziková činnost 3.kategorie", "vkdZaklSozRiziko3", Since2020},
    {"  z toho hasiči a záchranáři", "vkdZaklSozRiziko2", Since2020}, {"  z toho ostatní riziková činnost", "vkdZaklSozRiziko1", Since2020},
    {"Kd doby zaměstnání", "vkdKdCelk", Always}, {"Kd doby důchodového zabezpečení", "vkdKdDZ", Always},
    {"  z toho vyloučené doby", "vkdKdNahr"}, {"Kd doby ochranné lhůty", "vkdKdOchrLh"},
    {"Započet do průměru pro NP", "vkdKdProPrum", Always}, {"Kd vyloučené dny z průměru pro NP", "vkdKdVylouc", Always},
    {"Zápočet do průměru pro PPU", "vkdPenZ", NoTotal}, {"Hodiny pro pruměry PPU", "vkdHodOdprac+vkdHodJineProPPU", NoTotal},
    {"Částka, které se rozpočítá na půl roku", "vkdPenPR", NoTotal}, {"Částka, které se rozpočítá na rok", "vkdPenRok", NoTotal},
    {"Odpracované dny", "vkdPdOdprac"},
    {"  z toho směny rizikové činnosti 3.kategorie", "vkdPocSmenRiziko3", Since2020}, // those of the other kinds aren't counted
    {"Odpracované hodiny", "vkdHodOdprac"}, {"  z toho placený přesčas", "vkdHodPres"},
    {"  z toho riziková činnost 3.kategorie", "vkdHodOdprRiziko3", Since2020},
    {"  z toho hasiči a záchranáři", "vkdHodOdprRiziko2", Since2020}, {"  z toho ostatní riziková činnost", "vkdHodOdprRiziko1", Since2020},
    {"Neodpracované placené dny", "vkdPdOstPl"}, {"Neodpracované placené hodiny", "vkdHodOstPl"},
    {"  z toho dovolená(vč.proplacené)", "vkdDovBez+vkdDovMin+vkdDovDalsi+vkdDovDodat"},
    {"Kd neplaceného volna", "vkdKdNeplac+vkdKdNeplacBezPoj"}, {"Pd neplaceného volna", "vkdPdNeplac"},
    {"Hodiny neplaceného volna", "vkdHodNeplac"}, {"Kd neomluvené absence", "vkdKdNeoml"}, {"Pd neomluvené absence", "vkdPdNeoml"},
    {"Hodiny neomluvené absence", "vkdHodNeoml"}, {"Kd náhrady mzdy při nemoci", "vkdKdNpNahr"},
    {"Pd náhrady mzdy při nemoci", "vkdPdNpNahr"}, {"Hodiny náhrady mzdy při nemoci", "vkdHodNpNahr"}, {"Kd nemocenských dávek", "vkdKdNP"},
    {"Pd nemocenských dávek", "vkdPdNP"}, {"Hodiny nemocenských dávek", "vkdHodNP"}, {"Kd ošetřovného", "vkdKdOCRPl+vkdKdOCRnepl"},
    {"Pd ošetřovného", "vkdPdOCR"}, {"Hodiny ošetřovného", "vkdHodOCR"}, {"Kd otcovské", "vkdKdOPP"}, {"Pd otcovské", "vkdPdOPP"},
    {"Hodiny otcovské", "vkdHodOPP"}, {"Kd vojenské služby", "vkdKdVS"}, {"Kd vazby", "vkdKdVazba"}, {"Pd vazby", "vkdPdVazba"},
    {"Kd mateřské dovolené", "vkdKdZMD"}, {"Kd rodičovské dovolené", "vkdKdDMD"}};

// What the year was taxed by until 2007 and since 2008 stands in the same list: nothing is printed of the other one. A tax refund is part
// of the untaxed income.
const std::vector<SheetLine> kPersonLines{{"příjmy zdaněné zálohovou daní", "vkdPrijDanTab+vkdPrijDanZal+vkdPripDan"},
    {"úhrn pojistného (zvýšení do superHM)", "vkdOdpPoj+vkdPripPojDan"}, {"* nezdanitelná částka na poplatníka", "vkdOdpZakl"},
    {"* nezdanitelná částka na děti", "vkdOdpDeti+vkdOdpDetiT"}, {"* nezdanitelná částka studenta", "vkdOdpZaci"},
    {"* nezdanitelná částka při invaliditě", "vkdOdpInvC+vkdOdpInvP+vkdOdpInvT"}, {"* úroky", "vkdOdpUrok"},
    {"základ pro výpočet zálohy na mzdu", "vkdZaklTab"}, {"* základní sleva", "vkdDanSnizZakl"},
    {"* invalidita 1. a 2. stupně", "vkdDanSnizInvC"}, {"* invalidita 3. stupně", "vkdDanSnizInvP"},
    {"* držitel průkazu ZTP/P", "vkdDanSnizInvT"}, {"* student", "vkdDanSnizZaci"}, {"záloha na daň", "vkdDanTab+vkdDanZal+vkdDanSolid"},
    {"  z toho solidární zvýšení", "vkdDanSolid"}, {"uplatněná sleva na dani", "vkdDanSleva"},
    {"záloha daně po slevě", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva"}, {"daňové zvýhodnění na děti", "vkdDanZvyhod"},
    {"  z toho sleva", "vkdDanSlevaDeti"}, {"  z toho bonus", "vkdDanBonus"}, {"sražená záloha daně vč. bonusu", "#Advance#"},
    {"příjmy zdaněné srážkovou daní", "vkdPrijDanSraz+vkdPripDanSr"}, {"pojistné k srážkové dani", "vkdOdpPojSr+vkdPripPojDanSr"},
    {"základ srážkové daně", "vkdZaklSraz"}, {"srážková daň", "vkdDanSraz"},
    {"****************************************", "0", Always | NoTotal}, {"Příjmy zdaněné", "#Income#"},
    {"Pojistné", "vkdPojistne+vkdPojistneSr"}, {"Daň", "#Advance#+vkdDanSraz"}, {"Čistá mzda celkem", "#Net#"},
    {"Příjmy osvobozené od daně", "vkdPrijNezd-vkdPrevod-vkdDanVratka"}, {"Dávky nemocenského pojištění", "vkdPrijNemDav"},
    {"Roční vyrovnání daně", "vkdDanVratka"}, {"Příjem celkem", "#Net#+vkdPrijNezd-vkdPrevod+vkdPrijNemDav"}};

// Gives the SUM for one line of the lists above. For a line marked NoTotal only sheets with
// vkdKdCelk above 0 count: the CASE has no ELSE, so the other sheets give null, which SUM passes
// over. The caller's query has to read vkdMzdList and group it.
QString SheetSum(const SheetLine& line)
{
    // The order matters, as each part is replaced once, from first to last: #Net# brings in
    // #Income# and #Advance#, which must still be waiting their turn. #Advance# is bracketed there
    // because it is a sum being subtracted; without brackets only its first column would be.
    // Income 40 000, insurance 4 640, tax 6 000 and relief -2 570 make an advance of 3 430 and a
    // net of 31 930.
    static const std::pair<const char*, const char*> kParts[] = {{"#Net#", "#Income#-vkdPojistne-vkdPojistneSr-(#Advance#)-vkdDanSraz"},
        {"#Income#", "vkdPrijDanTab+vkdPrijDanZal+vkdPrijDanSraz"},
        {"#Advance#", "vkdDanTab+vkdDanZal+vkdDanSolid+vkdDanSleva+vkdDanSlevaDeti+vkdDanBonus"}}; // reliefs are negative
    QString value = line.value;
    for (const auto& [part, columns] : kParts) value.replace(part, columns);
    // Comes after the replacement, so that SheetValue gets the whole expression with the real
    // columns instead of the names between # signs.
    value = SheetValue(value);
    // Sheets go on after the end of an employment: there are no rates then.
    return "SUM(" + (line.marks & NoTotal ? "CASE WHEN vkdKdCelk>0 THEN " + value + " END" : value) + ')';
}

// The condition is put right behind the closing AND of the query, so it can't be empty, and one
// containing OR needs its own brackets. The people are taken as they stand in PeriodTo; someone
// without a record in that month isn't listed.
ReportTable& ListEmployees(TacContainer& r, const QString& condition)
{
    // Must come before the query, which uses #Employee# in its list of columns.
    LetEmployee(r);
    r.Let("SpouseNumber", BirthNumber("kdoManRC", "''"));
    // cisCisel is joined twice, as S for the marital status and as D for the type of document, so
    // its columns have to be written with the letter. The joins are LEFT ones: a person without a
    // status, country or document stays in the list with nulls there.
    ReportTable& list = r.Query("List",
        R"(
            SELECT #Employee#, kdoRodMisto, kdaDatVZPV, kdaDatKonPV, S.cisKod AS StavKod, S.cisPopis AS StavPopis, kdoManJm, kdoManRodJm, kdoManRC,
              kdoManDatNar, #SpouseNumber# AS ManRC, kdoDIC, kdoDanRez_czemkod, pieDocNo AS PTdoklad, D.cisPopis AS PTdokladTyp, pie_czemKod AS PT_czemKod,
              CASE kdoTypDanIdent WHEN 'D' THEN 'DIČ' WHEN 'R' THEN 'Rodné číslo' WHEN 'S' THEN 'Sociální pojištění' WHEN 'J' THEN 'jiné' ELSE '' END AS TypDanIdent,
              CASE kdoPohlavi WHEN 'F' THEN 'žena' ELSE 'muž' END AS Pohlavi, czemKod+' - '+czemNazev AS StatObcanstvi
            FROM acvZamestnanci LEFT JOIN cisCisel S ON S.cisId=kdoRodStav_cisId LEFT JOIN cisZem ON czemKod=kdo_czemKod
            LEFT JOIN pInfo2Entity ON pieID=kdoPT_pieId LEFT JOIN cisCisel D ON D.cisId=pieType_cisId WHERE kda_obdId=#PeriodTo# AND )"
            + condition);
    // Brings in the column CisloZP, which the loop below reads.
    list.Persons({{"CisloZP", "Číslo ZP"}});
    list.Fields("Pojistovny:t");
    // The starting value is the insurer from the person's data. AddInsurers replaces it for those
    // who had more than one during the year.
    for (const ReportRow& row : list) row["Pojistovny"] = row["CisloZP"];
    return list.Columns({{"JmenoSlozene", "Zaměstnanec"}, {"kdoOsCis", "Osobní číslo"}, {"RodneCislo", "Rodné číslo"},
        {"kdoDatNar", "Datum narození"}, {"kdoRodJmeno", "Rodné příjmení"}, {"Bydliste", "Bydliště"}, {"CisNazevHS", "Středisko"},
        {"Pojistovny", "Zdravotní pojišťovna"}, {"StavPopis", "Rodinný stav"}, {"StatObcanstvi", "Občanství"}});
}

// Both tables are details of List. The one with the jobs is returned, so that the caller can go on
// setting it up.
ReportTable& AddAddressesAndJobs(TacContainer& r, ReportTable& list)
{
    AddAddresses(r, "Adresy", list, "List");
    // An employment is shown if it had a sheet with vkdKdCelk above 0 or any payslip line in the
    // period, so one that ended earlier but was still paid is included. An end after #DateTo# is
    // left blank: with DateTo 31 December, an employment ending in the following March looks as
    // still lasting.
    return r
        .Query("PracPomery", R"(
            SELECT kdaId, kda_kdoId, kdaCisPrac, kdaDatVznikPoj, kdaDatVZPV, CASE WHEN kdaDatKonPV<=#DateTo# THEN kdaDatKonPV END AS DatKonPV, D.cisKod AS DruhKod,
              DruhPPV AS DruhPopis, T.cisKod AS DobaKod, T.cisPopis AS DobaPopis, kdaZMR, CASE kdaZMR WHEN 1 THEN 'ano' ELSE '' END AS ZMRpopis,
              DruhCinn_SOZ AS CinnKod, DruhCinn_Popis AS CinnPopis, hsCisloNazev AS CisNazevHS
            FROM acvZamestnanci LEFT JOIN cisCisel D ON D.cisId=kdaPPVDruh_cisId LEFT JOIN cisCisel T ON T.cisId=kdaPPVDoba_cisId
            WHERE kda_obdId=#PeriodTo# AND kda_kdoId IN (#People#) AND kdaId IN (#VisibleEmployments#) AND kdaId IN (
              SELECT vkd_kdaId FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkdKdCelk>0
              UNION SELECT vpa_kdaId FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo#) ORDER BY kda_kdoId, kdaDatVZPV)")
        .Detail("List", "kda_kdoId", "kdoId")
        .Title("Pracovní poměry")
        .Columns({{"kdaCisPrac", "Číslo"}, {"DruhPopis", "Druh"}, {"DobaPopis", "Doba"}, {"kdaDatVZPV", "Od"}, {"DatKonPV", "Do"},
            {"CinnPopis", "Činnost"}, {"ZMRpopis", "Malý rozsah"}, {"CisNazevHS", "Středisko"}});
}

// Works out from the monthly sheets which insurer a person had in which months, and writes it into
// List. ListEmployees must have filled Pojistovny before, or people with a single insurer would be
// left without one.
void AddInsurers(TacContainer& r, ReportTable& list)
{
    // One row a person with a column for each month, vkd1cislozp to vkd12cislozp. MAX leaves one
    // code when there are more sheets in a month, and a month without a sheet is null.
    const ReportTable& insurers =
        r.Query("CisloZP",
             "SELECT vkd_kdoId, " + EachMonth("MAX(CASE WHEN vkd_obdId%100=$m THEN vkdCisloZP END) AS vkd$mcislozp")
                 + " FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkd_kdoId IN (#People#) GROUP BY vkd_kdoId")
            .Detail("List", "vkd_kdoId", "kdoId");
    for (const ReportRow& person : list)
        for (const ReportRow& year : insurers.Where({{"vkd_kdoId", person["kdoId"]}})) {
            // Ordered by the code of the insurer, so the text lists them by code and not by the
            // time when they were changed.
            std::map<QString, qint64> months;
            // Months are digits of a decimal number, January the last one: January to March make
            // 111, July to December 111111000000. December alone is 10 to the 11th, too much for
            // 32 bits, hence qint64.
            qint64 flag = 1;
            // A new code starts from 0 in the map, and each month adds its own digit once, so no
            // digit ever exceeds 1. The month isn't padded here, unlike the KlMes columns of the
            // tax statements.
            for (int month = 1; month <= 12; ++month, flag *= 10)
                if (const QString code = year.Text(QStringLiteral("vkd%1cislozp").arg(month)); !code.isEmpty()) months[code] += flag;
            QStringList texts;
            for (const auto& [code, flags] : months) texts.append(code + " (" + MonthsText(flags) + ')');
            // With one insurer or none the text from ListEmployees stays. Only a change within the
            // year is worth the months in brackets.
            if (texts.size() > 1) person["Pojistovny"] = texts.join(", ");
        }
}

// Adds three details of List from the same table kdcKdZmeny, told apart by the list of codes that
// the kind of change belongs to.
void AddChanges(TacContainer& r)
{
    // Only the first item names its type, the others take it over, so it has to stay written as a
    // tuple. The number picks the list through cis_tcId. A change is shown when it overlaps the
    // period and doesn't have to lie within it: one from 15 December to 10 January appears in both
    // years.
    for (const auto& [set, title, list] :
        {std::tuple("Duchod", "Důchody", 200), {"ZPS", "Zdravotní postižení", 220}, {"ZmenyES", "Změny evidenčního stavu", 170}})
        r.Query(set,
             R"(
            SELECT K.*, cisKod, cisNumKod, cisPopis FROM kdcKdZmeny K JOIN cisCisel ON cisId=kdc_cisId
            WHERE kdc_kdoId IN (#People#) AND dbo.acfGetNull2Date(kdcDatumOd,0)<=#DateTo# AND dbo.acfGetNull2Date(kdcDatumDo,1)>=#DateFrom#
              AND cis_tcId=)"
                 + QString::number(list) + " ORDER BY kdc_kdoId, kdcDatumOd")
            .Detail("List", "kdc_kdoId", "kdoId")
            .Title(title)
            .Columns({{"cisPopis", "Druh"}, {"kdcDatumOd", "Od"}, {"kdcDatumDo", "Do"}});
}
