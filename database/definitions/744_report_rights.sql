-- Which reports each user is offered in the list of reports.

EXEC AddForm 'frmSestVyber', 'Přiřazení sestav uživatelům', 'Reports of users', 'ADMN', @rights=2
EXEC AddAction 'actSestVyber', 'Přiřaze&ní sestav uživatelům', 'Repor&ts of users', @type=5, @extInfo='frmSestVyber', @rights=2
EXEC AddAction 'actVyberSestavKopie', 'Kopírovat práva k sestavám...', 'Copy the reports of a user...', @group=2, @type=3, @menu='actExtFunctions', @writes=1
GO
