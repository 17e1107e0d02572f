-- Windows of several forms, and how lists look: their styles and the formats of their columns.

EXEC AddForm 'frmContainers', 'Kontejnery', 'Containers', 'ADMN', @rights=2
EXEC AddListColumn 'frmContainers', 'grdMaster', 'cnsName', 'Interní název', 'Internal name'
EXEC AddListColumn 'frmContainers', 'grdMaster', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmContainers', 'grdMaster', 'cnsType', 'Typ', 'Type'
EXEC AddListColumn 'frmContainers', 'grdMaster', 'cnsProperties', 'Vlastnosti', 'Properties'
EXEC AddListColumn 'frmContainers', 'grdMaster', 'cns_otgLook', 'Skupina objektů', 'Object group'
EXEC AddListColumn 'frmContainers', 'grdMaster', 'cnsLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddForm 'frmContainerRegister', 'Formuláře kontejneru', 'Forms of the container', 'ADMN', @rights=2
EXEC AddListColumn 'frmContainerRegister', 'grdMaster', 'ctrFrmName', 'Formulář', 'Form'
EXEC AddListColumn 'frmContainerRegister', 'grdMaster', 'ctrGroup', 'Skupina', 'Group'
EXEC AddListColumn 'frmContainerRegister', 'grdMaster', 'ctrIsMaster', 'Hlavní', 'Master'
EXEC AddListColumn 'frmContainerRegister', 'grdMaster', 'ctrTabColor', 'Barva záložky', 'Tab colour'
EXEC AddListColumn 'frmContainerRegister', 'grdMaster', 'ctrOrder', 'Pořadí', 'Order'
EXEC AddContainer 'frmContainersContainer', 'Kontejnery', 'Containers'
EXEC AddContainerForm 'frmContainersContainer', 'frmContainers', @master=1
EXEC AddContainerForm 'frmContainersContainer', 'frmContainerRegister', 100
EXEC AddAction 'actContainers', 'Konte&jnery', 'Co&ntainers', @type=5, @extInfo='frmContainersContainer', @rights=2
GO
EXEC AddForm 'frmContextViews', 'Kontextové pohledy', 'Context views', 'ADMN', @rights=2
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'cxvContextView', 'Otevře formulář', 'Opens the form'
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'cxv_fltLook', 'Filtr', 'Filter'
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'cxvCtxFilter', 'Podmínka', 'Condition'
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'cxvNoDefaultFilter', 'Bez výchozího filtru', 'No default filter'
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'cxvVisibilityCondition', 'Nabízí se, když', 'Offered when'
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'cxvIcon16', 'Ikona', 'Icon'
EXEC AddListColumn 'frmContextViews', 'grdMaster', 'cxvOrder', 'Pořadí', 'Order'
GO
EXEC AddForm 'frmStyleRepository', 'Styly', 'Styles', 'ADMN', @rights=2
EXEC AddListColumn 'frmStyleRepository', 'grdMaster', 'sryCode', 'Název', 'Name'
EXEC AddListColumn 'frmStyleRepository', 'grdMaster', 'sryFgdColor', 'Barva písma', 'Foreground color'
EXEC AddListColumn 'frmStyleRepository', 'grdMaster', 'sryBgdColor', 'Barva pozadí', 'Background color'
EXEC AddListColumn 'frmStyleRepository', 'grdMaster', 'sryBold', 'Tučně', 'Bold'
EXEC AddListColumn 'frmStyleRepository', 'grdMaster', 'sryLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddAction 'actStyles', 'Sty&ly', 'St&yles', @type=5, @extInfo='frmStyleRepository', @rights=2
GO
EXEC AddForm 'frmFormatRepository', 'Formáty', 'Formats', 'ADMN', @rights=2
EXEC AddListColumn 'frmFormatRepository', 'grdMaster', 'fryCode', 'Název', 'Name'
EXEC AddListColumn 'frmFormatRepository', 'grdMaster', 'fryType', 'Typ', 'Type'
EXEC AddListColumn 'frmFormatRepository', 'grdMaster', 'fryFormat', 'Formát', 'Format'
EXEC AddListColumn 'frmFormatRepository', 'grdMaster', 'fryLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddAction 'actFormats', 'For&máty', 'For&mats', @type=5, @extInfo='frmFormatRepository', @rights=2
GO
