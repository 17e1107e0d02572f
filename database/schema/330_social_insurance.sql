-- What social security is told.

create table sszPrihlOdhl ( -- beginnings and ends of employments, and their changes
    sszId int identity(1, 1) not null,
    ssz_kdoId int,
    ssz_kdaId int,
    ssz_obdId int,
    ssz_eipId int,
    sszKOdeslani bit,
    sszTyp varchar(2),
    sszVerze int,
    sszCorrect bit,
    sszAkce int,
    sszDtAkce datetime,
    sszOpravaDne datetime,
    sszOkres varchar(10),
    sszOkresNazev varchar(100),
    sszRodCislo varchar(20),
    sszPrijmeni varchar(50),
    sszPrijmeniDalsi varchar(50),
    sszJmeno varchar(50),
    sszTitul varchar(50),
    sszDatNar datetime,
    sszRodJmeno varchar(50),
    sszRodMisto varchar(100),
    sszPohlavi varchar(1),
    sszStObcan varchar(2),
    sszAdrUlice varchar(100),
    sszAdrCislo varchar(20),
    sszAdrPsc varchar(10),
    sszAdrMisto varchar(100),
    sszAdrPosta varchar(100),
    sszAdrStat varchar(2),
    sszAdrUliceCR varchar(100),
    sszAdrCisloCR varchar(20),
    sszAdrPscCR varchar(10),
    sszAdrMistoCR varchar(100),
    sszAdrPostaCR varchar(100),
    sszAdrUliceK varchar(100),
    sszAdrCisloK varchar(20),
    sszAdrPscK varchar(10),
    sszAdrMistoK varchar(100),
    sszAdrPostaK varchar(100),
    sszAdrStatK varchar(2),
    sszOrgVS varchar(20),
    sszNovyVS varchar(20),
    sszOrgIC varchar(20),
    sszOrgNazev varchar(255),
    sszDatVzPV datetime,
    sszDatVznikPoj datetime,
    sszDatKonPV datetime,
    sszDruhCinn varchar(10),
    sszMistoCinn varchar(2),
    sszZMR bit,
    sszCiziPojSpecif varchar(1),
    sszCiziPojNazev varchar(255),
    sszCiziPojAdrUlice varchar(100),
    sszCiziPojAdrCislo varchar(20),
    sszCiziPojAdrPsc varchar(10),
    sszCiziPojAdrMisto varchar(100),
    sszCiziPojAdrStat varchar(2),
    sszCiziPojCisPoj varchar(50),
    sszDuchDruh varchar(1),
    sszDuchDat datetime,
    sszJinePojKodZP varchar(10),
    sszJinePojNazevM varchar(255),
    sszJinePojNazevA varchar(255),
    sszNezamProcNe int,
    sszNezamDruhZam int,
    sszNezamDuvodRPV int,
    sszNezamPrumMesC float,
    sszNezamOdstupneAno bit,
    sszNezamOdstupneVse bit,
    sszNezamOdstupne1 float,
    sszNezamOdstupne2 float,
    sszNezamDuchPoj1Od datetime, sszNezamDuchPoj1Do datetime,
    sszNezamDuchPoj2Od datetime, sszNezamDuchPoj2Do datetime,
    sszNezamDuchPoj3Od datetime, sszNezamDuchPoj3Do datetime,
    sszNezamDuchPoj4Od datetime, sszNezamDuchPoj4Do datetime,
    sszNezamDuchPoj5Od datetime, sszNezamDuchPoj5Do datetime,
    sszNezamDuchPoj6Od datetime, sszNezamDuchPoj6Do datetime,
    sszNezamDuchPoj7Od datetime, sszNezamDuchPoj7Do datetime,
    sszNezamDuchPoj8Od datetime, sszNezamDuchPoj8Do datetime,
    sszNezamDuchPoj9Od datetime, sszNezamDuchPoj9Do datetime,
    sszNezamDuchPoj10Od datetime, sszNezamDuchPoj10Do datetime,
    sszNezamDuchPoj11Od datetime, sszNezamDuchPoj11Do datetime,
    sszNezamDuchPoj12Od datetime, sszNezamDuchPoj12Do datetime,
    primary key (sszId)
)
GO
create index sszPrihlOdhl_ssz_kdaId on sszPrihlOdhl (ssz_kdaId)
GO

