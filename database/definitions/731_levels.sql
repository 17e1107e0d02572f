-- The levels of a stored list, on a page below its form's record.

EXEC AddViewer 'frmViewerStructure', 'Struktura seznamu', 'Viewer structure', 'ADMN', @level='Levels', @key='vwsID', @class='TfrmViewerStructureViewer', @editForm='frmViewerStructureEdit', @rights=2,
  @sql='SELECT V.vwsID,V.vwsOrder,V.vwsName,V.vwsType,P.vwsName AS ParentName,V.vwsEditForm,V.vwsLastUpdated,V.vws_vwsID FROM _ViewerStructure V
LEFT JOIN _ViewerStructure P ON P.vwsID=V.vws_vwsID WHERE V.vws_frmID=#MDST_frmID# AND V.vwsValid<>0 #ExtraFilter# ORDER BY vwsOrder'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'vwsID'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'vwsOrder', 'Pořadí', 'Order'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'vwsName', 'Interní název', 'Internal name'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'vwsType', 'Zobrazení', 'View type'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'ParentName', 'Nadřazená úroveň', 'Parent view'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'vwsEditForm', 'Editační formulář', 'Edit form'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'vwsLastUpdated', 'Poslední změna', 'Last updated'
EXEC AddListColumn 'frmViewerStructure', 'grdLevelsView', 'vws_vwsID'
EXEC AddForm 'frmViewerStructureEdit', 'Úroveň seznamu', 'Level of a list', 'ADMN', @rights=0
GO
