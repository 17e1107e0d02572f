-- Personnel: positions with what belongs to them, and the short lists behind them.

EXEC AddViewer 'frmPerWorkPlaceList', 'Pracovní pozice', 'Work positions', 'PERL', @level='WorkPlace', @key='pwpId', @entityField='pwpId',
  @class='TfrmPerWorkPlaceViewer', @editForm='frmPerWorkPlaceEdit', @sql='SELECT pwpId,pwpCode,pwpName,saaProfCis,saaProfNazev,pwp_kzamKod,kzamNazev,pwpPlanCount,pwpManager,pwpFrom,pwpTo,
  CONVERT(BIT, CASE WHEN CONVERT(DATE, GETDATE()) BETWEEN pwpFrom AND pwpTo THEN 1 ELSE 0 END) AS Plati
FROM pWorkPlace LEFT JOIN saaProfese ON saaId=pwp_saaId LEFT JOIN cisKzam ON kzamKod=pwp_kzamKod
WHERE 1=1 #ExtraFilter#
ORDER BY pwpCode,pwpName'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwpId'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwpCode', 'Kód', 'Code'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwpName', 'Název', 'Name'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'saaProfCis', 'Č. profese', 'Profession'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'saaProfNazev', 'Profese', 'Profession''s name'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwp_kzamKod', 'CZ-ISCO', 'CZ-ISCO'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'kzamNazev', 'Zaměstnání', 'Occupation'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwpPlanCount', 'Plán. počet', 'Planned'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwpManager', 'Vedoucí OJ', 'Head'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwpFrom', 'Platnost od', 'Valid from'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'pwpTo', 'Platnost do', 'Valid till'
EXEC AddListColumn 'frmPerWorkPlaceList', 'grdWorkPlaceView', 'Plati', 'Platné', 'Valid'
GO
EXEC AddForm 'frmPerWorkPlaceEdit', 'Pracovní pozice', 'Work position', 'PERL', @rights=0
EXEC AddForm 'frmPerOsobaActiv', 'Činnosti', 'Activities', 'PERL', @data='dstEI2EI'
EXEC AddForm 'frmPerWorkPlaceActiv', 'Činnosti', 'Activities', 'PERL', @data='dstEI2EI'
EXEC AddForm 'frmPerProfeseActiv', 'Činnosti skupiny', 'Activities of the group', 'PERL', @data='dstEI2EI'
EXEC AddForm 'frmPerWorkPlaceHS', 'Střediska', 'Cost centres', 'PERL', @data='dstEI2EI'
GO
EXEC AddContainer 'frmPerWorkPlaceContainer', 'Pracovní pozice', 'Work positions'
EXEC AddContainerForm 'frmPerWorkPlaceContainer', 'frmPerWorkPlaceList', @master=1
EXEC AddContainerForm 'frmPerWorkPlaceContainer', 'frmPerWorkPlaceHS', 100
EXEC AddContainerForm 'frmPerWorkPlaceContainer', 'frmPerWorkPlaceActiv', 200
EXEC AddFormCall '_pwpId', 'frmPerWorkPlaceContainer.frmPerWorkPlaceList'
EXEC AddAction 'actPerWorkPlace', '&Pracovní pozice', '&Work positions', @type=5, @extInfo='frmPerWorkPlaceContainer', @menu='actPersonnelMenu', @rights=1, @favourite=1
EXEC AddAction 'actCopyWorkPlace', 'Duplikovat pozici...', 'Copy the position...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
GO

