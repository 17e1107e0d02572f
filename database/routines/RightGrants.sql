-- The grants that a user or group holds itself, or with @effective those that reach a user: by his groups, and by being a member of
-- himself. Of several the full one wins.
CREATE FUNCTION dbo.RightGrants (@holder char(32), @effective bit) RETURNS TABLE AS
RETURN (SELECT ugr_rigID AS ID, CAST(MIN(CAST(ugrReadOnly AS int)) AS bit) AS IsRO, MAX(ugrLastUpdated) AS LastUpdated FROM _UsrGrpRights
  WHERE ugrValid <> 0 AND (@effective = 0 AND ugr_usgID = @holder
    OR @effective = 1 AND ugr_usgID IN (SELECT u2g_usgID FROM _Users2Groups WHERE u2gUser_usgID = @holder AND u2gValid <> 0))
  GROUP BY ugr_rigID)
GO
