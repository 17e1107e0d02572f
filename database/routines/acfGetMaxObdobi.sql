-- The latest calculated period up to the month of the date: the one whose snapshots describe that day.
CREATE FUNCTION acfGetMaxObdobi (@date datetime) RETURNS int AS
BEGIN
    RETURN (SELECT MAX(obdId) FROM cisObdobi WHERE obdStav > 0 AND obdId <= YEAR(@date) * 100 + MONTH(@date))
END
