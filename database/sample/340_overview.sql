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
-- A right of the company's own: one that was shipped would be gone with the next version, and the menu open to everybody.
DECLARE @right char(32)
SET @right = REPLACE(NEWID(),'-','')
INSERT INTO _RightObjects (rigID, rigParent_rigID, rig_obtID, rigObjectID, rigAdmin, rigSystem, rigLastUpdated)
VALUES (@right, '75AEDEE606594216BBB042B0F1C4583D', 6, @action, 0, 0, GETDATE())
EXEC GrantRight @right, 1
GO
