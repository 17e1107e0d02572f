-- An overview and a view to begin with: administrators make others as copies of them.
EXEC AddOverview 'Mzdové položky', 'Wage codes', 1, NULL,
  'SELECT mdkodKod AS Kód, mdkodNazev AS Název, mdkodPlatnostOd AS [Platí od], mdkodPlatnostDo AS [Platí do]
FROM mdkodZVP
WHERE mdkodPlati <> 0
ORDER BY mdkodZVP.mdkodId', @rights=2
GO
DECLARE @folder char(32), @view char(32)
SET @folder = REPLACE(NEWID(),'-','')
SET @view = REPLACE(NEWID(),'-','')
INSERT INTO _Folders (folID, folOrder, folLastUpdated) VALUES (@folder, 10, GETDATE())
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText) VALUES (12, 1029, @folder, 'Mzdové pohledy'), (12, 1033, @folder, 'Payroll views')
EXEC AddView @view, @folder, 'Poměry ve střediscích', 'Employments in centres', 'Strediska', 'hsId',
  'SELECT hsId,hsCislo AS Středisko,hsNazev AS Název,COUNT(kdaId) AS [Pracovních poměrů] FROM cisStred INNER JOIN kdaPracPom ON kdaHs_hsId=hsId
WHERE (kdaDatKonPV IS NULL OR kdaDatKonPV>=GETDATE()) #HSPRAVA# #ExtraFilter# GROUP BY hsId,hsCislo,hsNazev ORDER BY Středisko', @rights=2
GO
