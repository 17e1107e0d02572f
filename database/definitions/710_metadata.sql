-- What screens are made of, kept by administrators: shared captions, kinds of records with the fields that a company adds to them, who
-- supplies the values of fields; what queries ask for, and where they run.

EXEC AddForm 'frmItemRepository', 'Sdílené popisky', 'Shared captions', 'ADMN', @rights=2
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'iryCode', 'Kód', 'Code'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'lntShortcut', 'Zkratka', 'Shortcut'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'lntShortText', 'Popisek', 'Caption'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'iry_fryLook', 'Formát', 'Format'
EXEC AddListColumn 'frmItemRepository', 'grdMaster', 'iry_otgLook', 'Skupina objektů', 'Object group'
EXEC AddContainer 'frmItemRepositoryContainer', 'Sdílené popisky', 'Shared captions'
EXEC AddContainerForm 'frmItemRepositoryContainer', 'frmItemRepository', @master=1
EXEC AddFormCall '_iryID', 'frmItemRepository'
EXEC AddAction 'actItemRepository', 'Sdílené &popisky', 'Shared &captions', @type=5, @extInfo='frmItemRepositoryContainer', @rights=2
GO
EXEC AddForm 'frmEntity', 'Druhy záznamů', 'Kinds of records', 'ADMN', @rights=2
EXEC AddListColumn 'frmEntity', 'grdMaster', 'entID', 'Číslo', 'Number'
EXEC AddListColumn 'frmEntity', 'grdMaster', 'lntShortText', 'Název', 'Name'
EXEC AddContainer 'frmEntityContainer', 'Druhy záznamů', 'Kinds of records'
EXEC AddContainerForm 'frmEntityContainer', 'frmEntity', @master=1
EXEC AddForm 'frmEntityExtMan', 'Vlastní pole', 'Own fields', 'ADMN', @rights=2
EXEC AddContainerForm 'frmEntityContainer', 'frmEntityExtMan', 100
EXEC AddAction 'actEntity', '&Druhy záznamů', '&Kinds of records', @type=5, @extInfo='frmEntityContainer', @rights=2
GO
EXEC AddForm 'frmFormCallRegister', 'Volání formulářů z polí', 'Forms called from fields', 'ADMN', @rights=2
EXEC AddListColumn 'frmFormCallRegister', 'grdMaster', 'fcrFieldNameEnd', 'Konec názvu pole', 'End of the field''s name'
EXEC AddListColumn 'frmFormCallRegister', 'grdMaster', 'fcrFormName', 'Formulář', 'Form'
EXEC AddAction 'actFormCallRegister', '&Volání formulářů z polí', 'Forms ca&lled from fields', @type=5, @extInfo='frmFormCallRegister', @rights=2
GO
EXEC AddForm 'frmDataSetParams', 'Parametry dotazů', 'Parameters of queries', 'ADMN', @rights=2
EXEC AddListColumn 'frmDataSetParams', 'grdMaster', 'dspCode', 'Kód', 'Code'
EXEC AddListColumn 'frmDataSetParams', 'grdMaster', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmDataSetParams', 'grdMaster', 'dspType', 'Typ', 'Type'
EXEC AddListColumn 'frmDataSetParams', 'grdMaster', 'dspAsk', 'Dotaz', 'Ask'
EXEC AddListColumn 'frmDataSetParams', 'grdMaster', 'dsp_sqcID', 'Seznam hodnot', 'List of values'
EXEC AddListColumn 'frmDataSetParams', 'grdMaster', 'dspDefValue', 'Výchozí hodnota', 'Default Value'
EXEC AddListColumn 'frmDataSetParams', 'grdMaster', 'dspDV_sqcID', 'Výchozí hodnota z SQL', 'Default value SQL'
EXEC AddAction 'actDataSetParams', 'Parametr&y dotazů', '&Parameters of queries', @type=5, @extInfo='frmDataSetParams', @rights=2
GO
EXEC AddForm 'frmConnMan', 'Cizí databáze', 'External databases', 'ADMN', @rights=2
EXEC AddListColumn 'frmConnMan', 'grdMaster', 'conCode', 'Kód', 'Code'
EXEC AddListColumn 'frmConnMan', 'grdMaster', 'conConnection', 'Spojení', 'Connection'
EXEC AddListColumn 'frmConnMan', 'grdMaster', 'conType', 'Typ', 'Type'
EXEC AddAction 'actConnMan', '&Cizí databáze', 'E&xternal databases', @type=5, @extInfo='frmConnMan', @rights=2
GO
