-- The month's check, the payroll run and the closing.

EXEC AddAction 'actKontrolaMesDat', '&Kontrola měsíčních dat', '&Check of monthly data', @type=2, @extInfo='[MZDL]', @menu='actPayrollMenu', @rights=2, @writes=1
GO
EXEC AddAction 'actVypocetDoplatkuMzdy', '&Výpočet mezd', '&Payroll run', @type=2, @extInfo='[MZDL]', @menu='actPayrollMenu', @rights=3, @favourite=2, @writes=1
GO
EXEC AddAction 'actUzaverkaMesObdobi', '&Uzávěrka měsíčního období', 'Month c&losing', @type=2, @extInfo='[MZDL]', @menu='actPayrollMenu', @rights=3, @writes=1
GO

-- The income tax of a closed year.

EXEC AddForm 'frmRokVyrDan', 'Daň z příjmů fyzických osob', 'Personal income tax', 'MZDL', 3, @data='dstDan;dstRDADet;dstRDZ'
EXEC AddAction 'actRokVyrDan', '&Roční zúčtování daně', '&Annual tax settlement', @type=5, @extInfo='frmRokVyrDan', @menu='actPayrollMenu', @rights=3
GO

-- A month's inputs.

EXEC AddForm 'frmMesData', 'Měsíční data', 'Monthly data', 'MZDL', 3, @data='dstMDA'
EXEC AddForm 'frmMesSazby', 'Stálé měsíční sazby', 'Standing monthly rates', 'MZDL', 3, @data='dstKDM;dstPremie'
EXEC AddForm 'frmKolVyd', 'Kolektivní výdělky', 'Group earnings', 'MZDL', 3, @data='dstMaster'
EXEC AddForm 'frmPodily', 'Výpočet podílů', 'Profit shares', 'MZDL', 3, @everybody=1, @data='dstPodily'
EXEC AddForm 'frmDovolena', 'Dovolená', 'Vacation', 'MZDL', 3, @data='dstDovolena'
EXEC AddForm 'frmNemDavkyHrom', 'Nemocenské dávky', 'Sickness benefits', 'MZDL', 3, @data='dstNemDav'
EXEC AddForm 'frmBenefity', 'Nezdaněné benefity', 'Untaxed benefits', 'MZDL', 3, @data='dstBenefity'
GO
EXEC AddAction 'actMesData', '&Měsíční data', '&Monthly data', @type=5, @extInfo='frmMesData', @menu='actMonthlyMenu', @rights=3, @favourite=2
EXEC AddAction 'actMesSazby', '&Stálé měsíční sazby', '&Standing monthly rates', @type=5, @extInfo='frmMesSazby', @menu='actMonthlyMenu', @rights=3
EXEC AddAction 'actKolektivVydelek', '&Kolektivní výdělky', '&Group earnings', @type=5, @extInfo='frmKolVyd', @menu='actMonthlyMenu', @rights=3
EXEC AddAction 'actPodily', 'Výpočet &podílů', 'Profit s&hares', @type=5, @extInfo='frmPodily', @menu='actMonthlyMenu', @rights=3
EXEC AddAction 'actDovolena', '&Dovolená', '&Vacation', @type=5, @extInfo='frmDovolena', @menu='actMonthlyMenu', @rights=3
EXEC AddAction 'actNemDavkyHrom', '&Nemocenské dávky', 'Sickness bene&fits', @type=5, @extInfo='frmNemDavkyHrom', @menu='actMonthlyMenu', @rights=3
EXEC AddAction 'actBenefity', 'Nezdaněné &benefity', 'Untaxed &benefits', @type=5, @extInfo='frmBenefity', @menu='actMonthlyMenu', @rights=3
EXEC AddAction 'actStanoveniDovolene', 'Stanovení nároku dovolené', 'Determine the entitlement to vacation', @group=2, @type=3, @menu='actExtFunctions', @writes=1
EXEC AddAction 'actZmenaMDKodu', 'Hromadná změna kódu...', 'Change the wage code...', @hotKey='Ctrl+K', @group=2, @type=3, @menu='actExtFunctions', @writes=1

EXEC AddAction 'actHromZmena', 'Hromadná změna položky...', 'Change the column in all selected rows...', @group=4, @type=3, @menu='UserPopup', @writes=1
GO

-- What months have paid.

EXEC AddForm 'frmUVP', 'Úplná výplatní páska', 'Complete payslips', 'MZDL', 3, @data='dstUVP'
EXEC AddForm 'frmUVPDetail', 'Detail výplatní pásky', 'Payslip in detail', 'MZDL', 3, @data='dstMDA;dstVPA'
GO
EXEC AddContainer 'frmUVPContainer', 'Úplná výplatní páska', 'Complete payslips'
EXEC AddContainerForm 'frmUVPContainer', 'frmUVP', @master=1
EXEC AddContainerForm 'frmUVPContainer', 'frmUVPDetail', 100
GO
EXEC AddAction 'actUVP', '&Úplná výplatní páska', 'Complete pay&slips', @type=5, @extInfo='frmUVPContainer', @menu='actPayrollMenu', @rights=3
GO

EXEC AddForm 'frmVpaVyber', 'Přehled vybraných položek mezd', 'Chosen pay items', 'MZDL', 3, @data='dstVPA'
GO
EXEC AddAction 'actVpaVyber', '&Přehled vybraných položek mezd', 'Chosen pay &items', @type=5, @extInfo='frmVpaVyber', @menu='actPayrollMenu', @rights=3
GO
