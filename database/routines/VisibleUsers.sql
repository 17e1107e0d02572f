-- The users that somebody may see and change: the built-in administrator all of them, others those who are no administrators, and himself.
CREATE FUNCTION dbo.VisibleUsers (@user char(32)) RETURNS TABLE AS
RETURN (SELECT usgID AS ID FROM _UsersGroups WHERE usgType = 1 AND usgValid <> 0
  AND (@user = '58160267022211D7983200E0983F00A5' OR usgID = @user OR usgAdmin = 0 AND usgID <> '58160267022211D7983200E0983F00A5'))
GO
