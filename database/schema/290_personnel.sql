-- Tables of the personnel package that persons and employments refer to.

create table pWorkPlace (
    pwpId int identity(1, 1) not null,
    pwp_eitID char(32),
    pwp_saaId int,
    pwp_kzamKod varchar(10),
    pwp_kkovId int,
    pwpCode varchar(20),
    pwpName varchar(100),
    pwpDesc varchar(1000),
    pwpNote varchar(1000),
    pwpFrom datetime,
    pwpTo datetime,
    pwpManager bit,
    pwpNonEvid bit,
    pwpRisk_cisID int,
    pwpShift_cisID int,
    pwpTarif float,
    pwpWorkLoad float,
    pwpPlanCosts float,
    pwpPlanCount float,
    primary key (pwpId)
)
GO

create table pEmtChanges (
    etchID int identity(1, 1) not null,
    etch_etchID int,
    etch_kdoId int,
    etch_kdaId int,
    etch_stsId int,
    etch_ttpId int,
    etch_nrgId int,
    etch_dotnId int,
    etch_statId int,
    etch_pkaId int,
    etch_posId int,
    etch_pwpId int,
    etch_saaId int,
    etchHs_hsId int,
    etchType int,
    etchDocNo varchar(50),
    etchDesc varchar(1000),
    etchNote varchar(1000),
    etchText1 varchar(255),
    etchText2 varchar(255),
    etchText3 varchar(255),
    etchText4 varchar(255),
    etchPlace varchar(100),
    etchPlace_adrId int,
    etchDate datetime,
    etchSysDate datetime,
    etchCheckedDate datetime,
    etchSignDate datetime,
    etchContractDate datetime,
    etchRealizedDate datetime,
    etchTestPeriodEnd datetime,
    etchDatKonPV datetime,
    etchDotationDate datetime,
    etchDotation bit,
    etchDotationSum float,
    etchPdRozvrh float,
    etchPdSkut float,
    etchPdZakon float,
    etchPdDruh_cisId int,
    etchEsDruh_cisId int,
    etchPPVDoba_cisId int,
    etchPPVDruh_cisId int,
    etchRPVDuvod_cisId int,
    etchRPVProc_cisId int,
    etchSmeny_cisId int,
    primary key (etchID)
)
GO
create index pEmtChanges_etch_kdoId on pEmtChanges (etch_kdoId)
GO

create table pInfo2Entity (
    pieID int identity(1, 1) not null,
    pie_pinId int,
    pie_kdoId int,
    pie_subId int,
    pie_czemKod varchar(2),
    pieType_cisId int,
    pieType2_cisId int,
    pieDocNo varchar(50),
    pieName varchar(100),
    pieDesc varchar(1000),
    pieDateFrom datetime,
    pieDateTo datetime,
    pieDate2 datetime,
    pieDuration float,
    piePrice float,
    piePrice2 float,
    pieDefault bit,
    primary key (pieID)
)
GO
create index pInfo2Entity_pie_kdoId on pInfo2Entity (pie_kdoId)
GO

create table pHistory (
    pphID int identity(1, 1) not null,
    pph_kdoId int,
    pph_kdaId int,
    pph_etchId int,
    pph_tcId int,
    pph_cisId int,
    pphType int,
    pphDate1 datetime,
    pphDate2 datetime,
    pphEmployer varchar(255),
    pphHsCode varchar(20),
    pphHsName varchar(100),
    pphProfCode varchar(20),
    pphProfName varchar(100),
    pphPPVDoba_cisID int,
    pphPPVDruh_cisID int,
    pphRPVDuvod_cisID int,
    pphRPVProc_cisID int,
    pphSalary float,
    pphTarif float,
    pphDesc varchar(1000),
    pphText varchar(1000),
    primary key (pphID)
)
GO
create index pHistory_pph_kdoId on pHistory (pph_kdoId)
GO