-- The organisation chart, and the list of pairs from which it is filled and positions are chosen
EXEC AddForm 'frmPerOrgStruct', 'Organizační struktura (schéma)', 'Organisation chart', 'PERL'
EXEC AddAction 'actPerOrgStruct', '&Organizační schéma', '&Organisation chart', @type=5, @extInfo='frmPerOrgStruct', @menu='actPersonnelMenu', @rights=1, @favourite=1
EXEC AddAction 'actOrgChartRotate', 'Otočit schéma', 'Turn the chart', @group=4, @type=3, @menu='UserPopup'
EXEC AddAction 'actOrgChartNastavFiltr', 'Zobrazit jen tuto větev', 'Show this branch alone', @group=4, @type=3, @menu='UserPopup'
EXEC AddAction 'actOrgChartZrusFiltr', 'Zobrazit vše', 'Show all', @group=4, @type=3, @menu='UserPopup'
EXEC AddAction 'actOrgChartLidiAno', 'Zobrazit lidi', 'Show people', @group=4, @type=3, @menu='UserPopup'
EXEC AddAction 'actOrgChartLidiNe', 'Skrýt lidi', 'Hide people', @group=4, @type=3, @menu='UserPopup'
GO
EXEC AddForm 'frmWorkPlaceList', 'Pracovní pozice na střediscích', 'Positions at cost centres', 'PERL'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'pwpId'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'hsId'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'saaId'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'saaProfCis'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'pwpCode', 'Kód', 'Code'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'pwpName', 'Pracovní pozice', 'Position'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'hsCislo', 'Číslo HS', 'Cost centre'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'hsNazev', 'Středisko', 'Cost centre''s name'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'saaProfNazev', 'Profese', 'Profession'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'Nezarazeno', 'Nezařazeno', 'Not in the chart'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'DtFrom', 'Platnost od', 'Valid from'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'DtTo', 'Platnost do', 'Valid till'
EXEC AddListColumn 'frmWorkPlaceList', 'grdMaster', 'Plati', 'Platné', 'Valid'
EXEC AddFormCall 'wplist', 'frmWorkPlaceList'
GO
EXEC AddForm 'frmPerPracStru', 'Struktura pracovišť', 'Structure of workplaces', 'PERL', @data='dstPracStru'
EXEC AddFormCall '_posId', 'frmPerPracStru'
EXEC AddAction 'actPerPracStru', '&Struktura pracovišť', 'Structu&re of workplaces', @type=5, @extInfo='frmPerPracStru', @menu='actPersonnelMenu', @rights=1
GO
-- What is kept about a person besides his pay. The history tells of pay, injuries of health: both open for the payroll's group.
EXEC AddForm 'frmPerHistory', 'Průběh zaměstnání', 'Career history', 'PERL', @rights=3, @data='dstHistory'
EXEC AddForm 'frmPerInfoTools', 'Výhody a zapůjčené věci', 'Tools and benefits', 'PERL', @data='dstInfo'
EXEC AddForm 'frmPerInfoInjury', 'Úrazy', 'Injuries', 'PERL', @rights=3, @data='dstInfo'
EXEC AddForm 'frmPerInfoOblig', 'Závazky', 'Obligations', 'PERL', @data='dstInfo'
EXEC AddForm 'frmPerInfoMember', 'Členství', 'Memberships', 'PERL', @data='dstInfo'
EXEC AddForm 'frmPerInfoVarious', 'Ostatní informace', 'Other information', 'PERL', @data='dstInfo'
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerHistory', 1200
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerInfoTools', 1300
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerInfoInjury', 1400
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerInfoOblig', 1500
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerInfoMember', 1600
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerInfoVarious', 1700
GO

-- Requests for employments. They tell of pay: the payroll's group opens them. #HSPRAVA# leaves out those of others.
EXEC AddViewer 'frmPerEmtChangeNewList', 'Vznik pracovního poměru', 'New employments', 'PERL', @level='EmtChNew', @key='etchID', @rights=3,
  @class='TfrmPerEmtChangeNewViewer', @editForm='frmPerEmtChangeNewEdit', @sql='/*INCLOAD*/SELECT etchID,etchType,etch_kdoId,etch_kdaId,etch_stsId,etchDocNo,stsName,kdoOsCis,kdoInternalName,pwpName,hsCislo,hsNazev,etchDate,etchCheckedDate,etchSignDate,etchRealizedDate
