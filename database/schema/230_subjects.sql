-- The organisation and everybody it deals with.

-- One row.
create table sysOrganiz (
    orgId int identity(1, 1) not null,
    orgNazev varchar(255),
    orgZkracNazev varchar(50),
    orgNazevP varchar(255), -- of the whole enterprise, where plants are processed centrally
    orgZkracNazevP varchar(50),
    orgZapisOR varchar(255),
    orgPPZ varchar(10),
    orgVOJ varchar(10),
    orgICO varchar(10),
    orgDIC varchar(15),
    orgVydalIC_czemKod varchar(2),
    orgCZNACEKod varchar(10),
    orgVariabilni varchar(20),
    orgOSSZKod varchar(10),
    orgOSSZNazev varchar(100),
    orgUFOKod varchar(10),
    orgUFONazev varchar(100),
    orgUFOOprPrijmeni varchar(50),
    orgUFOOprJmeno varchar(50),
    orgUFOOprVztahKPO varchar(100),
    orgKrajUPKod varchar(10),
    orgKrajUPKontakt_kdoId int,
    org_okecId varchar(10),
    org_fikId int,
    org_pfmId int,
    orgKolSml_cisId int,
    orgSpecPravSkut_cisId int,
    orgDatSpecPravSkut datetime,
    orgAkce int,
    orgLogo varbinary(max),
    primary key (orgId)
)
GO

create table sysTypSubj (
    tsId int not null,
    tsNazev varchar(100),
    primary key (tsId)
)
GO

create table cisSubject (
    subId int identity(1, 1) not null,
    sub_tsId int,
    sub_kdoId int,
    sub_cisId int,
    sub_pperId varchar(50),
    subNazev varchar(255),
    subZkracNazev varchar(50),
    subPojKod varchar(20),
    subICO varchar(10),
    subDIC varchar(15),
    subHromPl bit,
    subImage varbinary(max),
    primary key (subId)
)
GO
create index cisSubject_sub_tsId on cisSubject (sub_tsId)
GO
create index cisSubject_sub_kdoId on cisSubject (sub_kdoId)
GO

create table cisAdresy (
    adrId int identity(1, 1) not null,
    adr_subId int,
    adrPopis varchar(100),
    adrUlice varchar(100),
    adrCisloPopis varchar(10),
    adrCisloOrient varchar(10),
    adrCislo varchar(21), -- both, with a slash between
    adrCast varchar(100),
    adrMisto varchar(100),
    adr_pscKod varchar(5),
    adr_czemKod varchar(2),
    adr_nutsKod varchar(10),
    adrKodZUJ varchar(10),
    adrRUIAN varchar(20),
    adrIDDS varchar(20),
    adrTel varchar(50),
    adrLinka varchar(20),
    adrMobil varchar(50),
    adrFax varchar(50),
    adrEmail varchar(100),
    adrOsoba varchar(100),
    adrKontakt bit,
    adrDefault bit,
    adrVlastnik bit,
    adrRezidence bit,
    adrCizinecCR bit,
    primary key (adrId)
)
GO
create index cisAdresy_adr_subId on cisAdresy (adr_subId)
GO

create table cisUcet (
    cucId int identity(1, 1) not null,
    cuc_subId int,
    cuc_banId int,
    cucUcet1 varchar(6),
    cucUcet2 varchar(10),
    cucIBAN varchar(34),
    cucVariabilni varchar(10),
    cucKonstantni varchar(4),
    cucSpecificky varchar(10),
    cucDruhPlatce_cisId int,
    cucDefault bit,
    cucVlastnik bit,
    cucPopis varchar(100),
    primary key (cucId)
)
GO
create index cisUcet_cuc_subId on cisUcet (cuc_subId)
GO

create table pStatutZast (
    statId int identity(1, 1) not null,
    statCode varchar(20),
    statName varchar(100),
    statFunction varchar(100),
    statName2 varchar(100),
    statFunction2 varchar(100),
    statValid bit,
    primary key (statId)
)
GO
