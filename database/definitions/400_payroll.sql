-- The month's check and the payroll run.

EXEC AddAction 'actKontrolaMesDat', '&Kontrola měsíčních dat', '&Check of monthly data', @type=2, @extInfo='[MZDL]', @menu='actPayrollMenu', @rights=2, @writes=1
GO
EXEC AddAction 'actVypocetDoplatkuMzdy', '&Výpočet mezd', '&Payroll run', @type=2, @extInfo='[MZDL]', @menu='actPayrollMenu', @rights=1, @favourite=2, @writes=1
GO

-- A month's inputs.

EXEC AddAction 'actHromZmena', 'Hromadná změna položky...', 'Change the column in all selected rows...', @group=4, @type=3, @menu='UserPopup'
GO
