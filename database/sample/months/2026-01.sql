-- What was entered for January 2026: pieces and hours of the welders, the member of the board, agreements.

INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaHod, mdaDny, mdaPenRuc)
SELECT kdaId, code, kdaHs_hsId, kda_saaId, hours, days, amount FROM (VALUES
  (1023, 1310, 168, NULL, NULL), (1024, 1310, 168, NULL, NULL), (1025, 1310, 168, NULL, NULL), (1026, 1310, 168, NULL, NULL),
  (1023, 3020, 8, 1, NULL), (1024, 3020, 8, 1, NULL), (1025, 3020, 8, 1, NULL), (1026, 3020, 8, 1, NULL), (1007, 1310, 176, NULL, NULL),
  (1008, 4800, 60, NULL, 10800), (1049, 4800, 76, NULL, 10640), (1057, 4800, 65, NULL, 13650), (1009, 1200, 10, NULL, NULL),
  (1034, 1200, 14, NULL, NULL)
) M (employment, code, hours, days, amount) INNER JOIN kdaPracPom ON kdaCisPrac = employment
INSERT INTO mdVydelky (mdvTyp, mdv_kdaId, mdv_hsId, mdv_saaId, mdvSazba, mdvVykon)
SELECT 1, kdaId, kdaHs_hsId, kda_saaId, 46.5, units FROM (VALUES (1023, 752), (1024, 701), (1025, 798), (1026, 742)) V (employment, units)
INNER JOIN kdaPracPom ON kdaId = employment
