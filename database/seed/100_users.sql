-- Languages, object groups, the administrator and the groups. His password is set when the database is made.

INSERT INTO _Versions (verID,verValue) VALUES ('CORE','0243'),('UAPP','1'),('MZDL','1')
GO
INSERT INTO _Language (lngID,lngLangCode,lngCodePage,lngActive,lngDefaultLang) VALUES (1029,'CS',1250,1,1),(1033,'EN',1252,1,0)
GO
INSERT INTO _ObjectGroup (otgID,otgName,otgLevel) VALUES ('3EDCC491435B4394B1F217E408E85519','Korvat',2)
GO
INSERT INTO _ObjectGroup (otgID,otgName,otgLevel) VALUES (REPLACE(NEWID(),'-',''),'Vlastní',1)
GO
INSERT INTO _Organization (sogID) SELECT otgID FROM _ObjectGroup WHERE otgLevel=1
GO
INSERT INTO _UsersGroups (usgID,usgType,usgName,usgLoginName,usgAdmin,usgSystem,usg_lngID,usg_otgID,usgLastUpdated) VALUES
  ('58160267022211D7983200E0983F00A5',1,'Administrátor','admin',1,1,1029,'3EDCC491435B4394B1F217E408E85519',GETDATE()),
  ('AA736EA763454ABD925A7CDC2A2FF32C',2,'Administrátoři',NULL,0,1,1029,'3EDCC491435B4394B1F217E408E85519',GETDATE()),
  ('403486B4C18248A999C4FBABD0DAECCC',2,'Všichni uživatelé',NULL,0,1,1029,'3EDCC491435B4394B1F217E408E85519',GETDATE()),
  ('6D1F0B7C2A8E4C53B94E17D05A3C8F62',2,'Mzdová účtárna',NULL,0,1,1029,'3EDCC491435B4394B1F217E408E85519',GETDATE()) -- sees everybody's pay
GO
INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID,u2gLastUpdated) VALUES
  ('58160267022211D7983200E0983F00A5','58160267022211D7983200E0983F00A5',GETDATE()),
  ('AA736EA763454ABD925A7CDC2A2FF32C','58160267022211D7983200E0983F00A5',GETDATE()),
  ('403486B4C18248A999C4FBABD0DAECCC','58160267022211D7983200E0983F00A5',GETDATE())
GO
-- Kinds of objects that rights can guard, and the lists from which the objects are chosen: a form's own views, data sets and actions when
-- the new right stands below that form's.
INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcKeyField) VALUES
  ('B1D0C9E27A4F4C6E8A3510F6D2E94B03','SELECT ID,Name AS txtName FROM dbo.RightGetObjects(#Lang#) WHERE Type=3 ORDER BY Name','ID'),
  ('B1D0C9E27A4F4C6E8A3510F6D2E94B06','SELECT ID,Name AS txtName FROM dbo.RightGetObjects(#Lang#) INNER JOIN _Actions ON actID=ID WHERE Type=6 AND CASE actGroup WHEN 2 THEN 2 ELSE 1 END=#ActGroup# ORDER BY Name','ID'),
  ('B1D0C9E27A4F4C6E8A3510F6D2E94B10','SELECT ID,Name AS txtName FROM dbo.RightGetObjects(#Lang#) WHERE Type=10 ORDER BY Name','ID'),
  ('B1D0C9E27A4F4C6E8A3510F6D2E94B27','SELECT ID,Name AS txtName FROM dbo.RightGetObjects(#Lang#) INNER JOIN _FormView ON frvID=ID WHERE Type=27 AND (frv_frmID=#ParentObjectID# OR NOT EXISTS (SELECT * FROM _Forms WHERE frmID=#ParentObjectID#)) ORDER BY Name','ID'),
  ('B1D0C9E27A4F4C6E8A3510F6D2E94B28','SELECT ID,Name AS txtName FROM dbo.RightGetObjects(#Lang#) INNER JOIN _DataSets ON dstID=ID WHERE Type=28 AND (dst_frmID=#ParentObjectID# OR NOT EXISTS (SELECT * FROM _Forms WHERE frmID=#ParentObjectID#)) ORDER BY Name','ID')
GO
INSERT INTO _ObjectType (obtID,obtName,obtDescription,obtRights,obtItemList) VALUES
  (2,'Vlastní právo','Pojmenované právo, které nehlídá jediný objekt',1,NULL),
  (3,'Formulář','Kdo smí otevřít okno',1,'B1D0C9E27A4F4C6E8A3510F6D2E94B03'),
  (6,'Akce','Kdo má položku nabídky nebo tlačítko',1,'B1D0C9E27A4F4C6E8A3510F6D2E94B06'),
  (10,'Sestava','Kdo smí tisknout sestavu',1,'B1D0C9E27A4F4C6E8A3510F6D2E94B10'),
  (27,'Pohled formuláře','Kdo má popisky a úpravy formuláře',1,'B1D0C9E27A4F4C6E8A3510F6D2E94B27'),
  (28,'Datová sada','Nadřízené právo akcí nad seznamem',1,'B1D0C9E27A4F4C6E8A3510F6D2E94B28')
GO
INSERT INTO _LogType (lgtID) VALUES ('50B6F62C6777484EA8D19A875D509EDF')
GO
