-- April: as before, with days off round Easter and a sickness that goes on in May.

INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny, mdaPenRuc)
SELECT kdaId, code, kdaHs_hsId, kda_saaId, hours, days, amount FROM (VALUES
  (1023, 1310, 136, NULL, NULL), (1024, 1310, 160, NULL, NULL), (1025, 1310, 160, NULL, NULL), (1026, 1310, 160, NULL, NULL),
  (1023, 3020, 16, 2, NULL), (1024, 3020, 16, 2, NULL), (1025, 3020, 16, 2, NULL), (1026, 3020, 16, 2, NULL),
  (1007, 1310, 176, NULL, NULL), (1008, 4800, 60, NULL, 10800), (1049, 4800, 76, NULL, 10640), (1057, 4800, 65, NULL, 13650),
  (2011, 4800, 20, NULL, 4200), (2050, 4800, 20, NULL, 4200), (1056, 4800, 40, NULL, 7600), (1009, 1200, 10, NULL, NULL),
  (1034, 1200, 14, NULL, NULL)
) M (employment, code, hours, days, amount) INNER JOIN kdaPracPom ON kdaCisPrac = employment
INSERT INTO mdVydelky (mdvTyp, mdv_kdaId, mdv_hsId, mdv_saaId, mdvSazba, mdvVykon)
SELECT 1, kdaId, kdaHs_hsId, kda_saaId, 46.5, units FROM (VALUES (1023, 609), (1024, 668), (1025, 762), (1026, 703)) V (employment, units)
INNER JOIN kdaPracPom ON kdaId = employment
-- Vacation
INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny)
SELECT kdaId, 3000, kdaHs_hsId, kda_saaId, kdaId % 4 * kdaPdSkut, kdaId % 4 FROM kdaPracPom
WHERE kdaId % 4 = 3 AND kdaPPVDruh_cisId = 14001 AND kdaDatVZPV < '2026-01-01' AND kdaId < 1060 AND kdaId <> 1006
INSERT INTO mdNemDav (mdn_kdaId, mdn_mdkodId, mdnCisDok, mdnNemocenOd) VALUES (1018, 6900, 2604001, '2026-04-27')
