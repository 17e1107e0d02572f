-- Adds a stored list with one level: the form as AddForm does, its query and its structure. Further columns of the structure are
-- set by an UPDATE; AddListColumn names the columns that the list shows.
CREATE PROCEDURE AddViewer
  @name varchar(128), @cs varchar(255), @en varchar(255),
  @package char(4) = NULL,
  @level varchar(128), -- part of the names of its controls: grdOsoby, grdOsobyView
  @key varchar(128), -- the column that names a row
  @sql varchar(MAX),
  @editForm varchar(128) = NULL, -- changes its rows
  @class varchar(128) = NULL, -- of a viewer with code of its own
  @entityField varchar(128) = NULL, -- holds the row's entity item
  @rights int = 1 -- as in AddAction
AS
BEGIN
  DECLARE @id char(32), @query char(32)
  EXEC AddForm @name, @cs, @en, @package, @rights
  SET @id = dbo.FormName2FormID(@name)
  SET @query = REPLACE(NEWID(),'-','')
  UPDATE _Forms SET frmType = 3, frmExtInfo = @class WHERE frmID = @id
  INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated)
  VALUES (27,1029,@id,@cs,GETDATE()),(27,1033,@id,@en,GETDATE())
  INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcKeyField,sqcLastUpdated) VALUES (@query,@sql,@key,GETDATE())
  INSERT INTO _ViewerStructure (vwsID,vws_frmID,vws_sqcID,vwsName,vwsType,vwsOrder,vwsEntityItemField,vwsEditForm)
  VALUES (REPLACE(NEWID(),'-',''),@id,@query,@level,1,10,@entityField,@editForm)
END
GO
