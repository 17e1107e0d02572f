-- Screens of persons and employments, the actions that they have beside the usual ones, and the payroll run.

EXEC AddForm 'frmOsobaEdit', 'Osobní data zaměstnanců', 'Personal data', 'SHDL', @rights=0
EXEC AddForm 'frmPracPomerEdit', 'Pracovní poměry', 'Employments', 'MZDL', @rights=0
EXEC AddForm 'frmOsobaPrimarniPP', 'Seznam pracovních poměrů a pozic', 'Employments and positions', 'MZDL'
EXEC AddForm 'frmPracPomerPrimarniPP', 'Seznam pracovních poměrů', 'Employments of the person', 'MZDL'
EXEC AddForm 'frmPracPomerMesSazby', 'Stálé měsíční sazby', 'Standing monthly rates', 'MZDL'
EXEC AddForm 'frmPracPomerMesData', 'Měsíční data', 'Monthly data', 'MZDL'
GO
INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName,ctrIsMaster,ctrOrder,ctrLastUpdated)
SELECT REPLACE(NEWID(),'-',''),cnsID,form,0,place,GETDATE() FROM (VALUES
  ('frmOsobaContainer', 'frmOsobaPrimarniPP', 100),
  ('frmPracPomerContainer', 'frmPracPomerPrimarniPP', 100),
  ('frmPracPomerContainer', 'frmPracPomerMesSazby', 200),
  ('frmPracPomerContainer', 'frmPracPomerMesData', 300)
) I (container, form, place) INNER JOIN _Containers ON cnsName = container
GO
-- Which list supplies the value of a field whose name ends so
INSERT INTO _FormCallRegister (fcrID,fcrFormName,fcrFieldNameEnd,fcrLastUpdated) VALUES
  (REPLACE(NEWID(),'-',''),'frmOsobaViewer','_kdoId',GETDATE()),
  (REPLACE(NEWID(),'-',''),'frmPracPomerContainer.frmPracPomerViewer','_kdaId',GETDATE())
GO
EXEC AddAction 'actVypocetDoplatkuMzdy', '&Výpočet mezd', '&Payroll run', @type=2, @extInfo='[MZDL]', @menu='actPayrollMenu', @rights=1, @favourite=2
EXEC AddAction 'actChangeStatus', 'Změnit stav osoby...', 'Change the status...', @group=2, @type=3
EXEC AddAction 'actImportPersonFoto', 'Načíst fotografie...', 'Import photographs...', @group=2, @type=2, @extInfo='[SHDL]'
EXEC AddAction 'actVolnaCislaO', 'Volná osobní čísla...', 'Free personal numbers...', @group=2, @type=3
EXEC AddAction 'actVolnaCislaP', 'Volná pracovní čísla...', 'Free employment numbers...', @group=2, @type=3
EXEC AddAction 'actCistPrij', 'Průměrný čistý příjem...', 'Average net income...', @group=2, @type=3
GO
