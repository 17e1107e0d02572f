-- Objects of types above 100: those that an application defines for itself. Their names are texts of their own type.
CREATE FUNCTION dbo.AppRightObjects (@lang int) RETURNS TABLE AS
RETURN (SELECT DISTINCT lntObjectID AS ID, lnt_obtID AS OBType, dbo.ObjectText(lnt_obtID, lntObjectID, @lang) AS Name
  FROM _LangText WHERE lnt_obtID > 100)
GO
