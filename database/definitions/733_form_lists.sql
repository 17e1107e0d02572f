-- Below the record of a form: its lists, which filters and rights refer to, and their filters. And the copy of a whole form.

EXEC AddForm 'frmFormDst', 'Datové množiny', 'Data sets', 'ADMN', @rights=2
EXEC AddListColumn 'frmFormDst', 'grdMaster', 'dstName', 'Název', 'Name'
EXEC AddForm 'frmFormFilters', 'Filtry', 'Filters', 'ADMN', @rights=2
EXEC AddListColumn 'frmFormFilters', 'grdMaster', 'dstName', 'Datová množina', 'Data set'
EXEC AddListColumn 'frmFormFilters', 'grdMaster', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmFormFilters', 'grdMaster', 'fltFilter', 'Podmínka', 'Condition'
EXEC AddListColumn 'frmFormFilters', 'grdMaster', 'fleOrder', 'Pořadí', 'Order'
EXEC AddListColumn 'frmFormFilters', 'grdMaster', 'fleHidden', 'Skrytý', 'Hidden'
EXEC AddListColumn 'frmFormFilters', 'grdMaster', 'fltDefault', 'Výchozí', 'Default'
EXEC AddListColumn 'frmFormFilters', 'grdMaster', 'fltPublic', 'Veřejný', 'Public'
EXEC AddAction 'actDuplicateForm', 'Kopírovat formulář', 'Copy the form', @group=2, @type=3, @menu='actExtFunctions', @writes=1
GO
