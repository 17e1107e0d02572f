-- The latest period up to the month of the date that describes that day: by its snapshots, the current one by the registers.
CREATE FUNCTION acfGetMaxObdobi (@date datetime) RETURNS int AS
BEGIN
    RETURN (SELECT MAX(obdId) FROM cisObdobi WHERE (obdStav > 0 OR obdAktualni = 1) AND obdId <= YEAR(@date) * 100 + MONTH(@date))
END
