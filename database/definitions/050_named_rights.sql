-- The tree of rights, and rights that guard no single object: src/core/right_keys.h has their names in the program.

EXEC AddNamedRight 'FA6390FC5ACD428F99A7D3E7B256C282', 'Práva', 'Rights'
EXEC AddNamedRight '588398DF3A554E85B1581DA2A797570A', 'Formuláře', 'Forms'
EXEC AddNamedRight '75AEDEE606594216BBB042B0F1C4583D', 'Akce', 'Actions'
EXEC AddNamedRight 'F3DCF73B9DC5429EA1EBF408F0C59C41', 'Sestavy', 'Reports'

EXEC AddNamedRight '4E9E4D784A3A40D794D4B345D54FE585', 'Společná výchozí nastavení', 'Shared default settings', @rights=2
EXEC AddNamedRight '1ADE0783617449E7B43892AF90A37651', 'Veřejné výchozí filtry', 'Public default filters', @rights=2
EXEC AddNamedRight '58C1D3EEFBF5460188341FAFD37D3372', 'Filtry a řazení', 'Filters and orders', @rights=1
EXEC AddNamedRight '055D51C577CC4C57B2AEBBC7A5B235F4', 'Rozložení tabulek', 'Layouts of grids', @rights=1
EXEC AddNamedRight '4E3D7679CAFD45E7960D0FA328BB8B2F', 'Rozložení formulářů', 'Layouts of forms', @rights=1
EXEC AddNamedRight 'F0B668082B144AE4AF6482A1A8534E06', 'Sešity bez zámku listů', 'Workbooks with unlocked sheets', @rights=2
EXEC AddNamedRight 'E5F2E41B7CE5406093059B979CACE09F', 'Adresa pro zasílání výplatních pásek', 'Address to which payslips are sent', @rights=3
GO
