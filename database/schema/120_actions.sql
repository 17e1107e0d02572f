-- Actions and the menus and toolbars that they stand in.

CREATE TABLE _Actions (
  actID char(32) NOT NULL PRIMARY KEY,
  actName varchar(100) NOT NULL,
  actGroup int NULL,
  actType int NULL, -- how it is run
  actHotKey varchar(50) NULL,
  actIcon16 varbinary(MAX) NULL,
  actSystem bit NOT NULL DEFAULT 0,
  actWrites bit NOT NULL DEFAULT 0, -- a right to read isn't enough for it
  actExtInfo varchar(MAX) NULL,
  actFavorities bit NOT NULL DEFAULT 0,
  act_otgID char(32) NULL,
  actValid bit NOT NULL DEFAULT 1,
  actLastUpdated datetime NULL
)
GO
CREATE TABLE _ActionStruct (
  acsID char(32) NOT NULL PRIMARY KEY,
  acs_actID char(32) NULL,
  acsParent_acsID char(32) NULL,
  acsGroup int NULL,
  acsPosition int NULL,
  acsValid bit NOT NULL DEFAULT 1,
  acsLastUpdated datetime NULL
)
GO
