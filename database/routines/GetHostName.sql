-- The computer that a change comes from.
CREATE FUNCTION dbo.GetHostName () RETURNS varchar(128) AS
BEGIN
  RETURN HOST_NAME()
END
GO
