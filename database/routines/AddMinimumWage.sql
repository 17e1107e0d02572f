-- Enters the minimum wage from a day on, wherever it stands, and ends the one before it. A firm's rates for other weeks follow, but for
-- those that it typed itself: they end, and the month's check asks for new ones.
CREATE PROCEDURE AddMinimumWage
  @since datetime, @month float, @hour float -- of 40 hours a week
AS
BEGIN
  DECLARE @last datetime, @lastMonth float, @lastHour float
  SELECT @last = MAX(minDatumOd) FROM parMinMzda WHERE minKodVety = 'Z' AND minDatumOd <= @since
  SELECT @lastMonth = MAX(CASE minTydenPrDoba WHEN 0 THEN minMzda1 END), @lastHour = MAX(CASE minTydenPrDoba WHEN 40 THEN minMzda1 END)
    FROM parMinMzda WHERE minKodVety = 'Z' AND minDatumOd = @last
  IF @last < @since
  BEGIN
    INSERT INTO parMinMzda (minKodVety, minTydenPrDoba, minDatumOd, minDatumDo, minMzda1)
      SELECT minKodVety, minTydenPrDoba, @since, minDatumDo, minMzda1 FROM parMinMzda
      WHERE ISNULL(minDatumOd, '2000-01-01') < @since AND ISNULL(minDatumDo, '2100-01-01') >= @since
        AND ABS(minMzda1 - dbo.MinimumWageOf(minTydenPrDoba, @lastMonth, @lastHour)) < 0.005
    UPDATE parMinMzda SET minDatumDo = DATEADD(day, -1, @since) -- also what the firm entered during the year
      WHERE ISNULL(minDatumOd, '2000-01-01') < @since AND ISNULL(minDatumDo, '2100-01-01') >= @since
  END
  UPDATE parMinMzda SET minMzda1 = dbo.MinimumWageOf(minTydenPrDoba, @month, @hour)
    WHERE minDatumOd = @since AND ABS(minMzda1 - dbo.MinimumWageOf(minTydenPrDoba, @lastMonth, @lastHour)) < 0.005
  EXEC AddParameterValue 69, @since, @month
  EXEC AddParameterValue 26, @since, @month -- nobody pays health insurance from less
END
