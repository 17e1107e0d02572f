-- Gives a new right to those who have it at first: see AddRight.
CREATE PROCEDURE GrantRight @right char(32), @rights int
AS
  INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly,ugrLastUpdated)
  SELECT usgID,@right,CASE WHEN @rights = 4 AND usgID <> 'AA736EA763454ABD925A7CDC2A2FF32C' THEN 1 ELSE 0 END,GETDATE() FROM _UsersGroups
  WHERE @rights > 0 AND usgID = 'AA736EA763454ABD925A7CDC2A2FF32C' OR @rights IN (1,4) AND usgID = '403486B4C18248A999C4FBABD0DAECCC'
    OR @rights = 3 AND usgID = '6D1F0B7C2A8E4C53B94E17D05A3C8F62'
GO
