-- Puts a screen into a shipped container. Its page's caption is the form's.
CREATE PROCEDURE AddContainerForm
  @container varchar(128), @form varchar(128),
  @order int = NULL, -- among the pages, by hundreds: 100, 200; NULL for the master
  @master bit = 0,
  @group varchar(100) = NULL
AS
BEGIN
  DECLARE @parent char(32), @id char(32), @isNew bit, @name varchar(400)
  SELECT @parent = shpID FROM _Shipped WHERE shpTable = '_Containers' AND shpName = @container
  IF @parent IS NULL
  BEGIN
    RAISERROR('There is no container %s.', 16, 1, @container)
    RETURN
  END
  SET @name = @container + '/' + @form
  EXEC ShipRow '_ContainerRegister', 'ctr', @name, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName) VALUES (@id,@parent,@form)
  EXEC Ship @id, 'ctrOrder', @order
  EXEC Ship @id, 'ctrIsMaster', @master
  EXEC Ship @id, 'ctrGroup', @group
END
GO
