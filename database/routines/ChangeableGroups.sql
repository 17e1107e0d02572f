-- The groups whose members and rights somebody may change. Who could join one that holds a right of administrators, or give it another
-- member, would have made himself one: that is left to administrators.
CREATE FUNCTION dbo.ChangeableGroups (@user char(32)) RETURNS TABLE AS
RETURN (SELECT usgID AS ID FROM _UsersGroups g WHERE usgType = 2 AND usgValid <> 0
  AND (EXISTS (SELECT * FROM _UsersGroups WHERE usgID = @user AND usgValid <> 0 AND usgAdmin <> 0)
    OR usgID <> 'AA736EA763454ABD925A7CDC2A2FF32C' AND NOT EXISTS (SELECT * FROM _UsrGrpRights INNER JOIN _RightObjects ON rigID = ugr_rigID
      WHERE ugr_usgID = g.usgID AND ugrValid <> 0 AND rigValid <> 0 AND rigAdmin <> 0)))
GO
