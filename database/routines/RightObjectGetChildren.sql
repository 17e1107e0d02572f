-- Every right object below one.
CREATE FUNCTION dbo.RightObjectGetChildren (@right char(32)) RETURNS @below TABLE (ID char(32) PRIMARY KEY) AS
BEGIN
  INSERT @below SELECT rigID FROM _RightObjects WHERE rigParent_rigID = @right AND rigID <> @right
  WHILE @@ROWCOUNT > 0
    INSERT @below SELECT rigID FROM _RightObjects
    WHERE rigParent_rigID IN (SELECT ID FROM @below) AND rigID <> @right AND rigID NOT IN (SELECT ID FROM @below)
  RETURN
END
GO
