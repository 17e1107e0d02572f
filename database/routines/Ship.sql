-- Writes a shipped value into a column of a row from ShipRow. Whoever has changed the value since it was shipped last keeps his.
CREATE PROCEDURE Ship @id char(32), @field varchar(50), @value varchar(MAX)
AS
BEGIN
  DECLARE @last varchar(MAX), @change int, @sql nvarchar(MAX)
  EXEC NoteShipped @id, @field, @value, @last OUTPUT, @change OUTPUT
  IF @change = 0 OR @change = 2 AND @value IS NULL RETURN
  SELECT @sql = 'UPDATE [' + shpTable + '] SET [' + @field + '] = @value, ' + shpPrefix + 'LastUpdated = GETDATE() WHERE ' + shpPrefix
    + 'ID = @id AND (@change = 2 OR dbo.IsSameText([' + @field + '], @last) = 1)' FROM _Shipped WHERE shpID = @id
  EXEC sp_executesql @sql, N'@id char(32), @value varchar(MAX), @last varchar(MAX), @change int', @id, @value, @last, @change
END
GO
