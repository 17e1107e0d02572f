-- Ships a report that a procedure of the program prints: its title, its right, its place in the window of reports and what it asks for.
CREATE PROCEDURE AddReport
  @name varchar(128), @cs varchar(255), @en varchar(255),
  @group int, -- skId of sesSkupiny
  @parameters varchar(200) = NULL, -- spId of sesParametry, joined by ","
  @orders varchar(200) = NULL, -- srId of sesRazeni, joined by ","
  @from int = NULL, @to int = NULL, -- the periods in which it is valid
  @beforeProc varchar(50) = NULL, -- of reports with the same one that is printed which is valid
  @mail bit = 0, -- a payslip that can be sent by e-mail
  @preview bit = 1, -- its rows can be looked at in a table
  @rights int = 1 -- as in AddAction
AS
BEGIN
  DECLARE @form char(32), @report char(32), @offer char(32), @isNew bit, @last varchar(MAX), @change int
  EXEC AddForm @name, @cs, @en, 'MZDL', 0, 1
  SELECT @form = shpID FROM _Shipped WHERE shpTable = '_Forms' AND shpName = @name

  EXEC ShipRow '_Reports', 'rep', @name, @report OUTPUT, @isNew OUTPUT
  IF @isNew = 1
    INSERT INTO _Reports (repID,rep_frmID,rep_rptID,rep_otgID,rep_pkgID,repCreated)
    VALUES (@report,@form,2,'3EDCC491435B4394B1F217E408E85519','MZDL',GETDATE())
  EXEC AddRight 10, @report, @rights

  EXEC ShipRow 'sesSestavy', 'ses', @name, @offer OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO sesSestavy (sesID,ses_repId,ses_skId) VALUES (@offer,@name,@group)
  EXEC Ship @offer, 'ses_skId', @group
  EXEC Ship @offer, 'sesObdobiOd', @from
  EXEC Ship @offer, 'sesObdobiDo', @to
  EXEC Ship @offer, 'sesBeforeProc', @beforeProc
  EXEC Ship @offer, 'sesPDF2EMail', @mail
  EXEC Ship @offer, 'sesNahled', @preview

  EXEC NoteShipped @report, 'orders', @orders, @last OUTPUT, @change OUTPUT
  IF @change > 0
  BEGIN
    DELETE FROM sesRepRazeni WHERE ses_repId = @name
    INSERT INTO sesRepRazeni (ses_repId,ses_srId)
    SELECT @name,srId FROM sesRazeni WHERE ',' + @orders + ',' LIKE '%,' + CONVERT(varchar(10),srId) + ',%'
  END
  EXEC NoteShipped @report, 'parameters', @parameters, @last OUTPUT, @change OUTPUT
  IF @change = 0 RETURN
  DELETE FROM sesRepParams WHERE ses_repId = @name
  INSERT INTO sesRepParams (ses_repId,ses_paramId)
  SELECT @name,spId FROM sesParametry WHERE ',' + @parameters + ',' LIKE '%,' + CONVERT(varchar(10),spId) + ',%'
  DELETE FROM _Dsp2Object WHERE dspoObjectID = @report
  INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID,dspoOrder,dspoLastUpdated)
  SELECT dspID,@report,spId,GETDATE() FROM sesRepParams INNER JOIN sesParametry ON spId = ses_paramId
  INNER JOIN _DataSetParams ON dspCode = spKod AND dspValid <> 0 WHERE ses_repId = @name
END
GO
