-- The ordinary calendar and two professions.

INSERT INTO sysTypCis (tcId, tcNazev, tcDruh) VALUES (60, 'Sekvence směn', 0)
GO
INSERT INTO pkaPracKal (pkaTPK, pkaNazev, pkaZakladni, pkaSmena1, pkaHod_po, pkaHod_ut, pkaHod_st, pkaHod_ct, pkaHod_pa, pkaHod_so, pkaHod_ne)
VALUES (1, 'Pondělí až pátek, 8 hodin', 1, 8, 8, 8, 8, 8, 8, 0, 0)
GO
INSERT INTO saaProfese (saaProfCis, saaProfNazev, saaKateg_cisId, saaZv_cisId) VALUES
  (50, 'Hodinová mzda', 10001, 11050), (60, 'Měsíční mzda', 10006, 11060)
GO
