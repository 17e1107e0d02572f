// Figures of the reports about people, worked out by hand.
#include "../manager/report_test.h"

using PeopleTest = ReportTest;

TEST_F(PeopleTest, Figures)
{
    for (const int period : {202012, 202112, 202201}) MakeMonth(period);
    GetDB().Run(R"(
        UPDATE kdaPracPom SET kdaPdSkut=4 WHERE kdaCisPrac=1002
        UPDATE kdaPracPom SET kdaDatVZPV='2026-05-16' WHERE kdaCisPrac=1009
        INSERT INTO kdcKdZmeny (kdc_tcId,kdc_cisId,kdc_kdoId,kdc_kdaId,kdcDatumOd,kdcDatumDo)
          SELECT 170, cisId, kda_kdoId, kdaId, CASE kdaCisPrac WHEN 1003 THEN '2026-05-10' ELSE '2026-04-01' END, CASE kdaCisPrac WHEN 1003 THEN '2026-05-20' ELSE '2026-05-01' END
          FROM kdaPracPom JOIN cisCisel ON cis_tcId=170 AND cisNumKod=22 WHERE kdaCisPrac IN (1003,1005)

        INSERT INTO cisCisel (cis_tcId,cisNumKod,cisPopis) VALUES (171,1,'učeň')
        UPDATE kdaPracPom SET kdaEsDruh_cisId=(SELECT cisId FROM cisCisel WHERE cis_tcId=171 AND cisNumKod=1) WHERE kdaCisPrac=1004

        UPDATE kdOsoba SET kdoDatNar='1950-03-15' WHERE kdoOsCis IN (1010,1013)
        UPDATE kdOsoba SET kdoDuchDeti=2 WHERE kdoOsCis=1013
        UPDATE kdOsoba SET kdoDatNar='1966-05-15' WHERE kdoOsCis=1015
        UPDATE kdOsoba SET kdoPohlavi=NULL WHERE kdoOsCis=1016
        UPDATE kddRodPrisl SET kddDatNar='2008-08-31' WHERE kddInternalName='Fialník Jan'
        UPDATE cisAdresy SET adrUlice=NULL, adrCislo='7', adrCast='Samota' WHERE adr_subId IN (SELECT subId FROM cisSubject JOIN kdOsoba ON kdoId=sub_kdoId WHERE kdoOsCis=1017)

        UPDATE zkdaPracPom SET kdaDovMin=3, kdaDovMinPd=2.5, kdaDovBez=20, kdaDovDodat=0, kdaDovDalsi=0, kdaDovKracO=0, kdaDovKracV=0, kdaDovKracA=1, kdaPrumerPPU=100.33, kdaPdSkut=8 WHERE kdaCisPrac=1001
        UPDATE vkdMzdList SET vkdDovNevyb=NULL, vkdDovBez=2, vkdDovMin=0, vkdDovMinPd=0, vkdDovDodat=0, vkdDovDalsi=0 WHERE vkdCisPrac=1001 AND vkd_obdId<202600)");
    struct {
        const char* code;
        ReportValues chosen;
        const char *set, *key, *column, *value;
    } const kCases[] = {
        // 21 days from Monday to Friday, public holidays among them
        {"pam610", {{"OBDOBI", 202605}}, "AdresyStitky", "CisPrac=1001", "Fond", "168"},
        {"pam610", {{"OBDOBI", 202605}}, "AdresyStitky", "CisPrac=1002", "Fond", "84"}, // half days
        {"pam610", {{"OBDOBI", 202605}}, "AdresyStitky", "CisPrac=1003", "Fond", "104"}, // away from the 10th to the 20th
        {"pam610", {{"OBDOBI", 202605}}, "AdresyStitky", "CisPrac=1005", "Fond", "160"}, // back on the 2nd
        {"pam610", {{"OBDOBI", 202605}}, "AdresyStitky", "CisPrac=1009", "Fond", "80"}, // since the 16th
        {"pam600", {{"DATUM_DO", "2026-05-20"}}, "PracOsCis", "kdaCisPrac=1009", "kdaDatVZPV",
            "16.05.2026"}, // as the registers stand, before the month is calculated
        {"pam600", {{"DATUM_DO", "2026-05-20"}}, "Sestava", "", "ObdobiPopis", "Období: 20.05.2026"},
        {"pam613", {{"ROK_OD", 2012}, {"ROK_DO", 2012}}, "OdchodDuchod", "CisPrac=1010", "Odchod", "15.09.2012"}, // after 750 months
        {"pam613", {{"ROK_OD", 2008}, {"ROK_DO", 2012}}, "OdchodDuchod", "CisPrac=1013", "Odchod", "15.07.2008"}, // 700, two children
        {"pam613", {{"ROK_OD", 2031}, {"ROK_DO", 2057}}, "OdchodDuchod", "CisPrac=1015", "Odchod", "15.06.2031"}, // born in 1966
        {"pam613", {{"ROK_OD", 2031}, {"ROK_DO", 2057}}, "OdchodDuchod", "CisPrac=1003", "Odchod", "16.11.2055"}, // in 1988
        {"pam613", {{"ROK_OD", 2031}, {"ROK_DO", 2057}}, "OdchodDuchod", "CisPrac=1004", "Odchod", "03.01.2057"}, // in 1990
        {"pam616", {}, "DobaZamestnani", "kdaCisPrac=1003", "DobaZam", "10 let 273 dní"},
        {"pam612", {}, "NezaopDeti", "kddJmeno=Fialník Jan", "NezlDeti", "X"},
        {"pam612", {}, "NezaopDeti", "kddJmeno=Fialník Jan", "Deti18az26", "18 let: 31.08.2026"},
        {"pam606", {}, "Narozeniny", "CisPrac=1015", "kveten", "60"}, {"pam606", {}, "Narozeniny", "CisPrac=1015", "sDatNaroz", "05196615"},
        {"pam609", {}, "Adresy", "CisPrac=1017", "AdrRadek_1", "Dolní Lhotka - Samota 7"},
        {"pam609", {}, "Adresy", "CisPrac=1017", "AdrRadek_2", "599 99  Dolní Lhotka"},
        // Two hours or days were taken in the month, one was cut
        {"pam611", {{"OBDOBI", 202012}}, "Dovolena", "CisPrac=1001", "Narok_bez", "21"},
        {"pam611", {{"OBDOBI", 202012}}, "Dovolena", "CisPrac=1001", "Celkem", "21"},
        {"pam611", {{"OBDOBI", 202012}}, "Dovolena", "CisPrac=1001", "Kc_bez", "14448"}, // 18 days for 802,64
        {"pam611", {{"OBDOBI", 202012}}, "Dovolena", "CisPrac=1001", "PdCelkem", ""},
        {"pam611", {{"OBDOBI", 202112}}, "Dovolena", "CisPrac=1001", "Kc_bez", "1806"}, // 18 hours for 100,33
        {"pam611", {{"OBDOBI", 202112}}, "Dovolena", "CisPrac=1001", "PdCelkem", "4,75"}, // 2,5 carried over in days
        {"pam611", {{"OBDOBI", 202201}}, "Dovolena", "CisPrac=1001", "PdCelkem", "2,5"}, // 0,25 of three hours
        // Of eight one is on maternity leave, two are away, one is an apprentice, one on the board and one has an agreement.
        {"pam618", {{"OBDOBI", 202605}}, "EvStSumar", "HsCislo=100", "Celk", "2"},
        {"pam618", {{"OBDOBI", 202605}}, "EvStSumar", "HsCislo=100", "ZMD", "1"},
        {"pam618", {{"OBDOBI", 202605}}, "EvStSumar", "HsCislo=100", "Ucni", "1"},
        {"pam618", {{"OBDOBI", 202605}}, "EvStSumar", "HsCislo=100", "DohP", "1"},
        {"pam618", {{"OBDOBI", 202605}}, "EvStSumar", "HsCislo=100", "Dcelk", "0"},
        {"pam777", {{"OBDOBI_DO", 202604}}, "Srazky", "kds_mdkodId=7350", "ZbyvaDluh", "86400"},
        {"pam777", {{"OBDOBI_DO", 202602}}, "Srazky", "kds_mdkodId=7350", "ZbyvaDluh", "95146"}, // what March began with
        {"pam777", {{"OBDOBI_DO", 202602}}, "Srazky", "kds_mdkodId=7320", "ZbyvaDluh", "14524"},
        {"pmverbos03", {{"OBDOBI", 202605}}, "Souhrn", "", "Pocet_Celk", "52"},
        {"pmverbos03", {{"OBDOBI", 202605}}, "Souhrn", "", "Pocet_M", "35"}, // 1016 has no sex
    };
    for (const auto& c : kCases)
        EXPECT_EQ(Found(c.code, c.chosen, c.set, c.key, c.column), c.value) << c.code << ' ' << c.key << ' ' << c.column;

    GetDB().Run("UPDATE cisObdobi SET obdStav=1 WHERE obdId=202604 " // its deductions aren't taken off the debt yet
                "UPDATE kdSrazky SET kdsSplatka=500 WHERE kds_mdkodId=7350"); // an instalment is a part of it
    EXPECT_EQ(Found("pam777", {{"OBDOBI_DO", 202604}}, "Srazky", "kds_mdkodId=7350", "ZbyvaDluh"), "82027");
    GetDB().Run("UPDATE kdSrazky SET kdsNesrazet=1 WHERE kdsDoklad='012 EX 901/25'"); // it waits for the end of an insolvency
    EXPECT_EQ(Found("pam777", {{"OBDOBI_DO", 202604}}, "Odlozene", "kds_mdkodId=7350", "ZbyvaDluh"), "31250");

    GetDB().Run("UPDATE kdSrazky SET kdsDluh=9999999 WHERE kds_mdkodId=7310"); // a court that names no sum
    EXPECT_EQ(Found("pam777", {{"OBDOBI_DO", 202604}}, "Srazky", "kds_mdkodId=7310", "ZbyvaDluh"), "");

    // Severance is garnished by a line of its own, behind which less of the same debt is left.
    GetDB().Run(
        "INSERT INTO sszNemPri (nempri_kdoId,nempri_kdaId,nempri_obdId,nempriDtPredani) SELECT kda_kdoId,kdaId,202604,'2026-04-20' FROM "
        "kdaPracPom WHERE kdaCisPrac=1020 INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdoId,vpa_kdaId,vpa_kdsId,vpa_mdkodId,vpaPen,vpaDluh) "
        "SELECT vpa_obdId,vpa_kdoId,vpa_kdaId,vpa_kdsId,vpa_mdkodId,27,vpaDluh-vpaPen FROM vpaVyplPaska WHERE vpa_obdId=202604 AND "
        "vpa_mdkodId=7350");
    EXPECT_EQ(Found("pam7529", {{"OBDOBI", 202604}}, "csszEX", "kds_mdkodId=7350", "DluznaCastka"), "90773");
    EXPECT_EQ(Found("pam7529", {{"OBDOBI", 202604}}, "csszEX", "kds_mdkodId=7350", "vpaPen"), "4400");
}

