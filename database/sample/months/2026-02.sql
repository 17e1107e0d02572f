-- February: as January, with the spring holidays and the first sickness of the year.

INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny, mdaPenRuc)
SELECT kdaId, code, kdaHs_hsId, kda_saaId, hours, days, amount FROM (VALUES
  (1023, 1310, 160, NULL, NULL), (1024, 1310, 160, NULL, NULL), (1025, 1310, 152, NULL, NULL), (1026, 1310, 144, NULL, NULL),
  (1007, 1310, 160, NULL, NULL), (1008, 4800, 60, NULL, 10800), (1049, 4800, 76, NULL, 10640), (1057, 4800, 65, NULL, 13650),
  (2011, 4800, 20, NULL, 4200), (2050, 4800, 20, NULL, 4200), (1017, 1200, 12, NULL, NULL)
) M (employment, code, hours, days, amount) INNER JOIN kdaPracPom ON kdaCisPrac = employment
INSERT INTO mdVydelky (mdvTyp, mdv_kdaId, mdv_hsId, mdv_saaId, mdvSazba, mdvVykon)
SELECT 1, kdaId, kdaHs_hsId, kda_saaId, 46.5, units FROM (VALUES (1023, 716), (1024, 668), (1025, 724), (1026, 655)) V (employment, units)
INNER JOIN kdaPracPom ON kdaId = employment
-- Vacation
INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny)
SELECT kdaId, 3000, kdaHs_hsId, kda_saaId, kdaId % 4 * kdaPdSkut, kdaId % 4 FROM kdaPracPom
WHERE kdaId % 4 IN (1, 2) AND kdaPPVDruh_cisId = 14001 AND kdaDatVZPV < '2026-01-01' AND kdaId < 1900 AND kdaId <> 1006
INSERT INTO mdNemDav (mdn_kdaId, mdn_mdkodId, mdnCisDok, mdnNemocenOd, mdnNemocenDo) VALUES (1016, 6900, 2602001, '2026-02-09', '2026-02-20')
