-- The path of each right object through the tree: "Práva / Formuláře / Osoby [F]".
CREATE FUNCTION dbo.RightObjectStruct (@lang int) RETURNS @paths TABLE (ID char(32) PRIMARY KEY, Struct varchar(MAX), Level int) AS
BEGIN
  DECLARE @names TABLE (ID char(32) PRIMARY KEY, ParentID char(32), Name varchar(300))
  DECLARE @level int
  INSERT @names SELECT rigID, rigParent_rigID, lntShortText FROM dbo.RightNames(@lang)
  SET @level = 0
  INSERT @paths SELECT ID, Name, 0 FROM @names n WHERE NOT EXISTS (SELECT * FROM @names p WHERE p.ID = n.ParentID)
  WHILE @@ROWCOUNT > 0
  BEGIN
    SET @level = @level + 1
    INSERT @paths SELECT n.ID, p.Struct + ' / ' + n.Name, @level FROM @names n INNER JOIN @paths p ON p.ID = n.ParentID WHERE p.Level = @level - 1
  END
  INSERT @paths SELECT ID, Name, 0 FROM @names WHERE ID NOT IN (SELECT ID FROM @paths) -- they hang below each other
  RETURN
END
GO
