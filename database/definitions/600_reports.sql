-- Reports that procedures of the program print. Parameters and orders are those of sesParametry and sesRazeni.

EXEC AddReport 'pam605', 'Seznam pracovníků s čísly karet', 'Employees with their card numbers', @group=10, @parameters='70,90,130', @orders='1,2,3,4,5,6'
GO
