-- Years and periods, payroll parameters, minimum wages.

create table cisRok (
    rokId int not null,
    rokText varchar(4),
    rokUzavreno bit,
    rokPrestupny bit,
    rokPocetPd int, -- Mondays to Fridays
    primary key (rokId)
)
GO

create table cisMesic (
    mesId int not null,
    mesNazev varchar(20),
    primary key (mesId)
)
GO

-- obdStav: 0 open, 1 calculated, 2 closed. obdAkce: 1 a payroll run, 2 the closing; obdAkceSession: the session that holds it.
create table cisObdobi (
    obdId int not null,
    obd_rokId int,
    obd_mesId int,
    obdDatZac datetime,
    obdDatKon datetime,
    obdDatZaloha datetime,
    obdDatDoplatek datetime,
    obdPocKd int,
    obdPocPd int,
    obdPocSv int,
    obdAktualni bit,
    obdStav int,
    obdAkce int,
    obdAkceSession char(32),
    obdPrevazHod float,
    obdKontrolaUsgName varchar(100),
    obdKontrolaOd datetime,
    obdKontrolaDo datetime,
    obdVypocet_usgId char(32),
    obdVypocetUsgName varchar(100),
    obdVypocetOd datetime,
    obdVypocetDo datetime,
    obdVypocetErr bit,
    obdVypocetVstupy char(40), -- changes with what the last whole run read
    obdUzavMes_usgId char(32),
    obdUzavMesUsgName varchar(100),
    obdUzavMesOd datetime,
    obdUzavMesDo datetime,
    primary key (obdId)
)
GO

-- tpValType: 1 text, 2 date, 3 yes or no, 4 number, 5 code.
create table sysTypMzdParams (
    tpId int not null,
    tpDesc varchar(255),
    tpSort int,
    tpType int,
    tpValType int,
    tpSql varchar(1000),
    tpPlatiOd int,
    tpPlatiDo int,
    tpGroup int,
    primary key (tpId)
)
GO

create table mzdParams (
    parId int identity(1, 1) not null,
    par_tpId int,
    parPlatiOd datetime,
    parPlatiDo datetime,
    parValText varchar(255),
    parValDate datetime,
    parValBool bit,
    parValNum float,
    parValFkId int,
    primary key (parId)
)
GO
create index mzdParams_par_tpId on mzdParams (par_tpId)
GO

create table parMinMzda (
    minId int identity(1, 1) not null,
    minKodVety varchar(1),
    minTydenPrDoba float,
    minDatumOd datetime,
    minDatumDo datetime,
    minMzda1 float,
    minMzda2 float,
    minMzda3 float,
    minMzda4 float,
    minMzda5 float,
    minMzda6 float,
    minMzda7 float,
    minMzda8 float,
    primary key (minId)
)
GO
