-- The order of the administrators' menu, which has entries from many subsystems.

-- People and their rights
EXEC AddMenuItem 'actAdministrationMenu', 'actRightUserView'
EXEC AddMenuItem 'actAdministrationMenu', 'actRightGroupView'
EXEC AddMenuItem 'actAdministrationMenu', 'actRightObjectGridView'
EXEC AddMenuItem 'actAdministrationMenu', 'actRightObjectTreeView'
EXEC AddMenuItem 'actAdministrationMenu'

-- Reports
EXEC AddMenuItem 'actAdministrationMenu', 'actReportsMan'
EXEC AddMenuItem 'actAdministrationMenu', 'actSestVyber'
EXEC AddMenuItem 'actAdministrationMenu'

-- Screens and how they look
EXEC AddMenuItem 'actAdministrationMenu', 'actForms'
EXEC AddMenuItem 'actAdministrationMenu', 'actFormControlsAll'
EXEC AddMenuItem 'actAdministrationMenu', 'actContainers'
EXEC AddMenuItem 'actAdministrationMenu', 'actActionStruct'
EXEC AddMenuItem 'actAdministrationMenu', 'actItemRepository'
EXEC AddMenuItem 'actAdministrationMenu', 'actStyles'
EXEC AddMenuItem 'actAdministrationMenu', 'actFormats'
EXEC AddMenuItem 'actAdministrationMenu', 'actPropertyStore'
EXEC AddMenuItem 'actAdministrationMenu', 'actDefaultValues'
EXEC AddMenuItem 'actAdministrationMenu'

-- Data behind them
EXEC AddMenuItem 'actAdministrationMenu', 'actEntity'
EXEC AddMenuItem 'actAdministrationMenu', 'actTablesFields'
EXEC AddMenuItem 'actAdministrationMenu', 'actNumReg'
EXEC AddMenuItem 'actAdministrationMenu', 'actFormCallRegister'
EXEC AddMenuItem 'actAdministrationMenu', 'actDataSetParams'
EXEC AddMenuItem 'actAdministrationMenu', 'actConnMan'
GO
