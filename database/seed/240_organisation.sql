-- The employer, to be filled in, and one cost centre.

INSERT INTO sysOrganiz (orgNazev, orgZkracNazev, orgVydalIC_czemKod) VALUES ('Nová organizace', 'Organizace', 'CZ')
GO
INSERT INTO cisSubject (sub_tsId, subNazev, subZkracNazev) VALUES (0, 'Nová organizace', 'Organizace')
GO
INSERT INTO cisAdresy (adr_subId, adrPopis, adr_czemKod, adrDefault) SELECT subId, 'Sídlo', 'CZ', 1 FROM cisSubject WHERE sub_tsId = 0
GO
INSERT INTO EntityItem (eitID, eit_entID, eitCode, eitName, eitWhenInserted) VALUES (REPLACE(NEWID(), '-', ''), 3352, '100', 'Středisko 100', GETDATE())
GO
INSERT INTO cisStred (hsCislo, hsCisStred, hsNazev, hsDatumOd, hsDatumDo, hsEntityID)
SELECT eitCode, 100, eitName, '2000-01-01', '2100-01-01', eitID FROM EntityItem WHERE eit_entID = 3352
GO
