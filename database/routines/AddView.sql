-- Makes a view that belongs to the company: a stored list in a folder of "Pohledy". @rights as in AddRight.
CREATE PROCEDURE AddView
  @form char(32), @folder char(32), @cs varchar(255), @en varchar(255),
  @level varchar(128), -- part of the names of its controls: grdStrediskaView
  @key varchar(128), -- the column that names a row
  @sql varchar(MAX), @rights int
AS
BEGIN
  DECLARE @query char(32), @structure char(32)
  SET @query = REPLACE(NEWID(),'-','')
  SET @structure = REPLACE(NEWID(),'-','')
  EXEC AddOwnForm @form, 'BRMT', 'TfrmPohledyFormsViewer', @folder, @cs, @en, @rights
  INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcKeyField,sqcLastUpdated) VALUES (@query,@sql,@key,GETDATE())
  INSERT INTO _ViewerStructure (vwsID,vws_frmID,vws_sqcID,vwsName,vwsOrder,vwsEditReadOnly,vwsLastUpdated)
  VALUES (@structure,@form,@query,@level,10,1,GETDATE())
  INSERT INTO _FormControls (frcID,frc_frvID,frcParentGrid,frcFieldName,frcVisible) VALUES (REPLACE(NEWID(),'-',''),@form,'grd' + @level + 'View',@key,0)
  INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID,dspoOrder,dspoLastUpdated)
  SELECT dspID,@structure,1,GETDATE() FROM _DataSetParams WHERE dspCode = 'OBDOBI' AND @sql LIKE '%#OBDOBI#%'
END
GO
