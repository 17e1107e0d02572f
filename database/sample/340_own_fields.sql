-- What the sample company keeps of its people beside what everybody needs: a field of each kind.

CREATE TABLE OsobaDoplnky (
  ID char(32) NOT NULL PRIMARY KEY, -- kdoEntityID
  doSkrinka varchar(20) NULL,
  doObuv decimal(4, 1) NULL,
  doParkovani bit NULL,
  doSkoleni datetime NULL,
  doVydej_hsId int NULL,
  doSvereno varchar(MAX) NULL
)
GO
INSERT INTO _SqlCommands (sqcID, sqcList, sqcCommand, sqcKeyField, sqcListFields, sqcListWidths) VALUES
  ('94000000000000000000000000000005', 1, 'SELECT hsId, hsCislo, hsNazev FROM cisStred ORDER BY hsCislo', 'hsId', 'hsNazev;hsCislo', '180;60')
GO
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText) VALUES
  (24, 1029, '94000000000000000000000000000005', 'Střediska podle čísla'), (24, 1033, '94000000000000000000000000000005', 'Centres by number')
GO
INSERT INTO EntityExtenders (eexID, eexIntName, eexTableName, eex_entID, eexOrder)
VALUES ('94000000000000000000000000000000', 'OsobaDoplnky', 'OsobaDoplnky', 3312, 1)
GO
INSERT INTO EntityExtenderItems (eeiID, eei_eexID, eeiOrder, eeiType, eeiIntName, eeiDefValue, eeiPosition, eei_sqcID)
SELECT '9500000000000000000000000000000' + CONVERT(char(1), type), '94000000000000000000000000000000', CASE type WHEN 6 THEN 90 ELSE type END, type, field, usual, place,
  CASE type WHEN 5 THEN '94000000000000000000000000000005' END
FROM (VALUES (1, 'doSkrinka', NULL, NULL), (2, 'doObuv', NULL, NULL), (3, 'doParkovani', '0', NULL), (4, 'doSkoleni', NULL, NULL),
  (5, 'doVydej_hsId', NULL, NULL), (6, 'doSvereno', NULL, 'width:360;height:80')) I (type, field, usual, place)
GO
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText) VALUES
  (94, 1029, '94000000000000000000000000000000', 'Doplňky'), (94, 1033, '94000000000000000000000000000000', 'Supplements')
GO
INSERT INTO _LangText (lnt_obtID, lnt_lngID, lntObjectID, lntShortText)
SELECT 95, language, '9500000000000000000000000000000' + CONVERT(char(1), item), text FROM (VALUES
  (1, 1029, 'Číslo skříňky'), (2, 1029, 'Velikost obuvi'), (3, 1029, 'Parkovací místo'), (4, 1029, 'Vstupní školení'), (5, 1029, 'Vydává středisko'),
  (6, 1029, 'Svěřené věci'), (1, 1033, 'Locker'), (2, 1033, 'Shoe size'), (3, 1033, 'Parking place'), (4, 1033, 'Entry training'),
  (5, 1033, 'Issued by centre'), (6, 1033, 'Entrusted things')) T (item, language, text)
GO
INSERT INTO OsobaDoplnky (ID, doSkrinka, doObuv, doParkovani, doSkoleni, doSvereno)
SELECT kdoEntityID, locker, shoes, parking, training, things FROM (VALUES
  (1001, 'A 12', 43.5, 1, '2019-09-02', 'Klíč od haly 2'), (1002, 'A 13', 38, 0, '2020-02-03', NULL), (1030, 'C 4', 45, 0, '2018-01-08', 'Vysílačka č. 7')
) D (person, locker, shoes, parking, training, things) INNER JOIN kdOsoba ON kdoId = person
GO
