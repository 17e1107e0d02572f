-- What menus and toolbars offer, and where. The form frmActions belongs to the program's frame.

EXEC AddListColumn 'frmActions', 'grdMaster', 'actName', 'Vnitřní název', 'Internal name'
EXEC AddListColumn 'frmActions', 'grdMaster', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmActions', 'grdMaster', 'lntLongText', 'Nápověda', 'Hint'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actType', 'Typ', 'Type'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actExtInfo', 'Doplněk', 'ExtInfo'
EXEC AddListColumn 'frmActions', 'grdMaster', 'act_otgLook', 'Vlastník', 'Owner'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actHotKey', 'Klávesa', 'HotKey'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actIcon16', 'Ikona', 'Icon16'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actFavorities', 'Oblíbené', 'Favorities'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actSystem', 'Systémová', 'System'
EXEC AddListColumn 'frmActions', 'grdMaster', 'actGroup', 'Skupina', 'Group'
GO
EXEC AddForm 'frmActionStruct', 'Nabídky a panely', 'Menus and toolbars', 'ADMN', @rights=2
EXEC AddAction 'actActionStruct', 'Na&bídky a panely', 'Menus and tool&bars', @type=5, @extInfo='frmActionStruct', @rights=2
GO
