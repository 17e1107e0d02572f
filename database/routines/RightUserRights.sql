-- The rights that a user has, by whichever group, as a tree.
CREATE FUNCTION dbo.RightUserRights (@user char(32), @lang int) RETURNS TABLE AS
RETURN (SELECT ID, ParentID, RName, RType, IsRO, LastUpdated FROM dbo.RightTree(@user, 1, @lang))
GO