// Support begins after the months of severance pay: the office never reads "none" where nobody knows.
TEST_F(PeopleTest, TheLabourOfficeHearsOfSeverance)
{
    GetDB().Run("UPDATE kdaPracPom SET kdaDatKonPV='2026-04-30' WHERE kdaCisPrac=1015");
    struct {
        const char *change, *told;
    } const kCases[] = {
        {"", "žádné"},
        {"INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdoId,vpa_kdaId,vpa_mdkodId,vpaHod,vpaPen) SELECT 202605,kda_kdoId,kdaId,4600,2.5,90000 "
         "FROM kdaPracPom WHERE kdaCisPrac=1015", // a month later
            "2,5násobek průměrného měsíčního výdělku"},
        {"UPDATE vpaVyplPaska SET vpaHod=0 WHERE vpa_mdkodId=4600", "ano"}, // an amount was typed
        {"DELETE FROM vkdMzdList WHERE vkd_obdId=202604 AND vkdCisPrac=1015", ""}, // not calculated yet
    };
    for (const auto& c : kCases) {
        GetDB().Run(c.change);
        EXPECT_EQ(Found("pam7295", {{"OBDOBI", 202604}, {"PRO_UP", true}}, "ProUradPrace", "kdaCisPrac=1015", "OdstupneUP"), c.told);
    }
}

