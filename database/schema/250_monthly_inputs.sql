-- What is entered for a month.

create table mdaMesData (
    mdaId int identity(1, 1) not null,
    mda_kdaId int,
    mda_mdkodId int,
    mda_hsId int,
    mda_saaId int,
    mdaZakazka varchar(20),
    mdaOd datetime,
    mdaDo datetime,
    mdaDny float,
    mdaHod float,
    mdaPenRuc float,
    mdaSpocit bit,
    mdaZaloha bit,
    mdaStala bit,
    mdaPoznamka varchar(255),
    mdaCisDavky int,
    primary key (mdaId)
)
GO
create index mdaMesData_mda_kdaId on mdaMesData (mda_kdaId)
GO
create index mdaMesData_mda_mdkodId on mdaMesData (mda_mdkodId)
GO

-- mdvTyp: 1 piece work of one person, 2 of a group.
create table mdVydelky (
    mdvID int identity(1, 1) not null,
    mdvTyp int,
    mdv_kdaId int,
    mdv_hsId int,
    mdv_saaId int,
    mdvZakazka varchar(20),
    mdvSazba float,
    mdvVykon float,
    mdvCisDavky int,
    primary key (mdvID)
)
GO
create index mdVydelky_mdv_kdaId on mdVydelky (mdv_kdaId)
GO

-- mdnCisDok: YYMM x 1000 + number.
create table mdNemDav (
    mdnId int identity(1, 1) not null,
    mdn_kdaId int,
    mdn_mdkodId int,
    mdnCisDok int,
    mdnCisDokPrvni int,
    mdnCisDokOpr int,
    mdnCisRozhod varchar(50),
    mdnNemocenOd datetime,
    mdnNemocenDo datetime,
    mdnDatumOd datetime,
    mdnKdProplac int,
    mdnPdProplac int,
    mdnKdCelk int,
    mdnKdRok int,
    mdnZV int,
    mdnKlVyp int,
    mdnHod1den float,
    mdnHodPoslDen float,
    mdnHodDo3Dne float,
    mdnHodOd4Dne float,
    mdnCSSZDatumOd datetime,
    mdnCSSZHod1Den float,
    mdnCSSZPd1Den float,
    mdnCSSZHodPoslDen float,
    mdnCSSZPDPoslDen float,
    mdnCSSZROOd int,
    mdnNeplaceno bit,
    mdnOdchNeplOd datetime,
    mdnOdchVdOd datetime,
    mdnAlkohol bit,
    mdnKracDavky float,
    mdnPrumerMd float,
    mdnPenVd float,
    mdnPenZadrzeno float,
    mdnZmeKdo varchar(50),
    mdnZmeKdy datetime,
    primary key (mdnId)
)
GO
create index mdNemDav_mdn_kdaId on mdNemDav (mdn_kdaId)
GO

create table SSZPracePriND (
    pndId int identity(1, 1) not null,
    pnd_kdaId int,
    pndCisDokl int,
    pndTyp varchar(1),
    pndDtPraceOd datetime,
    pndDtPraceDo datetime,
    primary key (pndId)
)
GO
create index SSZPracePriND_pnd_kdaId on SSZPracePriND (pnd_kdaId)
GO

create table mdZadrzeno (
    mdzId int identity(1, 1) not null,
    mdz_kdaId int,
    mdz_obdId int,
    mdz_hsId int,
    mdz_saaId int,
    mdz_mdkodId int,
    mdzZakazka varchar(20),
    mdzHod float,
    mdzHodNV float,
    mdzVyplaceno bit,
    mdzProcento float,
    mdzPrumerPPU float,
    mdzPenRuc float,
    mdzPenPomoc float,
    mdzZvZM int,
    primary key (mdzId)
)
GO
create index mdZadrzeno_mdz_kdaId_mdz_obdId on mdZadrzeno (mdz_kdaId, mdz_obdId)
GO

create table rdnBenefity (
    rdnbId int identity(1, 1) not null,
    rdnb_kdoId int,
    rdnb_mdkodId int,
    rdnb_obdId int,
    rdnbPen float,
    rdnbPocet float,
    rdnbSazba float,
    rdnbPopis varchar(255),
    rdnbCisDavky int,
    primary key (rdnbId)
)
GO
create index rdnBenefity_rdnb_kdoId on rdnBenefity (rdnb_kdoId)
GO

-- A sum that is shared out among the employees. podKlHodPen: H by hours worked, P by amounts paid.
create table podPodilPodkl (
    podId int identity(1, 1) not null,
    podPodilyOd_obdId int,
    podPodilyDo_obdId int,
    podZalohaOd_obdId int,
    podZalohaDo_obdId int,
    podKlHodPen varchar(1),
    podKRozdeleni float,
    podKoef float,
    podDtSestaveni datetime,
    podDtVypocet datetime,
    podVyplaceno_obdId int,
    podDavkaMda int,
    primary key (podId)
)
GO

