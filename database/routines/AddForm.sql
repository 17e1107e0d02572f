-- Adds a form with its caption. A form without a right is open to everybody: @rights as in AddAction.
CREATE PROCEDURE AddForm @name varchar(128), @cs varchar(255), @en varchar(255), @package char(4) = NULL, @rights int = 1
AS
BEGIN
  DECLARE @id char(32)
  SET @id = REPLACE(NEWID(),'-','')
  INSERT INTO _Forms (frmID,frmName,frm_pkgID,frm_otgID,frmLastUpdated)
  VALUES (@id,@name,@package,'3EDCC491435B4394B1F217E408E85519',GETDATE())
  INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvLastUpdated) -- without a view nobody can open it
  VALUES (@id,@id,'3EDCC491435B4394B1F217E408E85519',GETDATE())
  INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated)
  VALUES (3,1029,@id,@cs,GETDATE()),(3,1033,@id,@en,GETDATE())
  EXEC AddRight 3, @id, @rights
END
GO
