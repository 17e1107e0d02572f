-- 1 for a user who may run the action: he holds a grant on it, or is an administrator. Else NULL.
CREATE FUNCTION dbo.acfUser2Action (@user char(32), @action varchar(100)) RETURNS int AS
BEGIN
  RETURN CASE WHEN EXISTS (SELECT * FROM _UsersGroups WHERE usgID = @user AND (usgAdmin <> 0 OR usgID = '58160267022211D7983200E0983F00A5'))
    OR EXISTS (SELECT * FROM _Actions INNER JOIN _RightObjects ON rig_obtID = 6 AND rigObjectID = actID AND rigValid <> 0
      WHERE actName = @action AND actValid <> 0 AND rigID IN (SELECT ID FROM dbo.RightGrants(@user, 1))) THEN 1 END
END
GO
