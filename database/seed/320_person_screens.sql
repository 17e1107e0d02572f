-- What the lists of persons and employments can do beside the usual actions: each shows its own in "Další funkce".

EXEC AddMenuItem 'actExtFunctions', 'actChangeStatus'
EXEC AddMenuItem 'actExtFunctions', 'actImportPersonFoto'
EXEC AddMenuItem 'actExtFunctions', 'actVolnaCislaO'
EXEC AddMenuItem 'actExtFunctions', 'actVolnaCislaP'
EXEC AddMenuItem 'actExtFunctions', 'actCistPrij'
GO
