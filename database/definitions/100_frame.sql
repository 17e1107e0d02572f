-- The program's frame: top menus, what stands in them, and the actions that every screen has a copy of.

EXEC AddAction 'actModulesMenu', '&Moduly', '&Modules', @group=3, @system=1, @type=1
EXEC AddAction 'actEditMenu', '&Úpravy', '&Edit', @group=3, @system=1, @type=1
EXEC AddAction 'actAdministrationMenu', 'Sp&ráva', '&Administration', @group=3, @system=1, @type=1, @rights=2
EXEC AddAction 'actWindowMenu', '&Okno', '&Window', @group=3, @system=1, @type=1
EXEC AddAction 'actHelpMenu', 'Nápověd&a', '&Help', @group=3, @system=1, @type=1

EXEC AddAction 'actConfig', '&Nastavení...', '&Settings...', @group=3, @system=1
EXEC AddAction 'actChangePass', '&Změna hesla...', '&Change password...', @group=3, @system=1
EXEC AddAction 'actExit', '&Konec', 'E&xit', @group=3, @system=1

EXEC AddAction 'actEditUndo', '&Zpět', '&Undo', @group=3, @system=1, @hotKey='Ctrl+Z'
EXEC AddAction 'actEditCut', '&Vyjmout', 'Cu&t', @group=3, @system=1, @hotKey='Ctrl+X'
EXEC AddAction 'actEditCopy', '&Kopírovat', '&Copy', @group=3, @system=1, @hotKey='Ctrl+C'
EXEC AddAction 'actEditPaste', 'V&ložit', '&Paste', @group=3, @system=1, @hotKey='Ctrl+V'
EXEC AddAction 'actEditSelectAll', 'Vybrat v&še', 'Select &all', @group=3, @system=1, @hotKey='Ctrl+A'

EXEC AddAction 'actRightsMan', '&Uživatelská práva', 'User &rights', @group=3, @system=1, @type=5, @extInfo='frmRights', @rights=2, @favourite=2
EXEC AddAction 'actActions', '&Akce', '&Actions', @group=3, @system=1, @type=5, @extInfo='frmActions', @rights=2, @favourite=2
EXEC AddAction 'actMonitorSql', 'Sledovat S&QL', 'Monitor S&QL', @group=3, @system=1, @rights=2

EXEC AddAction 'actPrint', '&Tisk', '&Print', @group=3, @system=1
EXEC AddAction 'actRepFilter', 'Filtry sestavy...', 'Filters of the report...', @group=3, @system=1
EXEC AddAction 'actRepFilterCancel', 'Zrušit filtr sestavy', 'Cancel the report''s filter', @group=3, @system=1
EXEC AddAction 'actRepSort', 'Řazení sestavy...', 'Orders of the report...', @group=3, @system=1
EXEC AddAction 'actRepSortCancel', 'Zrušit řazení sestavy', 'Cancel the report''s order', @group=3, @system=1

EXEC AddAction 'actCloseActive', '&Zavřít', '&Close', @group=3, @system=1, @hotKey='Ctrl+F4'
EXEC AddAction 'actCloseAll', 'Zavřít v&še', 'Close &all', @group=3, @system=1
EXEC AddAction 'actWindowCascade', '&Kaskádovitě', 'Ca&scade', @group=3, @system=1
EXEC AddAction 'actWindowTileHoriz', '&Pod sebou', 'Tile &horizontally', @group=3, @system=1
EXEC AddAction 'actWindowTileVert', '&Vedle sebe', 'Tile &vertically', @group=3, @system=1
EXEC AddAction 'actDescribeForm', '&Lokalizovat okno', '&Localize window', @group=3, @system=1
EXEC AddAction 'actFormMetadata', 'Zobrazit &metadata formuláře', 'Show form &metadata', @group=3, @system=1
EXEC AddForm 'frmFormControls', 'Popis prvků formulářů', 'Description of form controls', 'ADMN', @rights=2 -- who may write it describes windows

EXEC AddAction 'actSystemInfo', '&Systémové informace...', '&System information...', @group=3, @system=1
EXEC AddAction 'actAbout', '&O programu...', '&About...', @group=3, @system=1

