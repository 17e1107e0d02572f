-- 1 on a public holiday. Good Friday is one from 2016 on.
CREATE FUNCTION acfJeSvatek (@date datetime) RETURNS int AS
BEGIN
    IF MONTH(@date) * 100 + DAY(@date) IN (101, 501, 508, 705, 706, 928, 1028, 1117, 1224, 1225, 1226) RETURN 1
    IF MONTH(@date) NOT IN (3, 4) RETURN 0
    DECLARE @year int, @moon int, @easter datetime
    SET @year = YEAR(@date)
    SET @moon = (204 - 11 * (@year % 19)) % 30
    SET @moon = @moon + CASE WHEN @moon <= 27 THEN 21 ELSE 20 END
    SET @easter = DATEADD(day, @moon - (@year + @year / 4 + @moon + 1) % 7 + 6, DATEADD(year, @year - 1900, '1900-03-01'))
    RETURN CASE WHEN DATEDIFF(day, @easter, @date) = 1 OR DATEDIFF(day, @easter, @date) = -2 AND @year >= 2016 THEN 1 ELSE 0 END
END
