-- Names a column of a shipped list. One without a text is not shown.
CREATE PROCEDURE AddListColumn
  @form varchar(128), @grid varchar(128), -- its view: grdOsobyView
  @field varchar(128), @cs varchar(255) = NULL, @en varchar(255) = NULL
AS
BEGIN
  DECLARE @view char(32), @id char(32), @isNew bit, @name varchar(400), @visible bit
  SELECT @view = shpID FROM _Shipped WHERE shpTable = '_Forms' AND shpName = @form
  SET @name = @form + '.' + @grid + '.' + @field
  SET @visible = CASE WHEN @cs IS NULL THEN 0 ELSE 1 END
  EXEC ShipRow '_FormControls', 'frc', @name, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _FormControls (frcID,frc_frvID,frcParentGrid,frcFieldName) VALUES (@id,@view,@grid,@field)
  EXEC Ship @id, 'frcVisible', @visible
  IF @cs IS NOT NULL EXEC ShipText 4, @id, @cs, @en
END
GO
