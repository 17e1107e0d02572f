-- A folder with two views that the company's administrator has made: one for everybody, and the employees' debts for the payroll's group.
DECLARE @group char(32), @folder char(32)
SELECT TOP 1 @group = sogID FROM _Organization
SET @folder = REPLACE(NEWID(),'-','')
INSERT INTO _Folders (folID, folOrder, folLastUpdated) VALUES (@folder, 10, GETDATE())
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText) VALUES (12, 1029, @folder, 'Mzdové pohledy'), (12, 1033, @folder, 'Payroll views')

SELECT form, REPLACE(NEWID(),'-','') AS query, REPLACE(NEWID(),'-','') AS level, REPLACE(NEWID(),'-','') AS rightObject, holder, cs, en, name, keyField, sql
INTO #Views FROM (VALUES
  ('505F4529229A473897FCA2C4D4FBFDEB', '6D1F0B7C2A8E4C53B94E17D05A3C8F62', 'Půjčky zaměstnanců', 'Loans of employees', 'Pujcky', 'vpaId',
   'SELECT vpaId,vpa_obdId,CONVERT(varchar(2),NULL) AS gzzCislo,kdaCisPrac AS vkdCisPrac,kdoInternalName,vpaDluh,vpaPen,DluhPoSr FROM acvMzdovePolozky
WHERE vpa_obdId=#OBDOBI# AND vpaDluh<>0 AND vpa_kdaId IN (SELECT kdaId FROM kdaPracPom WHERE 1=1 #HSPRAVA#) #ExtraFilter# ORDER BY kdoInternalName,vpaId'),
  ('E2A4C7D01B5F4A6E9C83D7F2605B1E48', '403486B4C18248A999C4FBABD0DAECCC', 'Poměry ve střediscích', 'Employments in centres', 'Strediska', 'hsId',
   'SELECT hsId,hsCislo,hsNazev,COUNT(kdaId) AS Pocet FROM cisStred INNER JOIN kdaPracPom ON kdaHs_hsId=hsId
WHERE (kdaDatKonPV IS NULL OR kdaDatKonPV>=GETDATE()) #HSPRAVA# #ExtraFilter# GROUP BY hsId,hsCislo,hsNazev ORDER BY hsCislo')
) V (form, holder, cs, en, name, keyField, sql)
INSERT INTO _Forms (frmID, frmName, frmType, frm_pkgID, frmExtInfo, frm_otgID, frmNote, frmLastUpdated)
SELECT form, 'vwr' + form, 3, 'BRMT', 'TfrmPohledyFormsViewer', @group, @folder, GETDATE() FROM #Views
INSERT INTO _FormView (frvID, frv_frmID, frv_otgID, frvLastUpdated) SELECT form, form, @group, GETDATE() FROM #Views
INSERT INTO _SqlCommands (sqcID, sqcCommand, sqcKeyField, sqcLastUpdated) SELECT query, sql, keyField, GETDATE() FROM #Views
INSERT INTO _ViewerStructure (vwsID, vws_frmID, vws_sqcID, vwsName, vwsOrder, vwsEditReadOnly, vwsLastUpdated)
SELECT level, form, query, name, 10, 1, GETDATE() FROM #Views
INSERT INTO _Dsp2Object (dspo_dspID, dspoObjectID, dspoOrder, dspoLastUpdated)
SELECT dspID, level, 1, GETDATE() FROM #Views INNER JOIN _DataSetParams ON dspCode = 'OBDOBI' AND sql LIKE '%#OBDOBI#%'
INSERT INTO _RightObjects (rigID, rigParent_rigID, rig_obtID, rigObjectID, rigLastUpdated)
SELECT rightObject, '588398DF3A554E85B1581DA2A797570A', 3, form, GETDATE() FROM #Views
INSERT INTO _UsrGrpRights (ugr_usgID, ugr_rigID, ugrLastUpdated) SELECT holder, rightObject, GETDATE() FROM #Views
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText)
SELECT 3, lngID, form, CASE lngID WHEN 1029 THEN cs ELSE en END FROM #Views CROSS JOIN _Language
UNION ALL SELECT 27, lngID, form, '(1) Default' FROM #Views CROSS JOIN _Language

SELECT REPLACE(NEWID(),'-','') AS control, form, 'grd' + name + 'View' AS grid, field, C.cs, C.en INTO #Columns FROM #Views INNER JOIN (VALUES
  ('Pujcky', 'vpaId', NULL, NULL), ('Pujcky', 'vpa_obdId', 'Období', 'Period'), ('Pujcky', 'gzzCislo', 'Závod', 'Plant'),
  ('Pujcky', 'vkdCisPrac', 'Číslo', 'Number'), ('Pujcky', 'kdoInternalName', 'Jméno', 'Name'), ('Pujcky', 'vpaDluh', 'Dluh', 'Debt'),
  ('Pujcky', 'vpaPen', 'Sraženo', 'Deducted'), ('Pujcky', 'DluhPoSr', 'Zbývá', 'Remains'),
  ('Strediska', 'hsId', NULL, NULL), ('Strediska', 'hsCislo', 'Středisko', 'Centre'), ('Strediska', 'hsNazev', 'Název', 'Name'),
  ('Strediska', 'Pocet', 'Pracovních poměrů', 'Employments')
) C (list, field, cs, en) ON list = name
INSERT INTO _FormControls (frcID, frc_frvID, frcParentGrid, frcFieldName, frcVisible)
SELECT control, form, grid, field, CASE WHEN cs IS NULL THEN 0 ELSE 1 END FROM #Columns
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText)
SELECT 4, lngID, control, CASE lngID WHEN 1029 THEN cs ELSE en END FROM #Columns CROSS JOIN _Language WHERE cs IS NOT NULL
DROP TABLE #Columns
DROP TABLE #Views
GO
