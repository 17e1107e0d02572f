-- Puts an action at the end of a menu: of a top menu (actModulesMenu, actAdministrationMenu, actHelpMenu),
-- of a submenu in one, or of the functions in every screen's toolbar (actExtFunctions).
-- Without a name it is a separator.
CREATE PROCEDURE AddMenuItem @menu varchar(100), @name varchar(100) = NULL
AS
BEGIN
  DECLARE @group int, @parent char(32), @action char(32), @position int
  SET @group = CASE @menu WHEN 'actModulesMenu' THEN 1 WHEN 'actAdministrationMenu' THEN 2 WHEN 'actHelpMenu' THEN 3
    WHEN 'actExtFunctions' THEN 5 END
  IF @group IS NULL
    SELECT @group = acsGroup, @parent = acsID FROM _ActionStruct INNER JOIN _Actions ON actID = acs_actID WHERE actName = @menu
  IF @group IS NULL
  BEGIN
    RAISERROR('There is no menu %s.', 16, 1, @menu)
    RETURN
  END
  SELECT @action = actID FROM _Actions WHERE actName = @name
  SELECT @position = ISNULL(MAX(acsPosition), 0) + 10 FROM _ActionStruct
    WHERE acsGroup = @group AND ISNULL(acsParent_acsID, '') = ISNULL(@parent, '')
  INSERT INTO _ActionStruct (acsID,acs_actID,acsParent_acsID,acsGroup,acsPosition,acsLastUpdated)
  VALUES (REPLACE(NEWID(),'-',''),@action,@parent,@group,@position,GETDATE())
END
GO
