-- One row for each person, with his primary employment, whatever the data hold.
CREATE VIEW acvOsobaIdent AS
SELECT kdoId, kdoEntityID, kdoOsCis, kdoInternalName, kdoRodCislo, kdoDatNar, kdoPohlavi, kdo_ppsId, kdoArchiv, ppsName AS Status,
  kdaId, kdaEntityID, kdaCisPrac, kdaArchiv, kdaDatVZPV, kdaDatKonPV, dbo.acfGetNull2Date(kdaDatKonPV, 1) AS MaxDatKonPV,
  kdaVS, kdaHs_hsId, kda_saaId, hsCislo, hsNazev, hsCislo + ' ' + hsNazev AS hsCisloNazev,
  saaProfCis, saaProfNazev, K.cisPopis AS Kateg
FROM kdOsoba
LEFT JOIN pPersonStatus ON ppsId = kdo_ppsId
LEFT JOIN kdaPracPom ON kdaId = (SELECT MIN(P.kdaId) FROM kdaPracPom P WHERE P.kda_kdoId = kdoId AND P.kdaPrimarniPP = 1)
LEFT JOIN cisStred ON hsId = kdaHs_hsId
LEFT JOIN saaProfese ON saaId = kda_saaId
LEFT JOIN cisCisel K ON K.cisId = saaKateg_cisId