create table sszPVPoj ( -- the month's overview of premiums
    pvpojId int identity(1, 1) not null,
    pvpoj_obdId int,
    pvpoj_eipId int,
    pvpojKOdeslani bit,
    pvpojCorrect bit,
    pvpojTyp varchar(1), -- N regular, Z corrects another one, S cancels it
    pvpojVerze varchar(10),
    pvpojCorrId varchar(50), -- the identifier of that other one
    pvpojSazba varchar(1),
    pvpojPocZam int,
    pvpojPocZamSlevaDuch int,
    pvpojDtVyhotoveni datetime,
    pvpojOrgNazev varchar(255),
    pvpojOrgIC varchar(10),
    pvpojOrgVS varchar(20),
    pvpojKodOSSZ varchar(10),
    pvpojNazevOSSZ varchar(100),
    pvpojOrgAdrUlice varchar(100),
    pvpojOrgAdrCislo varchar(21),
    pvpojOrgAdrMisto varchar(100),
    pvpojOrgAdrPsc varchar(10),
    pvpojOrgAdrStat varchar(2),
    pvpojUcetBanka varchar(50),
    pvpojKontJmeno varchar(50),
    pvpojKontPrijmeni varchar(50),
    pvpojKontTelefon varchar(50),
    pvpojKontEmail varchar(100),
    pvpojPoznamka varchar(200),
    pvpojUhrnVZNem float, -- bases
    pvpojUhrnVZNemPbezDS float,
    pvpojUhrnVZNemPsDS float,
    pvpojUhrnVZDuch float,
    pvpojUhrnVZFirmaA float,
    pvpojUhrnVZFirmaB float,
    pvpojUhrnVZFirmaC float,
    pvpojUhrnVZSleva float,
    pvpojUhrnVZSlevaDuch float,
    pvpojUhrnPojNemPbezDS float, -- premiums
    pvpojUhrnPojNemPsDS float,
    pvpojUhrnPojNem float,
    pvpojUhrnPojDuch float,
    pvpojUhrnPojCelk float,
    pvpojUhrnPojFirmaA float,
    pvpojUhrnPojFirmaB float,
    pvpojUhrnPojFirmaC float,
    pvpojUhrnPojFirmaCelk float,
    pvpojUhrnPojZamestnanec float,
    pvpojUhrnPojSleva float, -- what is taken off
    pvpojUhrnPojSlevaDuch float,
    pvpojUhrnNahrad float,
    pvpojUhrnNahrPul float,
    pvpojRozdilPojNahr float,
    pvpojUhrnPojKUhrade float,
    primary key (pvpojId)
)
GO
create index sszPVPoj_pvpoj_obdId on sszPVPoj (pvpoj_obdId)
GO

create table sszPVPojZamSleva ( -- for whom the employer pays less
    pvpojzsId int identity(1, 1) not null,
    pvpojzs_pvpojId int not null,
    pvpojzsPlati int,
    pvpojzs_obdId int,
    pvpojzs_kdoId int,
    pvpojzs_kdaId int,
    pvpojzsJmeno varchar(50),
    pvpojzsPrijmeni varchar(50),
    pvpojzsRodCislo varchar(20),
    pvpojzsDtNarozeni datetime,
    pvpojzsVymZaklad float,
    pvpojzsDuvodSlevy varchar(10),
    pvpojzsPDTyden float,
    primary key (pvpojzsId)
)
GO
create index sszPVPojZamSleva_pvpojzs_pvpojId on sszPVPojZamSleva (pvpojzs_pvpojId)
GO

create table relDP ( -- pension records: an employment in a year
    relId int identity(1, 1) not null,
    rel_kdoId int,
    rel_kdaId int,
    rel_rokId int,
    relZaRok int,
    rel_obdId int, -- the last month that it covers
    relOd_obdId int,
    rel_eipId int,
    relKOdeslani bit,
    relOdeslano bit,
    relDtOdeslani datetime,
    relCorrect bit,
    relTyp varchar(2), -- 01 lasts, 02 ended, 03 ended by death; 5x corrects another one
    relPrijmeni varchar(50),
    relJmeno varchar(50),
    relTitul varchar(50),
    relRodCislo varchar(20),
    relRodJmeno varchar(50),
    relRodMisto varchar(100),
    relDatNar datetime,
    relAdrUlice varchar(100),
    relAdrCislo varchar(21),
    relAdrMisto varchar(205),
    relAdrPosta varchar(100),
    relAdrPSC varchar(10),
    relAdrStat varchar(2),
    relDatVznikPoj datetime,
    relDatVZPV datetime,
    relDatKonPV datetime,
    relDatumEL datetime,
    relDuchodVek bit, -- the pension age was reached
    relOpravaELzeDne datetime,
    primary key (relId)
)
GO
create index relDP_rel_kdaId on relDP (rel_kdaId)
GO
create index relDP_relZaRok on relDP (relZaRok)
GO

create table relPrubehPoj ( -- their lines: the course of insurance
    relpId int identity(1, 1) not null,
    relp_relId int not null,
    relpKod1 varchar(3),
    relpKod2 varchar(3),
    relpKod3 varchar(3),
    relpZMR bit,
    relpTypVety int,
    relpDatumOd datetime,
    relpDatumDo datetime,
    relpDnyCinn int,
    relpDobyVylouc int,
    relpDobyOdecet int,
    relpVymerZaklad float,
    relpM1 varchar(1),
    relpM2 varchar(1),
    relpM3 varchar(1),
    relpM4 varchar(1),
    relpM5 varchar(1),
    relpM6 varchar(1),
    relpM7 varchar(1),
    relpM8 varchar(1),
    relpM9 varchar(1),
    relpM10 varchar(1),
    relpM11 varchar(1),
    relpM12 varchar(1),
    relpM13 varchar(1), -- all twelve
    primary key (relpId)
)
GO
create index relPrubehPoj_relp_relId on relPrubehPoj (relp_relId)
GO

create table relVynetiES ( -- their excluded periods, for years before 2009
    relvId int identity(1, 1) not null,
    relv_relId int not null,
    relvDruh1 varchar(3),
    relvDatumOd1 datetime,
    relvDatumDo1 datetime,
    relvDruh2 varchar(3),
    relvDatumOd2 datetime,
    relvDatumDo2 datetime,
    primary key (relvId)
)
GO
create index relVynetiES_relv_relId on relVynetiES (relv_relId)
GO

create table relOrganiz ( -- the employer on the records of a month
    relOrgObdId int not null,
    relOrgNazev varchar(255),
    relOrgICO varchar(10),
    relOrgVariabilni varchar(20),
    relOrgOSSZKod varchar(10),
    relOrgOSSZNazev varchar(100),
    relOrgAdrUlice varchar(100),
    relOrgAdrCislo varchar(21),
    relOrgAdrMisto varchar(100),
    relOrgAdrPSC varchar(10),
    relOrgCorrect bit,
    primary key (relOrgObdId)
)
GO
