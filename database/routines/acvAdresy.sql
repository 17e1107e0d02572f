-- Addresses with what they need to be found by: the kind of their subject, and the person that it stands for.
CREATE VIEW acvAdresy AS
SELECT A.*, sub_tsId, sub_kdoId, pscKod, pscPosta, adr_pscKod AS adrPSC,
  LTRIM(ISNULL(adrUlice, '') + ' ' + ISNULL(adrCislo, '')) + ', ' + ISNULL(adr_pscKod + ' ', '') + ISNULL(adrMisto, '') AS Adresa,
  LTRIM(ISNULL(adrUlice, '') + ' ' + ISNULL(adrCislo, '')) + CHAR(10) + ISNULL(adr_pscKod + ' ', '') + ISNULL(adrMisto, '') AS adresa_MUL2
FROM cisAdresy A INNER JOIN cisSubject ON subId = adr_subId LEFT JOIN cisPsc ON pscKod = adr_pscKod
