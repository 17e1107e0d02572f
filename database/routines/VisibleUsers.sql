-- The users that somebody may see and change: the built-in administrator all of them, others those who are no administrators, and himself.
-- Whoever gives somebody a new password can do all that he may: those who are no administrators don't find users with a right of
-- administrators that they lack themselves.
CREATE FUNCTION dbo.VisibleUsers (@user char(32)) RETURNS TABLE AS
RETURN (SELECT usgID AS ID FROM _UsersGroups WHERE usgType = 1 AND usgValid <> 0
  AND (@user = '58160267022211D7983200E0983F00A5' OR usgID = @user OR usgAdmin = 0 AND usgID <> '58160267022211D7983200E0983F00A5'
    AND (EXISTS (SELECT * FROM _UsersGroups WHERE usgID = @user AND usgValid <> 0 AND usgAdmin <> 0)
      OR usgID NOT IN (SELECT u2gUser_usgID FROM _Users2Groups INNER JOIN _UsrGrpRights ON ugr_usgID = u2g_usgID
        INNER JOIN _RightObjects ON rigID = ugr_rigID WHERE u2gValid <> 0 AND ugrValid <> 0 AND rigValid <> 0 AND rigAdmin <> 0
          AND rigID NOT IN (SELECT ID FROM dbo.RightGrants(@user, 1) WHERE IsRO = 0)))))
GO
