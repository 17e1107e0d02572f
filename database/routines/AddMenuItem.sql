-- Puts a shipped action into a menu, behind what stands there: into a top menu (actModulesMenu, actAdministrationMenu, actHelpMenu),
-- a submenu in one, the functions in every screen's toolbar (actExtFunctions), or one that has no action of its own: the toolbar of
-- every screen (ScreenToolbar), the popup menu over every grid (UserPopup), the main toolbar (MainToolbar).
-- Without a name it is a separator.
CREATE PROCEDURE AddMenuItem @menu varchar(100), @name varchar(100) = NULL
AS
BEGIN
  DECLARE @group int, @parent char(32), @id char(32), @isNew bit, @action char(32), @place varchar(400), @position int
  SET @group = CASE @menu WHEN 'actModulesMenu' THEN 1 WHEN 'actAdministrationMenu' THEN 2 WHEN 'actHelpMenu' THEN 3
    WHEN 'ScreenToolbar' THEN 4 WHEN 'actExtFunctions' THEN 5 WHEN 'UserPopup' THEN 6 WHEN 'MainToolbar' THEN 7 END
  IF @group IS NULL
  BEGIN
    SELECT @parent = shpID FROM _Shipped WHERE shpTable = '_ActionStruct' AND shpCurrent = 1 AND RIGHT(shpName, LEN(@menu) + 1) = '/' + @menu
    IF @parent IS NULL
    BEGIN
      RAISERROR('There is no menu %s.', 16, 1, @menu)
      RETURN
    END
    SELECT @group = acsGroup FROM _ActionStruct WHERE acsID = @parent
  END
  SELECT @action = shpID FROM _Shipped WHERE shpTable = '_Actions' AND shpName = @name
  IF @action IS NULL AND @name IS NOT NULL
  BEGIN
    RAISERROR('There is no action %s.', 16, 1, @name)
    RETURN
  END
  SET @place = @menu + '/'
  SELECT @position = COUNT(*) * 10 + 10 FROM _Shipped
    WHERE shpTable = '_ActionStruct' AND shpCurrent = 1 AND LEFT(shpName, LEN(@place)) = @place
  SET @place = @place + ISNULL(@name, CONVERT(varchar(10), @position))
  EXEC ShipRow '_ActionStruct', 'acs', @place, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _ActionStruct (acsID,acs_actID,acsParent_acsID,acsGroup) VALUES (@id,@action,@parent,@group)
  EXEC Ship @id, 'acsPosition', @position
END
GO
