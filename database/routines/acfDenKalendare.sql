-- A day's value in a month of a work calendar: hours, 0 for a day off, -2 for a public holiday on a working day.
CREATE FUNCTION acfDenKalendare (@pkaId int, @first datetime, @day int) RETURNS float AS
BEGIN
    DECLARE @date datetime, @hours float
    SET @date = DATEADD(day, @day - 1, @first)
    IF MONTH(@date) <> MONTH(@first) RETURN NULL
    SET @hours = (SELECT CASE DATEDIFF(day, '1900-01-01', @date) % 7 WHEN 0 THEN pkaHod_po WHEN 1 THEN pkaHod_ut WHEN 2 THEN pkaHod_st
            WHEN 3 THEN pkaHod_ct WHEN 4 THEN pkaHod_pa WHEN 5 THEN pkaHod_so ELSE pkaHod_ne END
        FROM pkaPracKal WHERE pkaId = @pkaId)
    RETURN CASE WHEN @hours > 0 AND dbo.acfJeSvatek(@date) = 1 THEN -2 ELSE ISNULL(@hours, 0) END
END
