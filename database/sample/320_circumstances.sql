-- Families, health, claims and second jobs: what makes one payslip differ from the next.

INSERT INTO kddRodPrisl (kdd_kdoId, kddTypOsoby_cisId, kddInternalName, kddPrijmeni, kddJmeno, kddDatNar, kddPoradi, kddInvalida, kddVyzivovane)
SELECT person, 13201, kdoPrijmeni + ' ' + name, kdoPrijmeni, name, DATEADD(month, -7 * num, born), CASE WHEN num > 3 THEN 3 ELSE num END, card, 1 FROM (VALUES
  (1002, 1, '2012-03-14', 0), (1003, 1, '2015-08-02', 0), (1003, 2, '2018-01-21', 0), (1005, 1, '2019-11-30', 0), (1006, 1, '2026-02-20', 0),
  (1009, 1, '2014-05-05', 0), (1009, 2, '2016-09-17', 0), (1009, 3, '2020-12-01', 0), (1011, 1, '2011-06-23', 0), (1012, 1, '2017-02-11', 1),
  (1015, 1, '2013-10-08', 0), (1015, 2, '2015-04-19', 0), (1018, 1, '2021-07-29', 0), (1022, 1, '2010-01-15', 0), (1027, 1, '2016-03-03', 0),
  (1027, 2, '2018-08-27', 0), (1032, 1, '2009-12-12', 0), (1035, 1, '2014-11-06', 0), (1042, 1, '2019-05-25', 0), (1042, 2, '2022-02-02', 0),
  (1042, 3, '2023-09-09', 0), (1042, 4, '2025-01-31', 0), (1050, 1, '2012-07-07', 0), (1053, 1, '2020-04-04', 0)
) D (person, num, born, card) INNER JOIN kdOsoba ON kdoId = person INNER JOIN (VALUES
  ('F', 1, 'Anna'), ('F', 2, 'Tereza'), ('F', 3, 'Eliška'), ('M', 1, 'Jan'), ('M', 2, 'Jakub'), ('M', 3, 'Matyáš'), ('M', 4, 'Šimon')
) N (sex, place, name) ON sex = kdoPohlavi AND place = num ORDER BY person, num
GO
INSERT INTO kdcKdZmeny (kdc_tcId, kdc_cisId, kdc_kdoId, kdc_kddId, kdcDatumOd) SELECT 300, 30011, kdd_kdoId, kddId, '2025-01-01' FROM kddRodPrisl
GO
-- Disabilities with their relief and pension, one card holder, and a pensioner who goes on working
INSERT INTO kdcKdZmeny (kdc_tcId, kdc_cisId, kdc_kdoId, kdcDatumOd) VALUES
  (300, 30002, 1030, '2021-03-01'), (200, 20011, 1030, '2021-03-01'), (220, 22002, 1030, '2021-03-01'),
  (300, 30003, 1047, '2019-06-01'), (200, 20043, 1047, '2019-06-01'), (220, 22002, 1047, '2019-06-01'),
  (300, 30004, 1054, '2022-01-01'), (220, 22003, 1054, '2022-01-01'),
  (200, 20013, 1049, '2024-01-01'), (200, 20013, 1037, '2025-05-01')
GO
-- Maternity leave, and unpaid leave within the month
INSERT INTO kdcKdZmeny (kdc_tcId, kdc_cisId, kdc_kdoId, kdc_kdaId, kdcDatumOd, kdcDatumDo) VALUES
  (170, 17021, 1006, 1006, '2026-01-12', '2026-07-26'), (170, 17050, 1044, 1044, '2026-05-18', '2026-05-22')
GO
-- Claims: maintenance with arrears, two claims in a row, an insolvency
INSERT INTO kdSrazky (kds_kdoId, kds_mdkodId, kdsDluh, kdsSplatka, kdsDatDoruc, kdsDatZac, kdsDoklad, kdsEvidCis1, kdsZvPrisp_cisId, kdsZpOdes_cisId, kds_subId)
SELECT person, code, debt, monthly, CASE WHEN document IS NOT NULL THEN delivered END, delivered, document, symbol, CASE code WHEN 7310 THEN 35007 END, 34003, subId FROM (VALUES
  (1015, 7320, 15344, 4500, '2024-02-12', 'P 14/2024', '142024', 'Exekutor'),
  (1020, 7350, 103180, 0, '2023-05-09', '012 EX 345/23', '1234523', 'Exekutor'),
  (1020, 7350, 31250, 0, '2025-11-24', '012 EX 901/25', '1290125', 'Exekutor'),
  (1036, 7330, 82792, 0, '2025-09-01', '012 EX 77/25', '127725', 'Exekutor'),
  (1043, 7310, 264860, 0, '2025-02-17', 'KSBR 31 INS 412/2025', '314122025', 'Insolvenční správce'),
  (1010, 7840, 0, 1500, '2022-01-01', NULL, '7712450010', 'Spořitelna'),
  (1013, 7840, 0, 1700, '2023-04-01', NULL, '7712450013', 'Spořitelna'),
  (1028, 7840, 0, 1000, '2024-10-01', NULL, '7712450028', 'Spořitelna'),
  (1051, 7840, 0, 1700, '2021-07-01', NULL, '7712450051', 'Spořitelna'),
  (1002, 7830, 0, 1000, '2020-01-01', NULL, '3350001002', 'Penzijní společnost'),
  (1032, 7830, 0, 700, '2020-01-01', NULL, '3350001032', 'Penzijní společnost')
) S (person, code, debt, monthly, delivered, document, symbol, payee) INNER JOIN cisSubject ON subZkracNazev = payee
GO
-- The employer adds to the pension savings of those who have been here for three years.
INSERT INTO kdSrazky (kds_kdoId, kds_mdkodId, kdsSplatka, kdsDatZac, kdsZvPrisp_cisId, kdsEvidCis1, kdsZpOdes_cisId, kds_subId)
SELECT kda_kdoId, 8102, 800, '2026-01-01', 35001, '335000' + CONVERT(varchar(10), kda_kdoId), 34003, subId
FROM kdaPracPom INNER JOIN cisSubject ON subZkracNazev = 'Penzijní společnost'
WHERE kdaDatVZPV < '2023-05-01' AND kda_kdoId % 3 = 0 AND kdaPPVDruh_cisId = 14001 AND kdaId <> 1006 ORDER BY kda_kdoId
GO
-- Second jobs of two employees
INSERT INTO kdaPracPom (kda_kdoId, kdaCisPrac, kdaPrimarniPP, kdaDatVZPV, kdaDatVznikPoj, kdaPPVDruh_cisId, kdaPPVDoba_cisId,
  kdaPdDruh_cisId, kdaDruhCinSoz_cisId, kda_pkaId, kdaHs_hsId, kda_saaId, kdaPdSkut, kdaPdZakon, kdaPdRozvrh, kdaWhenCreated)
