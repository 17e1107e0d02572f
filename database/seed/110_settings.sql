-- Settings: a setting without a row here can't be changed in the program.

INSERT INTO _Params (paramId,paramGroup,paramCode,paramDesc,paramType,paramValType,paramValidityFrom,paramValidityTo,paramValText,paramValBool,paramValNum)
SELECT REPLACE(NEWID(),'-',''),grp,code,descr,1,valType,'2000-01-01','2100-01-01',txt,flag,num FROM (VALUES
  (0,1,'Stav aplikace',4,NULL,NULL,0),
  (0,2,'Zpoždění ukončení (minuty)',4,NULL,NULL,5),
  (0,3,'Uživatel s exkluzivním přístupem',1,NULL,NULL,NULL),
  (0,4,'Znovu použít otevřená okna',3,NULL,1,NULL),
  (0,50,'Odesílat PDF přímo',3,NULL,0,NULL),
  (0,51,'Externí generátor Excelu',1,NULL,NULL,NULL),
  (10,10002,'Pracovní pozice je pevně svázána s útvarem',3,NULL,0,NULL),
  (10,10003,'Postup při realizaci',4,NULL,NULL,0),
  (10,10008,'Vznik pracovního poměru: Text 1',1,NULL,NULL,NULL),
  (10,10009,'Vznik pracovního poměru: Text 2',1,NULL,NULL,NULL),
  (10,10010,'Vznik pracovního poměru: Text 3',1,NULL,NULL,NULL),
  (10,10011,'Vznik pracovního poměru: Text 4',1,NULL,NULL,NULL),
  (10,10012,'Změna pracovního poměru: Text 1',1,NULL,NULL,NULL),
  (10,10013,'Změna pracovního poměru: Text 2',1,NULL,NULL,NULL),
  (10,10014,'Změna pracovního poměru: Text 3',1,NULL,NULL,NULL),
  (10,10015,'Změna pracovního poměru: Text 4',1,NULL,NULL,NULL),
  (10,10016,'Ukončení pracovního poměru: Text 1',1,NULL,NULL,NULL),
  (10,10017,'Ukončení pracovního poměru: Text 2',1,NULL,NULL,NULL),
  (10,10018,'Ukončení pracovního poměru: Text 3',1,NULL,NULL,NULL),
  (10,10019,'Ukončení pracovního poměru: Text 4',1,NULL,NULL,NULL),
  (10,10020,'Pracovní pozice je pevně svázána s profesí',3,NULL,0,NULL),
  (10,10021,'Nový pracovní poměr pouze přes ŘPP',3,NULL,0,NULL),
  (10,10022,'Změna pracovního poměru pouze přes ŘPP',3,NULL,0,NULL),
  (11,11001,'Ubytovací poplatek',4,NULL,NULL,0),
  (11,11002,'Procento DPH',4,NULL,NULL,0),
  (11,11003,'Text1',1,NULL,NULL,NULL),
  (11,11004,'Text2',1,NULL,NULL,NULL),
  (12,12001,'Osoby',1,NULL,NULL,NULL),
  (12,12002,'Pracovní poměry',1,NULL,NULL,NULL),
  (12,12003,'Pracovní pozice',1,NULL,NULL,NULL),
  (13,13001,'FileStore: Server',1,NULL,NULL,NULL),
  (13,13002,'Helpdesk: Server',1,NULL,NULL,NULL),
  (13,13003,'Helpdesk: ID',1,NULL,NULL,NULL),
  (13,13004,'Helpdesk: Hash',1,NULL,NULL,NULL),
  (14,14001,'Adresa pro webové služby',1,NULL,NULL,NULL),
  (14,14002,'Adresa pro příjem e-podaní',1,NULL,NULL,NULL),
  (14,14003,'Testovací adresa pro příjem e-podaní',1,NULL,NULL,NULL),
  (14,14004,'Začátek jmen schémat ČSSZ',1,'http://schemas.cssz.cz/',NULL,NULL),
  (14,14005,'Jmenný prostor ISPV (%s je rok struktury)',1,NULL,NULL,NULL),
  (14,14006,'Jmenný prostor ISP',1,NULL,NULL,NULL),
  (14,14007,'Heslo souborů, které závody předávají ústředí',1,NULL,NULL,NULL), -- stored as secrets are
  (14,14008,'Jednotné hlášení: Uživatel brány',1,'XXXXXX',NULL,NULL),
  (14,14009,'Jednotné hlášení: Heslo brány',1,'975318',NULL,NULL),
  (14,14010,'Jednotné hlášení: Testovací variabilní symbol',1,NULL,NULL,NULL),
  (15,15001,'Kontrola síly hesel',3,NULL,0,NULL),
  (15,15002,'Minimální délka hesla',4,NULL,NULL,6),
  (15,15003,'Heslo musí obsahovat velké písmeno',3,NULL,0,NULL),
  (15,15004,'Heslo musí obsahovat číslici',3,NULL,0,NULL),
  (15,15005,'Heslo musí obsahovat speciální znak',3,NULL,0,NULL),
  (15,15006,'Doba platnosti hesla',4,NULL,NULL,0),
  (15,15101,'ComPort pro čtečku čipů',1,'COM1',NULL,NULL)
) S (grp,code,descr,valType,txt,flag,num)
GO
-- How shared captions show a value, unless somebody chooses otherwise: as it is.
INSERT INTO _FormatRepository (fryID,fryCode,fryType,fryLastUpdated) VALUES (REPLACE(NEWID(),'-',''),'PLAIN','PLAIN',GETDATE())
GO
-- Kinds of records that remember who made them and can have fields of an installation's own
INSERT INTO Entity (entID,entLangTextID) VALUES
  (3312,'E4B2A0517D3C4F6A9B1E000000003312'),(3313,'E4B2A0517D3C4F6A9B1E000000003313'),(3352,'E4B2A0517D3C4F6A9B1E000000003352')
GO
INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated) VALUES
  (99,1029,'E4B2A0517D3C4F6A9B1E000000003312','Osoba',GETDATE()),(99,1033,'E4B2A0517D3C4F6A9B1E000000003312','Person',GETDATE()),
  (99,1029,'E4B2A0517D3C4F6A9B1E000000003313','Pracovní poměr',GETDATE()),(99,1033,'E4B2A0517D3C4F6A9B1E000000003313','Employment',GETDATE()),
  (99,1029,'E4B2A0517D3C4F6A9B1E000000003352','Hospodářské středisko',GETDATE()),(99,1033,'E4B2A0517D3C4F6A9B1E000000003352','Cost centre',GETDATE())
GO
