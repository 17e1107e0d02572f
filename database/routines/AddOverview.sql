-- Makes an overview that belongs to the company. @kind is its _GridView.grwType. @rights: 0 no right guards it, so everybody sees it,
-- else as in AddRight.
CREATE PROCEDURE AddOverview @cs varchar(20), @en varchar(20), @kind int, @settings varchar(MAX), @sql varchar(MAX), @rights int = 0
AS
BEGIN
  DECLARE @form char(32), @query char(32), @overview char(32), @group char(32)
  SET @form = REPLACE(NEWID(),'-','')
  SET @query = REPLACE(NEWID(),'-','')
  SET @overview = REPLACE(NEWID(),'-','')
  SELECT TOP 1 @group = sogID FROM _Organization
  EXEC AddOwnForm @form, NULL, NULL, NULL, @cs, @en, @rights
  INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcLastUpdated) VALUES (@query,@sql,GETDATE())
  INSERT INTO _GridView (grwID,grw_frvID,grw_sqcID,grwType,grwExtInfo,grwDefault,grwLastUpdated)
  VALUES (@overview,@form,@query,@kind,@settings,1,GETDATE())
  INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (29,1029,@overview,@cs),(29,1033,@overview,@en)
  INSERT INTO _DataSets (dstID,dstName,dstType,dst_frmID,dst_otgID,dstLastUpdated)
  VALUES (REPLACE(NEWID(),'-',''),'grdView',1,@form,@group,GETDATE())
END
GO
