-- The payroll run.

EXEC AddAction 'actVypocetDoplatkuMzdy', '&Výpočet mezd', '&Payroll run', @type=2, @extInfo='[MZDL]', @menu='actPayrollMenu', @rights=1, @favourite=2, @writes=1
GO
