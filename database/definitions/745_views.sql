-- Lists that a company files in folders for its users. Each of them is a stored list of the package BRMT with the class
-- TfrmPohledyFormsViewer, and its note is the key of its folder.

EXEC AddForm 'frmPohledy', 'Pohledy', 'Views', 'ADMN', @rights=1
EXEC AddAction 'actPohledy', 'Po&hledy', 'Vie&ws', @type=5, @extInfo='frmPohledy', @menu='actReportsMenu', @rights=1
EXEC AddAction 'actPohledyExportDat', 'Export půjček...', 'Export of loans...', @group=2, @type=3, @menu='actExtFunctions'
GO
