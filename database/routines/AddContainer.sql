-- Ships a container; AddContainerForm puts screens into it.
CREATE PROCEDURE AddContainer
  @name varchar(128), @cs varchar(255), @en varchar(255),
  @type int = 1, -- 1 master and details, 2 combo, 3 pages, 4 docking
  @properties varchar(MAX) = 'UsePages=1;HideSinglePage=1'
AS
BEGIN
  DECLARE @id char(32), @isNew bit
  EXEC ShipRow '_Containers', 'cns', @name, @id OUTPUT, @isNew OUTPUT
  IF @isNew = 1 INSERT INTO _Containers (cnsID,cnsName,cnsType,cns_otgID) VALUES (@id,@name,@type,'3EDCC491435B4394B1F217E408E85519')
  EXEC Ship @id, 'cnsType', @type
  EXEC Ship @id, 'cnsProperties', @properties
  EXEC ShipText 5, @id, @cs, @en
END
GO
