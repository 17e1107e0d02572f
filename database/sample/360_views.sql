-- A view that the company's administrator has made: the employees' debts, for the payroll's group.
DECLARE @folder char(32), @form char(32)
SELECT TOP 1 @folder = folID FROM _Folders
SET @form = '505F4529229A473897FCA2C4D4FBFDEB'
EXEC AddView @form, @folder, 'Půjčky zaměstnanců', 'Loans of employees', 'Pujcky', 'vpaId',
  'SELECT vpaId,vpa_obdId,CONVERT(varchar(2),NULL) AS gzzCislo,kdaCisPrac AS vkdCisPrac,kdoInternalName,vpaDluh,vpaPen,DluhPoSr FROM acvMzdovePolozky
WHERE vpa_obdId=#OBDOBI# AND vpaDluh<>0 AND vpa_kdaId IN (SELECT kdaId FROM kdaPracPom WHERE 1=1 #HSPRAVA#) #ExtraFilter# ORDER BY kdoInternalName,vpaId', @rights=3

SELECT REPLACE(NEWID(),'-','') AS control, field, cs, en INTO #Columns FROM (VALUES
  ('vpa_obdId', 'Období', 'Period'), ('gzzCislo', 'Závod', 'Plant'), ('vkdCisPrac', 'Číslo', 'Number'),
  ('kdoInternalName', 'Jméno', 'Name'), ('vpaDluh', 'Dluh', 'Debt'), ('vpaPen', 'Sraženo', 'Deducted'), ('DluhPoSr', 'Zbývá', 'Remains')
) C (field, cs, en)
INSERT INTO _FormControls (frcID, frc_frvID, frcParentGrid, frcFieldName, frcVisible)
SELECT control, @form, 'grdPujckyView', field, 1 FROM #Columns
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText)
SELECT 4, lngID, control, CASE lngID WHEN 1029 THEN cs ELSE en END FROM #Columns CROSS JOIN _Language
DROP TABLE #Columns
GO
