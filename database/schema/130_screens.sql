-- Stored screens: forms, their controls, containers, viewers and what users keep of them.

CREATE TABLE _Forms (
  frmID char(32) NOT NULL PRIMARY KEY,
  frmName varchar(128) NOT NULL,
  frmType int NOT NULL DEFAULT 0, -- 0 form, 1 report, 3 viewer
  frm_pkgID char(4) NULL,
  frmExtInfo varchar(MAX) NULL,
  frm_otgID char(32) NULL,
  frmEverybody bit NOT NULL DEFAULT 0, -- it opens only for who sees all employees
  frmNote varchar(MAX) NULL,
  frmLastGenID int NULL,
  frmValid bit NOT NULL DEFAULT 1,
  frmLastUpdated datetime NULL
)
GO
CREATE INDEX IX__Forms_Name ON _Forms (frmName)
GO
CREATE TABLE _FormAlias (
  fraAlias varchar(128) NOT NULL PRIMARY KEY,
  fraForm varchar(128) NOT NULL
)
GO
CREATE TABLE _FormView (
  frvID char(32) NOT NULL PRIMARY KEY,
  frv_frmID char(32) NOT NULL,
  frv_otgID char(32) NULL,
  frvDefValues varbinary(MAX) NULL,
  frvValid bit NOT NULL DEFAULT 1,
  frvLastUpdated datetime NULL
)
GO
CREATE INDEX IX__FormView_Form ON _FormView (frv_frmID)
GO
CREATE TABLE _FormControls (
  frcID char(32) NOT NULL PRIMARY KEY,
  frc_frvID char(32) NOT NULL,
  frcParentForm varchar(128) NULL,
  frcParentGrid varchar(128) NULL,
  frcFieldName varchar(255) NULL,
  frcRecordType varchar(255) NULL, -- each type between slashes
  frcDefault bit NOT NULL DEFAULT 1,
  frcVisible bit NOT NULL DEFAULT 1,
  frcEditable bit NOT NULL DEFAULT 1,
  frcMandatory bit NOT NULL DEFAULT 0,
  frcMassUpdate bit NOT NULL DEFAULT 0,
  frcDefValue varchar(MAX) NULL,
  frcValidation varchar(MAX) NULL,
  frcIryCode varchar(128) NULL,
  frcValid bit NOT NULL DEFAULT 1,
  frcLastUpdated datetime NULL
)
GO
CREATE INDEX IX__FormControls_View ON _FormControls (frc_frvID)
GO
CREATE TABLE _Containers (
  cnsID char(32) NOT NULL PRIMARY KEY,
  cnsName varchar(128) NOT NULL,
  cnsType int NOT NULL, -- 1 master and details, 2 combo, 3 pages, 4 docking
  cnsProperties varchar(MAX) NULL,
  cns_otgID char(32) NULL,
  cnsValid bit NOT NULL DEFAULT 1,
  cnsLastUpdated datetime NULL
)
GO
CREATE TABLE _ContainerRegister (
  ctrID char(32) NOT NULL PRIMARY KEY,
  ctr_cnsID char(32) NOT NULL,
  ctrFrmName varchar(128) NOT NULL,
  ctrGroup varchar(100) NULL,
  ctrIsMaster bit NOT NULL DEFAULT 0,
  ctrTabColor int NULL,
  ctrOrder int NULL,
  ctrValid bit NOT NULL DEFAULT 1,
  ctrLastUpdated datetime NULL
)
GO
CREATE TABLE _FormCallRegister (
  fcrID char(32) NOT NULL PRIMARY KEY,
  fcrFormName varchar(255) NULL,
  fcrFieldNameEnd varchar(128) NULL,
  fcrLastGenID int NULL,
  fcrValid bit NOT NULL DEFAULT 1,
  fcrLastUpdated datetime NULL
)
GO
CREATE TABLE _ContextViews (
  cxvID char(32) NOT NULL PRIMARY KEY,
  cxv_frmID char(32) NOT NULL,
  cxvContextView varchar(255) NULL,
  cxv_fltID char(32) NULL,
  cxvCtxFilter varchar(MAX) NULL,
  cxvVisibilityCondition varchar(MAX) NULL,
  cxvNoDefaultFilter bit NOT NULL DEFAULT 0,
  cxvIcon16 varbinary(MAX) NULL,
  cxvOrder int NULL,
  cxvLastGenID int NULL,
  cxvValid bit NOT NULL DEFAULT 1,
  cxvLastUpdated datetime NULL
)
GO
CREATE TABLE _ItemRepository ( -- captions and formats that columns share by a code
  iryID char(32) NOT NULL PRIMARY KEY,
  iryCode varchar(128) NOT NULL,
  iry_fryID char(32) NULL,
  iry_otgID char(32) NULL,
  iryValid bit NOT NULL DEFAULT 1,
  iryLastUpdated datetime NULL
)
GO
CREATE TABLE _FormatRepository (
  fryID char(32) NOT NULL PRIMARY KEY,
  fryCode varchar(50) NULL,
  fryType varchar(20) NULL,
  fryFormat varchar(MAX) NULL,
  fryValid bit NOT NULL DEFAULT 1,
  fryLastUpdated datetime NULL
)
GO
CREATE TABLE _StyleRepository (
  sryID char(32) NOT NULL PRIMARY KEY,
  sryCode varchar(50) NOT NULL,
  sryBgdColor int NULL,
  sryFgdColor int NULL,
  sryBold bit NOT NULL DEFAULT 0,
  sryValid bit NOT NULL DEFAULT 1,
  sryLastUpdated datetime NULL
)
GO
CREATE TABLE _ViewerStructure (
  vwsID char(32) NOT NULL PRIMARY KEY,
  vws_frmID char(32) NULL,
  vws_vwsID char(32) NULL, -- the level above
  vws_sqcID char(32) NULL,
  vwsDMS_sqcID char(32) NULL,
  vwsName varchar(128) NULL,
  vwsType int NOT NULL DEFAULT 1,
  vwsOrder int NULL,
  vwsEntityItemField varchar(128) NULL,
  vwsMultiEdit bit NOT NULL DEFAULT 0,
  vwsEditForm varchar(128) NULL,
  vwsEditFields varchar(MAX) NULL,
  vwsExtInfo varchar(MAX) NULL,
  vwsEditReadOnly bit NOT NULL DEFAULT 0,
  vwsEditDisableInsert bit NOT NULL DEFAULT 0,
  vwsEditDisableDelete bit NOT NULL DEFAULT 0,
  vwsFullModeDataSetM bit NOT NULL DEFAULT 0,
  vwsFullModeDataSetD bit NOT NULL DEFAULT 0,
  vwsFieldsCache varchar(MAX) NULL,
  vwsLastGenID int NULL,
  vwsValid bit NOT NULL DEFAULT 1,
  vwsLastUpdated datetime NULL
)
GO
CREATE TABLE _GridView ( -- overviews: what a view of the form shows of which query
  grwID char(32) NOT NULL PRIMARY KEY,
  grw_frvID char(32) NOT NULL,
  grw_sqcID char(32) NULL,
  grw_conID char(32) NULL, -- NULL: this database
  grwType varchar(10) NOT NULL DEFAULT '1', -- as vwsType
  grwExtInfo varchar(MAX) NULL, -- its settings: TVID=id#TVParent=parent#
  grwCondition varchar(255) NULL, -- forms that offer it, each between slashes; NULL: all
  grwFeature varchar(255) NULL,
  grwMultiID char(32) NULL,
  grwSystem bit NOT NULL DEFAULT 0,
  grwDefault bit NOT NULL DEFAULT 0,
  grwValid bit NOT NULL DEFAULT 1,
  grwLastUpdated datetime NULL
)
GO
CREATE INDEX IX__GridView_View ON _GridView (grw_frvID)
GO
CREATE TABLE _User2GridView ( -- which of them a user sees first
  ugv_usgID char(32) NOT NULL,
  ugv_grwID char(32) NOT NULL,
  ugvDefault bit NOT NULL DEFAULT 0,
  ugvLastUpdated datetime NULL,
  CONSTRAINT PK__User2GridView PRIMARY KEY (ugv_usgID, ugv_grwID)
)
GO
CREATE TABLE _PropertyStore ( -- layouts: of a user, or the default of an object group
  pseID char(32) NOT NULL PRIMARY KEY,
  pseObjectID varchar(255) NOT NULL,
  pse_usgID char(32) NULL,
  pse_otgID char(32) NULL,
  pseStoreID int NOT NULL DEFAULT 0,
  pseCondition varchar(255) NULL,
  pseStore varbinary(MAX) NULL,
  pseDefault bit NOT NULL DEFAULT 0,
  pseLastNodeID int NULL,
  pseValid bit NOT NULL DEFAULT 1,
  pseLastUpdated datetime NULL
)
GO
CREATE INDEX IX__PropertyStore_Object ON _PropertyStore (pseObjectID)
GO
CREATE TABLE _UserDefValues (
  udv_frvID char(32) NOT NULL,
  udv_usgID char(32) NOT NULL,
  udvDefValues varbinary(MAX) NULL,
  udvLastNodeID int NULL,
  udvLastUpdated datetime NULL,
  CONSTRAINT PK__UserDefValues PRIMARY KEY (udv_frvID, udv_usgID)
)
GO
-- What was shipped: the procedures Ship... compare with it, so that a later version changes only what nobody else has changed.
CREATE TABLE _Shipped (
  shpID char(32) NOT NULL PRIMARY KEY, -- key of the row in its table
  shpTable varchar(30) NOT NULL,
  shpPrefix char(3) NOT NULL, -- of the table's columns
  shpName varchar(400) NOT NULL, -- what definitions call the row
  shpCurrent bit NOT NULL DEFAULT 1, -- some definition still ships it
  CONSTRAINT UQ__Shipped UNIQUE (shpTable, shpName)
)
GO
CREATE TABLE _ShippedValues (
  shv_shpID char(32) NOT NULL,
  shvField varchar(50) NOT NULL, -- a column, or a text by its type and language
  shvValue varchar(MAX) NULL,
  CONSTRAINT PK__ShippedValues PRIMARY KEY (shv_shpID, shvField)
)
GO
