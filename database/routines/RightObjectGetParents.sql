-- Every right object that one hangs below, up to the root.
CREATE FUNCTION dbo.RightObjectGetParents (@right char(32)) RETURNS @above TABLE (ID char(32) PRIMARY KEY) AS
BEGIN
  INSERT @above SELECT p.rigID FROM _RightObjects r INNER JOIN _RightObjects p ON p.rigID = r.rigParent_rigID
    WHERE r.rigID = @right AND p.rigID <> @right
  WHILE @@ROWCOUNT > 0
    INSERT @above SELECT DISTINCT p.rigID FROM _RightObjects r INNER JOIN _RightObjects p ON p.rigID = r.rigParent_rigID
    WHERE r.rigID IN (SELECT ID FROM @above) AND p.rigID <> @right AND p.rigID NOT IN (SELECT ID FROM @above)
  RETURN
END
GO
