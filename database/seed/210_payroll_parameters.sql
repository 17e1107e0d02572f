-- Payroll parameters and minimum wages of 2024 to 2027. Only one source gives the amounts of 2027 yet: clerks read "(ověřit)" behind
-- the names of these parameters, which are short enough for the list to show it.

INSERT INTO sysTypMzdParams (tpId, tpSort, tpDesc, tpValType, tpType, tpSql, tpPlatiOd, tpPlatiDo, tpGroup)
SELECT id, id, name + CASE WHEN id IN (26, 39, 41, 43, 45, 69, 91, 100, 104, 108, 111, 112, 113) THEN ' (ověřit)' ELSE '' END, valType, 2,
  CASE WHEN codes IS NOT NULL THEN 'SELECT cisId AS xID, cisPopis AS xLook FROM cisCisel WHERE cis_tcId=10 AND cisKod IN (' + codes + ')' END,
  200001, 210001, 100
FROM (VALUES
  (1, 4, NULL, 'Základní výměra dovolené v týdnech'),
  (2, 4, NULL, 'Měsíc ročního zúčtování daně'),
  (3, 5, '''A'',''N''', 'Přesčas: základní mzda podle hodinového tarifu'),
  (4, 3, NULL, 'Přesčas: základní mzda na samostatném řádku'),
  (5, 3, NULL, 'Započítat hodiny prostojů'),
  (7, 3, NULL, 'Prémie i z přesčasů a hodinových prací'),
  (8, 5, '''H'',''E''', 'Způsob krácení příplatku 1670'),
  (9, 3, NULL, 'Paušál 1620 i za hodiny prostojů'),
  (10, 3, NULL, 'Paušál 1620 ze všech hodin'),
  (11, 5, '''H'',''D''', 'Dovolená se eviduje'),
  (12, 3, NULL, 'Zaokrouhlovat dovolenou na půldny'),
  (13, 5, '''A'',''N''', 'Svátky hradit z měsíčního platu'),
  (15, 4, NULL, 'Poštovné za odeslanou srážku'),
  (16, 3, NULL, 'Výplata zaokrouhlená na desetikoruny'),
  (17, 4, NULL, 'Převažující délka pracovní doby'),
  (19, 4, NULL, 'Krátit dovolenou za neomluvenou absenci'),
  (20, 4, NULL, 'Měsíční mzda učně přepočtená na jednoho pracovníka'),
  (22, 4, NULL, 'Limit přesčasových hodin za rok'),
  (23, 4, NULL, 'Limit hodin na dohody o provedení práce za rok'),
  (24, 5, '''H'',''E''', 'Způsob krácení příplatku 1480'),
  (26, 4, NULL, 'Zdravotní pojištění: nejnižší základ'),
  (27, 4, NULL, 'Vyměřovací základ zdravotního pojištění hrazeného státem'),
  (28, 4, NULL, 'Sociální pojištění zaměstnavatele v %'),
  (29, 4, NULL, 'Sociální pojištění zaměstnance v %'),
  (30, 4, NULL, 'Zdravotní pojištění zaměstnavatele v %'),
  (31, 4, NULL, 'Zdravotní pojištění zaměstnance v %'),
  (39, 4, NULL, 'DPP: srážková daň do příjmu'),
  (40, 4, NULL, 'Základ pro nezabavitelnou částku'),
  (41, 4, NULL, 'Sociální pojištění: roční strop'),
  (43, 4, NULL, 'DPP: pojištění od příjmu'),
  (44, 4, NULL, 'Zákonné pojištění odpovědnosti v promile'),
  (45, 4, NULL, 'Malý rozsah: pojištění od příjmu'),
  (46, 4, NULL, 'Příspěvky na penzijní produkty osvobozené od daně za rok'),
  (49, 4, NULL, 'Poplatek za položku hromadné platby'),
  (51, 3, NULL, 'Příspěvek odborům z celkových příjmů'),
  (52, 1, NULL, 'Platební příkazy: variabilní symbol'),
  (53, 1, NULL, 'Platební příkazy: konstantní symbol'),
  (55, 4, NULL, 'Nejnižší daňový bonus'),
  (56, 4, NULL, 'Nejvyšší daňový bonus'),
  (57, 4, NULL, 'Vyměřovací základ zdravotního pojištění hrazeného státem'),
  (58, 3, NULL, 'Odečítat základ hrazený státem'),
  (59, 3, NULL, 'Při uzávěrce vynulovat průměry pro nemocenské dávky'),
  (60, 3, NULL, 'Úkolová mzda'),
  (61, 3, NULL, 'Kolektivní úkolová mzda'),
  (62, 4, NULL, 'Sleva na poplatníka'),
  (63, 4, NULL, 'Sleva na invaliditu prvního nebo druhého stupně'),
  (64, 4, NULL, 'Sleva na invaliditu třetího stupně'),
  (65, 4, NULL, 'Sleva na držitele průkazu ZTP/P'),
  (66, 4, NULL, 'Sleva na studenta'),
  (67, 4, NULL, 'Koeficient prémií v %'),
  (68, 4, NULL, 'Konto pracovní doby: stálá mzda v % průměrné mzdy'),
  (69, 4, NULL, 'Minimální mzda'),
  (78, 4, NULL, '% zvýšení pojistného na SZ'),
  (83, 4, NULL, 'Hromadné roční vyrovnání daně: do měsíčního příjmu'),
  (85, 1, NULL, 'Krácení mzdy'),
  (86, 4, NULL, 'Daňové zvýhodnění na první dítě'),
  (87, 4, NULL, 'Daňové zvýhodnění na druhé dítě'),
  (88, 4, NULL, 'Daňové zvýhodnění na třetí a další dítě'),
  (89, 1, NULL, 'Procenta prémií'),
  (90, 4, NULL, 'Nejvyšší věrnostní bonus'),
  (91, 4, NULL, 'Bez prohlášení: srážková daň do příjmu'),
  (92, 4, NULL, 'Nejvyšší příspěvek odborům'),
  (93, 4, NULL, 'Nemoc placená nad rámec zákona: dnů za rok'),
  (94, 4, NULL, 'Nemoc nad rámec zákona: první dny v %'),
  (95, 4, NULL, 'Nemoc nad rámec zákona: další dny v %'),
  (97, 4, NULL, 'Prémie za plný fond v %'),
  (98, 3, NULL, 'Prémie 14xx ze všech hodin'),
  (99, 4, NULL, 'Stravenkový paušál osvobozený od daně za směnu'),
  (100, 4, NULL, 'Daň 23 % od měsíčního základu'),
  (101, 1, NULL, 'Pořadí čerpání dovolené'),
  (102, 4, NULL, 'Paušální náhrada plátce mzdy za exekuce'),
  (103, 4, NULL, 'Sleva zaměstnavatele na sociálním pojištění v %'),
  (104, 4, NULL, 'Benefity osvobozené od daně za rok'),
  (105, 4, NULL, 'Náhrada za práci z domova osvobozená od daně za hodinu'),
  (106, 4, NULL, 'Nejnižší třetina pro srážky ze dvou třetin'),
  (107, 4, NULL, 'Sleva pracujícího důchodce na sociálním pojištění v %'),
  (108, 4, NULL, 'Rizikové práce: soc. pojištění v %'),
  (109, 4, NULL, 'Sociální pojištění zaměstnavatele: záchranáři a podnikoví hasiči v %'),
  (110, 4, NULL, 'Povinný příspěvek za rizikovou práci v %'),
  (111, 4, NULL, 'Nemoc: 1. redukční hranice za hodinu'),
  (112, 4, NULL, 'Nemoc: 2. redukční hranice za hodinu'),
  (113, 4, NULL, 'Nemoc: 3. redukční hranice za hodinu'),
  (1002, 4, NULL, 'Zpracování více závodů: 1 závod, 2 ústředí')
) T (id, valType, codes, name)
GO
-- Corrections of the data that wait to be run: the program enters them, and no run reads them.
INSERT INTO sysTypMzdParams (tpId, tpSort, tpDesc, tpValType, tpType, tpPlatiOd, tpPlatiDo, tpGroup)
VALUES (1000, 1000, 'Systémové úpravy', 1, 1, 200001, 210001, 1000)
GO
-- Numbers: one row for each time a value changed; what the law sets for each year has a row for each year, even with the same amount.
-- Each holds until the day before the next one.
INSERT INTO mzdParams (par_tpId, parPlatiOd, parPlatiDo, parValNum)
SELECT id, since,
  ISNULL(DATEADD(day, -1, LEAD(since) OVER (PARTITION BY id ORDER BY since)), '2100-01-01'), val
