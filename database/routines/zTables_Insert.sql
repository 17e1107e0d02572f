-- The period's snapshot of persons, employments, deductions and professions, which reports read later.
CREATE PROCEDURE zTables_Insert @obdId int AS
BEGIN
    EXEC CopyTable 'kdOsoba', 'zkdOsoba', 'kdo_obdId', @obdId
    EXEC CopyTable 'kdaPracPom', 'zkdaPracPom', 'kda_obdId', @obdId
    EXEC CopyTable 'kdSrazky', 'zkdSrazky', 'kds_obdId', @obdId
    EXEC CopyTable 'saaProfese', 'zsaaProfese', 'saa_obdId', @obdId
END
