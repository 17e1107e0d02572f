-- What people earn, for the statisticians.

EXEC AddForm 'frmExportISPV', 'ISPV', 'Survey of average earnings', 'MZDL', 3, @everybody=1, @data='dstMI;dstMP'
EXEC AddForm 'frmExportISP', 'ISP', 'Survey of salaries', 'MZDL', 3, @everybody=1, @data='dstZamest'
GO
EXEC AddAction 'actExportISPV', 'Š&etření o výdělcích (ISPV)', 'Sur&vey of average earnings', @type=5, @extInfo='frmExportISPV', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actExportISP', 'Šetření o plate&ch (ISP)', 'Surve&y of salaries', @type=5, @extInfo='frmExportISP', @menu='actExportsMenu', @rights=3
GO

-- Plants that calculate on their own, and their headquarters. Payroll parameter 1002 decides who has which of them.

EXEC AddForm 'frmPZSeznamZZ', 'Seznam závodů', 'Plants', 'MZDL', 3, @everybody=1, @data='dstZavody;dstImportDB;dstImportTX'
EXEC AddForm 'frmOrganizPZ', 'Organizace', 'Organisation', 'MZDL', 3, @everybody=1
EXEC AddForm 'frmPZVpaVyber', 'Přehled vybraných položek mezd', 'Selected wage items', 'MZDL', 3, @everybody=1, @data='dstVPA'
EXEC AddForm 'frmPrikazyPZ', 'Platební příkazy', 'Payment orders', 'MZDL', 3, @everybody=1, @data='dstPrikazy;dstNezarazene;dstSporitelnaHrom;dstHromadne;dstPrispevky'
EXEC AddForm 'frmExportISPVPZ', 'ISPV', 'Survey of average earnings', 'MZDL', 3, @everybody=1, @data='dstMI;dstMP'
GO
EXEC AddAction 'actExportPodnikZpr', 'P&ředat data ústředí...', 'Hand data over to the head&quarters...', @type=2, @extInfo='[MZDL]actExportPodnikZpr', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actPodnikZprac', '&Podnikové zpracování', 'All pla&nts', @type=1, @menu='actModulesMenu'
EXEC AddAction 'actPZOrganizace', '&Organizace', '&Organisation', @type=5, @extInfo='frmOrganizPZ', @menu='actPodnikZprac', @rights=3
EXEC AddAction 'actPZSeznamZZ', '&Seznam závodů', '&Plants', @type=5, @extInfo='frmPZSeznamZZ', @menu='actPodnikZprac', @rights=3
EXEC AddAction 'actPZVpaVyber', 'Přehled &vybraných položek mezd', 'Selected &wage items', @type=5, @extInfo='frmPZVpaVyber', @menu='actPodnikZprac', @rights=3
EXEC AddAction 'actPZExportHPU', '&Platební příkazy', 'Pa&yment orders', @type=5, @extInfo='frmPrikazyPZ', @menu='actPodnikZprac', @rights=3
EXEC AddAction 'actPZExportISPV', 'Š&etření o výdělcích (ISPV)', 'Survey of average &earnings', @type=5, @extInfo='frmExportISPVPZ', @menu='actPodnikZprac', @rights=3
EXEC AddAction 'actPZSestavy', 'Ses&tavy', '&Reports', @type=5, @extInfo='frmSestavyPZ', @menu='actPodnikZprac', @rights=3
GO
