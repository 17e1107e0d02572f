-- The period's snapshot of the monthly inputs, taken by runs of the whole payroll.
CREATE PROCEDURE zTables_InsertMDx @obdId int AS
BEGIN
    DELETE FROM zmdaMesData WHERE mda_obdId = @obdId
    INSERT INTO zmdaMesData SELECT @obdId, * FROM mdaMesData
END
