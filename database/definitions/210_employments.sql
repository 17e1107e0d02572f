-- Employments: their list, its editor, what is kept below an employment. #HSPRAVA# leaves out whom the user may not see.

EXEC AddViewer 'frmPracPomerViewer', 'Pracovní poměry', 'Employments', 'MZDL', @level='PracPomery', @key='kdaEntityID', @entityField='kdaEntityID',
  @class='TfrmPracPomerViewer', @editForm='frmPracPomerEdit', @sql='/*INCLOAD*/SELECT kdaEntityID,kdaId,kda_kdoId,kdaCisPrac,kdoInternalName,kdoEntityID,kdaHs_hsId,hsCislo,hsNazev,kdaDatVZPV,kdaDatKonPV,kdaPrimarniPP,kdaArchiv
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
EXEC AddListColumn 'frmPracPomerViewer', 'grdPracPomeryView', 'kdaArchiv', 'V archivu', 'Archived'
GO
EXEC AddForm 'frmPracPomerEdit', 'Pracovní poměry', 'Employments', 'MZDL', @rights=0
EXEC AddForm 'frmPracPomerPrimarniPP', 'Seznam pracovních poměrů', 'Employments of the person', 'MZDL', @data='dstPrimarniPP'
EXEC AddForm 'frmPracPomerZmenaEs', 'Změny evidenčního stavu', 'Changes of the register', 'MZDL', @data='dstKdcZmeny'
EXEC AddForm 'frmPracPomerMesSazby', 'Stálé měsíční sazby', 'Standing monthly rates', 'MZDL', 3, @data='dstMesSazby'
EXEC AddForm 'frmPracPomerMesData', 'Měsíční data', 'Monthly data', 'MZDL', 3, @data='dstMDA;dstVPA;dstZPR'
EXEC AddForm 'frmPracPomerNemDavky', 'Nemocenské dávky', 'Sickness benefits', 'MZDL', 3, @data='dstNemDav'
EXEC AddForm 'frmPracPomerPodklPD', 'Podklady pro podpůrčí dobu', 'Support period', 'MZDL', 3, @data='dstPodklPD'
EXEC AddForm 'frmPracPomerPodklPV', 'Podklady pro výpočet průměru pro dávky NP', 'Bases of averages for sickness benefits', 'MZDL', 3, @data='dstPodklPV'
EXEC AddForm 'frmPracPomerSrazky', 'Srážky, zálohy, doplatek', 'Deductions', 'MZDL', 3, @data='dstSrazky'
EXEC AddForm 'frmPracPomerPripocty', 'Přípočty a benefity', 'Standing additions', 'MZDL', 3, @data='dstPripocty'
EXEC AddForm 'frmPracPomerDanSlevy', 'Slevy na dani', 'Tax reliefs', 'MZDL', 3, @data='dstKdcZmeny'
GO
EXEC AddContainer 'frmPracPomerContainer', 'Pracovní poměry', 'Employments'
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerViewer', @master=1
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerPrimarniPP', 100
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerMesSazby', 200
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerMesData', 300
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerNemDavky', 400
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerZmenaEs', 500
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerPodklPD', 600
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerPodklPV', 700
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerSrazky', 800
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerPripocty', 900
EXEC AddContainerForm 'frmPracPomerContainer', 'frmPracPomerDanSlevy', 1000
GO
EXEC AddFormCall '_kdaId', 'frmPracPomerContainer.frmPracPomerViewer'
GO
EXEC AddAction 'actPracPomery', '&Pracovní poměry', '&Employments', @type=5, @extInfo='frmPracPomerContainer', @menu='actPersonsMenu', @rights=1, @favourite=2
EXEC AddAction 'actVolnaCislaP', 'Volná pracovní čísla...', 'Free employment numbers...', @group=2, @type=3, @menu='actExtFunctions'
EXEC AddAction 'actVosparPracPom', 'Formuláře pojišťovny k úrazu...', 'Insurer''s forms after an injury...', @group=2, @type=3, @menu='actExtFunctions', @rights=3, @form='frmPracPomerViewer'
EXEC AddAction 'actCistPrij', 'Průměrný čistý příjem...', 'Average net income...', @group=2, @type=3, @menu='actExtFunctions', @rights=3, @form='frmOsobaViewer'
GO
