-- Cost centres, professions and work calendars.

create table cisStred (
    hsId int identity(1, 1) not null,
    hsCislo varchar(20),
    hsCisStred int,
    hsNazev varchar(100),
    hsDatumOd datetime,
    hsDatumDo datetime,
    hsPremie float,
    hsU varchar(20),
    hsEntityID char(32),
    primary key (hsId)
)
GO

create table saaProfese (
    saaId int identity(1, 1) not null,
    saaProfCis int,
    saaProfNazev varchar(100),
    saaKateg_cisId int,
    saaZv_cisId int,
    saaTarifStupen varchar(10),
    saaTarifTrida varchar(10),
    saaTarif float,
    saaTarifSm float,
    saaTarifPrum float,
    saaProcPrem float,
    saaS_mzv float,
    saaS_ceta float,
    saaS_smena float,
    saaS_smena2 float,
    saaS_noc float,
    saaS_zasnoc float,
    saaS_prostr float,
    saaS_prostr2 float,
    saaS_prostr3 float,
    saaS_namah float,
    saaS_ridic float,
    saaS_vysky float,
    saaS_vysky2 float,
    saaS_pausal float,
    saaS_delsm float,
    saaS_ost float,
    saaS_pohot float,
    saaS_pohot2 float,
    saaS_pohot3 float,
    primary key (saaId)
)
GO

create table sabPremRad (
    sabID int identity(1, 1) not null,
    sab_saaId int,
    sabMzPrem float,
    sabProcPrem float,
    primary key (sabID)
)
GO
create index sabPremRad_sab_saaId on sabPremRad (sab_saaId)
GO

create table pkaPracKal (
    pkaId int identity(1, 1) not null,
    pkaTPK int,
    pkaNazev varchar(100),
    pkaZakladni bit,
    pkaSmena1 float,
    pkaSmena2 float,
    pkaSmena3 float,
    pkaSmena4 float,
    pkaHod_po float,
    pkaHod_ut float,
    pkaHod_st float,
    pkaHod_ct float,
    pkaHod_pa float,
    pkaHod_so float,
    pkaHod_ne float,
    pkaZkracPD bit,
    pkaParent_pkaId int,
    primary key (pkaId)
)
GO
create unique index pkaPracKal_pkaTPK on pkaPracKal (pkaTPK)
GO

-- Day values: above 0 working hours, 0 a day off, -2 a public holiday that counts with the daily hours.
create table pkbPracRozvrh (
    pkbId int identity(1, 1) not null,
    pkb_pkaId int,
    pkb_obdId int,
    pkbParent_pkaId int,
    pkbSmena1 float,
    pkbSmena2 float,
    pkbSmena3 float,
    pkbSmena4 float,
    pkbHod_po float,
    pkbHod_ut float,
    pkbHod_st float,
    pkbHod_ct float,
    pkbHod_pa float,
    pkbHod_so float,
    pkbHod_ne float,
    pkbD01 float,
    pkbD02 float,
    pkbD03 float,
    pkbD04 float,
    pkbD05 float,
    pkbD06 float,
    pkbD07 float,
    pkbD08 float,
    pkbD09 float,
    pkbD10 float,
    pkbD11 float,
    pkbD12 float,
    pkbD13 float,
    pkbD14 float,
    pkbD15 float,
    pkbD16 float,
    pkbD17 float,
    pkbD18 float,
    pkbD19 float,
    pkbD20 float,
    pkbD21 float,
    pkbD22 float,
    pkbD23 float,
    pkbD24 float,
    pkbD25 float,
    pkbD26 float,
    pkbD27 float,
    pkbD28 float,
    pkbD29 float,
    pkbD30 float,
    pkbD31 float,
    pkbPocKd int,
    pkbPocPd int,
    pkbPocSv int,
    pkbFondPd float,
    primary key (pkbId)
)
GO
create unique index pkbPracRozvrh_month on pkbPracRozvrh (pkb_obdId, pkb_pkaId)
GO

create table pkfPlanFond (
    pkf_pkaId int not null,
    pkf_rokId int not null,
    pkfQ1FondPd float,
    pkfQ2FondPd float,
    pkfQ3FondPd float,
    pkfQ4FondPd float,
    pkfQ1FondSv float,
    pkfQ2FondSv float,
    pkfQ3FondSv float,
    pkfQ4FondSv float,
    pkfWhoCreated varchar(50),
    pkfWhenCreated datetime,
    pkfWhoUpdated varchar(50),
    pkfWhenUpdated datetime,
    primary key (pkf_pkaId, pkf_rokId)
)
GO
