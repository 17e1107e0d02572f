-- The period's snapshot of the monthly inputs, taken by runs of the whole payroll.
CREATE PROCEDURE zTables_InsertMDx @obdId int AS
BEGIN
    EXEC CopyTable 'mdaMesData', 'zmdaMesData', 'mda_obdId', @obdId
END