EXEC AddAction 'actRichEditBullets', 'Odrážky', 'Bullets', @group=3, @system=1
EXEC AddAction 'actRichEditBold', 'Tučné', 'Bold', @group=3, @system=1
EXEC AddAction 'actRichEditItalic', 'Kurzíva', 'Italic', @group=3, @system=1
EXEC AddAction 'actRichEditUnderline', 'Podtržené', 'Underline', @group=3, @system=1
EXEC AddAction 'actRichEditStrikeOut', 'Přeškrtnuté', 'Strikeout', @group=3, @system=1
EXEC AddAction 'actRichEditAlignLeft', 'Zarovnat vlevo', 'Align left', @group=3, @system=1
EXEC AddAction 'actRichEditAlignCenter', 'Zarovnat na střed', 'Centre', @group=3, @system=1
EXEC AddAction 'actRichEditAlignRight', 'Zarovnat vpravo', 'Align right', @group=3, @system=1
GO

EXEC AddAction 'actReturnValue', 'Vybrat', 'Choose', @group=2, @system=1, @hotKey='Ctrl+Return'
EXEC AddAction 'actGridPage', 'Tabulka', 'Grid', @group=2, @system=1
EXEC AddAction 'actFormPage', 'Formulář', 'Form', @group=2, @system=1
EXEC AddAction 'actGridFormSwitch', 'Tabulka nebo formulář', 'Grid or form', @group=2, @system=1, @hotKey='F6'
EXEC AddAction 'actFirst', 'První', 'First', @group=2, @system=1, @hotKey='Ctrl+Home'
EXEC AddAction 'actPrior', 'Předchozí', 'Previous', @group=2, @system=1, @hotKey='Ctrl+PgUp'
EXEC AddAction 'actNext', 'Další', 'Next', @group=2, @system=1, @hotKey='Ctrl+PgDown'
EXEC AddAction 'actLast', 'Poslední', 'Last', @group=2, @system=1, @hotKey='Ctrl+End'
EXEC AddAction 'actTreeState', 'Jen pro čtení', 'Read only', @group=2, @system=1, @hotKey='Ctrl+L'
EXEC AddAction 'actNew', 'Nový', 'New', @group=2, @system=1, @hotKey='Ctrl+N', @writes=1
EXEC AddAction 'actNewChild', 'Nový podřízený', 'New child', @group=2, @system=1, @hotKey='Ctrl+Shift+N', @writes=1
EXEC AddAction 'actEdit', 'Opravit', 'Edit', @group=2, @system=1, @hotKey='F2', @writes=1
EXEC AddAction 'actCancel', 'Zrušit změny', 'Cancel changes', @group=2, @system=1, @hotKey='Shift+Esc', @writes=1
EXEC AddAction 'actSave', 'Uložit', 'Save', @group=2, @system=1, @hotKey='Ctrl+S', @writes=1
EXEC AddAction 'actDelete', 'Smazat', 'Delete', @group=2, @system=1, @hotKey='Ctrl+Del', @writes=1
EXEC AddAction 'actEditLangText', 'Texty v jazycích...', 'Texts in languages...', @group=2, @system=1
EXEC AddAction 'actTranslatePanel', 'Panel překladů', 'Translation panel', @group=2, @system=1
EXEC AddAction 'actExpand', 'Rozbalit vše', 'Expand all', @group=2, @system=1, @hotKey='Ctrl++'
EXEC AddAction 'actColapse', 'Sbalit vše', 'Collapse all', @group=2, @system=1, @hotKey='Ctrl+-'
EXEC AddAction 'actRefresh', 'Obnovit', 'Refresh', @group=2, @system=1, @hotKey='F5'
EXEC AddAction 'actGridOptions', 'Nastavení tabulky...', 'Grid options...', @group=2, @system=1
EXEC AddAction 'actGridPreview', 'Náhled tisku', 'Print preview', @group=2, @system=1, @hotKey='Ctrl+P'
EXEC AddAction 'actSaveLayout', 'Uložit rozložení', 'Save layout', @group=2, @system=1
EXEC AddAction 'actSaveLayoutTo', 'Uložit rozložení do...', 'Save layout to...', @group=2, @system=1
EXEC AddAction 'actLoadLayout', 'Načíst rozložení z...', 'Load layout from...', @group=2, @system=1
EXEC AddAction 'actDeleteLayout', 'Smazat rozložení', 'Delete layout', @group=2, @system=1
EXEC AddAction 'actSaveDefValues', 'Uložit výchozí hodnoty', 'Save default values', @group=2, @system=1

