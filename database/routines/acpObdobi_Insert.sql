-- Makes sure of a period: its year, its row with the numbers of days, and the month of every work calendar that has none yet. The program
-- leaves the calendars out: users build their months.
CREATE PROCEDURE acpObdobi_Insert @obdId int, @withCalendars bit = 1 AS
BEGIN
    DECLARE @first datetime, @last datetime, @day datetime, @working int, @holidays int
    SET @first = CONVERT(datetime, CONVERT(varchar(6), @obdId) + '01')
    SET @last = DATEADD(day, -1, DATEADD(month, 1, @first))
    SELECT @day = @first, @working = 0, @holidays = 0
    WHILE @day <= @last
    BEGIN
        IF DATEDIFF(day, '1900-01-01', @day) % 7 < 5 AND dbo.acfJeSvatek(@day) = 1 SET @holidays = @holidays + 1
        ELSE IF DATEDIFF(day, '1900-01-01', @day) % 7 < 5 SET @working = @working + 1
        SET @day = DATEADD(day, 1, @day)
    END
    IF NOT EXISTS (SELECT * FROM cisRok WHERE rokId = @obdId / 100)
        INSERT INTO cisRok (rokId, rokText, rokUzavreno, rokPrestupny, rokPocetPd)
        SELECT @obdId / 100, CONVERT(varchar(4), @obdId / 100), 0, CASE WHEN days = 366 THEN 1 ELSE 0 END,
            260 + CASE WHEN weekday < 5 THEN 1 ELSE 0 END + CASE WHEN days = 366 AND (weekday + 1) % 7 < 5 THEN 1 ELSE 0 END
        FROM (SELECT DATEDIFF(day, begins, DATEADD(year, 1, begins)) AS days, DATEDIFF(day, '1900-01-01', begins) % 7 AS weekday
            FROM (SELECT CONVERT(datetime, CONVERT(varchar(4), @obdId / 100) + '0101') AS begins) B) Y
    IF NOT EXISTS (SELECT * FROM cisObdobi WHERE obdId = @obdId)
        INSERT INTO cisObdobi (obdId, obd_rokId, obd_mesId, obdDatZac, obdDatKon, obdPocKd, obdPocPd, obdPocSv, obdAktualni, obdStav)
        VALUES (@obdId, @obdId / 100, @obdId % 100, @first, @last, DAY(@last), @working, @holidays, 0, 0)
    ELSE
        UPDATE cisObdobi SET obdPocPd = @working, obdPocSv = @holidays WHERE obdId = @obdId
    IF @withCalendars = 0 RETURN
    INSERT INTO pkbPracRozvrh (pkb_pkaId, pkb_obdId, pkbParent_pkaId, pkbSmena1, pkbSmena2, pkbSmena3, pkbSmena4,
        pkbHod_po, pkbHod_ut, pkbHod_st, pkbHod_ct, pkbHod_pa, pkbHod_so, pkbHod_ne, pkbPocKd, pkbPocPd, pkbPocSv,
        pkbD01, pkbD02, pkbD03, pkbD04, pkbD05, pkbD06, pkbD07, pkbD08, pkbD09, pkbD10, pkbD11,
        pkbD12, pkbD13, pkbD14, pkbD15, pkbD16, pkbD17, pkbD18, pkbD19, pkbD20, pkbD21, pkbD22,
        pkbD23, pkbD24, pkbD25, pkbD26, pkbD27, pkbD28, pkbD29, pkbD30, pkbD31)
    SELECT pkaId, @obdId, pkaParent_pkaId, pkaSmena1, pkaSmena2, pkaSmena3, pkaSmena4,
        pkaHod_po, pkaHod_ut, pkaHod_st, pkaHod_ct, pkaHod_pa, pkaHod_so, pkaHod_ne, DAY(@last),
        dbo.acfPocetDnu(pkaId, @first, 1), dbo.acfPocetDnu(pkaId, @first, -1),
        dbo.acfDenKalendare(pkaId, @first, 1), dbo.acfDenKalendare(pkaId, @first, 2), dbo.acfDenKalendare(pkaId, @first, 3),
        dbo.acfDenKalendare(pkaId, @first, 4), dbo.acfDenKalendare(pkaId, @first, 5), dbo.acfDenKalendare(pkaId, @first, 6),
        dbo.acfDenKalendare(pkaId, @first, 7), dbo.acfDenKalendare(pkaId, @first, 8), dbo.acfDenKalendare(pkaId, @first, 9),
        dbo.acfDenKalendare(pkaId, @first, 10), dbo.acfDenKalendare(pkaId, @first, 11), dbo.acfDenKalendare(pkaId, @first, 12),
        dbo.acfDenKalendare(pkaId, @first, 13), dbo.acfDenKalendare(pkaId, @first, 14), dbo.acfDenKalendare(pkaId, @first, 15),
        dbo.acfDenKalendare(pkaId, @first, 16), dbo.acfDenKalendare(pkaId, @first, 17), dbo.acfDenKalendare(pkaId, @first, 18),
        dbo.acfDenKalendare(pkaId, @first, 19), dbo.acfDenKalendare(pkaId, @first, 20), dbo.acfDenKalendare(pkaId, @first, 21),
        dbo.acfDenKalendare(pkaId, @first, 22), dbo.acfDenKalendare(pkaId, @first, 23), dbo.acfDenKalendare(pkaId, @first, 24),
        dbo.acfDenKalendare(pkaId, @first, 25), dbo.acfDenKalendare(pkaId, @first, 26), dbo.acfDenKalendare(pkaId, @first, 27),
        dbo.acfDenKalendare(pkaId, @first, 28), dbo.acfDenKalendare(pkaId, @first, 29), dbo.acfDenKalendare(pkaId, @first, 30),
        dbo.acfDenKalendare(pkaId, @first, 31)
    FROM pkaPracKal WHERE NOT EXISTS (SELECT * FROM pkbPracRozvrh WHERE pkb_pkaId = pkaId AND pkb_obdId = @obdId)
END