FROM pEmtChanges INNER JOIN kdOsoba ON kdoId=etch_kdoId LEFT JOIN pEtchStatus ON stsID=etch_stsId LEFT JOIN pWorkPlace ON pwpId=etch_pwpId LEFT JOIN cisStred ON hsId=etchHs_hsId
WHERE etchType=3361 AND etch_etchID IS NULL #HSPRAVA# #ExtraFilter#
ORDER BY etchID DESC'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etchID'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etchType'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etch_kdoId'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etch_kdaId'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etch_stsId'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etchDocNo', 'Číslo dokladu', 'Document'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'stsName', 'Stav', 'State'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'kdoOsCis', 'Osobní číslo', 'Personal number'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'kdoInternalName', 'Jméno', 'Name'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etchDate', 'Vznik PPV', 'Begins'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'pwpName', 'Pracovní pozice', 'Position'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'hsCislo', 'Číslo HS', 'Cost centre'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'hsNazev', 'Útvar', 'Cost centre''s name'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etchCheckedDate', 'Schváleno', 'Approved'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etchSignDate', 'Podepsáno', 'Signed'
EXEC AddListColumn 'frmPerEmtChangeNewList', 'grdEmtChNewView', 'etchRealizedDate', 'Realizováno', 'Realized'
GO
EXEC AddViewer 'frmPerEmtChangeUpdList', 'Změna pracovního poměru', 'Changes of employments', 'PERL', @level='EmtChUpd', @key='etchID', @rights=3,
  @class='TfrmPerEmtChangeUpdViewer', @editForm='frmPerEmtChangeUpdEdit', @sql='/*INCLOAD*/SELECT etchID,etchType,etch_kdoId,etch_kdaId,etch_stsId,etchDocNo,stsName,kdoOsCis,kdoInternalName,kdaCisPrac,pwpName,etchDate,etchCheckedDate,etchSignDate,etchRealizedDate
FROM pEmtChanges INNER JOIN kdOsoba ON kdoId=etch_kdoId LEFT JOIN pEtchStatus ON stsID=etch_stsId LEFT JOIN kdaPracPom ON kdaId=etch_kdaId LEFT JOIN pWorkPlace ON pwpId=etch_pwpId
WHERE etchType=3362 AND etch_etchID IS NULL #HSPRAVA# #ExtraFilter#
ORDER BY etchID DESC'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etchID'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etchType'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etch_kdoId'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etch_kdaId'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etch_stsId'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etchDocNo', 'Číslo dokladu', 'Document'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'stsName', 'Stav', 'State'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'kdoOsCis', 'Osobní číslo', 'Personal number'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'kdaCisPrac', 'Číslo PPV', 'Employment'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'kdoInternalName', 'Jméno', 'Name'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etchDate', 'Změna od', 'Changes'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'pwpName', 'Nová pozice', 'New position'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etchCheckedDate', 'Schváleno', 'Approved'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etchSignDate', 'Podepsáno', 'Signed'
EXEC AddListColumn 'frmPerEmtChangeUpdList', 'grdEmtChUpdView', 'etchRealizedDate', 'Realizováno', 'Realized'
GO
EXEC AddViewer 'frmPerEmtChangeEndList', 'Ukončení pracovního poměru', 'Ends of employments', 'PERL', @level='EmtChEnd', @key='etchID', @rights=3,
  @class='TfrmPerEmtChangeEndViewer', @editForm='frmPerEmtChangeEndEdit', @sql='/*INCLOAD*/SELECT etchID,etchType,etch_kdoId,etch_kdaId,etch_stsId,etchDocNo,stsName,kdoOsCis,kdoInternalName,kdaCisPrac,cisPopis,etchDate,etchCheckedDate,etchSignDate,etchRealizedDate
