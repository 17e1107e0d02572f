-- What leaves the company for banks, offices and other programs.

create table eiFormats (
    eifId int identity(1, 1) not null,
    eifSkupina varchar(20),
    eifPodSkup varchar(20),
    eifFormat varchar(20), -- USER: a query of the users' own
    eifPopis varchar(255),
    eifSqlOri varchar(max),
    eifSqlUsr varchar(max),
    eifBankaD varchar(4), -- only this bank takes it
    primary key (eifId)
)
GO
create index eiFormats_eifSkupina_eifPodSkup on eiFormats (eifSkupina, eifPodSkup)
GO

-- One row for each file or message that left, or was to leave: eipPocExp is empty when it failed. What the general columns hold
-- depends on the format.
create table eiParams (
    eipId int identity(1, 1) not null,
    eip_eifId int,
    eipObdobi int,
    eipDatExp datetime,
    eipFileName varchar(1000),
    eipUserName varchar(50),
    eipFkId int,
    eipPodnik bit, -- of all plants together
    eipPocExp int,
    eipFileContains varchar(max),
    eipHodnS1 varchar(1000),
    eipHodnS2 varchar(1000),
    eipHodnS3 varchar(1000),
    eipHodnS4 varchar(1000),
    eipHodnS5 varchar(1000),
    eipHodnI1 int,
    eipHodnI2 int,
    eipHodnI3 int,
    eipHodnI4 int,
    eipHodnI5 int,
    eipHodnB1 bit,
    eipHodnB2 bit,
    eipHodnD1 datetime,
    eipHodnD2 datetime,
    eipHodnD3 datetime,
    eipRetMessage varchar(max),
    primary key (eipId)
)
GO
create index eiParams_eip_eifId on eiParams (eip_eifId)
GO

create table eiServed ( -- whose payslips a batch sent; those of somebody's work for other cost centres may still be due
    eis_eipId int not null,
    eis_kdaId int not null,
    primary key (eis_eipId, eis_kdaId)
)
GO

create table eiEmails ( -- messages that wait for being sent, and sent ones
    emId int identity(1, 1) not null,
    emCreateDate datetime,
    emCreateUser varchar(100),
    emEmailFrom varchar(255),
    emEmailFromName varchar(255),
    emEmailTo varchar(1000),
    emEmailSubject varchar(1000),
    emEmailText varchar(max),
    emEmailFiles varchar(max), -- paths, each followed by ;
    emErrorDesc varchar(max),
    primary key (emId)
)
GO

-- The plants of an enterprise that calculate on their own; 285_plants.sql has what they hand over.
create table GSeznamZZ (
    gzzId int identity(1, 1) not null,
    gzzCislo varchar(2),
    gzzNazev varchar(100),
    gzzPlatnostOd datetime,
    gzzPlatnostDo datetime,
    gzzDBName varchar(100),
    primary key (gzzId)
)
GO
create unique index GSeznamZZ_gzzCislo on GSeznamZZ (gzzCislo) where gzzCislo is not null
GO
