-- What reports share: their kinds, groups, orders and the parameters that they ask for.

INSERT INTO _ReportType (rptID,rptName) VALUES (1,'Výběr'),(2,'Filtr'),(3,'Text'),(4,'Excel'),(5,'Word'),(50,'Tabulka')
GO
INSERT INTO _LogType (lgtID) VALUES ('23F16ED45D1B40449641E509A430BAB1') -- reports that were printed
GO
INSERT INTO _RightObjects (rigID,rigParent_rigID,rig_obtID,rigSystem,rigLastUpdated)
VALUES ('F3DCF73B9DC5429EA1EBF408F0C59C41','FA6390FC5ACD428F99A7D3E7B256C282',2,1,GETDATE()),
  ('F0B668082B144AE4AF6482A1A8534E06','FA6390FC5ACD428F99A7D3E7B256C282',2,1,GETDATE())
GO
INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrLastUpdated) VALUES ('AA736EA763454ABD925A7CDC2A2FF32C','F0B668082B144AE4AF6482A1A8534E06',GETDATE())
GO
INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated) VALUES
  (2,1029,'F3DCF73B9DC5429EA1EBF408F0C59C41','Sestavy',GETDATE()),(2,1033,'F3DCF73B9DC5429EA1EBF408F0C59C41','Reports',GETDATE()),
  (2,1029,'F0B668082B144AE4AF6482A1A8534E06','Sešity bez zámku listů',GETDATE()),(2,1033,'F0B668082B144AE4AF6482A1A8534E06','Workbooks with unlocked sheets',GETDATE())
GO
INSERT INTO sesSkupiny (skId,skNazev) VALUES (10,'Personální sestavy'),(20,'Mzdové sestavy'),(50,'Centrální zpracování závodů')
GO
INSERT INTO sesRazeni (srId,srPopis,srRadit) VALUES
  (1,'Číslo pracovníka','idxCisloPrac'),
  (2,'Jméno','idxJmeno'),
  (3,'Hospodářské středisko, číslo pracovníka','idxHsCisloPrac'),
  (4,'Hospodářské středisko, jméno','idxHsJmeno'),
  (5,'Výplatní středisko, číslo pracovníka','idxVsCisloPrac'),
  (6,'Výplatní středisko, jméno','idxVsJmeno')
GO
INSERT INTO sesParametry (spId,spKod,spNazev,spTyp) VALUES
  (10,'DATUM_OD','Datum od','D'),
  (20,'DATUM_DO','Datum do','D'),
  (30,'DATUM','Datum','D'),
  (40,'OBDOBI_OD','Období od','O'),
  (41,'ROK_OD','Rok od','N'),
  (50,'OBDOBI_DO','Období do','O'),
  (51,'ROK_DO','Rok do','N'),
  (60,'OBDOBI','Období','O'),
  (61,'ROK','Rok','U'),
  (70,'P70','Řazení','R'),
  (80,'DETAIL','Podrobně','L'),
  (90,'FILTER','Výběr osob','L'),
  (91,'P91','Výběr středisek','L'),
  (100,'P100','Levý okraj v mm','N'), -- of pre-printed forms
  (110,'P110','Horní okraj v mm','N'),
  (120,'P120','Výška stránky v mm','N'),
  (130,'P130','Stránkovat','L'),
  (170,'P170','Vyplácet bankovky 5000 Kč','L'),
  (171,'P171','Vyplácet bankovky 2000 Kč','L'),
  (175,'P175','Stokorun v každé obálce','N'),
  (200,'PRO_UP','Pro úřad práce','L'),
  (230,'P230','Jen hrubé závady','L'),
  (240,'KONT_OSOBA','Kontaktní osoba','Z'),
  (250,'P250','Počet','N'),
  (-1,'POCRAD','Řádků na listu','N')
GO
-- The same parameters as the panel of reports asks for them. Lists are queries.
INSERT INTO _SqlCommands (sqcID,sqcList,sqcCommand,sqcKeyField,sqcListFields) VALUES
  ('6A1B6A2F0D3C4E0B9A57C1E2D3F40501',1,'SELECT obdId, RIGHT(obdId,2)+'' / ''+LEFT(obdId,4) AS Obdobi FROM cisObdobi ORDER BY obdId DESC','obdId','Obdobi'),
  ('6A1B6A2F0D3C4E0B9A57C1E2D3F40502',1,'SELECT obdId FROM cisObdobi WHERE obdAktualni=1',NULL,NULL),
  ('6A1B6A2F0D3C4E0B9A57C1E2D3F40503',1,'SELECT rokId, rokText FROM cisRok WHERE rokUzavreno=1 ORDER BY rokId DESC','rokId','rokText'),
  ('6A1B6A2F0D3C4E0B9A57C1E2D3F40504',1,'SELECT srId, srPopis FROM sesRazeni INNER JOIN sesRepRazeni ON ses_srId=srId INNER JOIN _Forms ON COALESCE(frmExtInfo,frmName)=ses_repId INNER JOIN _Reports ON rep_frmID=frmID WHERE repID=#RepID# ORDER BY srId','srId','srPopis'),
  ('6A1B6A2F0D3C4E0B9A57C1E2D3F40505',1,'SELECT kdoId, kdoInternalName FROM kdOsoba WHERE kdoKontOsoba=1 ORDER BY kdoInternalName','kdoId','kdoInternalName')
GO
INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated)
SELECT 24,language,'6A1B6A2F0D3C4E0B9A57C1E2D3F4050'+id,name,GETDATE() FROM (VALUES
  ('1',1029,'Období'),('1',1033,'Periods'),('2',1029,'Aktuální období'),('2',1033,'Current period'),('3',1029,'Uzavřené roky'),('3',1033,'Closed years'),
  ('4',1029,'Řazení sestavy'),('4',1033,'Orders of a report'),('5',1029,'Kontaktní osoby'),('5',1033,'Contact persons')) T (id,language,name)
GO
INSERT INTO _DataSetParams (dspID,dspCode,dspType,dspAsk,dsp_sqcID,dspDV_sqcID,dspDefValue,dspLastUpdated)
SELECT REPLACE(NEWID(),'-',''),spKod,
  CASE spTyp WHEN 'D' THEN 4 WHEN 'L' THEN 3 WHEN 'N' THEN 2 WHEN 'O' THEN 5 WHEN 'U' THEN 5 WHEN 'R' THEN 5 WHEN 'Z' THEN 5 ELSE 1 END,0,
  CASE spTyp WHEN 'O' THEN '6A1B6A2F0D3C4E0B9A57C1E2D3F40501' WHEN 'U' THEN '6A1B6A2F0D3C4E0B9A57C1E2D3F40503'
    WHEN 'R' THEN '6A1B6A2F0D3C4E0B9A57C1E2D3F40504' WHEN 'Z' THEN '6A1B6A2F0D3C4E0B9A57C1E2D3F40505' END,
  CASE spTyp WHEN 'O' THEN '6A1B6A2F0D3C4E0B9A57C1E2D3F40502' END,CASE spTyp WHEN 'L' THEN '0' END,GETDATE()
FROM sesParametry
GO
INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLastUpdated)
SELECT 25,lngID,dspID,spNazev,GETDATE() FROM _DataSetParams INNER JOIN sesParametry ON spKod = dspCode, _Language
GO
