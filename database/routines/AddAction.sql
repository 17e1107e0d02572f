-- Ships an action with its Czech and English text and, on demand, its place in a menu and its right.
CREATE PROCEDURE AddAction
  @name varchar(100), @cs varchar(255), @en varchar(255),
  @type int = NULL, -- 1 submenu, 2 package, 3 active screen, 5 form or container, 6 program or document
  @extInfo varchar(MAX) = NULL, -- what the type works with
  @hotKey varchar(50) = NULL,
  @menu varchar(100) = NULL, -- see AddMenuItem
  @rights int = 0, -- 0 open to all, 1 guarded, but everybody has the right at first, 2 administrators have it, 3 they and the payroll's group
  @favourite int = 0, -- 1 can stand in the panel Start, 2 stands there at first; only with a right
  @group int = 1, -- 2: an action that each screen has a copy of; 4: one of the popup menu over every grid
  @form varchar(128) = NULL, -- with group 2: the screen on which its right is asked for
  @system bit = 0, -- belongs to the program's frame
  @writes bit = 0 -- changes data: not for people who may only read its form, or have a read-only right on it
AS
BEGIN
  DECLARE @id char(32), @isNew bit, @canBeFavourite bit
  SET @canBeFavourite = CASE WHEN @favourite > 0 THEN 1 ELSE 0 END
  EXEC ShipRow '_Actions', 'act', @name, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _Actions (actID,actName,act_otgID) VALUES (@id,@name,'3EDCC491435B4394B1F217E408E85519')
  EXEC Ship @id, 'actGroup', @group
  EXEC Ship @id, 'actType', @type
  EXEC Ship @id, 'actExtInfo', @extInfo
  EXEC Ship @id, 'actHotKey', @hotKey
  EXEC Ship @id, 'actFavorities', @canBeFavourite
  EXEC Ship @id, 'actSystem', @system
  EXEC Ship @id, 'actWrites', @writes
  EXEC ShipText 6, @id, @cs, @en
  EXEC AddRight 6, @id, @rights, @form
  IF @menu IS NOT NULL EXEC AddMenuItem @menu, @name
  IF @isNew = 1 AND @favourite = 2
    UPDATE _UsersGroups SET usgSettings = ISNULL(usgSettings + CHAR(13) + CHAR(10), '') + @name
    WHERE usgID = CASE @rights WHEN 2 THEN 'AA736EA763454ABD925A7CDC2A2FF32C' WHEN 3 THEN '6D1F0B7C2A8E4C53B94E17D05A3C8F62' ELSE '403486B4C18248A999C4FBABD0DAECCC' END
      OR @rights = 3 AND usgID = 'AA736EA763454ABD925A7CDC2A2FF32C'
END
GO
