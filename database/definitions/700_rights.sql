-- Users, groups and rights as lists. The window that shows them all at once is frmRights.

EXEC AddViewer 'frmRightUserView', 'Uživatelé', 'Users', 'ADMN', @level='Users', @key='usgID', @class='TfrmRightViewer', @editForm='frmRightUserEdit', @rights=2,
  @sql='SELECT usgID,usgName,usgLoginName,usgDomainLogin,lngLangCode,usgAdmin,usgSignature,usgBarcode,usgLastUpdated FROM _UsersGroups
LEFT JOIN _Language ON lngID=usg_lngID WHERE usgID IN (SELECT ID FROM dbo.VisibleUsers(#UserID#)) #ExtraFilter# ORDER BY usgName'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgID'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgName', 'Jméno', 'Name'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgLoginName', 'Přihlašovací jméno', 'Login name'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgDomainLogin', 'Doménové jméno', 'Domain login'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'lngLangCode', 'Jazyk', 'Language'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgAdmin', 'Správce', 'Administrator'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgSignature', 'Podpis', 'Signature'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgBarcode', 'Čárový kód/RFID', 'Barcode/RFID'
EXEC AddListColumn 'frmRightUserView', 'grdUsersView', 'usgLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddForm 'frmRightUserEdit', 'Uživatel', 'User', 'ADMN', @rights=0
GO
EXEC AddViewer 'frmRightGroupView', 'Skupiny uživatelů', 'Groups of users', 'ADMN', @level='Groups', @key='usgID', @class='TfrmRightViewer', @editForm='frmRightGroupEdit', @rights=2,
  @sql='SELECT usgID,usgName,usgDesc,usgSystem,usgLastUpdated FROM _UsersGroups WHERE usgType=2 AND usgValid<>0 #ExtraFilter# ORDER BY usgName'
EXEC AddListColumn 'frmRightGroupView', 'grdGroupsView', 'usgID'
EXEC AddListColumn 'frmRightGroupView', 'grdGroupsView', 'usgName', 'Název', 'Name'
EXEC AddListColumn 'frmRightGroupView', 'grdGroupsView', 'usgDesc', 'Popis', 'Description'
EXEC AddListColumn 'frmRightGroupView', 'grdGroupsView', 'usgSystem', 'Systémová', 'System'
EXEC AddListColumn 'frmRightGroupView', 'grdGroupsView', 'usgLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddForm 'frmRightGroupEdit', 'Skupina uživatelů', 'Group of users', 'ADMN', @rights=0
GO
EXEC AddViewer 'frmRightObjectGridView', 'Seznam práv', 'List of rights', 'ADMN', @level='Rights', @key='rigID', @class='TfrmRightViewer', @editForm='frmRightObjectEdit', @rights=2,
  @sql='SELECT rigID,lntShortText,obtName,Struct,rigAdmin,rigSystem,rigLastUpdated FROM dbo.RightNames(#Lang#)
INNER JOIN dbo.RightObjectStruct(#Lang#) S ON S.ID=rigID WHERE rigID IN (SELECT ID FROM dbo.VisibleRights(#UserID#)) #ExtraFilter# ORDER BY lntShortText'
EXEC AddListColumn 'frmRightObjectGridView', 'grdRightsView', 'rigID'
EXEC AddListColumn 'frmRightObjectGridView', 'grdRightsView', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmRightObjectGridView', 'grdRightsView', 'obtName', 'Typ', 'Type'
EXEC AddListColumn 'frmRightObjectGridView', 'grdRightsView', 'Struct', 'Zařazení', 'Structure'
EXEC AddListColumn 'frmRightObjectGridView', 'grdRightsView', 'rigAdmin', 'Jen pro správce', 'Administrators only'
EXEC AddListColumn 'frmRightObjectGridView', 'grdRightsView', 'rigSystem', 'Systémové', 'System'
EXEC AddListColumn 'frmRightObjectGridView', 'grdRightsView', 'rigLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddForm 'frmRightObjectEdit', 'Právo', 'Right', 'ADMN', @rights=0
GO
EXEC AddViewer 'frmRightObjectTreeView', 'Strom práv', 'Tree of rights', 'ADMN', @level='Rights', @key='rigID', @class='TfrmRightViewer', @editForm='frmRightObjectEdit', @rights=2, @kind=4,
  @sql='SELECT rigID,rigParent_rigID AS ParentId,lntShortText,obtName,rigAdmin,rigSystem,rigLastUpdated FROM dbo.RightNames(#Lang#)
WHERE rigID IN (SELECT ID FROM dbo.VisibleRights(#UserID#)) #ExtraFilter# ORDER BY lntShortText'
EXEC AddListColumn 'frmRightObjectTreeView', 'dbtRights', 'rigID'
EXEC AddListColumn 'frmRightObjectTreeView', 'dbtRights', 'ParentId'
EXEC AddListColumn 'frmRightObjectTreeView', 'dbtRights', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmRightObjectTreeView', 'dbtRights', 'obtName', 'Typ', 'Type'
EXEC AddListColumn 'frmRightObjectTreeView', 'dbtRights', 'rigAdmin', 'Jen pro správce', 'Administrators only'
EXEC AddListColumn 'frmRightObjectTreeView', 'dbtRights', 'rigSystem', 'Systémové', 'System'
EXEC AddListColumn 'frmRightObjectTreeView', 'dbtRights', 'rigLastUpdated', 'Poslední změna', 'Last updated'
GO
EXEC AddAction 'actRightUserView', 'Už&ivatelé', '&Users', @type=5, @extInfo='frmRightUserView', @rights=2
EXEC AddAction 'actRightGroupView', 'S&kupiny uživatelů', '&Groups of users', @type=5, @extInfo='frmRightGroupView', @rights=2
EXEC AddAction 'actRightObjectGridView', 'Se&znam práv', 'List of rig&hts', @type=5, @extInfo='frmRightObjectGridView', @rights=2
EXEC AddAction 'actRightObjectTreeView', 'S&trom práv', 'Tree of r&ights', @type=5, @extInfo='frmRightObjectTreeView', @rights=2
GO
EXEC AddAction 'actUserGroupsChange', 'Skupiny uživatele...', 'Groups of the user...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actGroupUsersChange', 'Členové skupiny...', 'Members of the group...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actGroupRightsChange', 'Práva skupiny...', 'Rights of the group...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actObjectGroupsChange', 'Skupiny s právem...', 'Groups with the right...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
GO
