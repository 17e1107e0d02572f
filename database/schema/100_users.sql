-- Users, groups and rights; languages and texts. Keys are GUIDs of 32 hexadecimal digits.

CREATE TABLE _ObjectGroup (
  otgID char(32) NOT NULL PRIMARY KEY,
  otgName varchar(100) NULL,
  otgLevel int NOT NULL -- the lowest one wins: 1 the installation's own, 2 shipped
)
GO
CREATE TABLE _Organization (
  sogID char(32) NOT NULL PRIMARY KEY, -- the installation's own object group
  sogType int NOT NULL DEFAULT 0 -- switches customer-specific behaviour
)
GO
CREATE TABLE _Language (
  lngID int NOT NULL PRIMARY KEY, -- locale: 1029 Czech, 1033 English
  lngLangCode varchar(10) NULL,
  lngCodePage int NOT NULL,
  lngCollation varchar(100) NULL,
  lngActive bit NOT NULL DEFAULT 0,
  lngDefaultLang bit NOT NULL DEFAULT 0
)
GO
CREATE TABLE _LangText (
  lnt_obtID int NOT NULL,
  lnt_lngID int NOT NULL,
  lntObjectID char(32) NOT NULL,
  lntShortcut varchar(255) NULL,
  lntShortText varchar(255) NULL,
  lntLongText varchar(MAX) NULL,
  lntLastUpdated datetime NULL,
  CONSTRAINT PK__LangText PRIMARY KEY (lnt_obtID, lnt_lngID, lntObjectID)
)
GO
CREATE INDEX IX__LangText_Object ON _LangText (lntObjectID)
GO
CREATE TABLE _UsersGroups (
  usgID char(32) NOT NULL PRIMARY KEY,
  usgType int NOT NULL, -- 1 user, 2 group
  usgName varchar(100) NULL,
  usgLoginName varchar(100) NULL,
  usgDomainLogin varchar(255) NULL,
  usgPass varchar(32) NULL,
  usgInternal varchar(32) NULL, -- binds an administrator's password to his account
  usgPassChanged datetime NULL,
  usgSignature varchar(255) NULL,
  usgDesc varchar(255) NULL,
  usgBarcode varchar(50) NULL,
  usgSettings varchar(MAX) NULL,
  usgGenerated bit NOT NULL DEFAULT 0,
  usgAdmin bit NOT NULL DEFAULT 0,
  usgSystem bit NOT NULL DEFAULT 0,
  usg_lngID int NULL,
  usg_otgID char(32) NULL,
  usgLastNodeID int NULL,
  usgValid bit NOT NULL DEFAULT 1,
  usgLastUpdated datetime NULL
)
GO
CREATE INDEX IX__UsersGroups_Login ON _UsersGroups (usgLoginName)
GO
CREATE TABLE _Users2Groups ( -- a user is a member of himself too: that is how his own grants reach him
  u2g_usgID char(32) NOT NULL,
  u2gUser_usgID char(32) NOT NULL,
  u2gValid bit NOT NULL DEFAULT 1,
  u2gLastUpdated datetime NULL,
  CONSTRAINT PK__Users2Groups PRIMARY KEY (u2g_usgID, u2gUser_usgID)
)
GO
CREATE INDEX IX__Users2Groups_User ON _Users2Groups (u2gUser_usgID)
GO
CREATE TABLE _ObjectType (
  obtID int NOT NULL PRIMARY KEY,
  obtName varchar(100) NULL,
  obtDescription varchar(255) NULL,
  obtRights int NOT NULL DEFAULT 0, -- not 0: can carry rights
  obtItemList char(32) NULL
)
GO
CREATE TABLE _RightObjects (
  rigID char(32) NOT NULL PRIMARY KEY,
  rigParent_rigID char(32) NULL,
  rig_obtID int NOT NULL,
  rigObjectID char(32) NULL, -- what the right guards
  rigAdmin bit NOT NULL DEFAULT 0,
  rigSystem bit NOT NULL DEFAULT 0,
  rigValid bit NOT NULL DEFAULT 1,
  rigLastUpdated datetime NULL
)
GO
CREATE INDEX IX__RightObjects_Object ON _RightObjects (rigObjectID, rig_obtID)
GO
CREATE TABLE _UsrGrpRights (
  ugr_usgID char(32) NOT NULL,
  ugr_rigID char(32) NOT NULL,
  ugrReadOnly bit NOT NULL DEFAULT 0,
  ugrValid bit NOT NULL DEFAULT 1,
  ugrLastUpdated datetime NULL,
  CONSTRAINT PK__UsrGrpRights PRIMARY KEY (ugr_usgID, ugr_rigID)
)
GO
CREATE INDEX IX__UsrGrpRights_Right ON _UsrGrpRights (ugr_rigID)
GO