FROM pEmtChanges INNER JOIN kdOsoba ON kdoId=etch_kdoId LEFT JOIN pEtchStatus ON stsID=etch_stsId LEFT JOIN kdaPracPom ON kdaId=etch_kdaId LEFT JOIN cisCisel ON cisId=etchRPVDuvod_cisId
WHERE etchType=3363 AND etch_etchID IS NULL #HSPRAVA# #ExtraFilter#
ORDER BY etchID DESC'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etchID'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etchType'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etch_kdoId'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etch_kdaId'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etch_stsId'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etchDocNo', 'Číslo dokladu', 'Document'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'stsName', 'Stav', 'State'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'kdoOsCis', 'Osobní číslo', 'Personal number'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'kdaCisPrac', 'Číslo PPV', 'Employment'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'kdoInternalName', 'Jméno', 'Name'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etchDate', 'Konec PPV', 'Ends'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'cisPopis', 'Způsob ukončení', 'Way of ending'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etchCheckedDate', 'Schváleno', 'Approved'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etchSignDate', 'Podepsáno', 'Signed'
EXEC AddListColumn 'frmPerEmtChangeEndList', 'grdEmtChEndView', 'etchRealizedDate', 'Realizováno', 'Realized'
GO
EXEC AddForm 'frmPerEmtChangeNewEdit', 'Vznik pracovního poměru', 'New employment', 'PERL', @rights=0
EXEC AddForm 'frmPerEmtChangeUpdEdit', 'Změna pracovního poměru', 'Change of an employment', 'PERL', @rights=0
EXEC AddForm 'frmPerEmtChangeEndEdit', 'Ukončení pracovního poměru', 'End of an employment', 'PERL', @rights=0
EXEC AddForm 'frmPerEmtChMesSazbyNew', 'Měsíční sazby', 'Monthly rates', 'PERL', @rights=3, @data='dstMesSazby'
EXEC AddForm 'frmPerEmtChMesSazbyUpd', 'Nové měsíční sazby', 'New monthly rates', 'PERL', @rights=3, @data='dstMesSazby'
EXEC AddForm 'frmPerEmtChMesSazbyRO', 'Dosavadní měsíční sazby', 'Present monthly rates', 'PERL', @rights=3, @data='dstMesSazby'
GO
EXEC AddContainer 'frmPerEmtChangeNewContainer', 'Vznik pracovního poměru', 'New employments'
EXEC AddContainerForm 'frmPerEmtChangeNewContainer', 'frmPerEmtChangeNewList', @master=1
EXEC AddContainerForm 'frmPerEmtChangeNewContainer', 'frmPerEmtChMesSazbyNew', 100
EXEC AddContainer 'frmPerEmtChangeUpdContainer', 'Změna pracovního poměru', 'Changes of employments'
EXEC AddContainerForm 'frmPerEmtChangeUpdContainer', 'frmPerEmtChangeUpdList', @master=1
EXEC AddContainerForm 'frmPerEmtChangeUpdContainer', 'frmPerEmtChMesSazbyUpd', 100
EXEC AddContainerForm 'frmPerEmtChangeUpdContainer', 'frmPerEmtChMesSazbyRO', 200
EXEC AddContainer 'frmPerEmtChangeEndContainer', 'Ukončení pracovního poměru', 'Ends of employments'
EXEC AddContainerForm 'frmPerEmtChangeEndContainer', 'frmPerEmtChangeEndList', @master=1
EXEC AddFormCall 'Place_adrId', 'frmOrgAdresy'
GO
EXEC AddAction 'actPerEmtChangeNew', '&Vznik pracovního poměru', '&New employments', @type=5, @extInfo='frmPerEmtChangeNewContainer', @menu='actPersonnelMenu', @rights=3, @favourite=1
EXEC AddAction 'actPerEmtChangeUpd', '&Změna pracovního poměru', '&Changes of employments', @type=5, @extInfo='frmPerEmtChangeUpdContainer', @menu='actPersonnelMenu', @rights=3, @favourite=1
EXEC AddAction 'actPerEmtChangeEnd', '&Ukončení pracovního poměru', '&Ends of employments', @type=5, @extInfo='frmPerEmtChangeEndContainer', @menu='actPersonnelMenu', @rights=3, @favourite=1
EXEC AddAction 'actEmtChChecked', 'Schválit', 'Approve', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actEmtChCheckedX', 'Zrušit schválení', 'Take the approval back', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actEmtChSign', 'Označit jako podepsaný', 'Mark as signed', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actEmtChSignX', 'Zrušit podepsání', 'Take the signature back', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actEmtChRealized', 'Realizovat', 'Realize', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actEmtChStorno', 'Storno', 'Cancel the request', @group=2, @type=3, @menu='actExtFunctions', @writes=1
GO

-- Activities with the competences that they ask for, and who has these: plan, orders and records. Records tell of health: the payroll's group
-- opens them.