SELECT person, number, 0, '2026-02-01', '2026-02-01', 14007, 15002, 39001, 43107, kda_pkaId, kdaHs_hsId, saaId, 8, 8, 5, '2026-01-01'
FROM (VALUES (1011, 2011), (1050, 2050)) Z (person, number) INNER JOIN kdaPracPom ON kdaId = person INNER JOIN saaProfese ON saaProfCis = 14
GO
-- One who left last month, and an applicant
INSERT INTO kdOsoba (kdoId, kdoOsCis, kdoEntityID, kdoPrijmeni, kdoJmeno, kdoInternalName, kdoDatNar, kdoPohlavi, kdo_czemKod, kdo_ppsId, kdoWhenCreated) VALUES
  (1901, 1901, '33120000000000000000000000001901', 'Odešlík', 'Karel', 'Odešlík Karel', '1971-04-08', 'M', 'CZ', 2, '2026-01-01'),
  (1902, 1902, '33120000000000000000000000001902', 'Uchazečová', 'Dana', 'Uchazečová Dana', '1997-10-19', 'F', 'CZ', 0, '2026-01-01')
GO
INSERT INTO EntityItem (eitID, eit_entID, eitName, eitFrom, eitTo, eitWhenInserted)
SELECT kdoEntityID, 3312, kdoInternalName, '2000-01-01', '2100-01-01', '2026-01-01' FROM kdOsoba WHERE kdoId > 1900
GO
INSERT INTO cisSubject (sub_tsId, sub_kdoId, sub_pperId, subPojKod, subNazev, subZkracNazev)
SELECT 1, kdoId, kdoEntityID, kdoOsCis, kdoInternalName, kdoPrijmeni FROM kdOsoba WHERE kdoId > 1900
GO
INSERT INTO kdaPracPom (kda_kdoId, kdaCisPrac, kdaPrimarniPP, kdaDatVZPV, kdaDatKonPV, kdaPPVDruh_cisId, kdaPPVDoba_cisId,
  kdaPdDruh_cisId, kdaDruhCinSoz_cisId, kda_pkaId, kdaHs_hsId, kda_saaId, kdaPdSkut, kdaPdZakon, kdaPdRozvrh, kdaArchiv, kdaWhenCreated)
SELECT 1901, 1901, 1, '2014-02-01', '2026-04-30', 14001, 15001, 39001, 43101, kda_pkaId, kdaHs_hsId, kda_saaId, 8, 8, 5, 1, '2026-01-01'
FROM kdaPracPom WHERE kdaId = 1009
GO
-- She left at the end of last year, and went on with an agreement. Nobody has made that one her primary employment yet; what she left is
-- still paid by, because of its standing advance.
INSERT INTO kdaPracPom (kda_kdoId, kdaCisPrac, kdaPrimarniPP, kdaDatVZPV, kdaDatKonPV, kdaDatVznikPoj, kdaPPVDruh_cisId, kdaPPVDoba_cisId,
  kdaPdDruh_cisId, kdaDruhCinSoz_cisId, kda_pkaId, kdaHs_hsId, kda_saaId, kdaPdSkut, kdaPdZakon, kdaPdRozvrh, kdaWhenCreated)
SELECT 1057, 2057, 1, '2019-03-01', '2025-12-31', '2019-03-01', 14001, 15001, 39001, 43101, kda_pkaId, kdaHs_hsId, saaId, 8, 8, 5, '2026-01-01'
FROM kdaPracPom INNER JOIN saaProfese ON saaProfCis = 11 WHERE kdaId = 1057
UPDATE kdaPracPom SET kdaPrimarniPP = 0 WHERE kdaId = 1057
INSERT INTO kdSrazky (kds_kdoId, kds_mdkodId, kdsSplatka, kdsDatZac, kdsZpOdes_cisId) VALUES (1057, 7200, 500, '2024-01-01', 34001)
GO
-- What the screens find employments by; the keys of some were given above.
UPDATE kdaPracPom SET kdaEntityID = '3313' + RIGHT('0000000000000000000000000000' + CONVERT(varchar(10), kdaId), 28)
GO
