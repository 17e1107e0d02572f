-- Overviews that administrators define: everybody looks at them, whoever has the full right on the screen changes them.

EXEC AddForm 'frmViewer', 'Prohlížeč', 'Viewer', 'BRMT', @rights=4
EXEC AddAction 'actPrehledy', 'Př&ehledy', '&Overviews', @type=5, @extInfo='frmViewer', @menu='actReportsMenu', @rights=1
GO
