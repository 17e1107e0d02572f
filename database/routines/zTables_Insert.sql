-- The period's snapshot of persons, employments, deductions and professions, which reports read later. By it, and by the rates and dated
-- codes, the next month sees what has been entered since.
CREATE PROCEDURE zTables_Insert @obdId int AS
BEGIN
    EXEC CopyTable 'kdOsoba', 'zkdOsoba', 'kdo_obdId', @obdId
    EXEC CopyTable 'kdaPracPom', 'zkdaPracPom', 'kda_obdId', @obdId
    EXEC CopyTable 'kdSrazky', 'zkdSrazky', 'kds_obdId', @obdId
    EXEC CopyTable 'kdMesSazby', 'zkdMesSazby', 'kdm_obdId', @obdId
    EXEC CopyTable 'kdcKdZmeny', 'zkdcKdZmeny', 'kdc_obdId', @obdId
    EXEC CopyTable 'saaProfese', 'zsaaProfese', 'saa_obdId', @obdId
END
