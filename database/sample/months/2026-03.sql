-- March: as before, with the bonuses of the quarter.

INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny, mdaPenRuc)
SELECT kdaId, code, kdaHs_hsId, kda_saaId, hours, days, amount FROM (VALUES
  (1023, 1310, 176, NULL, NULL), (1024, 1310, 176, NULL, NULL), (1025, 1310, 176, NULL, NULL), (1026, 1310, 176, NULL, NULL),
  (1007, 1310, 176, NULL, NULL), (1008, 4800, 60, NULL, 10800), (1049, 4800, 76, NULL, 10640), (1057, 4800, 65, NULL, 13650),
  (2011, 4800, 20, NULL, 4200), (2050, 4800, 20, NULL, 4200), (1056, 4800, 40, NULL, 7600), (1001, 4000, NULL, NULL, 60000),
  (1005, 4000, NULL, NULL, 12000), (1032, 4000, NULL, NULL, 6000), (1033, 4000, NULL, NULL, 6000), (1050, 4000, NULL, NULL, 9000),
  (1051, 4000, NULL, NULL, 11000), (1055, 4000, NULL, NULL, 15000), (1011, 1200, 16, NULL, NULL), (1038, 1200, 8, NULL, NULL)
) M (employment, code, hours, days, amount) INNER JOIN kdaPracPom ON kdaCisPrac = employment
INSERT INTO mdVydelky (mdvTyp, mdv_kdaId, mdv_hsId, mdv_saaId, mdvSazba, mdvVykon)
SELECT 1, kdaId, kdaHs_hsId, kda_saaId, 46.5, units FROM (VALUES (1023, 789), (1024, 735), (1025, 838), (1026, 779)) V (employment, units)
INNER JOIN kdaPracPom ON kdaId = employment
