-- What an object is called: in the wanted language, else in any other.
CREATE FUNCTION dbo.ObjectText (@type int, @object char(32), @lang int) RETURNS varchar(255) AS
BEGIN
  RETURN (SELECT TOP 1 lntShortText FROM _LangText WHERE lnt_obtID = @type AND lntObjectID = @object AND lntShortText <> ''
    ORDER BY CASE WHEN lnt_lngID = @lang THEN 0 ELSE lnt_lngID END)
END
GO
