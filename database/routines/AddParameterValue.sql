-- Enters what the law sets for a payroll parameter from a day on, and ends the amount before it. The minimum wage: AddMinimumWage.
CREATE PROCEDURE AddParameterValue
  @type int, -- tpId of sysTypMzdParams; what each is for: columns/parameters.def
  @since datetime, @amount float,
  @until datetime = NULL -- for what holds in its year only, as 73 does; else it holds until the next one
AS
BEGIN
  IF NOT EXISTS (SELECT * FROM sysTypMzdParams WHERE tpId = @type AND tpValType = 4) OR DAY(@since) <> 1
  BEGIN
    RAISERROR('Parameter %d: there is no such amount, or it doesn''t begin with a month.', 16, 1, @type)
    RETURN
  END
  IF @type IN (26, 69) AND NOT EXISTS (SELECT * FROM parMinMzda
    WHERE minKodVety = 'Z' AND minTydenPrDoba = 0 AND minDatumOd = @since AND minMzda1 = @amount)
  BEGIN
    RAISERROR('Parameter %d is the minimum wage, which stands in a table, too: AddMinimumWage enters both.', 16, 1, @type)
    RETURN
  END
  IF @until IS NULL SELECT @until = DATEADD(day, -1, MIN(parPlatiOd)) FROM mzdParams WHERE par_tpId = @type AND parPlatiOd > @since
  DELETE FROM mzdParams WHERE par_tpId = @type AND parPlatiOd = @since
  UPDATE mzdParams SET parPlatiDo = DATEADD(day, -1, @since)
    WHERE par_tpId = @type AND parPlatiOd < @since AND (parPlatiDo >= @since OR parPlatiDo IS NULL)
  INSERT INTO mzdParams (par_tpId, parPlatiOd, parPlatiDo, parValNum) VALUES (@type, @since, ISNULL(@until, '2100-01-01'), @amount)
END
