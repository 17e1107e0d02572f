-- Adds an action with its Czech and English text and, on demand, its place in a menu and its right.
CREATE PROCEDURE AddAction
  @name varchar(100), @cs varchar(255), @en varchar(255),
  @type int = NULL, -- 1 submenu, 2 package, 3 active screen, 5 form or container, 6 program or document
  @extInfo varchar(MAX) = NULL, -- what the type works with
  @hotKey varchar(50) = NULL,
  @menu varchar(100) = NULL, -- see AddMenuItem
  @rights int = 0, -- 0 open to all, 1 guarded, but everybody has the right at first, 2 administrators have it
  @favourite int = 0, -- 1 can stand in the panel Start, 2 stands there at first; only with a right
  @group int = 1, -- 2: an action that each screen has a copy of
  @system bit = 0 -- belongs to the program's frame
AS
BEGIN
  DECLARE @id char(32)
  SET @id = REPLACE(NEWID(),'-','')
  INSERT INTO _Actions (actID,actName,actGroup,actType,actHotKey,actSystem,actExtInfo,actFavorities,act_otgID,actLastUpdated)
  VALUES (@id,@name,@group,@type,@hotKey,@system,@extInfo,CASE WHEN @favourite > 0 THEN 1 ELSE 0 END,'3EDCC491435B4394B1F217E408E85519',GETDATE())
  INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated)
  VALUES (6,1029,@id,@cs,GETDATE()),(6,1033,@id,@en,GETDATE())
  EXEC AddRight 6, @id, @rights
  IF @menu IS NOT NULL EXEC AddMenuItem @menu, @name
  IF @favourite = 2
    UPDATE _UsersGroups SET usgSettings = ISNULL(usgSettings + CHAR(13) + CHAR(10), '') + @name
    WHERE usgID = CASE @rights WHEN 2 THEN 'AA736EA763454ABD925A7CDC2A2FF32C' ELSE '403486B4C18248A999C4FBABD0DAECCC' END
END
GO
