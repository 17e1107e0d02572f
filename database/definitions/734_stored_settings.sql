-- What is kept of screens as people arrange them: their layouts, and the values that new records start with.

EXEC AddViewer 'frmPropertyStore', 'Uložená rozložení', 'Stored layouts', 'ADMN', @level='PropertyStore', @key='pseID', @class='TfrmPropertyStoreViewer', @editForm='frmPropertyStoreEdit',
  @disableInsert=1, @rights=2,
  @sql='SELECT pseID,ISNULL(T.lntShortText,pseObjectID) AS FormName,V.lntShortText AS ViewName,pseStoreID,ISNULL(vwsName,pseCondition) AS Condition,usgLoginName,pseDefault,otgName,
pseLastUpdated FROM _PropertyStore LEFT JOIN _FormView ON frvID=pseObjectID LEFT JOIN _LangText T ON T.lntObjectID=ISNULL(frv_frmID,pseObjectID) AND T.lnt_obtID IN (3,5) AND T.lnt_lngID=#Lang#
LEFT JOIN _LangText V ON V.lntObjectID=frvID AND V.lnt_obtID=27 AND V.lnt_lngID=#Lang# LEFT JOIN _ViewerStructure ON vwsID=pseCondition LEFT JOIN _UsersGroups ON usgID=pse_usgID
LEFT JOIN _ObjectGroup ON otgID=pse_otgID WHERE pseValid<>0 AND ISNULL(pse_usgID,#UserID#) IN (SELECT ID FROM dbo.VisibleUsers(#UserID#)) #ExtraFilter# ORDER BY FormName,pseStoreID,usgLoginName'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'pseID'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'FormName', 'Okno', 'Window'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'ViewName', 'Pohled', 'View'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'pseStoreID', 'Číslo', 'ID'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'Condition', 'Podmínka', 'Condition'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'usgLoginName', 'Uživatel', 'User'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'pseDefault', 'Výchozí', 'Default'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'otgName', 'Vlastník', 'Owner'
EXEC AddListColumn 'frmPropertyStore', 'grdPropertyStoreView', 'pseLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddForm 'frmPropertyStoreEdit', 'Uložené rozložení', 'Stored layout', 'ADMN', @rights=0
EXEC AddAction 'actSavePropertyStore', 'Uložit označené rozložení do souboru...', 'Save the marked layout to a file...', @group=2, @type=3, @menu='actExtFunctions'
EXEC AddAction 'actLoadPropertyStore', 'Načíst označené rozložení ze souboru...', 'Load the marked layout from a file...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actPropertyStore', 'Uložená r&ozložení', 'Stored &window layouts', @type=5, @extInfo='frmPropertyStore', @rights=2
GO
EXEC AddForm 'frmDefaultValues', 'Výchozí hodnoty', 'Default values management', 'ADMN', @rights=2
EXEC AddAction 'actDefaultValues', 'Výchozí &hodnoty', 'Default &values', @type=5, @extInfo='frmDefaultValues', @rights=2
GO
