-- The ordinary calendar, two professions, and the current month with the one before.

INSERT INTO sysTypCis (tcId, tcNazev, tcDruh) VALUES (60, 'Sekvence směn', 0)
GO
INSERT INTO pkaPracKal (pkaTPK, pkaNazev, pkaZakladni, pkaSmena1, pkaHod_po, pkaHod_ut, pkaHod_st, pkaHod_ct, pkaHod_pa, pkaHod_so, pkaHod_ne)
VALUES (1, 'Pondělí až pátek, 8 hodin', 1, 8, 8, 8, 8, 8, 8, 0, 0)
GO
INSERT INTO saaProfese (saaProfCis, saaProfNazev, saaKateg_cisId, saaZv_cisId) VALUES
  (50, 'Hodinová mzda', 10001, 11050), (60, 'Měsíční mzda', 10006, 11060)
GO
DECLARE @obdId int, @previous int
SET @obdId = YEAR(GETDATE()) * 100 + MONTH(GETDATE())
SET @previous = YEAR(DATEADD(month, -1, GETDATE())) * 100 + MONTH(DATEADD(month, -1, GETDATE()))
EXEC acpObdobi_Insert @previous
EXEC acpObdobi_Insert @obdId
UPDATE cisObdobi SET obdStav = 2 WHERE obdId = @previous
UPDATE cisObdobi SET obdAktualni = 1 WHERE obdId = @obdId
GO
