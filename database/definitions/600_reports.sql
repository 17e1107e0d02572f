-- The windows in which reports are chosen and their rows looked at.

EXEC AddForm 'frmSestavy', 'Seznam tiskových sestav', 'List of reports', 'MZDL', @data='dstVyber'
EXEC AddForm 'frmSestavyPZ', 'Seznam tiskových sestav závodů', 'List of reports of all plants', 'MZDL', 3, @everybody=1, @data='dstVyber'
EXEC AddForm 'frmRepDataPreview', 'Náhled dat tiskové sestavy', 'Data of a report', 'MZDL'
EXEC AddForm 'frmVP2EMail', 'Výplatní pásky e-mailem', 'Payslips by e-mail', 'MZDL', 3, @data='dstVPVyber;dstVyberOsob;dstPrehledOsob;dstPrehledDavekMaster'
EXEC AddAction 'actSeznamSestav', '&Seznam sestav', '&List of reports', @type=5, @extInfo='frmSestavy', @menu='actReportsMenu', @rights=1, @favourite=1
EXEC AddAction 'actVP2EMail', '&Výplatní pásky e-mailem', '&Payslips by e-mail', @type=5, @extInfo='frmVP2EMail', @menu='actReportsMenu', @rights=3
GO

-- Reports that procedures of the program print. Parameters and orders are those of sesParametry and sesRazeni.

EXEC AddReport 'pam605', 'Seznam pracovníků s čísly karet', 'Employees with their card numbers', @group=10, @parameters='70,90,130', @orders='1,2,3,4,5,6'
EXEC AddReport 'pam7931', 'Výplatní pásky - dvě na stránce', 'Payslips, two on a page', @group=20, @parameters='60,70,90,250', @orders='1,2,3,4,5,6', @mail=1, @preview=0
EXEC AddReport 'pam7934', 'Výplatní pásky - dvě vedle sebe', 'Payslips, two side by side', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @mail=1, @preview=0
EXEC AddReport 'pam7935', 'Výplatní pásky - formát A5', 'Payslips on A5', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @mail=1, @preview=0
EXEC AddReport 'pam7941', 'Výplatní pásky - formulář', 'Payslips as a form', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @preview=0
EXEC AddReport 'pam7942', 'Výplatní pásky - formulář 2', 'Payslips as a form 2', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @preview=0
EXEC AddReport 'pam7943', 'Výplatní pásky - formulář 3', 'Payslips as a form 3', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @preview=0
EXEC AddReport 'pam792', 'Výplatní pásky - jehličková tiskárna', 'Payslips on a matrix printer', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @preview=0
EXEC AddReport 'pam7921', 'Výplatní pásky - jehličková, dlouhý formulář', 'Payslips on a matrix printer, long form', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @preview=0
EXEC AddReport 'pam7922', 'Výplatní pásky - jehličková, krátký formulář', 'Payslips on a matrix printer, short form', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @preview=0
EXEC AddReport 'pmlusatin01', 'Výplatní pásky podle druhu mzdy', 'Payslips by kind of wage', @group=20, @parameters='60,70,90', @orders='1,2,3,4,5,6', @preview=0
GO
EXEC AddReport 'pam650', 'Protokol o měsíční kontrole', 'Findings of the monthly check', @group=20, @parameters='60,70,130,230', @orders='1,2,3,4,5,6'
GO
EXEC AddReport 'pam652', 'Protokol o výpočtu mezd a uzávěrce', 'Findings of the wage calculation and closing', @group=20, @parameters='60,70,130', @orders='1,2,3,4,5,6'
GO
EXEC AddReport 'pam700', 'Výčetka mincí - zálohy', 'Notes and coins for advances', @group=20, @parameters='60,70,130,170,171,175', @orders='1,2,3,4,5,6'
GO
EXEC AddReport 'pam701', 'Výčetka mincí - doplatky', 'Notes and coins for wages', @group=20, @parameters='60,70,130,170,171,175', @orders='1,2,3,4,5,6'
GO
EXEC AddReport 'pam705', 'Čerpání mzdových prostředků podle středisek', 'Wage funds by cost centre', @group=20, @parameters='40,50,91,130'
GO
EXEC AddReport 'pam7932', 'Výplatní páska - všechny položky', 'Payslip with all items', @group=20, @parameters='60,70,90,130', @orders='1,2,3,4,5,6', @mail=1
GO

-- Only the list of employments knows whose payslip is meant.
EXEC AddContextReport 'pam7931', 'dstfrmPracPomerViewerPracPomery', @default=1
EXEC AddContextReport 'pam7934', 'dstfrmPracPomerViewerPracPomery'
EXEC AddContextReport 'pam7935', 'dstfrmPracPomerViewerPracPomery'
GO
