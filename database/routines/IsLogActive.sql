-- Whether changes of the table are logged at the moment. Asked by the trigger that writes its log.
CREATE FUNCTION dbo.IsLogActive (@table varchar(128)) RETURNS int AS
BEGIN
  RETURN (SELECT COALESCE(MAX(CAST(tblLog AS int)),0) FROM _Tables WHERE tblName=@table AND tblValid<>0)
END
GO
