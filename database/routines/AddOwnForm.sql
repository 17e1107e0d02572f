-- A stored form without shipped parts, as administrators make them: it belongs to the company, which may change and delete it.
CREATE PROCEDURE AddOwnForm @form char(32), @package char(4), @class varchar(128), @note varchar(MAX), @cs varchar(255), @en varchar(255), @rights int
AS
BEGIN
  DECLARE @group char(32), @right char(32)
  SELECT TOP 1 @group = sogID FROM _Organization
  INSERT INTO _Forms (frmID,frmName,frmType,frm_pkgID,frmExtInfo,frm_otgID,frmNote,frmLastUpdated)
  VALUES (@form,'vwr' + @form,3,@package,@class,@group,@note,GETDATE())
  INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvLastUpdated) VALUES (@form,@form,@group,GETDATE())
  INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText)
  VALUES (3,1029,@form,@cs),(3,1033,@form,@en),(27,1029,@form,'(1) Default'),(27,1033,@form,'(1) Default')
  IF @rights = 0 RETURN
  SET @right = REPLACE(NEWID(),'-','')
  INSERT INTO _RightObjects (rigID,rigParent_rigID,rig_obtID,rigObjectID,rigLastUpdated)
  VALUES (@right,'588398DF3A554E85B1581DA2A797570A',3,@form,GETDATE())
  EXEC GrantRight @right, @rights
END
GO
