-- What comes in from other programs: it is pay, too.

EXEC AddForm 'frmImportDat', 'Import dat', 'Import of data', 'MZDL', 3, @data='dstSchema;dstDefVet;dstDavky'
EXEC AddAction 'actImportDat', '&Import dat', '&Import of data', @type=5, @extInfo='frmImportDat', @menu='actMonthlyMenu', @rights=3
GO
