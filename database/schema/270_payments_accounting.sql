-- Made from a calculated month; the next run deletes them again.

create table vhpPriBanka (
    vhpId int identity(1, 1) not null,
    vhp_obdId int,
    vhpZaloha bit,
    vhpTyp int,
    vhp_mdkodId int,
    vhpVpa_mdkodId int,
    vhpCastka float,
    vhpSestavenoPen float,
    vhp_kdoId int,
    vhp_subId int,
    vhp_hsId int,
    vhpKmenHS varchar(20),
    vhpKateg_cisId int,
    vhpSkupPrac_cisId int,
    vhpSubject varchar(1000),
    vhpIBAN varchar(34),
    vhpUcet1 varchar(6),
    vhpUcet2 varchar(10),
    vhpBanka varchar(4),
    vhpVariabilni varchar(10),
    vhpKonstantni varchar(4),
    vhpSpecificky varchar(10),
    vhpEvidCis1 varchar(50),
    vhpEvidCis2 varchar(50),
    vhpValUcet1 bit,
    vhpValUcet2 bit,
    vhpValBanka bit,
    vhpValVS bit,
    vhpValKS bit,
    vhpValSS bit,
    vhpValBanSpoj bit,
    vhpKPrenosu bit,
    vhpKOdeslani bit,
    vhpOdeslano bit,
    vhpDtOdeslani datetime,
    vhpDtSplat datetime,
    vhpDtSestaveni datetime,
    vhpUcetMD varchar(20),
    vhpUcetHS varchar(20),
    vhpUcetZZ varchar(20),
    vhpCisPrac varchar(20),
    vhpD_cucId int,
    primary key (vhpId)
)
GO
create index vhpPriBanka_vhp_obdId on vhpPriBanka (vhp_obdId)
GO

create table vucUcto (
    vucId int identity(1, 1) not null,
    vuc_obdId int,
    vucPomRad int,
    vucNazevUct varchar(100),
    vucUcet1 varchar(20),
    vucUcet2 varchar(20),
    vucUcet1_ucaId int,
    vucUcet2_ucaId int,
    vucHS1 varchar(20),
    vucHS2 varchar(20),
    vucZZ1 varchar(20),
    vucZZ2 varchar(20),
    vucZakazka varchar(20),
    vucCisPrac varchar(20),
    vucPen float,
    vucStav int,
    vucErrPrefix varchar(10),
    vucErr_Id int,
    vucErr_mdkodId int,
    vucErrPen float,
    vucErr_hsId int,
    vucErrCisPrac varchar(20),
    vucErrSkupPrac_cisId int,
    vucErrKateg_cisId int,
    vucErr_subId int,
    vucOpraveno bit,
    primary key (vucId)
)
GO
create index vucUcto_vuc_obdId on vucUcto (vuc_obdId)
GO

create table ppzZdrPoj (
    ppzId int identity(1, 1) not null,
    ppz_obdId int,
    ppz_subId int,
    ppzKodZP varchar(10),
    ppzOrgICO varchar(10),
    ppzOrgVOJ varchar(10),
    ppzPocPoj int,
    ppzVymZaklad float,
    ppzPojistne float,
    ppzDatSplat datetime,
    ppzOprava bit,
    ppzDatOpravy datetime,
    ppzDtSestaveni datetime,
    ppzOdeslano bit,
    ppzDtOdeslani datetime,
    primary key (ppzId)
)
GO
create index ppzZdrPoj_ppz_obdId on ppzZdrPoj (ppz_obdId)
GO
