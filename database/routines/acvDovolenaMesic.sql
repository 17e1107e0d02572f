-- Vacation by months, in hours: balances when a month began, what was used in it, and balances that the next one began with. Before the
-- current month these are the employment's own.
CREATE VIEW acvDovolenaMesic AS
SELECT Z.kdaId, Z.kda_obdId, Z.kdaPdSkut, Z.kdaPdRozvrh, Z.kdaDovRokTPD, Z.kdaDovRokKd, Z.kdaDovNezkr, Z.kdaDovMin, Z.kdaDovBez, Z.kdaDovDalsi,
  Z.kdaDovDodat, vkdDovMin, vkdDovBez, vkdDovDalsi, vkdDovDodat,
  CASE WHEN obdAktualni = 1 OR N.kdaId IS NOT NULL THEN obdId END AS ObdobiNext,
  CASE WHEN obdAktualni = 1 THEN K.kdaDovNezkr ELSE N.kdaDovNezkr END AS DovNezkrNext,
  CASE WHEN obdAktualni = 1 THEN K.kdaDovMin ELSE N.kdaDovMin END AS DovMinNext,
  CASE WHEN obdAktualni = 1 THEN K.kdaDovBez ELSE N.kdaDovBez END AS DovBezNext,
  CASE WHEN obdAktualni = 1 THEN K.kdaDovDalsi ELSE N.kdaDovDalsi END AS DovDalsiNext,
  CASE WHEN obdAktualni = 1 THEN K.kdaDovDodat ELSE N.kdaDovDodat END AS DovDodatNext,
  (SELECT SUM(vpaHod) FROM vpaVyplPaska WHERE vpa_kdaId = Z.kdaId AND vpa_obdId = Z.kda_obdId AND vpa_mdkodId = 3000) AS vpaDov3000,
  (SELECT SUM(vpaHod) FROM vpaVyplPaska WHERE vpa_kdaId = Z.kdaId AND vpa_obdId = Z.kda_obdId AND vpa_mdkodId = 3500) AS vpaDov3500
FROM zkdaPracPom Z
INNER JOIN kdaPracPom K ON K.kdaId = Z.kdaId
LEFT JOIN vkdMzdList ON vkd_kdaId = Z.kdaId AND vkd_obdId = Z.kda_obdId
LEFT JOIN cisObdobi ON obdId = Z.kda_obdId + 1
LEFT JOIN zkdaPracPom N ON N.kdaId = Z.kdaId AND N.kda_obdId = Z.kda_obdId + 1
