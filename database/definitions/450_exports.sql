-- Payment orders, deductions of all people by wage code, and what users export by queries of their own. Orders hold everybody's pay:
-- the rights on their forms decide who sees them.

EXEC AddForm 'frmPrikazy', 'Platební příkazy', 'Payment orders', 'MZDL', 3, @everybody=1, @data='dstPrikazy;dstNezarazene;dstSporitelnaHrom;dstHromadne;dstPrispevky;dstDeponovane'
EXEC AddForm 'frmPrikazyZal', 'Platební příkazy - zálohy', 'Payment orders of advances', 'MZDL', 3, @everybody=1, @data='dstPrikazy;dstNezarazene;dstSporitelnaHrom;dstHromadne;dstPrispevky'
EXEC AddForm 'frmPodnikSpor', 'Podniková spořitelna', 'Company savings bank', 'MZDL', 3, @data='dstPodnikSpor'
EXEC AddForm 'frmSrazky', 'Přípočty, srážky, zálohy, doplatek', 'Additions, deductions, advances and pay-out', 'MZDL', 3, @data='dstSrazky'
EXEC AddForm 'frmDefiniceUsrSql', 'Definice uživatelských exportů', 'Exports defined by users', 'MZDL', 2
EXEC AddForm 'frmZdrPojPPZ', 'Přehled plateb pojistného zaměstnavatele', 'Overview of the employer''s premiums', 'MZDL', 3, @everybody=1, @data='dstPPZ'
EXEC AddForm 'frmZmenyZdrPoj', 'Hromadné oznámení zaměstnavatele zdravotním pojišťovnám', 'Notices to health insurers', 'MZDL', 3, @data='dstZmenyZP'
GO
EXEC AddFormCall 'HpuZal', 'frmPrikazyZal'
GO
EXEC AddAction 'actPrikazy', '&Platební příkazy', '&Payment orders', @type=5, @extInfo='frmPrikazy', @menu='actExportsMenu', @rights=3, @favourite=2
EXEC AddAction 'actPodnikSpor', 'Podniková &spořitelna', 'Company &savings bank', @type=5, @extInfo='frmPodnikSpor', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actZdrPojPPZ', 'Přehled plateb po&jistného', 'Overview of p&remiums', @type=5, @extInfo='frmZdrPojPPZ', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actZmenyZdrPoj', '&Oznámení zdravotním pojišťovnám', 'Notices to &health insurers', @type=5, @extInfo='frmZmenyZdrPoj', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actUsrExporty', '&Uživatelské exporty', '&Exports defined by users', @type=5, @extInfo='frmDefiniceUsrSql', @menu='actExportsMenu', @rights=2
EXEC AddAction 'actSrazky', 'Přípočty, s&rážky, zálohy, doplatek', 'Additions, de&ductions, advances and pay-out', @type=5, @extInfo='frmSrazky', @menu='actMonthlyMenu', @rights=3
GO
EXEC AddAction 'actPlatebniPrikaz', 'Platební příkazy záloh...', 'Payment orders of the advances...', @group=2, @type=3, @menu='actExtFunctions'
EXEC AddAction 'actUcty4Zalohy', 'Převzít účty doplatků', 'Take over the accounts of the pay-out', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actDefiniceUsrSql', 'Definice uživatelských exportů...', 'Define exports...', @group=2, @type=3, @menu='actExtFunctions', @rights=2
GO

-- What is marked there is printed for the bank, so many orders on a sheet.
EXEC AddReport 'pamHromadnyPrikaz', 'Hromadný příkaz k úhradě', 'Payment orders for the bank', @group=20, @parameters='30,-1', @preview=0, @rights=3
GO
EXEC AddContextReport 'pamHromadnyPrikaz', 'frmPrikazy.dstPrikazy', @default=1
EXEC AddContextReport 'pamHromadnyPrikaz', 'frmPrikazyZal.dstPrikazy', @default=1
GO

-- What a month means for the general ledger. Entries hold everybody's pay, too.

