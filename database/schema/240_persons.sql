-- Persons, employments and what holds for them over months.

-- 0 candidate, 1 employee, 2 former employee, 3 other, 4 with an agreement, 5 from an agency, 6 cooperating, 7 and 8 formerly so. Those of 1, 3 and 4 can be employed.
create table pPersonStatus (
    ppsId int not null,
    ppsCode varchar(20),
    ppsName varchar(50),
    primary key (ppsId)
)
GO

create table kdOsoba (
    kdoId int not null,
    kdoEntityID char(32),
    kdoOsCis int,
    kdoOsCis_old int,
    kdoPrijmeni varchar(50),
    kdoJmeno varchar(50),
    kdoRodJmeno varchar(50),
    kdoPrijmeniDalsi varchar(50),
    kdoTitul varchar(20),
    kdoTitulZa varchar(20),
    kdoInternalName varchar(150),
    kdoNickName varchar(50),
    kdoDatNar datetime,
    kdoRodMisto varchar(100),
    kdoRodCislo varchar(10),
    kdoPohlavi varchar(1),
    kdo_czemKod varchar(2),
    kdoRodStat_czemKod varchar(2),
    kdoNarod_cisId int,
    kdoRodStav_cisId int,
    kdoVojak bit,
    kdoVzdelani_cisId int,
    kdo_kkovId int,
    kdoOborVzdelani varchar(50),
    kdoManRC varchar(10),
    kdoManJm varchar(100),
    kdoManRodJm varchar(50),
    kdoManDatNar datetime,
    kdoManVyzivujeDeti bit,
    kdoDuchDeti int,
    kdoOsobExM int,
    kdoOsobCelk int,
    kdoOsam bit,
    kdoExekuceVic int,
    kdoOdbory_subId int,
    kdoUsekOdboru varchar(20),
    kdoMobilePhone varchar(50),
    kdoJobPhone varchar(50),
    kdoJobFax varchar(50),
    kdoJobEmail varchar(100),
    kdoVPEmail varchar(100),
    kdoVPSend bit,
    kdoHeslo4PDF varchar(255),
    kdoPTCislo varchar(50),
    kdoPT_pieId int,
    kdoOPCislo varchar(50),
    kdoOPPlatn datetime,
    kdoCPCislo varchar(50),
    kdoCPPlatn datetime,
    kdo_ppsId int,
    kdoZvVzp_cisId int,
    kdoZvSoz_cisId int,
    kdoVztahPpd_cisId int,
    kdoOsobaID varchar(50),
    kdoCisloZP_subId int,
    kdoRodCisZp varchar(20),
    kdoCisloPojSZ varchar(20),
    kdoCisloCiziPoj varchar(50),
    kdoSlevaSozKod varchar(10),
    kdoDanRez_czemkod varchar(2),
    kdoDIC varchar(20),
    kdoTypDanIdent varchar(10),
    kdoOdpZak float,
    kdoOdpUrok float,
    kdoKontOsoba bit,
    kdoArchiv bit not null default 0,
    kdoNote varchar(1000),
    kdoLikes varchar(1000),
    kdoDislikes varchar(1000),
    kdoFoto varbinary(max),
    kdoWhenCreated datetime,
    kdoWhoCreated varchar(50),
    kdoWhenUpdated datetime,
    kdoWhoUpdated varchar(50),
    primary key (kdoId)
)
GO
create index kdOsoba_kdoEntityID on kdOsoba (kdoEntityID)
GO
create index kdOsoba_kdoInternalName on kdOsoba (kdoInternalName, kdoEntityID)
GO
create index kdOsoba_kdoOsCis on kdOsoba (kdoOsCis, kdoEntityID)
GO

