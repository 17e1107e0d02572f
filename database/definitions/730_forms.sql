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
EXEC AddAction 'actForms', '&Formuláře', '&Forms', @type=5, @extInfo='frmFormsContainer', @rights=2
GO
EXEC AddViewer 'frmFormControlsAll', 'Prvky všech formulářů', 'Controls of all forms', 'ADMN', @level='FormControls', @key='frcID', @class='TfrmFormControlsAllViewer', @rights=2,
  @sql='SELECT frcID,frmName,V.lntShortText AS ViewName,frcParentGrid,frcParentForm,frcFieldName,CASE WHEN frcIryCode IS NULL THEN T.lntShortText ELSE I.lntShortText END AS ShortText,
frcIryCode,frcVisible,frcEditable,frcMandatory,frcMassUpdate,frcDefValue,frcValidation,frcRecordType,frcLastUpdated,frm_otgID
FROM _FormControls INNER JOIN _FormView ON frvID=frc_frvID AND frvValid<>0 INNER JOIN _Forms ON frmID=frv_frmID AND frmValid<>0 AND frmType<>1
LEFT JOIN _LangText V ON V.lntObjectID=frvID AND V.lnt_obtID=27 AND V.lnt_lngID=#Lang#
LEFT JOIN _LangText T ON T.lntObjectID=frcID AND T.lnt_obtID=4 AND T.lnt_lngID=#Lang#
LEFT JOIN _LangText I ON I.lntObjectID=(SELECT TOP 1 iryID FROM _ItemRepository INNER JOIN _ObjectGroup ON otgID=iry_otgID WHERE iryValid<>0 AND iryCode=frcIryCode
AND (otgLevel>1 OR otgID=(SELECT TOP 1 sogID FROM _Organization)) ORDER BY otgLevel) AND I.lnt_obtID=17 AND I.lnt_lngID=#Lang#
WHERE frcValid<>0 #ExtraFilter# ORDER BY frmName,frcParentGrid,frcFieldName'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcID'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frmName', 'Formulář', 'Form'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'ViewName', 'Pohled', 'View'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcParentGrid', 'Seznam', 'Grid Name'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcParentForm', 'Část formuláře', 'Form Name'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcFieldName', 'Pole', 'Field Name'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'ShortText', 'Text', 'Text'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcIryCode', 'Sdílený popisek', 'Repository'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcVisible', 'Viditelný', 'Visible'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcEditable', 'Lze upravovat', 'Editable'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcMandatory', 'Povinný', 'Mandatory'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcMassUpdate', 'Hromadné změny', 'Mass update'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcDefValue', 'Výchozí hodnota', 'Default Value'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcValidation', 'Podmínka platnosti', 'Validation Phrase'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcRecordType', 'Typy záznamů', 'Record Types'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frcLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddListColumn 'frmFormControlsAll', 'grdFormControlsView', 'frm_otgID'
EXEC AddAction 'actFormControlsAll', 'P&rvky všech formulářů', 'C&ontrols of all forms', @type=5, @extInfo='frmFormControlsAll', @rights=2
GO
EXEC AddAction 'actCopyRows', 'Kopírovat řádky', 'Copy rows', @group=4, @type=3, @menu='UserPopup'
EXEC AddAction 'actPasteRows', 'Vložit řádky', 'Paste rows', @group=4, @type=3, @menu='UserPopup', @writes=1
GO
