-- What is no longer shipped becomes invalid; its rights and texts stay, in case it comes back.
DECLARE @id char(32), @valid varchar(50)
DECLARE old CURSOR LOCAL STATIC FOR SELECT shpID, shpPrefix + 'Valid' FROM _Shipped WHERE shpCurrent = 0
OPEN old
FETCH NEXT FROM old INTO @id, @valid
WHILE @@FETCH_STATUS = 0
BEGIN
  EXEC Ship @id, @valid, 0
  FETCH NEXT FROM old INTO @id, @valid
END
CLOSE old
DEALLOCATE old
GO
