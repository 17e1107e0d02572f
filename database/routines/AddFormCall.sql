-- Says which screen supplies the values of fields whose names end so: 'frmOsobaViewer', or one in a container: 'frmOsobaContainer.frmOsobaViewer'.
-- Where several do, the screen with the field chooses.
CREATE PROCEDURE AddFormCall @fieldEnd varchar(128), @form varchar(255)
AS
BEGIN
  DECLARE @id char(32), @isNew bit, @name varchar(400)
  SET @name = @fieldEnd + ' ' + @form
  EXEC ShipRow '_FormCallRegister', 'fcr', @name, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _FormCallRegister (fcrID,fcrFieldNameEnd) VALUES (@id,@fieldEnd)
  EXEC Ship @id, 'fcrFormName', @form
END
GO
