-- Documents kept in a store outside, and the pages of settings that say where it is.

EXEC AddForm 'frmOsobaFileStore', 'Dokumenty osoby', 'Documents', 'ADMN', 3, @data='dstDokumenty'
EXEC AddForm 'frmPracPomerFileStore', 'Dokumenty', 'Documents', 'ADMN', 3, @data='dstDokumenty'
EXEC AddForm 'frmFileStoreAll', 'Správa dokumentů', 'Documents of everybody', 'ADMN', 3, @data='dstDokumenty'
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaFileStore', 1200
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerFileStore', 1100
EXEC AddAction 'actFileStoreAll', 'Správa &dokumentů', '&Documents of everybody', @type=5, @extInfo='frmFileStoreAll', @menu='actPersonsMenu', @rights=3
GO
-- Opens what an outside program keeps about the record; its screen prepares it.
EXEC AddAction 'actMFiles', 'M-Files', 'M-Files', @group=4, @type=2, @extInfo='[SHDL]', @menu='UserPopup'
GO
EXEC AddForm 'frmConfigSys', 'Systémové nastavení', 'System settings', 'ADMN'
EXEC AddForm 'frmConfigMFiles', 'Nastavení M-Files', 'M-Files', 'ADMN', @rights=2
EXEC AddForm 'frmConfigVELDAN', 'Nastavení KorvatAPI', 'KorvatAPI', 'ADMN', @rights=2
EXEC AddForm 'frmConfigGlobVar', 'Globální proměnné', 'Global variables', 'ADMN', @rights=2
GO
