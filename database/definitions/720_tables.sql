-- Tables whose changes are logged and whose records are numbered.

EXEC AddForm 'frmTablesFields', 'Registrované tabulky', 'Registered tables', 'ADMN', @rights=2
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblName', 'Tabulka', 'Name'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'lntShortcut', 'Zkratka', 'Shortcut'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'lntShortText', 'Popis', 'Description'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblLog', 'Log změn', 'Log'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblCnt', 'Počet', 'Cnt'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblNote', 'Poznámka', 'Note'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblReplicTypeUp', 'Replikace nahoru', 'UP'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblReplicTypeDown', 'Replikace dolů', 'Down'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblPrefix', 'Předpona', 'Prefix'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblKeys', 'Klíče', 'Keys'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblLinkTable', 'Vazba na tabulku', 'Link table'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblLinkKey', 'Klíč vazby', 'Link key'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblOrder', 'Pořadí', 'Order'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblExcludedFields', 'Vyloučené sloupce', 'Excluded fields'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblVisible', 'Viditelná', 'Visible'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblSalesNoSync', 'Bez synchronizace prodeje', 'Sales No Sync'
EXEC AddListColumn 'frmTablesFields', 'grdMaster', 'tblLastUpdated', 'Poslední změna', 'Last Updated'
EXEC AddAction 'actTablesFields', 'Re&gistrované tabulky', 'Registere&d tables', @type=5, @extInfo='frmTablesFields', @rights=2
GO
EXEC AddForm 'frmNumReg', 'Číselné řady', 'Number Registry', 'ADMN', @rights=2
EXEC AddAction 'actNumReg', 'Čís&elné řady', 'Numb&er registry', @type=5, @extInfo='frmNumReg', @rights=2
GO
