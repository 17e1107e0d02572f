-- 10,000 people with twelve competences each, in place of the sample company's. `k` ends the made-up keys.

DELETE FROM pZpusobEvid DELETE FROM pZpusobObj DELETE FROM pZpusobStruct DELETE FROM pPeriod DELETE FROM pWorkPlaceStruct DELETE FROM EI2EI
DELETE FROM EntityItem WHERE eit_entID IN (3301, 3302, 3303, 3304, 3305, 3306, 3307, 3309, 3310, 3311, 9002)
UPDATE kdaPracPom SET kda_pwpId=NULL DELETE FROM pWorkPlace
GO
SELECT N, RIGHT(REPLICATE('0', 28) + CONVERT(varchar(10), N), 28) AS k INTO #n
FROM (SELECT ROW_NUMBER() OVER (ORDER BY a.cisId, b.cisId) AS N FROM cisCisel a CROSS JOIN cisCisel b) x WHERE N <= 10000
GO
INSERT INTO EntityItem (eitID, eit_entID, eitCode, eitName, eitFrom, eitTo)
SELECT prefix + k, kind, CASE WHEN kind < 9000 THEN prefix + CONVERT(varchar(10), N) ELSE '' END, CASE WHEN kind < 9000 THEN name + ' ' + CONVERT(varchar(10), N) ELSE '' END, '2000-01-01', '2100-01-01'
FROM #n JOIN (VALUES ('3301', 3301, 5, 'Skupina'), ('3302', 3302, 20, 'Kategorie'), ('3303', 3303, 80, 'Typ'), ('3304', 3304, 400, 'Způsobilost'), ('3305', 9002, 400, ''),
  ('3306', 9002, 400, ''), ('3307', 3307, 3, 'Perioda'), ('3309', 3309, 200, 'Činnost'), ('3310', 3310, 30, 'Skupina činností'), ('3311', 3311, 150, 'Pozice'),
  ('AA12', 3312, 10000, 'Osoba')) E (prefix, kind, amount, name) ON N <= amount
GO
INSERT INTO pPeriod (prdID, prdName, prdPeriod, prdAge1, prdM1, prdM2)
SELECT '3307' + k, 'Perioda ' + k, CASE WHEN N < 3 THEN 1 ELSE 0 END, CASE N WHEN 2 THEN 50 END, CASE N WHEN 1 THEN 12 WHEN 2 THEN 48 END, CASE N WHEN 2 THEN 24 END FROM #n WHERE N <= 3
INSERT INTO pWorkPlace (pwpId, pwp_eitID, pwpCode, pwpName, pwpFrom, pwpTo, pwp_saaId, pwp_kzamKod)
SELECT '3311' + P.k, '3310' + G.k, 'P' + CONVERT(varchar(10), P.N), 'Pozice ' + CONVERT(varchar(10), P.N), '2000-01-01', '2100-01-01', 1, '1' FROM #n P JOIN #n G ON G.N = P.N % 30 + 1 WHERE P.N <= 150
GO
-- Each relation: its child's number decides its parent's, or the other way round.
INSERT INTO EI2EI (e2eID, e2eParent_eitID, e2e_eitID, e2e_esuID, e2eFrom, e2eTo)
SELECT CONVERT(varchar(4), kind) + R.k, CASE kind WHEN 5300 THEN 'E68277CAD2BC47DEBF75ED65E2C7C73A' ELSE above + P.k END, below + C.k, kind, '2000-01-01', '2100-01-01'
FROM (
    SELECT #n.k, N, kind, above, below, (N - 1) / many + 1 AS parent, CASE step WHEN 0 THEN N ELSE N * step % items + 1 END AS child
    FROM #n JOIN (VALUES (5300, '', '3301', 5, 5, 0, 5), (5301, '3301', '3302', 20, 4, 0, 20), (5302, '3302', '3303', 80, 4, 0, 80), (5303, '3303', '3304', 400, 5, 0, 400),
      (5305, '3304', '3305', 400, 1, 0, 400), (5306, '3305', '3306', 400, 1, 0, 400), (5307, '3309', '3306', 800, 4, 7, 400), (5308, '3310', '3309', 60, 2, 3, 200),
      (5310, '3311', '3309', 150, 1, 11, 200)) K (kind, above, below, amount, many, step, items) ON N <= amount
    UNION ALL SELECT k, N, 5304, '3307', '3304', N % 3 + 1, N FROM #n WHERE N <= 400) R
JOIN #n P ON P.N = parent JOIN #n C ON C.N = child
GO
INSERT INTO kdOsoba (kdoId, kdoEntityID, kdoOsCis, kdoInternalName, kdoDatNar, kdo_ppsId, kdoArchiv)
SELECT 20000 + N, 'AA12' + k, 20000 + N, 'Osoba ' + CONVERT(varchar(10), N), DATEADD(day, N % 15000, '1962-01-01'), 1, 0 FROM #n
INSERT INTO kdaPracPom (kdaEntityID, kda_kdoId, kdaCisPrac, kdaPrimarniPP, kdaDatVZPV, kda_pwpId, kdaHs_hsId, kdaPPVDruh_cisId, kdaPPVDoba_cisId)
SELECT 'AA13' + Z.k, 20000 + Z.N, 20000 + Z.N, 1, DATEADD(day, Z.N % 5000, '2010-01-01'), '3311' + P.k, (SELECT MIN(hsId) FROM cisStred) + Z.N % 5, 14001, 15001 FROM #n Z JOIN #n P ON P.N = Z.N % 150 + 1
INSERT INTO kdcKdZmeny (kdc_kdoId, kdc_kdaId, kdc_tcId, kdc_cisId, kdcDatumOd, kdcDatumDo) SELECT kda_kdoId, kdaId, 170, 17022, '2026-01-01', '2027-06-30' FROM kdaPracPom WHERE kdaCisPrac > 20000 AND kdaCisPrac % 20 = 0
GO
INSERT INTO pZpusobEvid (zpe_kdoId, zpeKdo_eitId, zpeZpu_eitId, zpeStav, zpeDate1, zpeArchiv)
SELECT kdoId, OsobaGuid, ZpusGuid, 'S', DATEADD(day, kdoId * 7 % 365, began), archived FROM acvZpusOsoba JOIN kdOsoba ON kdoEntityID = OsobaGuid
CROSS JOIN (VALUES ('2022-01-01', 1), ('2024-01-01', 1), ('2026-01-01', NULL)) Y (began, archived) WHERE kdoId % 10 <> 0
GO
DROP TABLE #n
