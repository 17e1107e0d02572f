-- Says which screen supplies the values of fields whose names end so: 'frmOsobaViewer', or one in a container: 'frmOsobaContainer.frmOsobaViewer'.
CREATE PROCEDURE AddFormCall @fieldEnd varchar(128), @form varchar(255)
AS
BEGIN
  DECLARE @id char(32), @isNew bit
  EXEC ShipRow '_FormCallRegister', 'fcr', @fieldEnd, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _FormCallRegister (fcrID,fcrFieldNameEnd) VALUES (@id,@fieldEnd)
  EXEC Ship @id, 'fcrFormName', @form
END
GO
