-- Code lists.

EXEC AddViewer 'frmZdravPojViewer', 'Zdravotní pojišťovny', 'Health insurers', 'MZDL', @level='ZdravPoj', @key='subId',
  @editForm='frmZdravPojEdit', @sql='SELECT subId,subPojKod,subNazev,subZkracNazev,subICO FROM cisSubject WHERE sub_tsId=10 #ExtraFilter# ORDER BY subPojKod'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subId'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subPojKod', 'Kód', 'Code'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subNazev', 'Název', 'Name'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subZkracNazev', 'Zkratka', 'Short name'
EXEC AddListColumn 'frmZdravPojViewer', 'grdZdravPojView', 'subICO', 'IČO', 'Company number'
EXEC AddForm 'frmZdravPojEdit', 'Zdravotní pojišťovna', 'Health insurer', 'MZDL', @rights=0
GO
EXEC AddAction 'actZdravPoj', '&Zdravotní pojišťovny', '&Health insurers', @type=5, @extInfo='frmZdravPojViewer', @menu='actCodeListsMenu', @rights=1
GO

-- Code lists in general
EXEC AddForm 'frmCisel', 'Systémové číselníky', 'Code lists', 'MZDL', @data='dstTypCis;dstcisCisel;dstcisBanka;dstcisKzam;dstcisPForm;dstcisPsc;dstcisSkolZam'
EXEC AddFormCall '_cisId', 'frmCisel'
EXEC AddFormCall '_banId', 'frmCisel'
EXEC AddFormCall '_czemKod', 'frmCisel'
EXEC AddFormCall '_nutsKod', 'frmCisel'
EXEC AddFormCall '_pscKod', 'frmCisel'
EXEC AddFormCall '_kkovId', 'frmCisel'
EXEC AddFormCall '_kzamKod', 'frmCisel'
EXEC AddFormCall '_icseKod', 'frmCisel'
EXEC AddFormCall '_ckspKod', 'frmCisel'
EXEC AddFormCall '_okecId', 'frmCisel'
EXEC AddFormCall '_pfmId', 'frmCisel'
EXEC AddFormCall '_fikId', 'frmCisel'
EXEC AddAction 'actCisel', '&Systémové číselníky', '&Code lists', @type=5, @extInfo='frmCisel', @menu='actCodeListsMenu', @rights=1
GO
-- Work calendars
EXEC AddForm 'frmPracKal', 'Pracovní kalendář', 'Work calendars', 'MZDL', 3, @data='dstPracKal;dstPlanFond;dstPracRozvrh;dstHarmonogramy'
EXEC AddFormCall '_pkaId', 'frmPracKal'
EXEC AddAction 'actPracKal', '&Pracovní kalendáře', '&Work calendars', @type=5, @extInfo='frmPracKal', @menu='actCodeListsMenu', @rights=3
EXEC AddAction 'actPracKalPar', 'Sestavit měsíce...', 'Build months...', @hotKey='Ctrl+M', @group=2, @type=3, @menu='ScreenToolbar', @writes=1
EXEC AddAction 'actPlanFondy', 'Založit plánovaný fond', 'Plan the fund', @group=2, @type=3, @menu='ScreenToolbar', @writes=1
EXEC AddMenuItem 'actExtFunctions', 'actPracKalPar'
EXEC AddMenuItem 'actExtFunctions', 'actPlanFondy'
GO
-- Payroll parameters
EXEC AddForm 'frmParams', 'Parametry výpočtů', 'Payroll parameters', 'MZDL', 3, @data='dstMaster;dstDetail'
EXEC AddAction 'actParams', 'P&arametry výpočtů', 'P&ayroll parameters', @type=5, @extInfo='frmParams', @menu='actCodeListsMenu', @rights=3
GO
-- Wage codes and minimum wages
EXEC AddForm 'frmMdkod', 'Mzdové kódy', 'Wage codes', 'MZDL', 3, @data='dstMdkod'
EXEC AddForm 'frmMinMzda', 'Minimální mzda', 'Minimum wages', 'MZDL', 3, @data='dstMinMzda'
EXEC AddAction 'actMdkod', '&Mzdové kódy', 'Wa&ge codes', @type=5, @extInfo='frmMdkod', @menu='actCodeListsMenu', @rights=3
EXEC AddAction 'actMinMzda', 'M&inimální mzda', 'M&inimum wages', @type=5, @extInfo='frmMinMzda', @menu='actCodeListsMenu', @rights=3
GO
-- Whom the payroll deals with
EXEC AddForm 'frmAdresar', 'Adresář subjektů', 'Address book', 'MZDL', @data='dstSubjekty'
EXEC AddForm 'frmSubAdresy', 'Adresy a kontaktní údaje', 'Addresses and contacts', 'MZDL', @data='dstAdresa'
EXEC AddForm 'frmSubBankaUcty', 'Bankovní účty', 'Bank accounts', 'MZDL', 3, @data='dstBankaUcty'
EXEC AddContainer 'frmAdresarContainer', 'Adresář subjektů', 'Address book'
EXEC AddContainerForm 'frmAdresarContainer', 'frmAdresar', @master=1
EXEC AddContainerForm 'frmAdresarContainer', 'frmSubAdresy', 100
EXEC AddContainerForm 'frmAdresarContainer', 'frmSubBankaUcty', 200
EXEC AddFormCall '_subId', 'frmAdresarContainer.frmAdresar'
EXEC AddFormCall '_adrId', 'frmSubAdresy'
EXEC AddFormCall '_cucId', 'frmSubBankaUcty'
EXEC AddAction 'actAdresar', 'A&dresář subjektů', 'A&ddress book', @type=5, @extInfo='frmAdresarContainer', @menu='actCodeListsMenu', @rights=1
GO
-- The employer
EXEC AddForm 'frmOrganiz', 'Organizace', 'Organisation', 'MZDL'
EXEC AddForm 'frmOrgAdresy', 'Adresy a kontaktní údaje', 'Addresses and contacts', 'MZDL', @data='dstAdresa'
EXEC AddForm 'frmOrgBankaUcty', 'Bankovní účty', 'Bank accounts', 'MZDL', 3, @data='dstBankaUcty'
EXEC AddForm 'frmOrgZastupci', 'Zástupci', 'Representatives', 'MZDL', @data='dstZastupci'
EXEC AddForm 'frmOrgKontOsoby', 'Kontaktní osoby', 'Contact persons', 'MZDL', @data='dstKontOsoby'
EXEC AddForm 'frmOrgDatVyplat', 'Termíny výplat', 'Pay dates', 'MZDL', @data='dstDatVyplat'
EXEC AddContainer 'frmOrganizContainer', 'Organizace', 'Organisation'
EXEC AddContainerForm 'frmOrganizContainer', 'frmOrganiz', @master=1
EXEC AddContainerForm 'frmOrganizContainer', 'frmOrgAdresy', 100
EXEC AddContainerForm 'frmOrganizContainer', 'frmOrgBankaUcty', 200
EXEC AddContainerForm 'frmOrganizContainer', 'frmOrgZastupci', 300
EXEC AddContainerForm 'frmOrganizContainer', 'frmOrgKontOsoby', 400
EXEC AddContainerForm 'frmOrganizContainer', 'frmOrgDatVyplat', 500
EXEC AddFormCall 'Pracoviste_adrId', 'frmOrgAdresy'
EXEC AddAction 'actOrganiz', '&Organizace', '&Organisation', @type=5, @extInfo='frmOrganizContainer', @menu='actCodeListsMenu', @rights=1
GO
-- Professions, cost centres and who sees the people of which
EXEC AddForm 'frmProfese', 'Sazebník profesí', 'Professions', 'MZDL', 3, @data='dstProfese;dstPremRad'
EXEC AddFormCall '_saaId', 'frmProfese'
EXEC AddAction 'actProfese', 'Sazebník pro&fesí', '&Professions', @type=5, @extInfo='frmProfese', @menu='actCodeListsMenu', @rights=3
EXEC AddForm 'frmSeznamHS', 'Seznam hospodářských středisek', 'Cost centres', 'MZDL', @data='dstSeznamHS'
EXEC AddFormCall '_hsId', 'frmSeznamHS'
EXEC AddAction 'actSeznamHS', '&Hospodářská střediska', 'Cos&t centres', @type=5, @extInfo='frmSeznamHS', @menu='actCodeListsMenu', @rights=1
EXEC AddAction 'actSeznamHSPrava', 'Přístup na střediska...', 'Who sees which centres...', @group=2, @type=3, @menu='actExtFunctions', @rights=2, @form='frmSeznamHS', @writes=1
GO
