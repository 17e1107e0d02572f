-- Working copies for one payroll run. The closing takes what the run wrote there over into the masters.
CREATE PROCEDURE aTables_Create AS
BEGIN
    EXEC CopyTable 'kdaPracPom', 'akdaPracPom'
    EXEC CopyTable 'kdSrazky', 'akdSrazky'
    EXEC CopyTable 'vkpPodklPrum', 'avkpPodklPrum'
END
