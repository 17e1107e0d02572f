-- The objects that a right can guard.
CREATE FUNCTION dbo.RightGetObjects (@lang int) RETURNS TABLE AS
RETURN (
  SELECT frmID AS ID, ISNULL(dbo.ObjectText(3, frmID, @lang), frmName) AS Name, 3 AS Type FROM _Forms WHERE frmValid <> 0 AND frmType <> 1
  UNION ALL
  SELECT actID, REPLACE(ISNULL(dbo.ObjectText(6, actID, @lang), actName), '&', ''), 6 FROM _Actions WHERE actValid <> 0
  UNION ALL
  SELECT repID, ISNULL(dbo.ObjectText(3, rep_frmID, @lang), frmName), 10 FROM _Reports INNER JOIN _Forms ON frmID = rep_frmID WHERE repValid <> 0
  UNION ALL
  SELECT frvID, ISNULL(dbo.ObjectText(3, frmID, @lang), frmName) + ISNULL(': ' + dbo.ObjectText(27, frvID, @lang), ''), 27
  FROM _FormView INNER JOIN _Forms ON frmID = frv_frmID WHERE frvValid <> 0 AND frmValid <> 0
  UNION ALL
  SELECT dstID, ISNULL(dbo.ObjectText(28, dstID, @lang), dstName), 28 FROM _DataSets WHERE dstValid <> 0
  UNION ALL
  SELECT ID, Name, OBType FROM dbo.AppRightObjects(@lang))
GO
