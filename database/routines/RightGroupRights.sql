-- The rights that a group holds, as a tree.
CREATE FUNCTION dbo.RightGroupRights (@group char(32), @lang int) RETURNS TABLE AS
RETURN (SELECT ID, ParentID, RName, RType, IsRO, LastUpdated FROM dbo.RightTree(@group, 0, @lang))
GO
