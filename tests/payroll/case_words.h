// The words of payroll cases. A word either makes a row or sets columns of the row that is being described.
#pragma once

namespace cases {

// Makes a row of `table`. The values behind the word fill `columns` in their order; `fixed` holds for every such row.
// A column written @170 takes a number or a word of that code list.
struct RowWord {
    const char* word;
    const char* table;
    const char* columns;
    const char* fixed = "";
};

constexpr RowWord kRowWords[] = {
    // Pay and allowances that hold every month
    {"monthly", "kdMesSazby", "kdmSazbaMes", "kdm_mdkodId=1310"}, {"hourly", "kdMesSazby", "kdmSazbaHod", "kdm_mdkodId=1310"},
    {"rate", "kdMesSazby", "kdm_mdkodId"}, {"profession", "saaProfese", "saaZv_cisId@110"},

    // The month's inputs
    {"input", "mdaMesData", "mda_mdkodId"}, {"pay", "mdaMesData", "mdaPenRuc", "mda_mdkodId=4800"}, // of an agreement
    {"overtime", "mdaMesData", "mdaHod", "mda_mdkodId=1200"}, {"night", "mdaMesData", "mdaHod", "mda_mdkodId=1560"},
    {"weekend", "mdaMesData", "mdaHod", "mda_mdkodId=1515"}, {"holiday-work", "mdaMesData", "mdaHod", "mda_mdkodId=1500"},
    {"bonus", "mdaMesData", "mdaPenRuc", "mda_mdkodId=4000"}, {"vacation", "mdaMesData", "mdaDny mdaHod", "mda_mdkodId=3000"},
    {"holiday", "mdaMesData", "mdaDny mdaHod", "mda_mdkodId=3020"}, // of those paid by the hour
    {"obstacle", "mdaMesData", "mdaDny mdaHod", "mda_mdkodId=3060"}, {"unpaid", "mdaMesData", "mdaDny mdaHod", "mda_mdkodId=3200"},
    {"unexcused", "mdaMesData", "mdaDny mdaHod", "mda_mdkodId=3210"}, {"severance", "mdaMesData", "mdaHod", "mda_mdkodId=4600"}, // months
    {"meals", "mdaMesData", "mdaDny", "mda_mdkodId=5030"}, {"piecework", "mdVydelky", "mdvSazba", "mdvTyp=1 mdvVykon=1"},

    // Sickness, and months out of register
    {"sick", "mdNemDav", "mdnNemocenOd mdnNemocenDo", "mdn_mdkodId=6900"},
    {"injury", "mdNemDav", "mdnNemocenOd mdnNemocenDo", "mdn_mdkodId=6903"},
    {"quarantine", "mdNemDav", "mdnNemocenOd mdnNemocenDo", "mdn_mdkodId=6905"},
    {"care", "mdNemDav", "mdnNemocenOd mdnNemocenDo", "mdn_mdkodId=6910"},
    {"maternity", "mdNemDav", "mdnNemocenOd mdnNemocenDo", "mdn_mdkodId=6980"},
    {"paternity", "mdNemDav", "mdnNemocenOd mdnNemocenDo", "mdn_mdkodId=6990"},
    {"works-sick", "SSZPracePriND", "pndCisDokl pndDtPraceOd pndDtPraceDo", "pndTyp='P'"}, // days of a document
    {"state", "kdcKdZmeny", "kdc_cisId@170 kdcDatumOd kdcDatumDo", "kdc_tcId=170"},

    // Deductions, contributions and benefits of the person
    {"deduction", "kdSrazky", "kds_mdkodId kdsSplatka"}, {"payout", "kdSrazky", "kdsZpOdes_cisId@340", "kds_mdkodId=7900"},
    {"maintenance", "kdSrazky", "kdsSplatka kdsDluh", "kds_mdkodId=7320"},
    {"priority", "kdSrazky", "kdsDluh kdsDatDoruc", "kds_mdkodId=7330"},
    {"enforcement", "kdSrazky", "kdsDluh kdsDatDoruc", "kds_mdkodId=7350"},
    {"insolvency", "kdSrazky", "kdsDluh kdsDatDoruc", "kds_mdkodId=7310"},
    {"contribution", "kdSrazky", "kds_mdkodId kdsSplatka", "kdsZvPrisp_cisId=35001"}, {"benefit", "rdnBenefity", "rdnb_mdkodId rdnbPen"},
    {"pension", "kdcKdZmeny", "kdc_cisId@200 kdcDatumOd", "kdc_tcId=200"},
    {"handicap", "kdcKdZmeny", "kdc_cisId@220 kdcDatumOd", "kdc_tcId=220"},

    // What earlier months left
    {"base", "vkpPodklPrum", "vkp_obdId vkpPenSOZ vkpKdProPrum"}, {"earlier-sheet", "vkdMzdList", "vkd_obdId"},
    {"earlier-line", "vpaVyplPaska", "vpa_obdId vpa_mdkodId vpaPen"},

    // What holds for the company
    {"minimum-wage", "parMinMzda", "minMzda1", "minKodVety='Z' minTydenPrDoba=0"},
    {"minimum-hourly-wage", "parMinMzda", "minMzda1", "minKodVety='Z' minTydenPrDoba=40"},
    {"second-shift", "pkbPracRozvrh", "pkbSmena2"}, // its hours
};

// Sets a column of the person (kdo) or the employment (kda).
struct SetWord {
    const char* word;
    const char* column; // with @list for a code
};

constexpr SetWord kSetWords[] = {
    {"born", "kdoDatNar"},
    {"declaration", "kdoVztahPpd_cisId@240"},
    {"health", "kdoZvVzp_cisId@410"},
    {"social", "kdoZvSoz_cisId@415"},
    {"dependants", "kdoOsobExM"},
    {"status", "kdo_ppsId"},
    {"start", "kdaDatVZPV"},
    {"end", "kdaDatKonPV"},
    {"daily", "kdaPdSkut"},
    {"days", "kdaPdRozvrh"},
    {"average", "kdaPrumerPPU"},
    {"vacation-left", "kdaDovBez"},
    {"vacation-last-year", "kdaDovMin"},
    {"risk", "kdaRiziko"},
    {"group", "kdaSkupPrac_cisId@160"},
    {"small-scope", "kdaZMR"},
};

// Named values of a row: "input 1200 hours 10".
struct NamedColumn {
    const char* name;
    const char* column;
};

constexpr NamedColumn kNamedColumns[] = {
    {"hours", "mdaHod"},
    {"days", "mdaDny"},
    {"amount", "mdaPenRuc"},
    {"from", "mdaOd"},
    {"to", "mdaDo"},
    {"from", "mdnNemocenOd"},
    {"to", "mdnNemocenDo"},
    {"from", "kdcDatumOd"},
    {"to", "kdcDatumDo"},
    {"from", "kdsDatZac"},
    {"to", "kdsDatKonec"},
    {"from", "kdmDatZac"},
    {"to", "kdmDatKonec"},
    {"monthly", "kdmSazbaMes"},
    {"hourly", "kdmSazbaHod"},
    {"percent", "kdmProcento"},
    {"whole", "kdmParametr"},
    {"instalment", "kdsSplatka"},
    {"once", "kdsSplatkaM"},
    {"debt", "kdsDluh"},
    {"arrears", "kdsDluh"},
    {"monthly", "kdsSplatka"},
    {"amount", "kdsSplatka"},
    {"delivered", "kdsDatDoruc"},
    {"count", "kdsPocet"},
    {"amount", "rdnbPen"},
    {"paid-days", "mdnKdProplac"},
    {"tariff", "saaTarif"},
    {"premium", "saaProcPrem"},
    {"number", "mdnCisDok"},
    {"amount", "vpaPen"},
    {"hours", "vpaHod"},
};

// Words for entries of code lists.
struct CodeWord {
    int list;
    const char* word;
    int code;
};

constexpr CodeWord kCodeWords[] = {
    {140, "main", 1},
    {140, "second", 2},
    {140, "statutory", 3},
    {140, "partner", 5},
    {140, "dpc", 6},
    {140, "dpp", 7},
    {160, "home", 2},
    {160, "student", 3},
    {160, "apprentice", 6},
    {170, "maternity", 21},
    {170, "parental", 22},
    {170, "unpaid", 50},
    {170, "uninsured", 51},
    {170, "unexcused", 60},
    {200, "old-age", 13},
    {200, "early", 23},
    {200, "disability1", 11},
    {200, "disability2", 12},
    {200, "disability3", 43},
    {240, "yes", 1},
    {240, "no", 3},
    {240, "nonresident", 2},
    {240, "none", 0},
    {300, "basic", 1},
    {300, "disability", 2},
    {300, "disability3", 3},
    {300, "card", 4},
    {300, "student", 5},
    {340, "cash", 1},
    {340, "address", 2},
    {340, "account", 3},
    {410, "minimum", 1},
    {410, "state", 2},
    {410, "no-minimum", 3},
    {410, "none", 9},
    {415, "yes", 1},
    {415, "pensioner", 3},
    {415, "none", 9},
};

} // namespace cases
