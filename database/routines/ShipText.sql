-- Writes the Czech and the English text of a row from ShipRow, as Ship does. @type: its object type in _LangText.
CREATE PROCEDURE ShipText @type int, @id char(32), @cs varchar(255), @en varchar(255)
AS
BEGIN
  DECLARE @language int, @text varchar(255), @field varchar(50), @last varchar(MAX), @change int
  SET @language = 1029
  SET @text = @cs
  WHILE @language IS NOT NULL
  BEGIN
    SET @field = 'text ' + CONVERT(varchar(10), @type) + ' ' + CONVERT(varchar(10), @language)
    EXEC NoteShipped @id, @field, @text, @last OUTPUT, @change OUTPUT
    IF @change = 2
      INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated) SELECT @type,@language,@id,@text,GETDATE()
      WHERE NOT EXISTS (SELECT * FROM _LangText WHERE lnt_obtID = @type AND lnt_lngID = @language AND lntObjectID = @id) -- somebody described it
    ELSE IF @change = 1
      UPDATE _LangText SET lntShortText = @text, lntLastUpdated = GETDATE()
      WHERE lnt_obtID = @type AND lnt_lngID = @language AND lntObjectID = @id AND dbo.IsSameText(lntShortText, @last) = 1
    SET @language = CASE @language WHEN 1029 THEN 1033 END
    SET @text = @en
  END
END
GO
