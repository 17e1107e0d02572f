-- What a new company can write for banks, funds, insurers and accounting programs.

INSERT INTO eiFormats (eifSkupina, eifPodSkup, eifFormat, eifPopis, eifBankaD) VALUES
  ('PLATBY', 'HPU', 'ABO', 'ABO', NULL),
  ('PLATBY', 'HPU', 'MC_DP', 'MultiCash - tuzemské platby', NULL),
  ('PLATBY', 'HPU', 'CTB_LCY', 'CTB - tuzemské platby', NULL),
  ('PLATBY', 'HPU', 'GE_GE', 'GE - mzdy', '0600'),
  ('PLATBY', 'HPU', 'GEMINI', 'Gemini', NULL),
  ('PLATBY', 'HPU', 'CITIDIRECT', 'CitiDirect', '2600'),
  ('PLATBY', 'CS', 'CS_NF', 'Sběrný účet', '0800'),
  ('POJIST', 'PRISP', 'APF', 'Penzijní společnosti (CSV)', NULL),
  ('POJIST', 'PRISP', 'ZPCP', 'Životní pojištění', NULL),
  ('UCTO', 'UCT', 'AV20', 'AV20', NULL),
  ('UCTO', 'UCT', 'ZZSOFT', 'ZZSOFT', NULL),
  ('UCTO', 'UCT', 'ORSOFT', 'ORSOFT', NULL),
  ('UCTO', 'HPU', 'AV20_HPU', 'AV20', NULL),
  ('UCTO', 'HPU', 'ZZSOFT_HPU', 'ZZSOFT', NULL),
  ('ZDRPOJ', 'HOZ', 'HOZ_TXT', 'Textový soubor', NULL),
  ('ZDRPOJ', 'HOZ', 'HOZ_XML', 'XML', NULL),
  ('ZDRPOJ', 'HOZ', 'HOZ_XDP', 'Data pro formulář PDF', NULL),
  ('ZDRPOJ', 'PPZ', 'PPZ_TXT', 'Textový soubor', NULL),
  ('ZDRPOJ', 'PPZ', 'PPZ_XML', 'XML', NULL),
  ('ZDRPOJ', 'PPZ', 'PPZ_XDP', 'Data pro formulář PDF', NULL),
  ('CSSZ', 'PVPOJ', 'XML', 'Přehled o výši pojistného', NULL),
  ('CSSZ', 'RELDP', 'XML', 'Evidenční list důchodového pojištění', NULL),
  ('CSSZ', 'ONZ', 'XML', 'Oznámení o nástupu do zaměstnání', NULL),
  ('CSSZ', 'NEMPRI', 'XML', 'Příloha k žádosti o dávku', NULL),
  ('CSSZ', 'NEMPRI25', 'XML', 'Oznámení zaměstnavatele o dávce', NULL),
  ('CSSZ', 'HZUPN', 'XML', 'Hlášení o ukončení pracovní neschopnosti', NULL),
  ('CSSZ', 'OZUSPOJ', 'XML', 'Oznámení záměru uplatňovat slevu na pojistném', NULL),
  ('CSSZ', 'VPDPP', 'XML', 'Výkaz příjmů zaměstnanců na DPP', NULL),
  ('JMHZ', 'MESZEC', 'XML', 'Měsíční hlášení', NULL),
  ('JMHZ', 'REGZEC', 'XML', 'Registrace zaměstnance', NULL),
  ('JMHZ', 'PREZEC', 'XML', 'Předběžná registrace zaměstnance', NULL),
  ('EXPORT', 'VP2EMAIL', 'VPSEND', 'Výplatní pásky e-mailem', NULL)
GO
-- Savings banks of companies agree on no form: this query is a pattern.
INSERT INTO eiFormats (eifSkupina, eifPodSkup, eifFormat, eifPopis, eifSqlOri)
VALUES ('PODSPOR', 'PS', 'USER', 'Evidenční číslo a částka',
'SELECT ISNULL(vpaEvidCis1, '''') + '';'' + CONVERT(varchar(20), CONVERT(decimal(15, 2), vpaPen)) AS Veta1
FROM vpaVyplPaska INNER JOIN cisCisel ON cisId = vpaZpOdes_cisId AND cis_tcId = 340 AND cisNumKod IN (4, 5)
WHERE vpa_obdId = #OBDOBI# AND vpaPen <> 0
ORDER BY vpaEvidCis1, vpaId')
GO
UPDATE eiFormats SET eifSqlUsr = eifSqlOri WHERE eifFormat = 'USER'
GO

-- Requests that are kept as records and written as files
INSERT INTO XmlTemplateInfo (Popis, xmlRoot) VALUES ('Žádost o úhradu náhrady mzdy při akci pro děti a mládež', 'ZOUPNM')
GO
INSERT INTO eiFormats (eifSkupina, eifPodSkup, eifFormat, eifPopis) VALUES
  ('STATIS', 'ISPV', 'ISPV', 'Informační systém o průměrném výdělku'),
  ('STATIS', 'ISPMF', 'ISP', 'Informační systém o platech'),
  ('PODNIKZPR', 'PODNIKZPR', 'PODNIKZPR', 'Data závodů pro ústředí')
GO
