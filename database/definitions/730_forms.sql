-- Forms as administrators see them: the list of all that are stored, and below each its views, lists, filters and levels. A page appears
-- once its form is stored and its class is there.

EXEC AddViewer 'frmForms', 'Formuláře', 'Forms', 'ADMN', @level='Forms', @key='frmID', @class='TfrmFormsViewer', @editForm='frmFormsEdit',
  @entityField='frmID;3', @rights=2,
  @sql='SELECT frmID,frmName,lntShortText,CASE frmType WHEN 3 THEN CASE #Lang# WHEN 1029 THEN ''Seznam'' ELSE ''Viewer'' END ELSE CASE #Lang# WHEN 1029 THEN ''Formulář'' ELSE ''Form'' END END AS frmTypeName,
otgName,frm_pkgID,frmNote,frmLastUpdated,frmType,frm_otgID FROM _Forms LEFT JOIN _LangText ON lntObjectID=frmID AND lnt_obtID=3 AND lnt_lngID=#Lang#
LEFT JOIN _ObjectGroup ON otgID=frm_otgID WHERE frmValid<>0 AND frmType<>1 #ExtraFilter# ORDER BY frmName'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frmID'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frmName', 'Interní název', 'Internal name'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'lntShortText', 'Název', 'Name'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frmTypeName', 'Typ', 'Type'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'otgName', 'Skupina objektů', 'Object group'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frm_pkgID', 'Balíček', 'Package'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frmNote', 'Poznámka', 'Note'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frmLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frmType'
EXEC AddListColumn 'frmForms', 'grdFormsView', 'frm_otgID'
EXEC AddForm 'frmFormsEdit', 'Formulář', 'Form', 'ADMN', @rights=0
GO
EXEC AddContainer 'frmFormsContainer', 'Formuláře', 'Forms'
EXEC AddContainerForm 'frmFormsContainer', 'frmForms', @master=1
EXEC AddContainerForm 'frmFormsContainer', 'frmFormControls', 100
EXEC AddContainerForm 'frmFormsContainer', 'frmFormDst', 200
EXEC AddContainerForm 'frmFormsContainer', 'frmFormFilters', 300
EXEC AddContainerForm 'frmFormsContainer', 'frmContextViews', 400
EXEC AddContainerForm 'frmFormsContainer', 'frmViewerStructure', 500
EXEC AddAction 'actForms', '&Formuláře', '&Forms', @type=5, @extInfo='frmFormsContainer', @menu='actAdministrationMenu', @rights=2
GO
