-- All valid right objects with what people call them: the guarded object's name and its kind in brackets. One whose object is gone
-- keeps its key as a name, or all that hangs below it would be hidden. Forms and actions of one name show their internal ones, too.
CREATE FUNCTION dbo.RightNames (@lang int) RETURNS TABLE AS
RETURN (SELECT r.rigID, p.rigID AS rigParent_rigID, r.rig_obtID, r.rigObjectID, r.rigAdmin, r.rigSystem, r.rigLastUpdated, obtName,
    ISNULL(CASE
      WHEN r.rig_obtID = 2 THEN dbo.ObjectText(2, r.rigID, @lang)
      WHEN r.rig_obtID >= 100 THEN ISNULL(dbo.ObjectText(2, r.rigID, @lang), dbo.ObjectText(r.rig_obtID, r.rigObjectID, @lang))
      WHEN r.rig_obtID = 3 THEN ISNULL(dbo.ObjectText(3, r.rigObjectID, @lang), frmName) + CASE WHEN shared IS NULL THEN '' ELSE ' (' + frmName + ')' END + ' [F]'
      WHEN r.rig_obtID = 6 THEN REPLACE(ISNULL(dbo.ObjectText(6, r.rigObjectID, @lang), actName), '&', '') + CASE WHEN shared IS NULL THEN '' ELSE ' (' + actName + ')' END + ' [A]'
      WHEN r.rig_obtID = 10 THEN dbo.ObjectText(3, rep_frmID, @lang) + ' [R]'
      WHEN r.rig_obtID = 27 THEN dbo.ObjectText(27, r.rigObjectID, @lang) + ' [FV]'
      WHEN r.rig_obtID = 28 THEN ISNULL(dbo.ObjectText(28, r.rigObjectID, @lang) + ' [DS]', dstName + ' [D]')
      ELSE dbo.ObjectText(r.rig_obtID, r.rigObjectID, @lang) END, ISNULL(r.rigObjectID, r.rigID)) AS lntShortText
  FROM _RightObjects r LEFT JOIN _RightObjects p ON p.rigID = r.rigParent_rigID AND p.rigValid <> 0
    LEFT JOIN _ObjectType ON obtID = r.rig_obtID
    LEFT JOIN _Forms ON r.rig_obtID = 3 AND frmID = r.rigObjectID
    LEFT JOIN _Actions ON r.rig_obtID = 6 AND actID = r.rigObjectID
    LEFT JOIN _Reports ON r.rig_obtID = 10 AND repID = r.rigObjectID
    LEFT JOIN _DataSets ON r.rig_obtID = 28 AND dstID = r.rigObjectID
    LEFT JOIN _LangText own ON own.lnt_obtID = r.rig_obtID AND own.lnt_lngID = @lang AND own.lntObjectID = r.rigObjectID
    LEFT JOIN (SELECT lnt_obtID AS kind, REPLACE(lntShortText, '&', '') AS shared FROM _LangText INNER JOIN _RightObjects ON rig_obtID = lnt_obtID
        AND rigObjectID = lntObjectID AND rigValid <> 0 WHERE lnt_lngID = @lang AND lnt_obtID IN (3,6) GROUP BY lnt_obtID, REPLACE(lntShortText, '&', '')
        HAVING COUNT(*) > 1) twice ON kind = own.lnt_obtID AND shared = REPLACE(own.lntShortText, '&', '')
  WHERE r.rigValid <> 0)
GO
