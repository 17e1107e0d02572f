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
    ifsPMItemType int,
    ifsStrana int,
    primary key (ifsId)
)
GO

-- The outside system reads these by itself, and leaves its own lines here: companies, ways of payment. Their columns are its own.
create table ie_execute_batch_tab (
    EXECUTE_BATCH_ID int not null,
    IS_IMPORT varchar(5),
    CREATED_DATE datetime,
    DESCRIPTION varchar(200),
    ROWSTATE varchar(20),
    NEXT_LINE_ID int,
    ERROR_FATAL varchar(5),
    FORCE_COMMIT varchar(5),
    SYSTEM_ID varchar(50),
    ROWVERSION datetime,
    AUTOEXECUTE_TIME datetime,
    primary key (EXECUTE_BATCH_ID)
)
GO

create table ie_data_line_tab (
    EXECUTE_BATCH_ID int,
    LINE_ID int,
    IE_DATA_LINE_STATUS varchar(20),
    SCHEMA_ID varchar(30),
    ROWVERSION datetime,
    PART_NO int,
    MASTER_ID int,
    S1 varchar(2000), S2 varchar(2000), S3 varchar(2000), S4 varchar(2000), S5 varchar(2000),
    S6 varchar(2000), S7 varchar(2000), S8 varchar(2000), S9 varchar(2000), S10 varchar(2000),
    S11 varchar(2000), S12 varchar(2000), S13 varchar(2000), S14 varchar(2000), S15 varchar(2000),
    S16 varchar(2000), S17 varchar(2000), S18 varchar(2000), S19 varchar(2000), S20 varchar(2000),
    S21 varchar(2000), S22 varchar(2000), S23 varchar(2000), S24 varchar(2000), S25 varchar(2000),
    S26 varchar(2000), S27 varchar(2000), S28 varchar(2000), S29 varchar(2000), S30 varchar(2000),
    S31 varchar(2000), S32 varchar(2000), S33 varchar(2000), S34 varchar(2000), S35 varchar(2000),
    S36 varchar(2000), S37 varchar(2000), S38 varchar(2000), S39 varchar(2000), S40 varchar(2000),
    S41 varchar(2000), S42 varchar(2000), S43 varchar(2000), S44 varchar(2000), S45 varchar(2000),
    S46 varchar(2000), S47 varchar(2000), S48 varchar(2000), S49 varchar(2000), S50 varchar(2000),
    S51 varchar(2000), S52 varchar(2000), S53 varchar(2000), S54 varchar(2000), S55 varchar(2000),
    S56 varchar(2000), S57 varchar(2000), S58 varchar(2000), S59 varchar(2000), S60 varchar(2000),
    S61 varchar(2000), S62 varchar(2000), S63 varchar(2000), S64 varchar(2000), S65 varchar(2000),
    S66 varchar(2000), S67 varchar(2000), S68 varchar(2000), S69 varchar(2000), S70 varchar(2000),
    S71 varchar(2000), S72 varchar(2000), S73 varchar(2000), S74 varchar(2000), S75 varchar(2000),
    S76 varchar(2000), S77 varchar(2000), S78 varchar(2000), S79 varchar(2000), S80 varchar(2000),
    S81 varchar(2000), S82 varchar(2000), S83 varchar(2000), S84 varchar(2000), S85 varchar(2000),
    S86 varchar(2000), S87 varchar(2000), S88 varchar(2000), S89 varchar(2000), S90 varchar(2000),
    S91 varchar(2000), S92 varchar(2000), S93 varchar(2000), S94 varchar(2000), S95 varchar(2000),
    S96 varchar(2000), S97 varchar(2000), S98 varchar(2000), S99 varchar(2000), S100 varchar(2000),
    N1 float, N2 float, N3 float, N4 float, N5 float,
    N6 float, N7 float, N8 float, N9 float, N10 float,
    N11 float, N12 float, N13 float, N14 float, N15 float,
    N16 float, N17 float, N18 float, N19 float, N20 float,
    N21 float, N22 float, N23 float, N24 float, N25 float,
    N26 float, N27 float, N28 float, N29 float, N30 float,
    N31 float, N32 float, N33 float, N34 float, N35 float,
    N36 float, N37 float, N38 float, N39 float, N40 float,
    N41 float, N42 float, N43 float, N44 float, N45 float,
    N46 float, N47 float, N48 float, N49 float, N50 float,
    D1 datetime, D2 datetime, D3 datetime, D4 datetime, D5 datetime,
    D6 datetime, D7 datetime, D8 datetime, D9 datetime, D10 datetime,
    D11 datetime, D12 datetime, D13 datetime, D14 datetime, D15 datetime,
    D16 datetime, D17 datetime, D18 datetime, D19 datetime, D20 datetime,
    D21 datetime, D22 datetime, D23 datetime, D24 datetime, D25 datetime,
    D26 datetime, D27 datetime, D28 datetime, D29 datetime, D30 datetime,
    D31 datetime, D32 datetime, D33 datetime, D34 datetime, D35 datetime,
    D36 datetime, D37 datetime, D38 datetime, D39 datetime, D40 datetime,
    D41 datetime, D42 datetime, D43 datetime, D44 datetime, D45 datetime,
    D46 datetime, D47 datetime, D48 datetime, D49 datetime, D50 datetime
)
GO
create index ie_data_line_tab_EXECUTE_BATCH_ID on ie_data_line_tab (EXECUTE_BATCH_ID)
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
