-- The period's snapshot of persons, employments, deductions and professions, which reports read later.
CREATE PROCEDURE zTables_Insert @obdId int AS
BEGIN
    DELETE FROM zkdOsoba WHERE kdo_obdId = @obdId
    INSERT INTO zkdOsoba SELECT @obdId, * FROM kdOsoba
    DELETE FROM zkdaPracPom WHERE kda_obdId = @obdId
    INSERT INTO zkdaPracPom SELECT @obdId, * FROM kdaPracPom
    DELETE FROM zkdSrazky WHERE kds_obdId = @obdId
    INSERT INTO zkdSrazky SELECT @obdId, * FROM kdSrazky
    DELETE FROM zsaaProfese WHERE saa_obdId = @obdId
    INSERT INTO zsaaProfese SELECT @obdId, * FROM saaProfese
END
