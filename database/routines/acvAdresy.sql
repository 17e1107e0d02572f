-- Addresses with what they need to be found by: the kind of their subject, and the person that it stands for.
CREATE VIEW acvAdresy AS
SELECT A.*, sub_tsId, sub_kdoId, pscKod, pscPosta
FROM cisAdresy A INNER JOIN cisSubject ON subId = adr_subId LEFT JOIN cisPsc ON pscKod = adr_pscKod
