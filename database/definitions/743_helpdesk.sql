-- Questions and troubles that users send to the program's maker.

EXEC AddAction 'actHelpDesk', 'Help&desk...', 'Help&desk...', @type=2, @extInfo='[ADMN]', @menu='actHelpMenu', @rights=1
GO
