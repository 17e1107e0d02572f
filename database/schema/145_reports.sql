-- The catalogue of reports, and what the window of reports offers of them.

CREATE TABLE _ReportType (
  rptID int NOT NULL PRIMARY KEY,
  rptName varchar(50) NOT NULL
)
GO
CREATE TABLE _Folders (
  folID char(32) NOT NULL PRIMARY KEY,
  folParent_folID char(32) NULL,
  folOrder int NULL,
  folLastUpdated datetime NULL
)
GO
CREATE TABLE _Reports (
  repID char(32) NOT NULL PRIMARY KEY,
  rep_frmID char(32) NOT NULL, -- its name, titles and texts
  rep_rptID int NOT NULL,
  rep_otgID char(32) NULL,
  rep_folID char(32) NULL,
  rep_sqcID char(32) NULL, -- kind 1: offers the records that can be printed
  rep_pkgID char(4) NULL,
  rep_rpgID char(32) NULL,
  repExtInfo varchar(255) NULL, -- kinds 4 and 5: name of the template's file
  repTemplate varbinary(MAX) NULL, -- the layout's text; kinds 4 and 5: the packed file
  repAvoidEditExport bit NOT NULL DEFAULT 0,
  repNote varchar(MAX) NULL,
  repCreated datetime NULL,
  repCrtUser varchar(100) NULL,
  repModified datetime NULL,
  repModUser varchar(100) NULL,
  repDelUser varchar(100) NULL,
  repLastGenID int NULL,
  repValid bit NOT NULL DEFAULT 1,
  repLastUpdated datetime NULL
)
GO
CREATE INDEX IX__Reports_Form ON _Reports (rep_frmID)
GO
CREATE TABLE _ReportTextsLang ( -- long texts of a layout's elements
  rtlID char(32) NOT NULL PRIMARY KEY,
  rtl_frcID char(32) NOT NULL,
  rtl_lngID int NOT NULL,
  rtlText varchar(MAX) NULL,
  rtlValid bit NOT NULL DEFAULT 1,
  rtlLastUpdated datetime NULL,
  CONSTRAINT UQ__ReportTextsLang UNIQUE (rtl_frcID, rtl_lngID)
)
GO
CREATE TABLE _ReportPrintRequests ( -- workbooks that another program makes: it reads the request and answers in the last two columns
  rprID char(32) NOT NULL PRIMARY KEY,
  rprWhenCreated datetime NOT NULL,
  rprType char(1) NOT NULL,
  rprPrintLang int NOT NULL,
  rprReport varchar(128) NOT NULL,
  rprOutputFileName varchar(255) NOT NULL,
  rprDestinationPath varchar(255) NULL,
  rprErrorMsg varchar(MAX) NULL,
  rprOffice365Link varchar(MAX) NULL
)
GO
CREATE TABLE _ReportPrintRequestSQL ( -- the queries of a request
  rpsID char(32) NOT NULL PRIMARY KEY,
  rps_rprID char(32) NOT NULL,
  rpsDatasetName varchar(128) NOT NULL,
  rpsSQL varchar(MAX) NOT NULL
)
GO
CREATE TABLE sesSkupiny (
  skId int NOT NULL PRIMARY KEY,
  skNazev varchar(100) NOT NULL
)
GO
CREATE TABLE sesSestavy ( -- what the window of reports offers; ses_repId is a report's code
  sesID char(32) NOT NULL PRIMARY KEY,
  ses_repId varchar(128) NOT NULL UNIQUE,
  ses_skId int NOT NULL,
  sesVyber bit NOT NULL DEFAULT 1,
  sesNahled bit NOT NULL DEFAULT 1,
  sesExport bit NOT NULL DEFAULT 0,
  sesObdobiText varchar(50) NULL,
  sesObdobiOd int NULL,
  sesObdobiDo int NULL,
  sesBeforeProc varchar(50) NULL, -- of several layouts the one that is valid in a report's periods is taken
  sesPDF2EMail bit NOT NULL DEFAULT 0, -- payslips that can be sent by e-mail
  sesValid bit NOT NULL DEFAULT 1,
  sesLastUpdated datetime NULL
)
GO
CREATE TABLE sesParametry (
  spId int NOT NULL PRIMARY KEY,
  spKod varchar(30) NOT NULL UNIQUE, -- the parameter's name: dspCode of _DataSetParams
  spNazev varchar(50) NOT NULL,
  spTyp char(1) NOT NULL, -- D day, O period, U closed year, N number, L yes or no, R order, Z contact, C risks, G group, K wage codes
  spUkladat bit NOT NULL DEFAULT 1
)
GO
CREATE TABLE sesRepParams (
  ses_repId varchar(128) NOT NULL,
  ses_paramId int NOT NULL,
  CONSTRAINT PK_sesRepParams PRIMARY KEY (ses_repId, ses_paramId)
)
GO
CREATE TABLE sesRazeni (
  srId int NOT NULL PRIMARY KEY,
  srPopis varchar(50) NOT NULL,
  srRadit varchar(50) NOT NULL -- its words say by what: idxHsJmeno
)
GO
CREATE TABLE sesRepRazeni (
  ses_repId varchar(128) NOT NULL,
  ses_srId int NOT NULL,
  CONSTRAINT PK_sesRepRazeni PRIMARY KEY (ses_repId, ses_srId)
)
GO
CREATE TABLE sesRepPrava ( -- which reports a user has in his window
  srp_repId varchar(128) NOT NULL,
  srp_usgId char(32) NOT NULL,
  srpVyber bit NOT NULL DEFAULT 1,
  CONSTRAINT PK_sesRepPrava PRIMARY KEY (srp_repId, srp_usgId)
)
GO