EXEC AddForm 'frmUcto', 'Účetní doklady', 'Accounting entries', 'MZDL', 3, @everybody=1, @data='dstUcto;dstUctoErr;dstKodyNauct;dstVypNauct;dstPodmDef;dstUctySeznam;dstUctovaOsnova;dstPodminky;dstPrehled'
EXEC AddAction 'actUcto', '&Účetní doklady', '&Accounting entries', @type=5, @extInfo='frmUcto', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCopyItems', 'Kopírovat vybrané kódy', 'Copy the selected codes', @group=4, @type=3, @menu='UserPopup'
EXEC AddAction 'actInsertItems', 'Vložit zkopírované kódy', 'Insert the copied codes', @group=4, @type=3, @menu='UserPopup', @writes=1
GO

-- The outside accounting system: what it gets, for those who look after it.

EXEC AddForm 'frmIfsParams', 'Definice vazby mezi systémy KORVAT a IFS', 'What KORVAT hands over to IFS', 'MZDL', 2, @everybody=1, @data='dstIfsParams;dstIfsDavky'
EXEC AddAction 'actDefiniceVetIFS', 'Definice vazby na &IFS', 'Hand-over to &IFS', @type=5, @extInfo='frmIfsParams', @menu='actExportsMenu', @rights=2
GO

-- Filings for the social security administration: they hold everybody's pay, too.

EXEC AddForm 'frmCSSZPVPoj', 'Přehled o výši pojistného', 'Overview of premiums', 'MZDL', 3, @everybody=1, @data='dstPVPOJ'
EXEC AddForm 'frmZmenySocPoj', 'ČSSZ - přihlášky / odhlášky', 'Registrations with social security', 'MZDL', 3, @data='dstONZ'
EXEC AddForm 'frmRELDP', 'Evidenční list důchodového pojištění', 'Pension records', 'MZDL', 3, @data='dstRELDP'
EXEC AddForm 'frmCSSZVPDPP', 'Výkaz příjmů zaměstnanců na DPP', 'Incomes from agreements to perform work', 'MZDL', 3, @data='dstVPDPP'
GO
EXEC AddAction 'actCSSZPVPoj', 'Přehled o &výši pojistného', '&Overview of social premiums', @type=5, @extInfo='frmCSSZPVPoj', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actZmenySocPoj', 'ČSSZ - při&hlášky / odhlášky', 'Regis&trations with social security', @type=5, @extInfo='frmZmenySocPoj', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actRELDP', 'Evidenční &list důchodového pojištění', 'Pension re&cords', @type=5, @extInfo='frmRELDP', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCSSZVPDPP', 'Výkaz příjmů zaměstnanců na &DPP', 'Incomes from agreements to perform &work', @type=5, @extInfo='frmCSSZVPDPP', @menu='actExportsMenu', @rights=3
GO

-- The unified report of employers

EXEC AddForm 'frmJMHZRegZec', 'JMHZ - Registrace zaměstnance', 'Employer report: registrations', 'MZDL', 3, @data='dstREGZEC;dstPreZec'
EXEC AddForm 'frmJMHZImportID', 'Import identifikačních čísel zaměstnanců pro JMHZ', 'Import of the authority''s identifiers', 'MZDL', 3
EXEC AddAction 'acImportID4JMHZ', 'Import identifikátorů pro JMHZ...', 'Import the authority''s identifiers...', @group=2, @type=3, @menu='actExtFunctions', @rights=3, @writes=1
EXEC AddAction 'actJMHZRegZec', 'JMHZ - &registrace zaměstnance', 'Employer report: re&gistrations', @type=5, @extInfo='frmJMHZRegZec', @menu='actExportsMenu', @rights=3
EXEC AddForm 'frmJMHZMesZec', 'JMHZ - Měsíční hlášení', 'Employer report: monthly', 'MZDL', 3, @data='dstMESZEC;dstSouhrn'
EXEC AddAction 'actJMHZMesZec', 'JMHZ - &měsíční hlášení', 'Employer report: month&ly', @type=5, @extInfo='frmJMHZMesZec', @menu='actExportsMenu', @rights=3
GO

-- Employees for attendance terminals and other programs, with what they earn by the hour.

EXEC AddForm 'frmExportZamest', 'Export zaměstnanců', 'Export of employees', 'MZDL', 3
EXEC AddAction 'actExportZamest', 'Export &zaměstnanců', 'Export of e&mployees', @type=5, @extInfo='frmExportZamest', @menu='actExportsMenu', @rights=3
GO
