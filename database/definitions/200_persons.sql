-- Persons: their list, its editor, what is kept below a person. #HSPRAVA# leaves out whom the user may not see.

EXEC AddViewer 'frmOsobaViewer', 'Osoby', 'Persons', 'SHDL', @level='Osoby', @key='kdoEntityID', @entityField='kdoEntityID',
  @class='TfrmOsobaViewer', @editForm='frmOsobaEdit', @sql='/*INCLOAD*/SELECT kdoEntityID,kdoId,kdoOsCis,kdoInternalName,kdoDatNar,ppsName AS Status,kdo_ppsId,kdoArchiv,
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
EXEC AddListColumn 'frmOsobaViewer', 'grdOsobyView', 'kdoArchiv', 'V archivu', 'Archived'
GO
EXEC AddForm 'frmOsobaEdit', 'Osobní data zaměstnanců', 'Personal data', 'SHDL', @rights=0
EXEC AddForm 'frmOsobaPrimarniPP', 'Seznam pracovních poměrů a pozic', 'Employments and positions', 'MZDL', @data='dstPrimarniPP'
EXEC AddForm 'frmOsobaAdresy', 'Adresy a kontaktní údaje', 'Addresses and contacts', 'MZDL', @data='dstAdresa'
EXEC AddForm 'frmOsobaPrukazy', 'Doklady a průkazy', 'Identity documents', 'MZDL', @data='dstInfo'
EXEC AddForm 'frmOsobaRodPris', 'Vyživované děti', 'Dependants', 'MZDL', 3, @data='dstRodPris'
EXEC AddForm 'frmOsobaDuchod', 'Důchody', 'Pensions', 'MZDL', 3, @data='dstKdcZmeny'
EXEC AddForm 'frmOsobaZPS', 'Změněná pracovní schopnost', 'Disability', 'MZDL', 3, @data='dstKdcZmeny'
EXEC AddForm 'frmOsobaZdrPoj', 'Změny zdravotní pojišťovny', 'Changes of health insurer', 'MZDL', 3, @data='dstZmenyZP'
EXEC AddForm 'frmOsobaSrazky', 'Srážky, zálohy, doplatek', 'Deductions', 'MZDL', 3, @data='dstSrazky'
EXEC AddForm 'frmOsobaPripocty', 'Přípočty a benefity', 'Standing additions', 'MZDL', 3, @data='dstPripocty'
EXEC AddForm 'frmOsobaBenefity', 'Nezdaněné benefity', 'Untaxed benefits', 'MZDL', 3, @data='dstBenefity'
EXEC AddForm 'frmOsobaPodklRVD', 'Příjmy z jiných zaměstnání', 'Incomes from other employers', 'MZDL', 3, @data='dstPodklRVD'
GO
EXEC AddContainer 'frmOsobaContainer', 'Osoby', 'Persons'
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaViewer', @master=1
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaPrimarniPP', 100
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaAdresy', 200
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaPrukazy', 300
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaRodPris', 400
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaDuchod', 500
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaZPS', 600
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaZdrPoj', 700
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaSrazky', 800
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaPripocty', 900
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaBenefity', 1000
EXEC AddContainerForm 'frmOsobaContainer', 'frmOsobaPodklRVD', 1100
GO
EXEC AddFormCall '_kdoId', 'frmOsobaViewer'
EXEC AddFormCall '_kddId', 'frmOsobaRodPris'
EXEC AddFormCall '_pieId', 'frmOsobaPrukazy'
EXEC AddFormCall '_kdzpId', 'frmOsobaZdrPoj'
GO
EXEC AddAction 'actOsoby', '&Osoby', '&Persons', @type=5, @extInfo='frmOsobaContainer', @menu='actPersonsMenu', @rights=1, @favourite=2
EXEC AddAction 'actChangeStatus', 'Změnit stav osoby...', 'Change the status...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actImportPersonFoto', 'Načíst fotografie...', 'Import photographs...', @group=2, @type=2, @extInfo='[SHDL]', @menu='actExtFunctions', @writes=1
EXEC AddAction 'actVolnaCislaO', 'Volná osobní čísla...', 'Free personal numbers...', @group=2, @type=3, @menu='actExtFunctions'
GO
EXEC AddForm 'frmEvidKDCisla', 'Evidence osobních a pracovních čísel', 'Personal and employment numbers', 'MZDL', @data='dstEvidKDCisla'
EXEC AddAction 'actEvidKDCisla', '&Evidence osobních a pracovních čísel', '&Numbers of persons and employments', @type=5, @extInfo='frmEvidKDCisla', @menu='actPersonsMenu', @rights=1
GO
