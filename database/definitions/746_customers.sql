-- Screens of single customers: src/payroll/screens/payroll_data.cpp shows their actions by the installation's type.

EXEC AddForm 'frmGribelPrescasy', 'Nevyplacené přesčasy za období', 'Withheld overtime', 'ADMN', 3, @data='dstPrescasy'
EXEC AddForm 'frmPrescasyTUMEK', 'Nevyplacené přesčasy za období', 'Withheld overtime', 'ADMN', 3, @data='dstPrescasy'
EXEC AddForm 'frmKalindoReportHR1', 'HR Database', 'HR Database', 'ADMN', 3, @data='dstKalindo1'
EXEC AddForm 'frmMdkodVERBOS', 'Konverzní tabulka mzdových kódů', 'Conversion of wage codes', 'ADMN', 3, @data='dstKonverze'
EXEC AddForm 'frmPelgarZpravyVP', 'Poznámky na výplatní pásky', 'Notes on payslips', 'ADMN', 3, @data='dstZpravyVP'
GO
EXEC AddAction 'actGribelPrescasy', '&Nevyplacené přesčasy', 'Withheld o&vertime', @type=5, @extInfo='frmGribelPrescasy', @menu='actPayrollMenu', @rights=3
EXEC AddAction 'actPrescasyTUMEK', '&Nevyplacené přesčasy', 'Withheld o&vertime', @type=5, @extInfo='frmPrescasyTUMEK', @menu='actPayrollMenu', @rights=3
EXEC AddAction 'actKalindoReportHR1', '&HR Database', '&HR Database', @type=5, @extInfo='frmKalindoReportHR1', @menu='actPersonsMenu', @rights=3
EXEC AddAction 'actMdkodVERBOS', '&Konverzní tabulka mzdových kódů', 'Con&version of wage codes', @type=5, @extInfo='frmMdkodVERBOS', @menu='actCodeListsMenu', @rights=3
EXEC AddAction 'actPelgarZpravyVP', 'Po&známky na výplatní pásky', '&Notes on payslips', @type=5, @extInfo='frmPelgarZpravyVP', @menu='actPayrollMenu', @rights=3
GO
-- On an employee's month: his notes.
EXEC AddAction 'actMdaPoznamkaVP', 'Poznámky na výplatní pásku...', 'Notes on the payslip...', @group=2, @type=3, @menu='actExtFunctions'
GO
