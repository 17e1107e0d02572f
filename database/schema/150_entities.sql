-- Entities: what persons, positions, activities and the like have in common, and how they are related.

CREATE TABLE Entity (
  entID int NOT NULL PRIMARY KEY,
  entLangTextID char(32) NULL
)
GO
CREATE TABLE EntityItem (
  eitID char(32) NOT NULL PRIMARY KEY,
  eit_entID int NOT NULL,
  eitCode varchar(50) NULL,
  eitName varchar(255) NULL,
  eitFrom datetime NULL,
  eitTo datetime NULL,
  eitNote varchar(MAX) NULL,
  eitValid bit NOT NULL DEFAULT 1,
  eitWhoInserted varchar(100) NULL,
  eitWhenInserted datetime NULL,
  eitWhoUpdated varchar(100) NULL,
  eitWhenUpdated datetime NULL
)
GO
CREATE INDEX IX_EntityItem_Entity ON EntityItem (eit_entID)
GO
CREATE TABLE EI2EI (
  e2eID char(32) NOT NULL PRIMARY KEY,
  e2eParent_eitID char(32) NULL,
  e2e_eitID char(32) NOT NULL,
  e2e_esuID int NOT NULL, -- kind of relation
  e2eFrom datetime NULL,
  e2eTo datetime NULL
)
GO
CREATE INDEX IX_EI2EI_Parent ON EI2EI (e2eParent_eitID, e2e_esuID)
GO
CREATE INDEX IX_EI2EI_Item ON EI2EI (e2e_eitID, e2e_esuID)
GO
