-- Ships the row of a form's list, for which filters and context reports are kept.
CREATE PROCEDURE AddDataSet @form varchar(128), @name varchar(128), @query char(32) = NULL
AS
BEGIN
  DECLARE @id char(32), @shipped varchar(400), @isNew bit
  SET @shipped = CASE WHEN @name LIKE 'dst' + @form + '%' THEN @name ELSE @form + '.' + @name END
  EXEC ShipRow '_DataSets', 'dst', @shipped, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1
    INSERT INTO _DataSets (dstID,dstName,dstType,dst_frmID,dst_sqcID,dst_otgID)
    SELECT @id,@name,1,shpID,@query,'3EDCC491435B4394B1F217E408E85519' FROM _Shipped WHERE shpTable = '_Forms' AND shpName = @form
END
GO
