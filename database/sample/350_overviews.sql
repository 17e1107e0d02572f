-- Overviews that the company's administrator has made: a tree and a chart. None shows data of single people, and everybody sees them.
EXEC AddOverview 'Klasifikace zaměstn.', 'Occupations', 4, 'TVID=Kód#TVParent=Nadřízený#TVRootval={NULL}#',
  'SELECT kzamNazev AS Název, kzamKod AS Kód, kzamParent AS Nadřízený
FROM cisKzam
ORDER BY Kód'
EXEC AddOverview 'Lidé ve střediscích', 'People in centres', 3, 'CVType=DC#CVCateg=Středisko#CVSeries=Poměry#',
  'SELECT hsNazev AS Středisko, COUNT(kdaId) AS Poměry
FROM cisStred LEFT JOIN kdaPracPom ON kdaHs_hsId = hsId AND (kdaDatKonPV IS NULL OR kdaDatKonPV >= GETDATE())
GROUP BY hsCislo, hsNazev
ORDER BY cisStred.hsCislo'
GO
-- He has given others what the company began with.
INSERT INTO _UsrGrpRights (ugr_usgID, ugr_rigID, ugrLastUpdated)
SELECT '403486B4C18248A999C4FBABD0DAECCC', rigID, GETDATE() FROM _RightObjects INNER JOIN _Forms ON frmID = rigObjectID
WHERE rig_obtID = 3 AND frmName = 'vwr' + frmID
GO
