-- The dashboard that the company's administrator has made: its rows stand in the installation's own object group.
DECLARE @group char(32), @container char(32), @action char(32)
SELECT TOP 1 @group = sogID FROM _Organization
SET @container = REPLACE(NEWID(),'-','')
SET @action = REPLACE(NEWID(),'-','')
INSERT INTO _Containers (cnsID, cnsName, cnsType, cnsProperties, cns_otgID)
VALUES (@container, 'frmPrehledContainer', 4, 'RefreshTimer=10', @group)
INSERT INTO _ContainerRegister (ctrID, ctr_cnsID, ctrFrmName, ctrOrder)
SELECT REPLACE(NEWID(),'-',''), @container, form, place
FROM (VALUES ('frmOsobaViewer', 10), ('frmPracPomerViewer', 20), ('frmZdravPojViewer', 30)) S (form, place)
INSERT INTO _Actions (actID, actName, actGroup, actType, actExtInfo, act_otgID)
VALUES (@action, 'actPrehled', 1, 5, 'frmPrehledContainer', @group)
INSERT INTO _ActionStruct (acsID, acs_actID, acsParent_acsID, acsGroup, acsPosition)
SELECT REPLACE(NEWID(),'-',''), @action, acsID, acsGroup, 1000 FROM _ActionStruct INNER JOIN _Actions ON actID = acs_actID
WHERE actName = 'actPersonsMenu'
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText) VALUES
  (5, 1029, @container, 'Přehled'), (5, 1033, @container, 'Overview'),
  (6, 1029, @action, 'Přeh&led'), (6, 1033, @action, 'O&verview')
EXEC AddRight 6, @action, 1
GO
