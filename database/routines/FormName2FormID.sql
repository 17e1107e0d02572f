-- The frmID of the row that counts among those of one name: an installation's own rows come before the shipped ones.
CREATE FUNCTION dbo.FormName2FormID (@name varchar(128)) RETURNS char(32) AS
BEGIN
  RETURN (SELECT TOP 1 frmID FROM _Forms INNER JOIN _ObjectGroup ON frm_otgID=otgID
    WHERE frmName=@name AND frmValid<>0 AND (otgLevel>1 OR otgID=(SELECT TOP 1 sogID FROM _Organization)) ORDER BY otgLevel)
END
GO
