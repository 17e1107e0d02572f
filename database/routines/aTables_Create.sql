-- Working copies for one payroll run. The closing takes what the run wrote there over into the masters.
-- The copies have their masters' columns in the same order.
CREATE PROCEDURE aTables_Create AS
BEGIN
    DELETE FROM akdaPracPom
    INSERT INTO akdaPracPom SELECT * FROM kdaPracPom
    DELETE FROM akdSrazky
    INSERT INTO akdSrazky SELECT * FROM kdSrazky
    DELETE FROM avkpPodklPrum
    INSERT INTO avkpPodklPrum (vkp_kdaId,vkp_obdId,vkpKdProPrum,vkpPenSOZ,vkpPdOdprac,vkpPdPlacNahr,vkpKdVylouc,vkpKlNe,vkpDatZroND)
    SELECT vkp_kdaId,vkp_obdId,vkpKdProPrum,vkpPenSOZ,vkpPdOdprac,vkpPdPlacNahr,vkpKdVylouc,vkpKlNe,vkpDatZroND
    FROM vkpPodklPrum ORDER BY vkpId
END
