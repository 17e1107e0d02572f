-- 1 when the period lies within the months of the two dates, else 0. An empty date is open.
CREATE FUNCTION acfPlati4Obdobi (@from datetime, @to datetime, @obdId int) RETURNS int AS
BEGIN
    RETURN CASE WHEN YEAR(@to) * 100 + MONTH(@to) < @obdId OR YEAR(@from) * 100 + MONTH(@from) > @obdId THEN 0 ELSE 1 END
END
