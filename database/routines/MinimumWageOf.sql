-- The minimum wage of a working week in hours, by the statutory month (week 0) and hour (week 40). In a shorter week an hour has to bring
-- more, rounded up to tenths.
CREATE FUNCTION MinimumWageOf (@week float, @month float, @hour float) RETURNS float AS
BEGIN
    RETURN CASE @week WHEN 0 THEN @month WHEN 40 THEN @hour ELSE CEILING(ROUND(@hour * 400 / @week, 6)) / 10 END
END
