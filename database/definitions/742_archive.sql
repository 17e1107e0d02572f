-- The archive of persons and employments that are over, and the fixed wage of employees with an account of working time.

EXEC AddForm 'frmArchivKD', 'Archivace neaktivních osob a pracovních poměrů', 'Archive of inactive persons and employments', 'ADMN', @data='dstKdaAktivni;dstKdaArchiv;dstKdoAktivni;dstKdoArchiv'
EXEC AddAction 'actArchivaceKD', '&Archivace osob a pracovních poměrů', '&Archive of persons and employments', @type=5, @extInfo='frmArchivKD', @menu='actPersonsMenu', @rights=1
EXEC AddAction 'actArchivKda', 'Archivovat pracovní poměry', 'Archive employments', @rights=1, @writes=1
EXEC AddAction 'actArchivKdo', 'Archivovat osoby', 'Archive persons', @rights=1, @writes=1
GO
EXEC AddAction 'actPrumerKontoPd', 'Stálá mzda pro konto pracovní doby...', 'Fixed wage of the working-time account...', @group=2, @type=2, @extInfo='[ADMN]', @menu='actExtFunctions'
GO
