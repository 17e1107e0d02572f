-- The screen in which administrators make, file and translate reports.

EXEC AddForm 'frmRepMan', 'Správa sestav', 'Report manager', 'ADMN', @rights=2, @data='dstReports;dstReportDataSets'
EXEC AddAction 'actCopyAndReplaceDataset', 'Kopírovat a nahradit datovou množinu...', 'Copy and replace data set...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actCopyDataset', 'Kopírovat datovou množinu', 'Copy data set', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actSwitchToRepository', 'Převést na sdílené popisky', 'Switch to repository', @group=2, @type=3, @menu='actExtFunctions', @writes=1
GO
