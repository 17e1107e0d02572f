-- The row of mzdParams that holds in a period: SELECT parValNum FROM mzdParams WHERE parId=dbo.ParameterRow(28, @period)
CREATE FUNCTION ParameterRow (@type int, @obdId int) RETURNS int AS
BEGIN
    RETURN (SELECT TOP 1 parId FROM mzdParams WHERE par_tpId = @type AND dbo.acfPlati4Obdobi(parPlatiOd, parPlatiDo, @obdId) = 1
        ORDER BY parPlatiOd DESC, parId DESC)
END
