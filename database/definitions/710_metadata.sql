-- What screens are made of, kept by administrators: shared captions, kinds of records, who supplies the values of fields.

EXEC AddForm 'frmItemRepository', 'Sdílené popisky', 'Shared captions', 'ADMN', @rights=2
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'iryCode', 'Kód', 'Code'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'lntShortcut', 'Zkratka', 'Shortcut'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'lntShortText', 'Popisek', 'Caption'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'iry_fryLook', 'Formát', 'Format'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'iry_otgLook', 'Skupina objektů', 'Object group'
EXEC AddContainer 'frmItemRepositoryContainer', 'Sdílené popisky', 'Shared captions'
EXEC AddContainerForm 'frmItemRepositoryContainer', 'frmItemRepository', @master=1
EXEC AddFormCall '_iryID', 'frmItemRepository'
EXEC AddAction 'actItemRepository', 'Sdílené &popisky', 'Shared &captions', @type=5, @extInfo='frmItemRepositoryContainer', @menu='actAdministrationMenu', @rights=2
GO
EXEC AddForm 'frmEntity', 'Druhy záznamů', 'Kinds of records', 'ADMN', @rights=2
EXEC AddListColumn 'frmEntity', 'grdMaster', 'entID', 'Číslo', 'Number'
EXEC AddListColumn 'frmEntity', 'grdMaster', 'lntShortText', 'Název', 'Name'
EXEC AddContainer 'frmEntityContainer', 'Druhy záznamů', 'Kinds of records'
EXEC AddContainerForm 'frmEntityContainer', 'frmEntity', @master=1
EXEC AddForm 'frmEntityExtMan', 'Vlastní pole', 'Fields of one''s own', 'ADMN', @rights=2
EXEC AddContainerForm 'frmEntityContainer', 'frmEntityExtMan', 100
EXEC AddAction 'actEntity', '&Druhy záznamů', '&Kinds of records', @type=5, @extInfo='frmEntityContainer', @menu='actAdministrationMenu', @rights=2
GO
EXEC AddForm 'frmFormCallRegister', 'Volání formulářů z polí', 'Forms called from fields', 'ADMN', @rights=2
EXEC AddListColumn 'frmFormCallRegister', 'grdMaster', 'fcrFieldNameEnd', 'Konec názvu pole', 'End of the field''s name'
EXEC AddListColumn 'frmFormCallRegister', 'grdMaster', 'fcrFormName', 'Formulář', 'Form'
EXEC AddAction 'actFormCallRegister', '&Volání formulářů z polí', '&Forms called from fields', @type=5, @extInfo='frmFormCallRegister', @menu='actAdministrationMenu', @rights=2
GO
