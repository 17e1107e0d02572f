-- Settings, versions, the activity log, connections, number registers.

CREATE TABLE _Params (
  paramId char(32) NOT NULL PRIMARY KEY,
  paramGroup int NOT NULL,
  paramCode int NOT NULL,
  paramDesc varchar(255) NULL,
  paramType int NULL,
  paramValType int NOT NULL, -- which column holds the value: 1 text, 2 date, 3 flag, 4 number, 5 foreign key, 6 foreign code
  paramValidityFrom datetime NOT NULL,
  paramValidityTo datetime NOT NULL,
  paramValText varchar(MAX) NULL,
  paramValDate datetime NULL,
  paramValBool bit NULL,
  paramValNum float NULL,
  paramValFkId varchar(32) NULL,
  paramValFkKod varchar(50) NULL
)
GO
CREATE INDEX IX__Params_Code ON _Params (paramGroup, paramCode)
GO
CREATE TABLE _Versions (
  verID varchar(10) NOT NULL PRIMARY KEY,
  verValue varchar(50) NULL
)
GO
CREATE TABLE _Packages (
  pkgID char(4) NOT NULL PRIMARY KEY,
  pkgChanging bit NOT NULL DEFAULT 0
)
GO
CREATE TABLE _LogType (
  lgtID char(32) NOT NULL PRIMARY KEY,
  lgtValid bit NOT NULL DEFAULT 1
)
GO
CREATE TABLE _Log (
  logID char(32) NOT NULL PRIMARY KEY,
  log_lgtID char(32) NOT NULL,
  logMessage varchar(MAX) NULL,
  logWhoUpdated varchar(100) NULL,
  logLastNodeID int NULL,
  logLastUpdated datetime NULL
)
GO
CREATE TABLE _Connections (
  conID char(32) NOT NULL PRIMARY KEY,
  conCode varchar(30) NOT NULL,
  conType varchar(10) NULL,
  conConnection varchar(MAX) NULL,
  conLogin varchar(MAX) NULL, -- encrypted, as conPass
  conPass varchar(MAX) NULL,
  conValid bit NOT NULL DEFAULT 1,
  conLastUpdated datetime NULL
)
GO
CREATE TABLE _Tables ( -- tables whose changes are logged or whose rows are numbered
  tblID char(32) NOT NULL PRIMARY KEY,
  tblName varchar(128) NOT NULL,
  tblPrefix varchar(20) NULL,
  tblKeys varchar(255) NULL,
  tblLinkTable varchar(128) NULL,
  tblLinkKey varchar(128) NULL,
  tblExcludedFields varchar(MAX) NULL,
  tblNote varchar(255) NULL,
  tblCnt int NULL,
  tblOrder int NULL,
  tblReplicTypeUp int NOT NULL DEFAULT 0,
  tblReplicTypeDown int NOT NULL DEFAULT 0,
  tblVisible bit NOT NULL DEFAULT 0,
  tblLog bit NOT NULL DEFAULT 0,
  tblSalesNoSync bit NOT NULL DEFAULT 0,
  tblValid bit NOT NULL DEFAULT 1,
  tblLastUpdated datetime NULL
)
GO
CREATE TABLE _NumRegDefinition (
  nrdID char(32) NOT NULL PRIMARY KEY,
  nrd_tblID char(32) NULL,
  nrdType int NOT NULL DEFAULT 0, -- 1: its series are split by the deciding column
  nrdNRFieldName varchar(128) NULL, -- the numbered column
  nrdDVFieldName varchar(128) NULL, -- the deciding one
  nrdDV_sqcID char(32) NULL,
  nrdLastUpdated datetime NULL
)
GO
CREATE TABLE _NumReg (
  nrgID char(32) NOT NULL PRIMARY KEY,
  nrg_nrdID char(32) NOT NULL,
  nrgPrefix varchar(50) NULL,
  nrgLenght int NOT NULL DEFAULT 0,
  nrgMinValue int NOT NULL DEFAULT 0,
  nrgIsReadOnly bit NOT NULL DEFAULT 0,
  nrgDefault bit NOT NULL DEFAULT 0,
  nrgClosed bit NOT NULL DEFAULT 0,
  nrgUserBit bit NOT NULL DEFAULT 0,
  nrgExtInfo varchar(255) NULL,
  nrgDecompValInt int NULL,
  nrgDecompValChar varchar(100) NULL,
  nrgValidityDateFrom datetime NULL,
  nrgValidityDateTo datetime NULL,
  nrgLastUpdated datetime NULL
)
GO
CREATE TABLE Jobs ( -- run by a scheduler beside the database
  jobID char(32) NOT NULL PRIMARY KEY,
  jobLastRun datetime NULL
)
GO
CREATE TABLE Scheduler (
  schID char(32) NOT NULL PRIMARY KEY,
  sch_jobID char(32) NOT NULL,
  sch_sctID int NOT NULL DEFAULT 0,
  schRunTime datetime NULL,
  schTimeSeq varchar(255) NULL,
  schActive bit NOT NULL DEFAULT 1,
  schLastResultCode int NULL
)
GO
CREATE TABLE EventLog (
  evlID int IDENTITY(1,1) NOT NULL PRIMARY KEY,
  evl_schID char(32) NULL,
  evl_jobID char(32) NULL,
  evlTime datetime NOT NULL,
  evlWarning bit NOT NULL DEFAULT 0,
  evlMessage varchar(MAX) NULL
)
GO
