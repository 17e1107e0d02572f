-- Finds the row that a definition calls @name, or gives it a key. With @isNew the caller inserts it; it isn't inserted again when
-- administrators have deleted it: what is written into a missing row is lost.
CREATE PROCEDURE ShipRow @table varchar(30), @prefix char(3), @name varchar(400), @id char(32) OUTPUT, @isNew bit OUTPUT,
  @key char(32) = NULL -- of rows that the program knows by their keys
AS
BEGIN
  DECLARE @valid varchar(50)
  SET @id = NULL
  SET @isNew = 0
  SET @valid = @prefix + 'Valid'
  SELECT @id = shpID FROM _Shipped WHERE shpTable = @table AND shpName = @name
  IF @id IS NULL
  BEGIN
    SET @isNew = 1
    SET @id = ISNULL(@key, REPLACE(NEWID(),'-',''))
    INSERT INTO _Shipped (shpID,shpTable,shpPrefix,shpName) VALUES (@id,@table,@prefix,@name)
    INSERT INTO _ShippedValues (shv_shpID,shvField,shvValue) VALUES (@id,@valid,'1')
    RETURN
  END
  UPDATE _Shipped SET shpCurrent = 1 WHERE shpID = @id AND shpCurrent = 0
  EXEC Ship @id, @valid, 1
END
GO
