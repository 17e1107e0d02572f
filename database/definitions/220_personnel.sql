-- Personnel: positions with what belongs to them, and the short lists behind them.

EXEC AddForm 'frmPerOsobaActiv', 'Činnosti', 'Activities', 'PERL', @data='dstEI2EI'
EXEC AddForm 'frmPerWorkPlaceActiv', 'Činnosti', 'Activities', 'PERL', @data='dstEI2EI'
EXEC AddForm 'frmPerProfeseActiv', 'Činnosti skupiny', 'Activities of the group', 'PERL', @data='dstEI2EI'
EXEC AddForm 'frmPerWorkPlaceHS', 'Střediska', 'Cost centres', 'PERL', @data='dstEI2EI'
GO

-- Short lists, in a menu of their own below all others
EXEC AddAction 'actPersonnelListsMenu', 'Čí&selníky personalistiky', '&Lists of personnel', @type=1, @menu='actPersonnelMenu'
GO
EXEC AddForm 'frmPersonStatus', 'Stavy osob', 'States of persons', 'PERL', @rights=4
EXEC AddListColumn 'frmPersonStatus', 'grdMaster', 'ppsCode', 'Kód', 'Code'
EXEC AddListColumn 'frmPersonStatus', 'grdMaster', 'ppsName', 'Název', 'Name'
EXEC AddAction 'actPersonStatus', 'Stavy &osob', 'States of &persons', @type=5, @extInfo='frmPersonStatus', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmPerTestPeriod', 'Zkušební doby', 'Probation periods', 'PERL'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpName', 'Název', 'Name'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpMonths', 'Měsíců', 'Months'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpDays', 'Dnů', 'Days'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpValid', 'Platná', 'Valid'
EXEC AddAction 'actPerTestPeriod', '&Zkušební doby', 'P&robation periods', @type=5, @extInfo='frmPerTestPeriod', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmPerDotations', 'Dotace', 'Subsidies', 'PERL'
EXEC AddListColumn 'frmPerDotations', 'grdMaster', 'dotnName', 'Název', 'Name'
EXEC AddListColumn 'frmPerDotations', 'grdMaster', 'dotnValid', 'Platná', 'Valid'
EXEC AddAction 'actPerDotations', '&Dotace', '&Subsidies', @type=5, @extInfo='frmPerDotations', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmActivitiesType', 'Typy činností', 'Types of activities', 'PERL'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitCode', 'Kód', 'Code'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitName', 'Název', 'Name'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitFrom', 'Platnost od', 'Valid from'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitTo', 'Platnost do', 'Valid till'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'Plati', 'Platné', 'Valid'
EXEC AddAction 'actActivitiesType', '&Typy činností', '&Types of activities', @type=5, @extInfo='frmActivitiesType', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmValidityType', 'Platnost způsobilostí', 'Periods of competences', 'PERL'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdCode', 'Kód', 'Code'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdName', 'Název', 'Name'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdPeriod', 'Opakuje se', 'Repeats'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdM1', 'Po měsících', 'After months'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdAge1', 'Od věku', 'From age'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdM2', 'po měsících', 'after months'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdAge2', 'Od věku (2)', 'From age (2)'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdM3', 'po měsících (2)', 'after months (2)'
EXEC AddAction 'actValidityType', '&Platnost způsobilostí', 'Per&iods of competences', @type=5, @extInfo='frmValidityType', @menu='actPersonnelListsMenu', @rights=1
GO