FROM (VALUES
  (1, '2024-01-01', 4), (2, '2024-01-01', 3), (17, '2024-01-01', 8), (19, '2024-01-01', 1), (22, '2024-01-01', 416), (23, '2024-01-01', 300),
  (28, '2024-01-01', 24.8), (29, '2024-01-01', 7.1), (30, '2024-01-01', 9), (31, '2024-01-01', 4.5),
  (26, '2024-01-01', 18900), (26, '2025-01-01', 20800), (26, '2026-01-01', 22400), (26, '2027-01-01', 24900),
  (69, '2024-01-01', 18900), (69, '2025-01-01', 20800), (69, '2026-01-01', 22400), (69, '2027-01-01', 24900),
  (41, '2024-01-01', 2110416), (41, '2025-01-01', 2234736), (41, '2026-01-01', 2350416), (41, '2027-01-01', 2479824),
  (100, '2024-01-01', 131901), (100, '2025-01-01', 139671), (100, '2026-01-01', 146901), (100, '2027-01-01', 154989),
  (43, '2024-01-01', 10001), (43, '2025-01-01', 11500), (43, '2026-01-01', 12000), (43, '2027-01-01', 12500),
  (39, '2024-01-01', 10000), (39, '2025-01-01', 11499), (39, '2026-01-01', 11999), (39, '2027-01-01', 12499),
  (45, '2024-01-01', 4000), (45, '2025-01-01', 4500), (45, '2026-01-01', 4500), (45, '2027-01-01', 5000),
  (91, '2024-01-01', 4000), (91, '2025-01-01', 4499), (91, '2026-01-01', 4499), (91, '2027-01-01', 4999),
  (62, '2024-01-01', 2570), (63, '2024-01-01', 210), (64, '2024-01-01', 420), (65, '2024-01-01', 1345), (66, '2024-01-01', 0),
  (86, '2024-01-01', 1267), (87, '2024-01-01', 1860), (88, '2024-01-01', 2320), (55, '2024-01-01', 50), (56, '2024-01-01', 0),
  (40, '2024-01-01', 19057), (40, '2025-01-01', 19540), (40, '2025-12-01', 16590),
  (102, '2024-01-01', 50), (49, '2024-01-01', 0), (46, '2024-01-01', 50000),
  (104, '2024-01-01', 21983.5), (104, '2025-01-01', 46557), (104, '2026-01-01', 48967), (104, '2027-01-01', 51663),
  (99, '2024-01-01', 116.2), (99, '2025-01-01', 123.9), (99, '2026-01-01', 129.5),
  (105, '2024-01-01', 4.5), (105, '2025-01-01', 4.8), (105, '2026-01-01', 4.7),
  (107, '2025-01-01', 6.5), (103, '2024-01-01', 5), (110, '2026-01-01', 4), (44, '2024-01-01', 4.2),
  (109, '2024-01-01', 27.8), (109, '2025-01-01', 28.8), (109, '2026-01-01', 29.8),
  (108, '2025-01-01', 26.8), (108, '2026-01-01', 27.8), (108, '2027-01-01', 28.8),
  (111, '2024-01-01', 256.55), (111, '2025-01-01', 271.6), (111, '2026-01-01', 285.78), (111, '2027-01-01', 301.53),
  (112, '2024-01-01', 384.83), (112, '2025-01-01', 407.4), (112, '2026-01-01', 428.58), (112, '2027-01-01', 452.2),
  (113, '2024-01-01', 769.48), (113, '2025-01-01', 814.8), (113, '2026-01-01', 856.98), (113, '2027-01-01', 904.23)
) V (id, since, val)
GO
INSERT INTO mzdParams (par_tpId, parPlatiOd, parPlatiDo, parValBool)
SELECT id, '2024-01-01', '2100-01-01', 0 FROM (VALUES (58), (59), (60), (61)) V (id)
GO
INSERT INTO mzdParams (par_tpId, parPlatiOd, parPlatiDo, parValText) VALUES
  (52, '2024-01-01', '2100-01-01', 'RRRRMM'), (53, '2024-01-01', '2100-01-01', '0558'),
  (101, '2024-01-01', '2100-01-01', 'DOD;MIN;BEZ;DAL')
