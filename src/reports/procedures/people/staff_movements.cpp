// Who came, left and moved.
#include "reports/procedures/people/people_reports.h"

namespace {

// Employments with their centre and category: those of the month #Month# where it is known, else the present ones
constexpr char kEmployments[] = R"(
    SELECT kdaId, kdaCisPrac, kdaDatVZPV, kdaDatKonPV, kdoOsCis, kdoInternalName, hsId, hsCislo, hsNazev, saaId, K.cisNumKod AS KatKod, K.cisPopis AS KatNazev,
      D.cisPopis AS DruhPV, D.cisNumKod AS DruhKod, U.cisPopis AS DuvodRPV, #Category# AS Kateg
    FROM (
      SELECT P.*, ISNULL(Z.kdaHs_hsId,P.kdaHs_hsId) AS stredisko, ISNULL(Z.kda_saaId,P.kda_saaId) AS profese
      FROM kdaPracPom P LEFT JOIN zkdaPracPom Z ON Z.kdaId=P.kdaId AND Z.kda_obdId=#Month# WHERE P.kdaId IN (#VisibleEmployments#)) P
    JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=stredisko LEFT JOIN saaProfese ON saaId=profese
    LEFT JOIN cisCisel K ON K.cisId=saaKateg_cisId LEFT JOIN cisCisel D ON D.cisId=kdaPPVDruh_cisId LEFT JOIN cisCisel U ON U.cisId=kdaRPVduvod_cisId)";

// Approved requests that changed the centre or the category, with what was before
constexpr char kChanges[] = R"(
    SELECT zmena_kdaId, etchDate, CASE WHEN newHs<>oldHs THEN newHs END AS newHs, CASE WHEN newHs<>oldHs THEN oldHs END AS oldHs,
      CASE WHEN newKat<>oldKat THEN newKat END AS newKat, CASE WHEN newKat<>oldKat THEN oldKat END AS oldKat
    FROM (
      SELECT A.etch_kdaId AS zmena_kdaId, A.etchDate, A.etchHs_hsId AS newHs, B.etchHs_hsId AS oldHs, N.cisNumKod AS newKat, O.cisNumKod AS oldKat
      FROM pEmtChanges A LEFT JOIN pEmtChanges B ON B.etch_etchID=A.etchID AND B.etchDate BETWEEN #DateFrom# AND #DateTo#
      LEFT JOIN saaProfese NP ON NP.saaId=A.etch_saaId LEFT JOIN cisCisel N ON N.cisId=NP.saaKateg_cisId
      LEFT JOIN saaProfese OP ON OP.saaId=B.etch_saaId LEFT JOIN cisCisel O ON O.cisId=OP.saaKateg_cisId
      WHERE A.etchType=3362 AND A.etch_stsId=4 AND A.etchDate BETWEEN #DateFrom# AND #DateTo#) Z)";

}

QString StaffCategory(const QString& code)
{
    return QStringLiteral("CASE WHEN %1 IN (1,2,3) THEN 'D' WHEN %1=4 THEN 'POP' WHEN %1=5 THEN 'OH' WHEN %1 IS NOT NULL THEN 'THP' END")
        .arg(code);
}

static void PmVerbos02Data(TacContainer& r)
{
    if (!r.HasDays()) return;
    r.Title = QStringLiteral("%1 v období od %2 do %3").arg(r.Title, Variant(r.DateFrom).ToText(), Variant(r.DateTo).ToText());
    r.Let("Range", "BETWEEN #DateFrom# AND #DateTo#");
    r.Let("Category", "ISNULL(" + StaffCategory("K.cisNumKod") + ",'')");
    const std::vector<TRepColumnsRec> who{{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno zaměstnance"}};
    const std::vector<TRepColumnsRec> where{{"hsCislo", "HS"}, {"hsNazev", "HS název"}, {"Kateg", "Kategorie"}};

    r.Let("Month", "dbo.acfGetDate2Obdobi(P.kdaDatVZPV)");
    r.Let("Staff", kEmployments);
    r.Query("Nastup", R"(
            SELECT '1' AS VznikPV, 1 AS Pocet, kdaDatVZPV AS Datum, CONVERT(datetime,NULL) AS kdaDatKonPV, DruhPV AS Duvod, NULL AS DuvodRPV, S.*
            FROM (#Staff#) S WHERE kdaDatVZPV #Range# ORDER BY Datum, hsCislo, kdoInternalName)")
        .Title("Nástupy")
        .Columns(who)
        .Columns(where)
        .Columns({{"Datum", "Nástup"}, {"Duvod", "Druh poměru"}});
    r.Let("Month", "0");
    r.Let("Staff", kEmployments);
    r.Query("Vystup", R"(
            SELECT '2' AS VznikPV, 1 AS Pocet, kdaDatKonPV AS Datum, CONVERT(datetime,NULL) AS kdaDatVZPV, DuvodRPV AS Duvod, S.*
            FROM (#Staff#) S WHERE kdaDatKonPV #Range# ORDER BY Datum, hsCislo, kdoInternalName)")
        .Title("Výstupy")
        .Columns(who)
        .Columns(where)
        .Columns({{"Datum", "Výstup"}, {"Duvod", "Důvod"}});

    r.Let("New", StaffCategory("newKat"));
    r.Let("Old", StaffCategory("oldKat"));
    r.Let("Changes", kChanges);
    r.Let("Changed", R"(
            SELECT kdaId, kdaCisPrac, kdoInternalName, 1 AS Pocet, '1' AS Skupina, etchDate, N.hsCislo AS NewHS_Cislo, #New# AS New_Kateg,
              ISNULL(O.hsCislo,S.hsCislo) AS OldHS_Cislo, ISNULL(#Old#,Kateg) AS Old_Kateg, CASE WHEN newHs IS NULL THEN '' ELSE ' - > ' END AS TxtDoHS,
              CASE WHEN newKat IS NULL THEN '' ELSE ' - > ' END AS TxtDoKATEG
            FROM (#Changes#) C JOIN (#Staff#) S ON kdaId=zmena_kdaId LEFT JOIN cisStred N ON N.hsId=newHs LEFT JOIN cisStred O ON O.hsId=oldHs)");
    r.Query("ZmenaHS", "#Changed# WHERE newHs IS NOT NULL ORDER BY etchDate, kdoInternalName")
        .Title("Převody mezi středisky")
        .Columns(who)
        .Columns({{"OldHS_Cislo", "Ze střediska"}, {"NewHS_Cislo", "Do střediska"}, {"etchDate", "Dne"}});
    r.Query("ZmenaKAT", "#Changed# WHERE newKat IS NOT NULL ORDER BY etchDate, kdoInternalName")
        .Title("Změny kategorie")
        .Columns(who)
        .Columns({{"Old_Kateg", "Z kategorie"}, {"New_Kateg", "Do kategorie"}, {"etchDate", "Dne"}});

    r.Let("Away", R"(
            SELECT S.*, 1 AS Pocet, '1' AS Skupina_proES, kdcDatumOd, kdcDatumDo, kdcDatumDo AS NavratDoES, cisNumKod, cisPopis
            FROM (#Staff#) S JOIN kdcKdZmeny ON kdc_kdaId=kdaId JOIN cisCisel ON cisId=kdc_cisId
            WHERE cis_tcId=170 AND DruhKod=1 AND kdaDatVZPV<#DateTo# AND ISNULL(kdaDatKonPV,#DateFrom#)>=#DateFrom#)");
    r.Query("EsVyjmuti", "#Away# AND kdcDatumOd #Range# ORDER BY kdcDatumOd, hsCislo, kdoInternalName")
        .Title("Vyjmutí z evidenčního stavu")
        .Columns(who)
        .Columns(where)
        .Columns({{"kdcDatumOd", "Od"}, {"cisPopis", "Důvod"}});
    r.Query("EsNavrat", "#Away# AND kdcDatumDo>=#DateFrom# AND kdcDatumDo<#DateTo# ORDER BY NavratDoES, hsCislo, kdoInternalName")
        .Title("Návraty do evidenčního stavu")
        .Columns(who)
        .Columns(where)
        .Columns({{"NavratDoES", "Do"}, {"cisPopis", "Důvod"}});
}

const ReportProcedures kStaffMovements{{"pmverbos02", PmVerbos02Data}};
