-- Offers a shipped report beside a shipped list, in the panel of reports. Administrators may take it away from there.
CREATE PROCEDURE AddContextReport
  @report varchar(128), @list varchar(128), -- dst, form and level of a stored one: dstfrmPracPomerViewerPracPomery; of other forms: frmPrikazy.dstPrikazy
  @default bit = 0 -- it has the focus at first
AS
BEGIN
  DECLARE @rep char(32), @data char(32), @last varchar(MAX), @change int
  SELECT @rep = shpID FROM _Shipped WHERE shpTable = '_Reports' AND shpName = @report
  SELECT @data = shpID FROM _Shipped WHERE shpTable = '_DataSets' AND shpName = @list
  IF @rep IS NULL OR @data IS NULL
  BEGIN
    RAISERROR('There is no report %s or no list %s.', 16, 1, @report, @list)
    RETURN
  END
  EXEC NoteShipped @rep, @list, @default, @last OUTPUT, @change OUTPUT
  IF @change = 2
    INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID,rep2dstDefault,rep2dstLastUpdated) VALUES (@rep,@data,@default,GETDATE())
  ELSE IF @change = 1
    UPDATE _Reports2DataSets SET rep2dstDefault = @default, rep2dstLastUpdated = GETDATE() WHERE rep2dst_repID = @rep AND rep2dst_dstID = @data
END
GO
