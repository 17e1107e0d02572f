-- What was entered for May 2026. Hours that nobody entered are worked by the calendar.

INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny, mdaPenRuc)
SELECT kdaId, code, kdaHs_hsId, kda_saaId, hours, days, amount FROM (VALUES
  -- vacation
  (1002, 3000, 40, 5, NULL), (1004, 3000, 12, 2, NULL), (1009, 3000, 16, 2, NULL), (1013, 3000, 40, 5, NULL), (1019, 3000, 8, 1, NULL),
  (1029, 3000, 24, 3, NULL), (1035, 3000, 16, 2, NULL), (1041, 3000, 80, 10, NULL), (1046, 3000, 8, 1, NULL), (1051, 3000, 32, 4, NULL),
  -- doctor, a wedding, a day without pay and one without an excuse
  (1010, 3060, 4, NULL, NULL), (1016, 3060, 8, 1, NULL), (1033, 3060, 16, 2, NULL), (1021, 3200, 8, 1, NULL), (1039, 3210, 8, 1, NULL),
  -- overtime, nights and weekends
  (1009, 1200, 12, NULL, NULL), (1011, 1200, 8, NULL, NULL), (1017, 1200, 16, NULL, NULL), (1034, 1200, 20, NULL, NULL), (1038, 1200, 6, NULL, NULL),
  (1012, 1560, 32, NULL, NULL), (1017, 1560, 24, NULL, NULL), (1039, 1560, 40, NULL, NULL), (1034, 1515, 16, NULL, NULL), (1017, 1515, 8, NULL, NULL),
  -- bonuses
  (1001, 4000, NULL, NULL, 40000), (1005, 4000, NULL, NULL, 8000), (1014, 4000, NULL, NULL, 2500), (1032, 4000, NULL, NULL, 5000),
  (1050, 4000, NULL, NULL, 12000), (1054, 4000, NULL, NULL, 9500), (1045, 4000, NULL, NULL, 1500),
  -- piece workers' hours
  (1023, 1310, 152, NULL, NULL), (1024, 1310, 152, NULL, NULL), (1025, 1310, 152, NULL, NULL), (1026, 1310, 152, NULL, NULL),
  -- a member of the board, whose hours nobody composes
  (1007, 1310, 168, NULL, NULL),
  -- agreements
  (1008, 4800, 60, NULL, 10800), (1049, 4800, 76, NULL, 10640), (1056, 4800, 40, NULL, 7600), (1057, 4800, 65, NULL, 13650),
  -- severance of three months
  (1059, 4600, 3, NULL, NULL)
) M (employment, code, hours, days, amount) INNER JOIN kdaPracPom ON kdaId = employment
-- The two public holidays of those who are paid by the hour
INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mdaHod, mdaDny)
SELECT kdaId, 3020, kdaHs_hsId, 2 * kdaPdSkut, 2 FROM kdaPracPom INNER JOIN saaProfese ON kda_saaId = saaId
WHERE saaZv_cisId < 11060 AND kdaPPVDruh_cisId = 14001 AND kdaId BETWEEN 1001 AND 1059 AND kdaId NOT IN (1018, 1031)
-- The first one came before the accident.
INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mdaHod, mdaDny) SELECT kdaId, 3020, kdaHs_hsId, 8, 1 FROM kdaPracPom WHERE kdaId = 1031
INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaPenRuc)
SELECT kdaId, 4800, kdaHs_hsId, kda_saaId, 20, 4200 FROM kdaPracPom WHERE kdaCisPrac IN (2011, 2050)
INSERT INTO mdVydelky (mdvTyp, mdv_kdaId, mdv_hsId, mdv_saaId, mdvSazba, mdvVykon)
SELECT 1, kdaId, kdaHs_hsId, kda_saaId, 46.5, units FROM (VALUES (1023, 702), (1024, 655), (1025, 748), (1026, 690)) V (employment, units)
INNER JOIN kdaPracPom ON kdaId = employment
-- Meals of those who work here all month, and work at home
INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mdaDny)
SELECT kdaId, 5030, kdaHs_hsId, 17 FROM kdaPracPom WHERE kdaPPVDruh_cisId = 14001 AND kdaDatKonPV IS NULL AND kdaId % 2 = 0 AND kdaId <> 1006
INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mdaHod) SELECT kdaId, 5051, kdaHs_hsId, 32 FROM kdaPracPom WHERE kdaId IN (1002, 1003, 1005)
-- Sickness: one that began in April ends; one that goes on, a week, an accident, a child's illness
UPDATE mdNemDav SET mdnNemocenDo = '2026-05-15' WHERE mdnCisDok = 2604001
INSERT INTO mdNemDav (mdn_kdaId, mdn_mdkodId, mdnCisDok, mdnNemocenOd, mdnNemocenDo) VALUES
  (1040, 6900, 2605001, '2026-05-11', NULL),
  (1052, 6900, 2605002, '2026-05-18', '2026-05-22'),
  (1031, 6903, 2605003, '2026-05-06', '2026-05-29'),
  (1042, 6910, 2605004, '2026-05-12', '2026-05-15')
INSERT INTO rdnBenefity (rdnb_kdoId, rdnb_mdkodId, rdnb_obdId, rdnbPen)
SELECT kda_kdoId, 5600, 202605, 2000 FROM kdaPracPom WHERE kdaPPVDruh_cisId = 14001 AND kdaId BETWEEN 1001 AND 1059 AND kdaId % 4 = 1
-- The enforcement of 1036 is final: from now on it is sent.
UPDATE kdSrazky SET kdsNeodesilat = 0 WHERE kds_kdoId = 1036 AND kds_mdkodId = 7330
