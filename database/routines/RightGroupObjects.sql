-- All right objects and what a group holds of them: Checked is NULL without a grant, else whether it is for reading only.
CREATE FUNCTION dbo.RightGroupObjects (@group char(32), @lang int) RETURNS TABLE AS
RETURN (SELECT n.rigID AS ID, n.rigParent_rigID AS ParentID, n.rig_obtID AS ObjectType, n.lntShortText AS RName, n.obtName AS RType, s.Struct,
    n.rigSystem AS IsSystem, g.LastUpdated, g.IsRO AS Original, g.IsRO AS Checked, n.rigAdmin AS IsAdmin
  FROM dbo.RightNames(@lang) n INNER JOIN dbo.RightObjectStruct(@lang) s ON s.ID = n.rigID LEFT JOIN dbo.RightGrants(@group, 0) g ON g.ID = n.rigID)
GO