EXEC AddForm 'frmPerActivities', 'Činnosti', 'Activities', 'PERL', @data='dstPerActivities'
EXEC AddForm 'frmPerProfese', 'Skupiny činností', 'Groups of activities', 'PERL', @data='dstPerProfession'
EXEC AddContainer 'frmPerProfeseContainer', 'Skupiny činností', 'Groups of activities'
EXEC AddContainerForm 'frmPerProfeseContainer', 'frmPerProfese', @master=1
EXEC AddContainerForm 'frmPerProfeseContainer', 'frmPerProfeseActiv', 100
EXEC AddForm 'frmPerQualif', 'Strom způsobilostí', 'Tree of competences', 'PERL'
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerOsobaActiv', 1800
GO
EXEC AddForm 'frmPerZpusobPlan', 'Způsobilosti - Plán zajištění / Objednávky / Evidence', 'Competences - plan / orders / records', 'PERL', @rights=3,
  @data='dstPerZpusobilostiPlan;dstPerZpusobilostiObjMaster;dstPerZpusobilostiObjDetail;dstPerZpusobilostiEvid'
EXEC AddForm 'frmPerZpusobOsoba', 'Způsobilosti', 'Competences', 'PERL', @rights=3, @data='dstPerZpusobilostiPlan;dstPerZpusobilostiEvid'
EXEC AddContainerForm 'frmOsobaContainer', 'frmPerZpusobOsoba', 1900
EXEC AddForm 'frmPerImportCinn', 'Import činností', 'Import of activities', 'MZDL', @rights=3
GO
EXEC AddFormCall 'e2e_eitID', 'frmPerActivities'
EXEC AddFormCall 'e2e_eitID', 'frmPerQualif'
EXEC AddFormCall 'e2e_eitID', 'frmSeznamHS'
EXEC AddFormCall 'Zpu_eitID', 'frmPerQualif'
EXEC AddFormCall 'pwp_eitID', 'frmPerProfese'
EXEC AddFormCall 'e2eParent_eitID', 'frmActivitiesType'
EXEC AddFormCall '_prdID', 'frmValidityType'
EXEC AddFormCall 'HS_dodId', 'frmSeznamHS'
EXEC AddFormCall 'SUB_dodId', 'frmAdresarContainer.frmAdresar'
GO
EXEC AddAction 'actPerZpusobPlan', 'Způsob&ilosti', 'Com&petences', @type=5, @extInfo='frmPerZpusobPlan', @menu='actPersonnelMenu', @rights=3, @favourite=1
EXEC AddAction 'actPerQualif', 'Stro&m způsobilostí', '&Tree of competences', @type=5, @extInfo='frmPerQualif', @menu='actPersonnelMenu', @rights=1
EXEC AddAction 'actPerActivities', 'Činnos&ti', '&Activities', @type=5, @extInfo='frmPerActivities', @menu='actPersonnelMenu', @rights=1
EXEC AddAction 'actPerProfese', 'S&kupiny činností', '&Groups of activities', @type=5, @extInfo='frmPerProfeseContainer', @menu='actPersonnelMenu', @rights=1
EXEC AddAction 'actPerImportCinn', 'Import činností &a způsobilostí', '&Import of activities', @type=5, @extInfo='frmPerImportCinn', @menu='actPersonnelMenu', @rights=3, @writes=1
GO
EXEC AddAction 'actZpusZapsat', 'Zapsat do evidence...', 'Record the result...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actZpusObjednat', 'Objednat z plánu...', 'Order from the plan...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actZpusDuplObj', 'Duplikovat objednávku', 'Copy the order', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actZpusDuplEvid', 'Nový záznam téže způsobilosti', 'New record of the same competence', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actZpusHistorie', 'Historie...', 'History...', @group=2, @type=3, @menu='actExtFunctions'
EXEC AddAction 'actZpusDoArchivu', 'Vložit do archivu nebo vyjmout', 'Into the archive or out of it', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actZpusOpravaDate3', 'Kontrola evidence...', 'Check the records...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actZpusConfig', 'Barvy plánu...', 'Colours of the plan...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actChangeQlfRef', 'Záměna způsobilostí...', 'Replace a competence...', @group=2, @type=3, @menu='actExtFunctions', @rights=3, @form='frmPerQualif', @writes=1
GO