// The next employer would go on from the debts.
TEST_F(PeopleTest, ACertificateBeforeTheLastPayrollNamesDeductionsThatAreMissing)
{
    GetDB().Run("UPDATE kdaPracPom SET kdaDatKonPV='2026-05-15' WHERE kdaCisPrac IN (1014,1015)"); // the second pays maintenance
    manager.MakeReport({.code = "pam7295", .parameters = {{"OBDOBI", 202605}}});
    EXPECT_EQ(observer.messages,
        QStringList("Volfík Michal: Sestaveno před výpočtem mzdy za poslední měsíc: chybí poslední srážky ze mzdy a odstupné, ze kterého "
                    "se sráželo"));
}

// The month's run may have changed the entitlement, or cut it for an unexcused absence.
TEST_F(PeopleTest, VacationLeftIsThatOfThePayslip)
{
    GetDB().Run("UPDATE vkdMzdList SET vkdDovNevyb=vkdDovNevyb-8, vkdHodNeoml=CASE vkdCisPrac WHEN 1004 THEN 8 END WHERE vkd_obdId=202604 "
                "AND vkdCisPrac IN (1003,1004)");
    const auto found = [&](const QString& number, const char* column) {
        return Found("pam611", {{"OBDOBI", 202604}}, "Dovolena", "CisPrac=" + number, column);
    };
    for (const QString number : {"1001", "1003", "1004"})
        EXPECT_EQ(
            found(number, "Celkem"), Value("SELECT vkdDovNevyb FROM vkdMzdList WHERE vkd_obdId=202604 AND vkdCisPrac=" + number).ToText());
    EXPECT_EQ(found("1003", "Kraceni_abs") + found("1004", "Kraceni_abs"), "08");
}

