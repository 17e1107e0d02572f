-- Stored queries of screens and reports: their parameters, filters and orders.

CREATE TABLE _SqlCommands (
  sqcID char(32) NOT NULL PRIMARY KEY,
  sqcCommand varchar(MAX) NULL,
  sqcKeyField varchar(255) NULL,
  sqcMasterPart varchar(MAX) NULL,
  sqcDetailPart varchar(MAX) NULL,
  sqcDefParams varchar(MAX) NULL, -- name=value;name=value
  sqc_conID char(32) NULL, -- NULL: this database
  sqcList bit NOT NULL DEFAULT 0, -- offered by name
  sqcListFields varchar(MAX) NULL,
  sqcListWidths varchar(255) NULL,
  sqcValid bit NOT NULL DEFAULT 1,
  sqcLastUpdated datetime NULL
)
GO
CREATE TABLE _DataSets (
  dstID char(32) NOT NULL PRIMARY KEY,
  dstName varchar(128) NOT NULL,
  dstType int NOT NULL, -- 1 of a form, 2 of a report
  dst_frmID char(32) NULL,
  dst_sqcID char(32) NULL,
  dstParent_dstID char(32) NULL,
  dstRelationKeys varchar(255) NULL,
  dst_otgID char(32) NULL,
  dst_tdsID char(32) NULL,
  dstValid bit NOT NULL DEFAULT 1,
  dstLastUpdated datetime NULL
)
GO
CREATE TABLE _Reports2DataSets (
  rep2dst_repID char(32) NOT NULL,
  rep2dst_dstID char(32) NOT NULL,
  rep2dstDefault bit NOT NULL DEFAULT 0,
  rep2dstValid bit NOT NULL DEFAULT 1,
  rep2dstLastUpdated datetime NULL,
  CONSTRAINT PK__Reports2DataSets PRIMARY KEY (rep2dst_repID, rep2dst_dstID)
)
GO
CREATE TABLE _DataSetParams (
  dspID char(32) NOT NULL PRIMARY KEY,
  dspCode varchar(128) NOT NULL,
  dspType int NULL,
  dspAsk int NOT NULL DEFAULT 0, -- -1 when it has no default, 0 always, 1 never
  dspDefValue varchar(MAX) NULL,
  dsp_sqcID char(32) NULL,
  dspDV_sqcID char(32) NULL,
  dspValid bit NOT NULL DEFAULT 1,
  dspLastUpdated datetime NULL
)
GO
CREATE TABLE _Dsp2Object ( -- which parameters a report or a form view asks for
  dspo_dspID char(32) NOT NULL,
  dspoObjectID char(32) NOT NULL,
  dspoOrder int NULL,
  dspoValid bit NOT NULL DEFAULT 1,
  dspoLastUpdated datetime NULL,
  CONSTRAINT PK__Dsp2Object PRIMARY KEY (dspo_dspID, dspoObjectID)
)
GO
CREATE TABLE _Filters (
  fltID char(32) NOT NULL PRIMARY KEY,
  fltObjectID char(32) NOT NULL,
  fltType int NULL, -- 1 of a data set, 2 of a report
  flt_usgID char(32) NULL,
  flt_otgID char(32) NULL,
  fltPublic bit NOT NULL DEFAULT 0,
  fltDefault bit NOT NULL DEFAULT 0,
  fltFilter varchar(MAX) NULL,
  fltValid bit NOT NULL DEFAULT 1,
  fltLastUpdated datetime NULL
)
GO
CREATE INDEX IX__Filters_Object ON _Filters (fltObjectID)
GO
CREATE TABLE _FilterExt ( -- a filter without this row is not offered
  fleID char(32) NOT NULL PRIMARY KEY,
  fleOrder int NULL,
  fleHidden bit NOT NULL DEFAULT 0,
  fleLastUpdated datetime NULL
)
GO
CREATE TABLE _FiltersColumn (
  flcID char(32) NOT NULL PRIMARY KEY,
  flc_fltID char(32) NOT NULL,
  flcRow int NOT NULL,
  flcParethOpen varchar(5) NULL,
  flcColumn varchar(128) NULL,
  flcOperator varchar(20) NULL,
  flcValueType int NULL,
  flcValue varchar(MAX) NULL,
  flc_sqcID char(32) NULL,
  flcDV_sqcID char(32) NULL,
  flcParethClose varchar(5) NULL,
  flcRowOper varchar(5) NULL,
  flcAsk bit NOT NULL DEFAULT 0,
  flcValid bit NOT NULL DEFAULT 1,
  flcLastUpdated datetime NULL
)
GO
CREATE INDEX IX__FiltersColumn_Filter ON _FiltersColumn (flc_fltID)
GO
CREATE TABLE _OrderByGroup (
  obgID char(32) NOT NULL PRIMARY KEY,
  obgObjectID char(32) NOT NULL,
  obgDefault bit NOT NULL DEFAULT 0,
  obgValid bit NOT NULL DEFAULT 1,
  obgLastUpdated datetime NULL
)
GO
CREATE TABLE _OrderByItems (
  obiID char(32) NOT NULL PRIMARY KEY,
  obi_obgID char(32) NOT NULL,
  obiDataSet varchar(128) NULL,
  obiOrderBy varchar(MAX) NULL,
  obiValid bit NOT NULL DEFAULT 1,
  obiLastUpdated datetime NULL
)
GO
