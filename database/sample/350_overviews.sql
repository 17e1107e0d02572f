-- Overviews that the company's administrator has made: a table, a tree and a chart. None shows data of single people.
DECLARE @group char(32)
SELECT TOP 1 @group = sogID FROM _Organization
SELECT REPLACE(NEWID(),'-','') AS form, REPLACE(NEWID(),'-','') AS query, cs, en, kind, settings, sql INTO #Overviews
FROM (VALUES
  ('Mzdové položky', 'Wage codes', 1, NULL,
   'SELECT mdkodKod AS Kód, mdkodNazev AS Název, mdkodPlatnostOd AS [Platí od], mdkodPlatnostDo AS [Platí do]
FROM mdkodZVP
WHERE mdkodPlati <> 0
ORDER BY mdkodZVP.mdkodId'),
  ('Klasifikace zaměstn.', 'Occupations', 4, 'TVID=Kód#TVParent=Nadřízený#TVRootval={NULL}#',
   'SELECT kzamNazev AS Název, kzamKod AS Kód, kzamParent AS Nadřízený
FROM cisKzam
ORDER BY Kód'),
  ('Lidé ve střediscích', 'People in centres', 3, 'CVType=DC#CVCateg=Středisko#CVSeries=Poměry#',
   'SELECT hsNazev AS Středisko, COUNT(kdaId) AS Poměry
FROM cisStred LEFT JOIN kdaPracPom ON kdaHs_hsId = hsId AND (kdaDatKonPV IS NULL OR kdaDatKonPV >= GETDATE())
GROUP BY hsCislo, hsNazev
ORDER BY cisStred.hsCislo')
) O (cs, en, kind, settings, sql)
INSERT INTO _Forms (frmID, frmName, frmType, frm_otgID, frmLastUpdated) SELECT form, 'vwr' + form, 3, @group, GETDATE() FROM #Overviews
INSERT INTO _FormView (frvID, frv_frmID, frv_otgID, frvLastUpdated) SELECT form, form, @group, GETDATE() FROM #Overviews
INSERT INTO _SqlCommands (sqcID, sqcCommand, sqcLastUpdated) SELECT query, sql, GETDATE() FROM #Overviews
INSERT INTO _GridView (grwID, grw_frvID, grw_sqcID, grwType, grwExtInfo, grwDefault, grwLastUpdated)
SELECT REPLACE(NEWID(),'-',''), form, query, kind, settings, 1, GETDATE() FROM #Overviews
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText)
SELECT 3, lngID, form, CASE lngID WHEN 1029 THEN cs ELSE en END FROM #Overviews CROSS JOIN _Language
UNION ALL SELECT 27, lngID, form, '(1) Default' FROM #Overviews CROSS JOIN _Language
UNION ALL SELECT 29, lngID, grwID, CASE lngID WHEN 1029 THEN cs ELSE en END FROM #Overviews INNER JOIN _GridView ON grw_frvID = form CROSS JOIN _Language
INSERT INTO _DataSets (dstID, dstName, dstType, dst_frmID, dst_otgID, dstLastUpdated)
SELECT REPLACE(NEWID(),'-',''), 'grdView', 1, form, @group, GETDATE() FROM #Overviews
DROP TABLE #Overviews
GO
