-- Stored documents with whom they belong to. Aktivni: that employment lasts in the current period; of a person, any since the first.
CREATE VIEW acvUlozeneDokumenty AS
SELECT D.*, kdoOsCis, kdoInternalName, kdoDatNar, kdoArchiv, kdaCisPrac, kdaDatVZPV, kdaDatKonPV, hsCislo, hsNazev, pwpCode, pwpName,
  posCode, posName, Vedouci,
  CASE WHEN fstDetailId = 0 THEN kdoOsCis ELSE kdaCisPrac END AS CisloZam,
  CASE WHEN fstDetailId = 0 THEN 'osobní evidence' ELSE P.DruhPPV END AS DruhPPV,
  CASE WHEN fstDetailId = 0 THEN kdoArchiv ELSE kdaArchiv END AS Archiv,
  CONVERT(bit, CASE WHEN fstDetailId <> 0 THEN P.Aktivni WHEN (SELECT obdId FROM cisObdobi WHERE obdAktualni = 1) BETWEEN
    (SELECT MIN(dbo.acfGetDate2Obdobi(kdaDatVZPV)) FROM kdaPracPom WHERE kda_kdoId = kdoId) AND
    (SELECT MAX(dbo.acfGetDate2Obdobi(dbo.acfGetNull2Date(kdaDatKonPV, 1))) FROM kdaPracPom WHERE kda_kdoId = kdoId)
    THEN 1 ELSE 0 END) AS Aktivni
FROM FileStoreTab D
LEFT JOIN kdOsoba ON kdoId = fstParentId
LEFT JOIN acvPracPomIdent P ON kdaId = fstDetailId
