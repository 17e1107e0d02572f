-- Code lists and wage codes.

create table sysTypCis (
    tcId int not null,
    tcNazev varchar(100),
    tcDruh int,
    primary key (tcId)
)
GO

create table cisCisel (
    cisId int identity(1, 1) not null,
    cis_tcId int,
    cisKod varchar(20),
    cisNumKod int,
    cisNumVal float,
    cisUsrKod varchar(20),
    cisPopis varchar(255),
    cisNote varchar(255),
    cisPouzit bit,
    cisPristup int,
    cisObdobiOd int,
    cisObdobiDo int,
    primary key (cisId)
)
GO
create index cisCisel_cis_tcId_cisNumKod on cisCisel (cis_tcId, cisNumKod)
GO

create table cisZpusZdan (
    zpzId int not null,
    zpzNazev varchar(100),
    primary key (zpzId)
)
GO

create table tzucMezd (
    tucRadek int not null,
    tucNazev varchar(100),
    tucPlatnostOd datetime,
    tucPlatnostDo datetime,
    primary key (tucRadek)
)
GO

create table mdkodZVP (
    mdkodId int not null,
    mdkodKod varchar(5),
    mdkodNazev varchar(100),
    mdkodTyp int,
    mdkodTrid int,
    mdkodPlati bit,
    mdkodPlatnostOd datetime,
    mdkodPlatnostDo datetime,
    mdkodFond_cisId int,
    mdkodVypocet_cisId int,
    mdkodVypocetFilter varchar(50),
    mdkodProcVyp float,
    mdkodZuct_cisId int,
    mdkod_zpzId int,
    mdkod_tucId int,
    mdkodPrumPu bit,
    mdkodKontoPd bit,
    mdkodPodily bit,
    mdkodExekuce bit,
    mdkodVzp bit,
    mdkodSoz bit,
    mdkodDuchP bit,
    mdkodSysDoplMinMzda bit,
    mdkodSysDoplTarif bit,
    mdkodSysDoplZaskol bit,
    mdkodSysDoplPrum bit,
    mdkodSysVypocet int,
    mdkodSysProcVyp float,
    mdkodKl_profese bit,
    mdkodKl_dluh bit,
    mdkodKl_dny int,
    mdkodKl_hod int,
    mdkodKl_hodN int,
    mdkodKl_pen int,
    mdkodKl_vyp int,
    mdkodKl_zakazka int,
    mdkodKl_oddo int,
    mdkodKl_typND int,
    mdkodKl_prummd int,
    mdkodKl_doruc int,
    mdkodKl_splatka int,
    mdkodKl_splatkaM int,
    mdkodKl_poplatek int,
    mdkodKl_zvprisp int,
    mdkodKl_odes int,
    mdkodKl_KDM int,
    mdkodKl_kdmTyp varchar(5),
    mdkodKl_Zobraz int,
    mdkodKl_Ucto int,
    mdkodZmKod bit,
    mdkodZmNazev bit,
    mdkodZmFond bit,
    mdkodZmVypoc bit,
    mdkodZmProc bit,
    mdkodZmZuct bit,
    mdkodZmPrum bit,
    mdkodZmKontoPd bit,
    mdkodZmPodily bit,
    mdkodZmExekuce bit,
    mdkodZmSOZ bit,
    mdkodZmVZP bit,
    mdkodZmDan bit,
    primary key (mdkodId)
)
GO

create table cisBanka (
    banId int identity(1, 1) not null,
    banKod varchar(4),
    banNazev varchar(100),
    banSwift varchar(11),
    banBanis varchar(20),
    banKodZnak varchar(10),
    primary key (banId)
)
GO

create table cisZem (
    czemKod varchar(2) not null,
    czemKodA3 varchar(3),
    czemKodN varchar(3),
    czemPouzit bit,
    czemZkrNazev varchar(100),
    czemNazev varchar(100),
    primary key (czemKod)
)
GO

create table cisCZEM ( -- countries by the standard of 2025, read from a file
    czemId int identity(1, 1) not null,
    czemKodN3 varchar(10),
    czemKodA2 varchar(10),
    czemKodA3 varchar(10),
    czemNazev varchar(255),
    czemNazevZkrac varchar(255),
    czemNazevA varchar(255),
    czemNazevAZkrac varchar(255),
    czemPouzit bit,
    primary key (czemId)
)
GO

create table cisKzam (
    kzamKod varchar(10) not null,
    kzamNazev varchar(255),
    kzamUroven int,
    kzamParent varchar(10),
    kzamPouzit bit,
    primary key (kzamKod)
)
GO

create table cisIcse (
    icseKod int not null,
    icseNazev varchar(100),
    primary key (icseKod)
)
GO

create table cisSkolZam (
    ckspKod varchar(10) not null,
    ckspNazev varchar(100),
    primary key (ckspKod)
)
GO

create table cisKkov (
    kkovId int not null,
    kkovNazev varchar(255),
    kkovVzd varchar(10),
    primary key (kkovId)
)
GO

create table cisNuts (
    nutsKod varchar(10) not null,
    nutsUzemi varchar(100),
    primary key (nutsKod)
)
GO

create table cisOkec (
    okecId varchar(10) not null,
    okecNazev varchar(255),
    primary key (okecId)
)
GO

create table cisPForm (
    pfmId int not null,
    pfmNazev varchar(255),
    primary key (pfmId)
)
GO

create table cisFinKont (
    fikId int not null,
    fikNazev varchar(100),
    primary key (fikId)
)
GO

create table cisPsc (
    pscKod varchar(5) not null,
    pscPosta varchar(100),
    pscOkresNazev varchar(100),
    pscOkresKod varchar(10),
    primary key (pscKod)
)
GO
