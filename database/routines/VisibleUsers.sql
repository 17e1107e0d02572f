-- The users that somebody may see and change: the built-in administrator all of them, others those who are no administrators, and himself.
-- Whoever gives somebody a new password can do all that he may: those who are no administrators don't find users with a right of
-- administrators that they lack themselves.
CREATE FUNCTION dbo.VisibleUsers (@user char(32)) RETURNS TABLE AS
-- What is nested deepest stands first: lists put further conditions round it.
RETURN (SELECT usgID AS ID FROM _UsersGroups WHERE (
    (usgID NOT IN (SELECT u2gUser_usgID FROM _Users2Groups INNER JOIN _UsrGrpRights ON ugr_usgID = u2g_usgID
        INNER JOIN _RightObjects ON rigID = ugr_rigID WHERE rigID NOT IN (SELECT ID FROM dbo.RightGrants(@user, 1) WHERE IsRO = 0)
          AND u2gValid <> 0 AND ugrValid <> 0 AND rigValid <> 0 AND rigAdmin <> 0)
      OR EXISTS (SELECT * FROM _UsersGroups WHERE usgID = @user AND usgValid <> 0 AND usgAdmin <> 0))
    AND usgAdmin = 0 AND usgID <> '58160267022211D7983200E0983F00A5' OR @user = '58160267022211D7983200E0983F00A5' OR usgID = @user)
  AND usgType = 1 AND usgValid <> 0)
GO