// A raise and a second code leave everybody in one row.
TEST_F(PeopleTest, RatesAsData)
{
    GetDB().Run(R"(
        INSERT INTO kdMesSazby (kdm_kdaId,kdm_mdkodId,kdmSazbaMes,kdmDatZac) SELECT kdaId, 1310, 51000, '2026-05-01' FROM kdaPracPom WHERE kdaCisPrac=1002
        INSERT INTO kdMesSazby (kdm_kdaId,kdm_mdkodId,kdmProcento,kdmDatZac) SELECT kdaId, 960, 10, '2026-05-01' FROM kdaPracPom WHERE kdaCisPrac=1002)");
    const auto report =
        manager.MakeReport({.code = "pam601", .parameters = {{"OBDOBI_OD", 202601}, {"OBDOBI_DO", 202605}}, .output = "Preview"});
    const ReportSet& set = *report->FindSet("Nahled");
    const QStringList numbers = Values(*report, "Nahled", "CisPrac").split(' ');
    EXPECT_EQ(numbers.count("1002"), 1);
    const int row = int(numbers.indexOf("1002"));
    EXPECT_EQ(set.data->ValueAt(row, set.data->FieldByName("M_1310").Index()).ToDouble(), 51000);
    EXPECT_EQ(set.data->ValueAt(row, set.data->FieldByName("P_960").Index()).ToDouble(), 10);
    QStringList columns;
    for (const TRepColumnsRec& column : set.columns) columns.append(column.Name);
    EXPECT_LT(columns.indexOf("M_1310"), columns.indexOf("P_960"));
}

// Who picks people for their payslips sees who got his by e-mail, and with which batch last.
TEST_F(PeopleTest, ServedPeopleAreMarked)
{
    struct Picker : ReportPicker {
        QStringList marks;
        QStringList Pick(const ReportRows& offered, const std::vector<TRepColumnsRec>&, const QString&) override
        {
            for (const ReportRow& row : offered)
                if (!row.Text("Odeslano").isEmpty()) marks.append(row.Text("CisPrac") + ' ' + row.Text("Odeslano"));
            return {};
        }
    } picker;
    for (int i = 0; i < 2; ++i)
        GetDB().Run("INSERT INTO eiParams (eip_eifId,eipObdobi,eipFileContains) SELECT eifId,202604,'\"'+CONVERT(varchar,kdoId)+'\"' FROM "
                    "eiFormats,kdOsoba "
                    "WHERE eifFormat='VPSEND' AND kdoOsCis=1001");
    for (const char* const code : {"pam7932", "pam7931"}) {
        picker.marks.clear();
        manager.MakeReport({.code = code, .parameters = {{"OBDOBI", 202604}, {"FILTER", true}}}, {.picker = &picker});
        EXPECT_EQ(picker.marks, QStringList("1001 dávka č. 2")) << code;
    }
}

// Keys that the screen in front has selected count only if it shows what the report is about.
TEST_F(PeopleTest, RegistrationsInFront)
{
    struct Screen final : ReportCaller {
        Variant day;
        QString FormClass() const override { return "TfrmZmenySocPoj"; }
        Variant Value(const QString& name) const override
        {
            return name == ":FILTER" ? Variant("0,1") : name == "sszDtAkce" ? day : Variant();
        }
    } screen;
    GetDB().Run(
        "INSERT INTO sszPrihlOdhl (ssz_kdaId,sszVerze,sszAkce,sszDtAkce) SELECT kdaId,22,1,'2026-05-10' FROM kdaPracPom WHERE kdaCisPrac "
        "IN (1001,1002)");
    const auto listed = [&] { return Values(*manager.MakeReport({.code = "pam6191"}, {.caller = &screen}), "Prihl", "sszId"); };
    EXPECT_EQ(listed(), "1 2");
    screen.day = DateTime(QDate(2026, 4, 10));
    EXPECT_EQ(listed(), "1");
}
