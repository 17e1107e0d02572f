-- Ships a stored list with one level: the form as AddForm does, its query and its structure. AddListColumn names the columns that
-- it shows, AddContextReport the reports that belong to it.
CREATE PROCEDURE AddViewer
  @name varchar(128), @cs varchar(255), @en varchar(255),
  @package char(4) = NULL,
  @level varchar(128), -- part of the names of its controls: grdOsoby, grdOsobyView
  @key varchar(128), -- the column that names a row
  @sql varchar(MAX),
  @masterPart varchar(MAX) = NULL, -- #MDPART# of the query when the list stands alone
  @detailPart varchar(MAX) = NULL, -- and below a master
  @editForm varchar(128) = NULL, -- changes its rows
  @readOnly bit = 0, @disableInsert bit = 0, @disableDelete bit = 0, -- what that form doesn't do
  @class varchar(128) = NULL, -- of a viewer with code of its own
  @entityField varchar(128) = NULL, -- holds the row's entity item
  @rights int = 1, -- as in AddAction
  @kind int = 1 -- vwsType: 4 a tree
AS
BEGIN
  DECLARE @form char(32), @query char(32), @structure char(32), @dataName varchar(128), @isNew bit
  EXEC AddForm @name, @cs, @en, @package, @rights, 3, @class
  SELECT @form = shpID FROM _Shipped WHERE shpTable = '_Forms' AND shpName = @name

  EXEC ShipRow '_SqlCommands', 'sqc', @name, @query OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _SqlCommands (sqcID) VALUES (@query)
  SET @sql = REPLACE(@sql, '#ExtraFilter#', '#ExtraFilter# #CtxFilter#') -- a context view that opens the list narrows it too
  EXEC Ship @query, 'sqcCommand', @sql
  EXEC Ship @query, 'sqcKeyField', @key
  EXEC Ship @query, 'sqcMasterPart', @masterPart
  EXEC Ship @query, 'sqcDetailPart', @detailPart

  EXEC ShipRow '_ViewerStructure', 'vws', @name, @structure OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _ViewerStructure (vwsID,vws_frmID,vws_sqcID,vwsOrder) VALUES (@structure,@form,@query,10)
  EXEC Ship @structure, 'vwsName', @level
  EXEC Ship @structure, 'vwsType', @kind
  EXEC Ship @structure, 'vwsEntityItemField', @entityField
  EXEC Ship @structure, 'vwsEditForm', @editForm
  EXEC Ship @structure, 'vwsEditReadOnly', @readOnly
  EXEC Ship @structure, 'vwsEditDisableInsert', @disableInsert
  EXEC Ship @structure, 'vwsEditDisableDelete', @disableDelete

  SET @dataName = 'dst' + @name + @level
  EXEC AddDataSet @name, @dataName, @query
  UPDATE _ViewerStructure SET vwsFieldsCache = NULL WHERE vwsID = @structure -- the query may have other columns now
END
GO
