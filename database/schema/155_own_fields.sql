-- Fields that a company adds to the records of an entity. The values stand in a table of their own: ID is the record's key, every item a
-- column.

CREATE TABLE EntityExtenders (
  eexID char(32) NOT NULL PRIMARY KEY,
  eexIntName varchar(128) NOT NULL,
  eexTableName varchar(128) NOT NULL,
  eex_entID int NOT NULL,
  eexOrder int NULL,
  CONSTRAINT UQ_EntityExtenders UNIQUE (eexIntName)
)
GO
CREATE TABLE EntityExtenderItems (
  eeiID char(32) NOT NULL PRIMARY KEY,
  eei_eexID char(32) NOT NULL,
  eeiOrder int NULL,
  eeiType int NOT NULL, -- 1 text, 2 number, 3 check box, 4 date, 5 lookup, 6 memo
  eeiIntName varchar(128) NOT NULL, -- column in the extension's table
  eeiMandatory bit NOT NULL DEFAULT 0,
  eeiEditable bit NOT NULL DEFAULT 1,
  eeiDefValue varchar(MAX) NULL,
  eeiPosition varchar(255) NULL, -- left:180;top:40;width:300;height:90
  eei_sqcID char(32) NULL -- the list of a lookup
)
GO
CREATE INDEX IX_EntityExtenderItems_Extender ON EntityExtenderItems (eei_eexID)
GO
