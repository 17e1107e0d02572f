-- The period's snapshot of the monthly inputs, taken by runs of the whole payroll: reports read it, and the closing sees
-- whether anything was entered since.
CREATE PROCEDURE zTables_InsertMDx @obdId int AS
BEGIN
    EXEC CopyTable 'mdaMesData', 'zmdaMesData', 'mda_obdId', @obdId
    EXEC CopyTable 'mdNemDav', 'zmdNemDav', 'mdn_obdId', @obdId
    EXEC CopyTable 'mdVydelky', 'zmdVydelky', 'mdv_obdId', @obdId
END