create table kdaPracPom (
    kdaId int identity(1, 1) not null,
    kdaEntityID char(32),
    kda_kdoId int,
    kdaCisPrac int,
    kdaCisPrac_old int,
    kdaCisKarty varchar(20),
    kdaPozn varchar(255),
    kdaPrimarniPP bit,
    kdaArchiv bit not null default 0,
    kdaBezPPV bit,
    kdaPrvniPPV bit,
    kdaKlVyber bit,
    kdaPpvID varchar(50),
    kdaDatVZPV datetime,
    kdaDatKonPV datetime,
    kdaDatVznikPoj datetime,
    kdaDatKonZD datetime,
    kdaDobaZamP int,
    kdaDobaPraxe int,
    kdaPPVDruh_cisId int,
    kdaPPVDoba_cisId int,
    kdaEsDruh_cisId int,
    kdaSkupPrac_cisId int,
    kdaRPVduvod_cisId int,
    kdaSmeny_cisId int,
    kdaPdDruh_cisId int,
    kdaFunkce_cisId int,
    kdaDruhCinSoz_cisId int,
    kda_icseKod int,
    kda_kzamKod varchar(10),
    kda_ckspKod varchar(10),
    kdaPracoviste_adrId int,
    kdaMisto varchar(100),
    kda_pkaId int,
    kda_pwpId int,
    kda_posId int,
    kdaHs_hsId int,
    kda_saaId int,
    kdaAgentura_subId int,
    kdaVS varchar(20),
    kdaZakazka varchar(20),
    kdaPremieSk int,
    kdaStatDotace bit,
    kdaVedouci bit,
    kdaPdRozvrh float,
    kdaPdSkut float,
    kdaPdZakon float,
    kdaPrumPracDoba float,
    kdaLimitHod float,
    kdaFlexiFond float,
    kdaTarif float,
    kdaDatZmPd datetime,
    kdaZmeZakPd float,
    kdaZmeSkutPd float,
    kdaZmePdRozvrh float,
    kdaZMR bit,
    kdaRiziko int,
    kdaPrumerPPU float,
    kdaPredPPU float,
    kdaPravPPU float,
    kdaPrumerNp float,
    kdaPredNP float,
    kdaPravNp float,
    kdaPrumerOCR float,
    kdaPredOCR float,
    kdaPravOCR float,
    kdaPrumMdNp float,
    kdaPrumMdVp float,
    kdaPrumMdZm float,
    kdaPrumTPDQ float,
    kdaDatZroND datetime,
    kdaDatZroPpu datetime,
    kdaPdOdprac float,
    kdaHodOdprac float,
    kdaHodQ float,
    kdaPenZ float,
    kdaPenRok float,
    kdaPenPR float,
    kdaPenQ1 float,
    kdaPenQ2 float,
    kdaPenQ3 float,
    kdaPenQ4 float,
    kdaDovPocTydnu float,
    kdaDovNarok float,
    kdaDovNezkr float,
    kdaDovNezkrDalsi float,
    kdaDovBez float,
    kdaDovMin float,
    kdaDovMinPd float,
    kdaDovDodat float,
    kdaDovDalsi float,
    kdaDovVybBez float,
    kdaDovVybMin float,
    kdaDovVybMinPd float,
    kdaDovVybDodat float,
    kdaDovVybDalsi float,
    kdaDovOdprD float,
    kdaDovNezD float,
    kdaDovVazD float,
    kdaDovRokKd float,
    kdaDovRokTPD float,
    kdaDovAbsD float,
    kdaDovAbsH float,
    kdaDovKracA float,
    kdaDovKracD float,
    kdaDovKracO float,
    kdaDovKracV float,
    kdaDovKracEN float,
    kdaDovKracEV float,
    kdaDovKrAbs float,
    kdaDovKrOml float,
    kdaDovKrVaz float,
    kdaRekVolnoBezne float,
    kdaRekVolnoDalsi float,
    kdaRekVybVolno float,
    kdaWhenCreated datetime,
    kdaWhoCreated varchar(50),
    kdaWhenUpdated datetime,
    kdaWhoUpdated varchar(50),
    primary key (kdaId)
)
GO
create index kdaPracPom_kda_kdoId on kdaPracPom (kda_kdoId)
GO
create index kdaPracPom_kdaEntityID on kdaPracPom (kdaEntityID)
GO
create index kdaPracPom_kdaCisPrac on kdaPracPom (kdaCisPrac, kdaEntityID)
GO

create table kdMesSazby (
    kdmId int identity(1, 1) not null,
    kdm_kdaId int,
    kdm_mdkodId int,
    kdmSazbaHod float,
    kdmSazbaMes float,
    kdmProcento float,
    kdmParametr bit,
    kdmDatZac datetime,
    kdmDatKonec datetime,
    kdmTarifTrida varchar(10),
    kdmTarifStupen varchar(10),
    kdmSkupPraci varchar(10),
    kdmStanoveno datetime,
    kdmUkazatel1 float,
    kdmUkazatel2 float,
    kdmUkazatel3 float,
    kdmZmeKdo varchar(50),
    kdmZmeKdy datetime,
    primary key (kdmId)
)
GO
create index kdMesSazby_kdm_kdaId on kdMesSazby (kdm_kdaId)
GO

