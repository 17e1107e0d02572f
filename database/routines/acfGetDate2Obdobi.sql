-- The period YYYYMM of a date.
CREATE FUNCTION acfGetDate2Obdobi (@date datetime) RETURNS int AS
BEGIN
    RETURN YEAR(@date) * 100 + MONTH(@date)
END
