-- Granted right objects with all that they hang below: IsRO is NULL for those that are there only for the tree's sake.
CREATE FUNCTION dbo.RightTree (@holder char(32), @effective bit, @lang int)
RETURNS @tree TABLE (ID char(32) PRIMARY KEY, ParentID char(32), RName varchar(300), RType varchar(100), IsRO bit, LastUpdated datetime) AS
BEGIN
  DECLARE @wanted TABLE (ID char(32) PRIMARY KEY)
  INSERT @wanted SELECT rigID FROM _RightObjects WHERE rigValid <> 0 AND rigID IN (SELECT ID FROM dbo.RightGrants(@holder, @effective))
  WHILE @@ROWCOUNT > 0
    INSERT @wanted SELECT DISTINCT p.rigID FROM _RightObjects c INNER JOIN _RightObjects p ON p.rigID = c.rigParent_rigID AND p.rigValid <> 0
    WHERE c.rigID IN (SELECT ID FROM @wanted) AND p.rigID NOT IN (SELECT ID FROM @wanted)
  INSERT @tree SELECT n.rigID, n.rigParent_rigID, n.lntShortText, n.obtName, g.IsRO, g.LastUpdated
  FROM dbo.RightNames(@lang) n LEFT JOIN dbo.RightGrants(@holder, @effective) g ON g.ID = n.rigID WHERE n.rigID IN (SELECT ID FROM @wanted)
  RETURN
END
GO
