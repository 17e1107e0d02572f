-- The right objects that somebody may see and grant: those of administrators are hidden from everybody else.
CREATE FUNCTION dbo.VisibleRights (@user char(32)) RETURNS TABLE AS
RETURN (SELECT rigID AS ID FROM _RightObjects WHERE rigValid <> 0
  AND (rigAdmin = 0 OR EXISTS (SELECT * FROM _UsersGroups WHERE usgID = @user AND usgValid <> 0 AND usgAdmin <> 0)))
GO