create table pozPodilZam (
    pozId int identity(1, 1) not null,
    poz_podId int,
    poz_kdaId int,
    pozZaklad float,
    pozZaloha float,
    pozPdOdprac int,
    pozPdNemoc int,
    pozPdNeoml int,
    pozHodNeoml float,
    pozKlNarok bit,
    pozKlVypoc bit,
    pozPodVypoc float,
    pozPodUprav float,
    primary key (pozId)
)
GO
create index pozPodilZam_poz_podId on pozPodilZam (poz_podId)
GO
create index pozPodilZam_poz_kdaId on pozPodilZam (poz_kdaId)
GO

create table rdaRokVyrDan (
    rdaId int identity(1, 1) not null,
    rda_kdoId int,
    rda_rokId int,
    rdaTyp int,
    rdaPopis varchar(255),
    rdaZamestnanOd datetime,
    rdaZamestnanDo datetime,
    rdaKlZapocteno bit,
    rdaKlVypoc bit,
    rdaKlVyrov bit,
    rdaPrijCelk float,
    rdaOdpPoj float,
    rdaOdpDary float,
    rdaOdpUrok float,
    rdaOdpPPS float,
    rdaOdpDPS float,
    rdaOdpPenze float,
    rdaOdpZivot float,
    rdaOdpDIP float,
    rdaOdpPDP float,
    rdaOdpOdbory float,
    rdaOdpZkousky float,
    rdaOdpZakl float,
    rdaOdpDeti float,
    rdaOdpInvC float,
    rdaOdpInvP float,
    rdaOdpInvT float,
    rdaOdpManz float,
    rdaOdpZaci float,
    rdaDanSnizZakl float,
    rdaDanSnizManz float,
    rdaDanSnizInvC float,
    rdaDanSnizInvP float,
    rdaDanSnizInvT float,
    rdaDanSnizZaci float,
    rdaDanSnizSkolka float,
    rdaDanSnizExekuce float,
    rdaDanZal float,
    rdaDanZvyhod float,
    rdaBonusVyplac float,
    rdaDanZaklad float,
    rdaDanVypoc float,
    rdaDanRok float,
    rdaDanSleva float,
    rdaDanBonus float,
    rdaRozdilNaBonusu float,
    rdaPreplDane float,
    rdaDoplBonusu float,
    rdaRozdil float,
    rdaVyrDane float,
    primary key (rdaId)
)
GO
create index rdaRokVyrDan_rda_kdoId on rdaRokVyrDan (rda_kdoId)
GO

create table rdzDanZvyhod (
    rdzId int not null,
    rdz_rokId int,
    rdz_kdoId int,
    rdz_kddId int,
    rdzTyp int,
    rdzPocMesPor1 int,
    rdzPocMesPor2 int,
    rdzPocMesPor3 int,
    rdzPocMesInv1 int,
    rdzPocMesInv2 int,
    rdzPocMesInv3 int,
    rdzNarokCelk float,
    rdzUplatneno float,
    primary key (rdzId)
)
GO
create index rdzDanZvyhod_rdz_kdoId on rdzDanZvyhod (rdz_kdoId)
GO

create table sszOZUSPOJ (
    ozuspojId int identity(1, 1) not null,
    ozuspoj_kdoId int,
    ozuspoj_kdaId int,
    ozuspoj_obdId int,
    ozuspoj_eipId int,
    ozuspojKOdeslani bit,
    ozuspojTypPodani int,
    ozuspojSlevaOd datetime,
    ozuspojSlevaDo datetime,
    ozuspojDtAkce datetime,
    ozuspojDtVyhotoveni datetime,
    ozuspojCorrect bit,
    ozuspojJmeno varchar(50),
    ozuspojPrijmeni varchar(50),
    ozuspojRodCislo varchar(20),
    ozuspojDtNarozeni datetime,
    ozuspojKodOSSZ varchar(10),
    ozuspojNazevOSSZ varchar(100),
    ozuspojOrgNazev varchar(255),
    ozuspojOrgIC varchar(10),
    ozuspojOrgVS varchar(20),
    ozuspojKontJmeno varchar(50),
    ozuspojKontPrijmeni varchar(50),
    ozuspojKontTelefon varchar(50),
    ozuspojKontEmail varchar(100),
    primary key (ozuspojId)
)
GO
create index sszOZUSPOJ_ozuspoj_kdoId on sszOZUSPOJ (ozuspoj_kdoId)
GO
