-- Tables that the screens of persons and employments read or clear; the packages that own them fill them.

create table pOrgStructure (
    posId int identity(1, 1) not null,
    posParent_posId int,
    posCode varchar(20),
    posName varchar(100),
    pos_hsId int,
    posVedouci_kdoId int,
    posZastupce_kdoId int,
    posFrom datetime,
    posTo datetime,
    primary key (posId)
)
GO

create table pInfo (
    pinId int not null,
    pin_picId int,
    pin_tsId int,
    pinCode varchar(20),
    pinName varchar(100),
    pinType_tcId int,
    pinType2_tcId int,
    primary key (pinId)
)
GO

create table pZpusobEvid (
    zpeId int identity(1, 1) not null,
    zpe_kdoId int,
    zpe_zpoId int,
    zpeKdo_eitId char(32),
    zpeZpu_eitId char(32),
    zpeDate1 datetime,
    zpeDate2 datetime,
    zpeDate3 datetime,
    zpeDtAkce datetime,
    zpeStav char(1),
    zpeZkForma_cisId int,
    zpeZkouska_cisId int,
    zpeZnamka varchar(20),
    zpeText1 varchar(255),
    zpeText2 varchar(255),
    zpeBezPozadavku bit,
    zpeArchiv bit,
    zpeWhenCreated datetime,
    zpeWhoCreated varchar(50),
    zpeWhenUpdated datetime,
    zpeWhoUpdated varchar(50),
    primary key (zpeId)
)
GO
create index pZpusobEvid_zpe_kdoId on pZpusobEvid (zpe_kdoId)
GO

create table pZpusobObj (
    zpoId int identity(1, 1) not null,
    zpo_zpoId int,
    zpo_kdoId int,
    zpoKdo_eitId char(32),
    zpoZpu_eitId char(32),
    zpoKOE_pinId int,
    zpoCisObj varchar(50),
    zpoKodObj varchar(50),
    zpoNazev varchar(255),
    zpoDodavatelId varchar(32),
    zpoTypIntExt varchar(1),
    zpoZpOrg_cisId int,
    zpoZkForma_cisId int,
    zpoZkouska_cisId int,
    zpoZnamka varchar(20),
    zpoMisto varchar(255),
    zpoOsoba varchar(255),
    zpoDate1 datetime,
    zpoDate2 datetime,
    zpoCena1 float,
    zpoCena2 float,
    zpoDotaceHod float,
    zpoText1 varchar(255),
    zpoText2 varchar(255),
    zpoNote varchar(1000),
    zpoArchiv bit,
    zpoWhenCreated datetime,
    zpoWhoCreated varchar(50),
    zpoWhenUpdated datetime,
    zpoWhoUpdated varchar(50),
    primary key (zpoId)
)
GO
create index pZpusobObj_zpo_kdoId on pZpusobObj (zpo_kdoId)
GO

create table pEtchMesSazby ( -- standing rates that a requested change will bring
    etmsID int identity(1, 1) not null,
    etms_etchId int,
    etms_mdkodID int,
    etmsSkupPraci varchar(10),
    etmsTarifStupen varchar(10),
    etmsTarifTrida varchar(10),
    etmsProcento float,
    etmsSazbaHod float,
    etmsSazbaMes float,
    etmsParametr bit,
    primary key (etmsID)
)
GO
create index pEtchMesSazby_etms_etchId on pEtchMesSazby (etms_etchId)
GO

create table ifsParams ( -- what an outside accounting system gets from which payroll value
    ifsId int not null,
    ifsParamType varchar(1),
    ifsItem varchar(50),
    ifsPMItem varchar(255),
    ifsPMItemType varchar(1),
    ifsStrana int,
    primary key (ifsId)
)
GO

create table ie_data_line_tab (
    schema_id varchar(30)
)
GO

create table ssznempri ( -- electronic annexes to sickness documents
    nempriId int identity(1, 1) not null,
    nempri_kdoId int,
    nempri_kdaId int,
    nempri_obdId int,
    nempri_eipId int,
    nempri_vpnCisDokl int,
    primary key (nempriId)
)
GO
