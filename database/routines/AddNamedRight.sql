-- Ships a right that the program knows by its key, without an object that it guards; its name in C++ stands in src/core/right_keys.h.
-- @rights as in AddRight; 0: nobody is given it.
CREATE PROCEDURE AddNamedRight @key char(32), @cs varchar(255), @en varchar(255), @rights int = 0
AS
BEGIN
  DECLARE @id char(32), @isNew bit
  EXEC ShipRow '_RightObjects', 'rig', @key, @id OUTPUT, @isNew OUTPUT, @key
  IF @isNew = 1
  BEGIN
    INSERT INTO _RightObjects (rigID,rigParent_rigID,rig_obtID,rigAdmin,rigSystem,rigLastUpdated)
    VALUES (@key,NULLIF('FA6390FC5ACD428F99A7D3E7B256C282',@key),2,CASE @rights WHEN 3 THEN 1 ELSE 0 END,1,GETDATE())
    EXEC GrantRight @key, @rights
  END
  EXEC ShipText 2, @key, @cs, @en
END
GO
