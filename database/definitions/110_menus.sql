-- The menus of a payroll office, in their order. Every screen adds itself to one of them; an empty one is not shown.

EXEC AddAction 'actPersonsMenu', '&Osoby', '&Persons', @type=1, @menu='actModulesMenu'
EXEC AddAction 'actPersonnelMenu', 'Pe&rsonalistika', 'Pers&onnel', @type=1, @menu='actModulesMenu'
EXEC AddAction 'actMonthlyMenu', '&Měsíční vstupy', '&Monthly inputs', @type=1, @menu='actModulesMenu'
EXEC AddAction 'actPayrollMenu', 'Mz&dy', 'Pa&yroll', @type=1, @menu='actModulesMenu'
EXEC AddAction 'actReportsMenu', '&Sestavy', '&Reports', @type=1, @menu='actModulesMenu'
EXEC AddAction 'actExportsMenu', '&Exporty', '&Exports', @type=1, @menu='actModulesMenu'
EXEC AddAction 'actCodeListsMenu', '&Číselníky', 'Code &lists', @type=1, @menu='actModulesMenu'

EXEC AddAction 'actReportsMan', 'Spr&áva sestav', 'Report admini&stration', @type=5, @extInfo='frmRepMan', @rights=2
GO

-- Over the rows of a list, where its screen shows it.
EXEC AddAction 'actMassUpdate', 'Hromadná změna', 'Mass update', @group=4, @type=3, @menu='UserPopup', @writes=1
GO
