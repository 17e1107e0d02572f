-- Guards a shipped action (type 6), form (type 3) or report (type 10) with a right. @rights: 1 everybody has it at first,
-- 2 administrators only, 3 they and the payroll's group, 4 administrators, and everybody to read only.
-- With 2 and 3 only administrators give it to others, or put somebody into a group that has it.
-- From then on it belongs to the administrators: it stays as they grant it, whatever a later version ships.
CREATE PROCEDURE AddRight @type int, @object char(32), @rights int,
  @form varchar(128) = NULL -- the right on an action of screens holds on this one
AS
BEGIN
  DECLARE @right char(32), @isNew bit, @parent char(32)
  IF NOT EXISTS (SELECT * FROM _Shipped WHERE shpTable = '_RightObjects' AND shpName = @object)
    AND (@rights = 0 OR EXISTS (SELECT * FROM _RightObjects WHERE rig_obtID = @type AND rigObjectID = @object AND rigValid <> 0)) RETURN
  EXEC ShipRow '_RightObjects', 'rig', @object, @right OUTPUT, @isNew OUTPUT
  IF @isNew = 0 RETURN
  SELECT @parent = rigID FROM _RightObjects INNER JOIN _Forms ON frmID = rigObjectID WHERE rig_obtID = 3 AND frmName = @form
  INSERT INTO _RightObjects (rigID,rigParent_rigID,rig_obtID,rigObjectID,rigAdmin,rigSystem,rigLastUpdated)
  VALUES (@right,COALESCE(@parent,CASE @type WHEN 3 THEN '588398DF3A554E85B1581DA2A797570A'
    WHEN 10 THEN 'F3DCF73B9DC5429EA1EBF408F0C59C41' ELSE '75AEDEE606594216BBB042B0F1C4583D' END),@type,@object,CASE WHEN @rights IN (2,3) THEN 1 ELSE 0 END,1,GETDATE())
  EXEC GrantRight @right, @rights
END
GO
