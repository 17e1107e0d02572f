-- A validity against a period: 0 ended before it, 1 holds in it, 2 begins later. An empty date is open.
CREATE FUNCTION acfPlatnost (@from datetime, @to datetime, @obdId int) RETURNS int AS
BEGIN
    RETURN CASE WHEN YEAR(@to) * 100 + MONTH(@to) < @obdId THEN 0 WHEN YEAR(@from) * 100 + MONTH(@from) > @obdId THEN 2 ELSE 1 END
END
