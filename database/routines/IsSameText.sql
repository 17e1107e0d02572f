-- Whether two texts agree in every letter, case and blank. NULL is a text of its own.
CREATE FUNCTION dbo.IsSameText (@a varchar(MAX), @b varchar(MAX)) RETURNS bit AS
BEGIN
  RETURN CASE WHEN @a IS NULL AND @b IS NULL OR CONVERT(varbinary(MAX), @a) = CONVERT(varbinary(MAX), @b) THEN 1 ELSE 0 END
END
GO