GO
INSERT INTO mzdParams (par_tpId, parPlatiOd, parPlatiDo, parValFkId)
SELECT id, '2024-01-01', '2100-01-01', cisId
FROM (VALUES (3, 'N'), (8, 'H'), (11, 'H'), (13, 'A'), (24, 'H')) V (id, code) INNER JOIN cisCisel ON cis_tcId = 10 AND cisKod = code
GO
-- Kind Z: the statutory rows. Weekly hours 0 is the monthly wage.
INSERT INTO parMinMzda (minKodVety, minTydenPrDoba, minDatumOd, minDatumDo, minMzda1) VALUES
  ('Z', 0, '2024-01-01', '2024-12-31', 18900), ('Z', 40, '2024-01-01', '2024-12-31', 112.5),
  ('Z', 0, '2025-01-01', '2025-12-31', 20800), ('Z', 40, '2025-01-01', '2025-12-31', 124.4),
  ('Z', 0, '2026-01-01', '2026-12-31', 22400), ('Z', 40, '2026-01-01', '2026-12-31', 134.4),
  ('Z', 0, '2027-01-01', NULL, 24900), ('Z', 40, '2027-01-01', NULL, 148.3)
GO
-- Kind U: shorter weeks, where an hour has to bring more, rounded up to tenths.
INSERT INTO parMinMzda (minKodVety, minTydenPrDoba, minDatumOd, minDatumDo, minMzda1)
SELECT 'U', week, minDatumOd, minDatumDo, CEILING(ROUND(minMzda1 * 400 / week, 6)) / 10
FROM parMinMzda CROSS JOIN (VALUES (37.5), (38.75)) W (week) WHERE minTydenPrDoba = 40
GO
