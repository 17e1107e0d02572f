-- Notes the value that is shipped now and tells the one before. @change: 0 the same, 1 another one, 2 the first.
CREATE PROCEDURE NoteShipped @id char(32), @field varchar(50), @value varchar(MAX), @last varchar(MAX) OUTPUT, @change int OUTPUT
AS
BEGIN
  SET @last = NULL
  SET @change = 2
  SELECT @last = shvValue, @change = 1 FROM _ShippedValues WHERE shv_shpID = @id AND shvField = @field
  IF @change = 2
    INSERT INTO _ShippedValues (shv_shpID,shvField,shvValue) VALUES (@id,@field,@value)
  ELSE IF dbo.IsSameText(@last, @value) = 1
    SET @change = 0
  ELSE
    UPDATE _ShippedValues SET shvValue = @value WHERE shv_shpID = @id AND shvField = @field
END
GO
