-- What comes in from other programs: it is pay, too.

EXEC AddForm 'frmImportDat', 'Import dat', 'Import of data', 'MZDL', 3, @data='dstSchema;dstDefVet;dstDavky'
EXEC AddAction 'actImportDat', '&Import dat', '&Import of data', @type=5, @extInfo='frmImportDat', @menu='actMonthlyMenu', @rights=3
GO

-- What an earlier program left, for the built-in administrator

EXEC AddForm 'frmImportSyst', 'Import dat (systémový)', 'Import of data (system)', 'MZDL', 2
EXEC AddForm 'TfrmPerZpeImport', 'Import evidence způsobilostí', 'Import of competences', 'MZDL', 2
EXEC AddAction 'actImportSyst', 'Import dat (&systémový)', 'Import of data (system)', @type=2, @extInfo='[MZDL]actSystImport', @menu='actAdministrationMenu', @rights=2
GO