-- Short lists, in a menu of their own below all others
EXEC AddAction 'actPersonnelListsMenu', '&Číselníky personalistiky', '&Lists of personnel', @type=1, @menu='actPersonnelMenu'
GO
EXEC AddForm 'frmPerInfo', 'Typy informací o osobách', 'Types of information', 'PERL', @data='dstInfoTypes'
EXEC AddAction 'actPerInfo', 'Typy &informací', 'Types of &information', @type=5, @extInfo='frmPerInfo', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmPersonStatus', 'Stavy osob', 'States of persons', 'PERL', @rights=4
EXEC AddListColumn 'frmPersonStatus', 'grdMaster', 'ppsCode', 'Kód', 'Code'
EXEC AddListColumn 'frmPersonStatus', 'grdMaster', 'ppsName', 'Název', 'Name'
EXEC AddAction 'actPersonStatus', 'Stavy &osob', 'States of &persons', @type=5, @extInfo='frmPersonStatus', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmPerTestPeriod', 'Zkušební doba', 'Probation periods', 'PERL'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpName', 'Název', 'Name'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpMonths', 'Měsíců', 'Months'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpDays', 'Dnů', 'Days'
EXEC AddListColumn 'frmPerTestPeriod', 'grdMaster', 'ttpValid', 'Platná', 'Valid'
EXEC AddAction 'actPerTestPeriod', '&Zkušební doba', 'P&robation periods', @type=5, @extInfo='frmPerTestPeriod', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmPerDotations', 'Typy dotací', 'Types of subsidies', 'PERL'
EXEC AddListColumn 'frmPerDotations', 'grdMaster', 'dotnName', 'Název', 'Name'
EXEC AddListColumn 'frmPerDotations', 'grdMaster', 'dotnValid', 'Platná', 'Valid'
EXEC AddAction 'actPerDotations', 'Typy &dotací', 'Types of &subsidies', @type=5, @extInfo='frmPerDotations', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmActivitiesType', 'Typy činností', 'Types of activities', 'PERL'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitCode', 'Kód', 'Code'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitName', 'Název', 'Name'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitFrom', 'Platnost od', 'Valid from'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitTo', 'Platnost do', 'Valid till'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitNote', 'Poznámka', 'Note'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'Plati', 'Platné', 'Valid'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitValid'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitWhoInserted'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitWhenInserted'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitWhoUpdated'
EXEC AddListColumn 'frmActivitiesType', 'grdMaster', 'eitWhenUpdated'
EXEC AddAction 'actActivitiesType', '&Typy činností', '&Types of activities', @type=5, @extInfo='frmActivitiesType', @menu='actPersonnelListsMenu', @rights=1
GO
EXEC AddForm 'frmValidityType', 'Typy platností', 'Types of validity', 'PERL'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdCode', 'Kód', 'Code'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdName', 'Název', 'Name'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdPeriod', 'Opakuje se', 'Repeats'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdM1', 'Po měsících', 'After months'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdAge1', 'Od věku', 'From age'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdM2', 'po měsících', 'after months'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdAge2', 'Od věku (2)', 'From age (2)'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'prdM3', 'po měsících (2)', 'after months (2)'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitFrom'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitTo'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitNote'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitValid'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitWhoInserted'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitWhenInserted'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitWhoUpdated'
EXEC AddListColumn 'frmValidityType', 'grdMaster', 'eitWhenUpdated'
EXEC AddAction 'actValidityType', 'Typy &platností', 'Types of &validity', @type=5, @extInfo='frmValidityType', @menu='actPersonnelListsMenu', @rights=1
GO

EXEC AddAction 'actPerConfigRPP', '&Nastavení...', '&Settings...', @type=2, @extInfo='[PERL]', @menu='actPersonnelMenu', @rights=2, @writes=1
GO
-- A customer's hostel
EXEC AddForm 'frmVERBOSUbytovna', 'Podniková ubytovna', 'Company hostel', 'PERL', @data='dstUbytovnaO;dstUbytovnaP'
EXEC AddAction 'actVERBOSUbytovna', 'Podniková u&bytovna', 'Company &hostel', @type=5, @extInfo='frmVERBOSUbytovna', @menu='actPersonnelMenu', @rights=1
GO
