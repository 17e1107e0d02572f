-- Ships a form with its caption. A form without a right is open to everybody: @rights as in AddAction.
CREATE PROCEDURE AddForm
  @name varchar(128), @cs varchar(255), @en varchar(255), @package char(4) = NULL, @rights int = 1,
  @type int = 0, -- AddViewer ships those of type 3
  @extInfo varchar(MAX) = NULL,
  @everybody bit = 0, -- opens only for who sees all employees: an office or a bank needs it whole, or it adds up everybody's money
  @data varchar(MAX) = NULL -- its lists, for which filters can be kept: "dstAdresa;dstUcty"
AS
BEGIN
  DECLARE @id char(32), @isNew bit
  EXEC ShipRow '_Forms', 'frm', @name, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1
  BEGIN
    INSERT INTO _Forms (frmID,frmName,frm_otgID) VALUES (@id,@name,'3EDCC491435B4394B1F217E408E85519')
    INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvLastUpdated) -- without a view nobody can open it
    VALUES (@id,@id,'3EDCC491435B4394B1F217E408E85519',GETDATE())
  END
  EXEC Ship @id, 'frmType', @type
  EXEC Ship @id, 'frm_pkgID', @package
  EXEC Ship @id, 'frmExtInfo', @extInfo
  EXEC Ship @id, 'frmEverybody', @everybody
  EXEC ShipText 3, @id, @cs, @en
  EXEC ShipText 27, @id, '(1) Default', '(1) Default' -- its view's
  EXEC AddRight 3, @id, @rights
  WHILE @data > ''
  BEGIN
    DECLARE @list varchar(128)
    SET @list = LEFT(@data, CHARINDEX(';', @data + ';') - 1)
    SET @data = SUBSTRING(@data, LEN(@list) + 2, LEN(@data))
    EXEC AddDataSet @name, @list
  END
END
GO
