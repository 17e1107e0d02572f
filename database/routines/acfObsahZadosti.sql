-- All that a request for an employment says, with its rates: whoever approves it is told when it isn't what he saw.
CREATE FUNCTION acfObsahZadosti (@request int) RETURNS varchar(max) AS
BEGIN
    RETURN (SELECT * FROM pEmtChanges WHERE etchID = @request FOR XML PATH(''))
        + ISNULL((SELECT * FROM pEtchMesSazby WHERE etms_etchId = @request ORDER BY etmsID FOR XML PATH('')), '')
END
