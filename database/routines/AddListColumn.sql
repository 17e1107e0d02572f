-- Names a column of a stored list. One without a text is not shown.
CREATE PROCEDURE AddListColumn
  @form varchar(128), @grid varchar(128), -- its view: grdOsobyView
  @field varchar(128), @cs varchar(255) = NULL, @en varchar(255) = NULL
AS
BEGIN
  DECLARE @id char(32)
  SET @id = REPLACE(NEWID(),'-','')
  INSERT INTO _FormControls (frcID,frc_frvID,frcParentGrid,frcFieldName,frcVisible,frcLastUpdated)
  VALUES (@id,dbo.FormName2FormID(@form),@grid,@field,CASE WHEN @cs IS NULL THEN 0 ELSE 1 END,GETDATE())
  IF @cs IS NOT NULL
    INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated)
    VALUES (4,1029,@id,@cs,GETDATE()),(4,1033,@id,@en,GETDATE())
END
GO
