-- What an ordinary month brings among thousands beside its usual inputs: everything that the payroll asks about has some history then.

DECLARE @obdId int, @first datetime, @last datetime, @month int
SELECT @obdId = obdId, @first = obdDatZac, @last = obdDatKon, @month = obdId / 100 * 12 + obdId % 100 FROM cisObdobi WHERE obdAktualni = 1
-- One in a hundred has each turn. Nothing happens to those who are away, or whose hours are entered.
SELECT kdaId AS id, kda_kdoId AS person, (kdaId / 10000 * 37 + kdaId % 10000 + @month) % 100 AS turn INTO #staff FROM kdaPracPom
WHERE kdaId > 10000 AND kdaPPVDruh_cisId = 14001 AND kdaPrimarniPP = 1 AND kdaArchiv = 0 AND kdaDatVZPV < @first AND kdaDatKonPV IS NULL
  AND NOT EXISTS (SELECT * FROM kdcKdZmeny WHERE kdc_kdaId = kdaId AND kdc_tcId = 170 AND ISNULL(kdcDatumDo, @last) >= @first)
  AND NOT EXISTS (SELECT * FROM mdNemDav WHERE mdn_kdaId = kdaId AND mdnDatumOd < @first)
  AND NOT EXISTS (SELECT * FROM mdaMesData WHERE mda_kdaId = kdaId AND mda_mdkodId = 1310)
-- Illnesses that began last month end; others begin, one of them to last. Of the long ones the office was told.
UPDATE mdNemDav SET mdnNemocenDo = DATEADD(day, 11, @first) WHERE mdnNemocenDo IS NULL AND mdnDatumOd < @first
INSERT INTO mdNemDav (mdn_kdaId, mdn_mdkodId, mdnCisDok, mdnCisRozhod, mdnNemocenOd, mdnNemocenDo)
SELECT id, 6900, @obdId % 10000 * 100000 + ROW_NUMBER() OVER (ORDER BY id), 'A' + CONVERT(varchar(10), id), DATEADD(day, turn * 5, @first),
  CASE WHEN turn < 4 THEN DATEADD(day, turn * 5 + 7, @first) END
FROM #staff WHERE turn < 5
INSERT INTO sszNemPri (nempriVerze, nempri_kdoId, nempri_kdaId, nempri_obdId, nempri_vpnCisDokl, nempriKodDavky, nempriDtPredani)
SELECT 'NEMPRI25', vpn_kdoId, vpn_kdaId, vpn_obdId, vpnCisDokl, 'NEM', @first FROM vpnDavkyNP
WHERE vpn_obdId = (SELECT MAX(obdId) FROM cisObdobi WHERE obdId < @obdId) AND vpnZV = 5
-- Days without pay, another insurer, a benefit, a requested change that was realized
INSERT INTO kdcKdZmeny (kdc_tcId, kdc_cisId, kdc_kdoId, kdc_kdaId, kdcDatumOd, kdcDatumDo)
SELECT 170, 17050, person, id, DATEADD(day, 7, @first), DATEADD(day, 9, @first) FROM #staff WHERE turn = 10
INSERT INTO kdZmenyPoj (kdzp_kdoId, kdzpCisloZP_subId, kdzpKodVzp_cisId, kdzpDatOd, kdzpOdeslano)
SELECT person, (SELECT MIN(subId) FROM cisSubject WHERE sub_tsId = 10 AND subId <> kdoCisloZP_subId), 25001, @first, 1 FROM #staff INNER JOIN kdOsoba ON kdoId = person
WHERE turn = 20 AND @obdId % 100 IN (1, 7)
INSERT INTO rdnBenefity (rdnb_kdoId, rdnb_mdkodId, rdnb_obdId, rdnbPen) SELECT person, 5600, @obdId, 300 FROM #staff WHERE turn % 4 = 1
INSERT INTO pEmtChanges (etch_kdoId, etch_kdaId, etch_stsId, etchType, etchDocNo, etchDate, etchRealizedDate)
SELECT person, id, 4, 1, CONVERT(varchar(10), @obdId), @first, @first FROM #staff WHERE turn = 30
-- A raise once a year; a premium for some months, and a saving that ends or begins: half of these are entered a month late.
SELECT kdmId AS old, kdm_kdaId AS id, kdmSazbaHod AS hourly, kdmSazbaMes AS monthly, kdmParametr AS short INTO #raise
FROM kdMesSazby INNER JOIN #staff ON kdm_kdaId = id WHERE kdm_mdkodId = 1310 AND kdmDatKonec IS NULL AND kdmDatZac < @first AND @obdId % 100 = 1
UPDATE kdMesSazby SET kdmDatKonec = DATEADD(day, -1, @first) WHERE kdmId IN (SELECT old FROM #raise)
INSERT INTO kdMesSazby (kdm_kdaId, kdm_mdkodId, kdmSazbaHod, kdmSazbaMes, kdmParametr, kdmDatZac)
SELECT id, 1310, hourly + 5, monthly + 900, short, @first FROM #raise
INSERT INTO kdMesSazby (kdm_kdaId, kdm_mdkodId, kdmProcento, kdmDatZac, kdmDatKonec)
SELECT id, 1401, 5, DATEADD(month, 0 - id / 10000 % 2, @first), DATEADD(day, -1, DATEADD(month, 6, @first)) FROM #staff WHERE turn = 40
UPDATE kdSrazky SET kdsDatKonec = @last WHERE kds_mdkodId = 7840 AND kdsDatKonec IS NULL AND kds_kdoId IN (SELECT person FROM #staff WHERE turn = 50)
INSERT INTO kdSrazky (kds_kdoId, kds_mdkodId, kdsSplatka, kdsDatZac, kdsEvidCis1, kdsZpOdes_cisId, kds_subId)
SELECT person, 7840, 1000, DATEADD(month, 0 - id / 10000 % 2, @first), '77' + CONVERT(varchar(10), person), 34003, subId
FROM #staff INNER JOIN cisSubject ON subZkracNazev = 'Spořitelna' WHERE turn = 51
-- Some of those with one job leave. Who has left gets no more inputs.
UPDATE kdaPracPom SET kdaDatKonPV = @last
WHERE @month % 4 = 0 AND kdaId IN (SELECT id FROM #staff WHERE turn = 60 AND person NOT IN (SELECT kda_kdoId FROM kdaPracPom WHERE kdaPrimarniPP = 0))
DELETE FROM mdaMesData WHERE mda_kdaId IN (SELECT kdaId FROM kdaPracPom WHERE kdaDatKonPV < @first)
DELETE FROM mdVydelky WHERE mdv_kdaId IN (SELECT kdaId FROM kdaPracPom WHERE kdaDatKonPV < @first)
DROP TABLE #staff
DROP TABLE #raise
