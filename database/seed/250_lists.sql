-- Lists of persons, employments and health insurers. #HSPRAVA# leaves out whom the user may not see.

EXEC AddViewer 'frmOsobaViewer', 'Osoby', 'Persons', 'SHDL', @level='Osoby', @key='kdoEntityID', @entityField='kdoEntityID',
  @class='TfrmOsobaViewer', @editForm='frmOsobaEdit', @sql='/*INCLOAD*/SELECT kdoEntityID,kdoId,kdoOsCis,kdoInternalName,kdoDatNar,ppsName AS Status,kdo_ppsId,
  (SELECT MIN(subId) FROM cisSubject WHERE sub_kdoId=kdoId AND sub_tsId=1) AS subID
FROM kdOsoba LEFT JOIN pPersonStatus ON ppsId=kdo_ppsId
WHERE 1=1 #HSPRAVA# #ExtraFilter#
ORDER BY kdoInternalName'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'kdoEntityID'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'kdoId'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'kdo_ppsId'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'subID'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'kdoOsCis', 'Osobní číslo', 'Personal number'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'kdoInternalName', 'Jméno', 'Name'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'kdoDatNar', 'Narozen', 'Born'
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'Status', 'Stav', 'Status'
GO
EXEC AddViewer 'frmPracPomerViewer', 'Pracovní poměry', 'Employments', 'MZDL', @level='PracPomery', @key='kdaEntityID', @entityField='kdaEntityID',
  @class='TfrmPracPomerViewer', @editForm='frmPracPomerEdit', @sql='/*INCLOAD*/SELECT kdaEntityID,kdaId,kda_kdoId,kdaCisPrac,kdoInternalName,kdoEntityID,kdaHs_hsId,hsCislo,hsNazev,kdaDatVZPV,kdaDatKonPV,kdaPrimarniPP
FROM kdOsoba INNER JOIN kdaPracPom ON kda_kdoId=kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId
WHERE 1=1 #HSPRAVA# #ExtraFilter#
ORDER BY kdoInternalName,kdoEntityID'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaEntityID'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaId'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kda_kdoId'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdoEntityID'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaHs_hsId'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaCisPrac', 'Číslo', 'Number'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdoInternalName', 'Jméno', 'Name'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'hsCislo', 'Číslo HS', 'Cost centre'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'hsNazev', 'Název HS', 'Cost centre''s name'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaDatVZPV', 'Od', 'From'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaDatKonPV', 'Do', 'Till'
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaPrimarniPP', 'Primární', 'Primary'
GO
EXEC AddViewer 'frmZdravPojViewer', 'Zdravotní pojišťovny', 'Health insurers', 'MZDL', @level='ZdravPoj', @key='subId',
  @editForm='frmZdravPojEdit', @sql='SELECT subId,subPojKod,subNazev,subZkracNazev,subICO FROM cisSubject WHERE sub_tsId=10 #ExtraFilter# ORDER BY subPojKod'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subId'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subPojKod', 'Kód', 'Code'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subNazev', 'Název', 'Name'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subZkracNazev', 'Zkratka', 'Short name'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subICO', 'IČO', 'Company number'
EXEC AddForm 'frmZdravPojEdit', 'Zdravotní pojišťovna', 'Health insurer', 'MZDL', @rights=0
GO

-- Both masters with what belongs to them: screens that come later add themselves to _ContainerRegister.
INSERT INTO _Containers (cnsID,cnsName,cnsType,cnsProperties,cns_otgID,cnsLastUpdated) VALUES
  ('6C1E0B0F5A2D4D3E9B7A1F20C4D5E601','frmOsobaContainer',1,'UsePages=1;HideSinglePage=1','3EDCC491435B4394B1F217E408E85519',GETDATE()),
  ('6C1E0B0F5A2D4D3E9B7A1F20C4D5E602','frmPracPomerContainer',1,'UsePages=1;HideSinglePage=1','3EDCC491435B4394B1F217E408E85519',GETDATE())
INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated) VALUES
  (5,1029,'6C1E0B0F5A2D4D3E9B7A1F20C4D5E601','Osoby',GETDATE()),(5,1033,'6C1E0B0F5A2D4D3E9B7A1F20C4D5E601','Persons',GETDATE()),
  (5,1029,'6C1E0B0F5A2D4D3E9B7A1F20C4D5E602','Pracovní poměry',GETDATE()),(5,1033,'6C1E0B0F5A2D4D3E9B7A1F20C4D5E602','Employments',GETDATE())
INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName,ctrIsMaster,ctrOrder,ctrLastUpdated) VALUES
  ('6C1E0B0F5A2D4D3E9B7A1F20C4D5E611','6C1E0B0F5A2D4D3E9B7A1F20C4D5E601','frmOsobaViewer',1,10,GETDATE()),
  ('6C1E0B0F5A2D4D3E9B7A1F20C4D5E612','6C1E0B0F5A2D4D3E9B7A1F20C4D5E602','frmPracPomerViewer',1,10,GETDATE())
GO
EXEC AddAction 'actOsoby', '&Osoby', '&Persons', @type=5, @extInfo='frmOsobaContainer', @menu='actPersonsMenu', @rights=1, @favourite=2
EXEC AddAction 'actPracPomery', '&Pracovní poměry', '&Employments', @type=5, @extInfo='frmPracPomerContainer', @menu='actPersonsMenu', @rights=1, @favourite=2
EXEC AddAction 'actZdravPoj', '&Zdravotní pojišťovny', '&Health insurers', @type=5, @extInfo='frmZdravPojViewer', @menu='actCodeListsMenu', @rights=1
GO
