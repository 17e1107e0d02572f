-- Actions that only some screens have: they are hidden until a screen shows them.

EXEC AddAction 'actGroup', 'Skupina', 'Group', @group=2, @system=1
EXEC AddAction 'actStartPanelGroup', 'Panel Start skupiny...', 'Group''s Start panel...', @group=2, @system=1
EXEC AddAction 'actUser', 'Uživatel', 'User', @group=2, @system=1
EXEC AddAction 'actStartPanelUser', 'Panel Start uživatele...', 'User''s Start panel...', @group=2, @system=1
EXEC AddAction 'actRight', 'Právo', 'Right', @group=2, @system=1
EXEC AddAction 'actRepOrderBy', 'Řazení reportu...', 'Report sorting...', @group=2, @system=1
EXEC AddAction 'actRepImportXls', 'Import z Excelu...', 'Import from Excel...', @group=2, @system=1
EXEC AddAction 'actDragAndDropState', 'Přesouvání myší', 'Drag and drop', @group=2, @system=1, @type=3
EXEC AddAction 'actQuickDMS', 'Dokumenty záznamu', 'Documents of the record', @group=2, @system=1
GO