create table kdcKdZmeny (
    kdcId int identity(1, 1) not null,
    kdc_tcId int,
    kdc_cisId int,
    kdc_kdoId int,
    kdc_kdaId int,
    kdc_kddId int,
    kdcDatumOd datetime,
    kdcDatumDo datetime,
    kdcPopis varchar(255),
    primary key (kdcId)
)
GO
create index kdcKdZmeny_kdc_kdoId on kdcKdZmeny (kdc_kdoId)
GO
create index kdcKdZmeny_kdc_kdaId on kdcKdZmeny (kdc_kdaId)
GO

create table kddRodPrisl (
    kddId int identity(1, 1) not null,
    kdd_kdoId int,
    kddTypOsoby_cisId int,
    kddInternalName varchar(150),
    kddPrijmeni varchar(50),
    kddJmeno varchar(50),
    kddRodJm varchar(50),
    kddRC varchar(10),
    kddDatNar datetime,
    kddVyzivovane bit,
    kddInvalida bit,
    kddPoradi int,
    kddUplatnitOd datetime,
    kddUplatnitDo datetime,
    kddKlDan_cisId int,
    primary key (kddId)
)
GO
create index kddRodPrisl_kdd_kdoId on kddRodPrisl (kdd_kdoId)
GO

create table kdzDetiZdan (
    kdz_kddId int not null,
    kdz_RokId int not null,
    kdzKl_danD1 bit,
    kdzKl_danD2 bit,
    kdzKl_danD3 bit,
    kdzKl_danD4 bit,
    kdzKl_danD5 bit,
    kdzKl_danD6 bit,
    kdzKl_danD7 bit,
    kdzKl_danD8 bit,
    kdzKl_danD9 bit,
    kdzKl_danD10 bit,
    kdzKl_danD11 bit,
    kdzKl_danD12 bit,
    kdzOdp_danD1 float,
    kdzOdp_danD2 float,
    kdzOdp_danD3 float,
    kdzOdp_danD4 float,
    kdzOdp_danD5 float,
    kdzOdp_danD6 float,
    kdzOdp_danD7 float,
    kdzOdp_danD8 float,
    kdzOdp_danD9 float,
    kdzOdp_danD10 float,
    kdzOdp_danD11 float,
    kdzOdp_danD12 float,
    primary key (kdz_kddId, kdz_RokId)
)
GO

create table kdZmenyPoj (
    kdzpId int identity(1, 1) not null,
    kdzp_kdoId int,
    kdzpCisloZP_subId int,
    kdzpKodVzp_cisId int,
    kdzpCisPoj varchar(20),
    kdzpDatOd datetime,
    kdzpKOdeslani bit,
    kdzpOdeslano bit,
    kdzpDtOdeslani datetime,
    kdzpPozn varchar(255),
    primary key (kdzpId)
)
GO
create index kdZmenyPoj_kdzp_kdoId on kdZmenyPoj (kdzp_kdoId)
GO

create table kdSrazky (
    kdsId int identity(1, 1) not null,
    kds_kdoId int,
    kds_mdkodId int,
    kdsDatZac datetime,
    kdsDatKonec datetime,
    kdsDatDoruc datetime,
    kdsDoklad varchar(50),
    kdsNote varchar(255),
    kdsZvPrisp_cisId int,
    kdsDluh float,
    kdsPocet float,
    kdsSplatka float,
    kdsSplatkaM float,
    kdsNesrazet bit,
    kdsNeodesilat bit,
    kdsPoplatek bit,
    kdsZrusit bit,
    kdsZpOdes_cisId int,
    kds_subId int,
    kds_cucId int,
    kds_adrId int,
    kdsPrisp_cucId int,
    kdsEvidCis1 varchar(50),
    kdsEvidCis2 varchar(50),
    kdsCisloDavky int,
    kdsZmeKdo varchar(50),
    kdsZmeKdy datetime,
    primary key (kdsId)
)
GO
create index kdSrazky_kds_kdoId on kdSrazky (kds_kdoId)
GO

-- The last kdoId ever given: what refers to a deleted person must never meet another one.

create table kdOsobaId (
    kdiLast int not null
)
GO
insert into kdOsobaId (kdiLast) values (0)
GO