EXEC AddAction 'actExtFunctions', 'Další funkce', 'Further functions', @group=2, @system=1, @hotKey='F9'
EXEC AddAction 'actExport2XLS', 'Export do Excelu', 'Export to Excel', @group=2, @system=1, @hotKey='Ctrl+E'
EXEC AddAction 'actExport2HTML', 'Export do HTML', 'Export to HTML', @group=2, @system=1
EXEC AddAction 'actExport2XML', 'Export do XML', 'Export to XML', @group=2, @system=1
EXEC AddAction 'actExport2TXT', 'Export do textu', 'Export to text', @group=2, @system=1
EXEC AddAction 'actFormFilter', 'Filtry...', 'Filters...', @group=2, @system=1, @hotKey='Ctrl+F'
EXEC AddAction 'actFormFilterCancel', 'Zrušit filtr', 'Cancel the filter', @group=2, @system=1, @hotKey='Ctrl+Shift+L'
EXEC AddAction 'actFormFilterCancelAll', 'Zrušit všechny filtry sloupců', 'Cancel all column filters', @group=2, @system=1
EXEC AddAction 'actFormFilterRefresh', 'Obnovit filtr', 'Apply the filter again', @group=2, @system=1, @hotKey='Ctrl+F5'

EXEC AddAction 'actAddGroup', 'Nová skupina', 'New group', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actEditGroup', 'Opravit skupinu', 'Edit group', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actDelGroup', 'Smazat skupinu', 'Delete group', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actAddUser', 'Nový uživatel', 'New user', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actEditUser', 'Opravit uživatele', 'Edit user', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actDelUser', 'Smazat uživatele', 'Delete user', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actAddRight', 'Přidat právo', 'Add right', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actEditRight', 'Opravit právo', 'Edit right', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actDelRight', 'Odebrat právo', 'Remove right', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actComplexRights', 'Souhrn práv', 'All rights', @group=2, @type=3, @system=1, @hotKey='Ctrl+Shift+R'
EXEC AddAction 'actBuild', 'Návrhář sestav...', 'Report designer...', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actRepFolders', 'Složky sestav...', 'Report folders...', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actRepLocalization', 'Texty sestavy podle šablony', 'Report texts from its layout', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actRepSelectParams', 'Parametry...', 'Parameters...', @group=2, @type=3, @system=1, @writes=1
GO

-- Only some screens have these: they are hidden until a screen shows them.
EXEC AddAction 'actGroup', 'Skupina', 'Group', @group=2, @system=1, @hotKey='Ctrl+G'
EXEC AddAction 'actStartPanelGroup', 'Panel Start skupiny...', 'Group''s Start panel...', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actUser', 'Uživatel', 'User', @group=2, @system=1, @hotKey='Ctrl+U'
EXEC AddAction 'actStartPanelUser', 'Panel Start uživatele...', 'User''s Start panel...', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actRight', 'Právo', 'Right', @group=2, @system=1, @hotKey='Ctrl+R'
EXEC AddAction 'actRepOrderBy', 'Řazení sestavy...', 'Orders of the report...', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actRepImportXls', 'Import z Excelu...', 'Import from Excel...', @group=2, @type=3, @system=1, @writes=1
EXEC AddAction 'actDragAndDropState', 'Přesouvání myší', 'Drag and drop', @group=2, @system=1, @type=3
EXEC AddAction 'actQuickDMS', 'Dokumenty záznamu', 'Documents of the record', @group=2, @system=1
GO

-- Administration screens are for administrators from the start.
EXEC AddForm 'frmRights', 'Uživatelská práva', 'User rights', 'ADMN', @rights=2
EXEC AddForm 'frmActions', 'Akce', 'Actions', 'ADMN', @rights=2
GO
