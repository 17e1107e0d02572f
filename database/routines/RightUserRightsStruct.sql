-- The rights that a user has, by whichever group, as a list with their paths.
CREATE FUNCTION dbo.RightUserRightsStruct (@user char(32), @lang int) RETURNS TABLE AS
RETURN (SELECT g.ID, n.lntShortText AS RName, n.obtName AS RType, g.IsRO, s.Struct, g.LastUpdated
  FROM dbo.RightGrants(@user, 1) g INNER JOIN dbo.RightNames(@lang) n ON n.rigID = g.ID INNER JOIN dbo.RightObjectStruct(@lang) s ON s.ID = g.ID)
GO
