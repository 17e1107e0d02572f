-- What the screens of persons and employments choose from. An entry's cisId is its list's number x 100 plus its numeric code.

INSERT INTO sysTypCis (tcId, tcNazev, tcDruh) VALUES
  (130, 'Rodinný stav', 1),
  (132, 'Vztah k osobě', 1),
  (180, 'Způsoby ukončení pracovního poměru', 1),
  (190, 'Vzdělání', 1),
  (270, 'Národnost', 1),
  (380, 'Funkce', 1),
  (442, 'Důvody slevy na pojistném', 1),
  (1012, 'Důvody ukončení pracovního poměru', 1)
GO
SET IDENTITY_INSERT cisCisel ON
GO
INSERT INTO cisCisel (cisId, cis_tcId, cisNumKod, cisKod, cisPopis, cisPouzit, cisPristup, cisObdobiOd, cisObdobiDo)
SELECT list * 100 + num, list, num, ISNULL(code, CONVERT(varchar(20), num)), name, 1, 1, 200001, 210001 FROM (VALUES
  (130, 1, NULL, 'svobodný/á'),
  (130, 2, NULL, 'ženatý/vdaná'),
  (130, 3, NULL, 'rozvedený/á'),
  (130, 4, NULL, 'ovdovělý/á'),
  (130, 5, NULL, 'v partnerství'),

  (132, 1, NULL, 'dítě'),

  (140, 10, NULL, 'pozice bez pracovního poměru'),
  (160, 14, NULL, 'agenturní a spolupracující osoby'),

  (180, 1, NULL, 'dohoda'),
  (180, 2, NULL, 'výpověď zaměstnance'),
  (180, 3, NULL, 'výpověď zaměstnavatele'),
  (180, 4, NULL, 'okamžité zrušení zaměstnancem'),
  (180, 5, NULL, 'okamžité zrušení zaměstnavatelem'),
  (180, 6, NULL, 'zrušení ve zkušební době'),
  (180, 7, NULL, 'uplynutí sjednané doby'),
  (180, 8, NULL, 'úmrtí'),

  (190, 1, 'A', 'bez vzdělání'),
  (190, 2, 'B', 'neúplné základní vzdělání'),
  (190, 3, 'C', 'základní vzdělání'),
  (190, 4, 'D', 'nižší střední vzdělání'),
  (190, 5, 'E', 'nižší střední odborné vzdělání'),
  (190, 6, 'H', 'střední odborné vzdělání s výučním listem'),
  (190, 7, 'J', 'střední vzdělání bez maturity i výučního listu'),
  (190, 8, 'K', 'úplné střední všeobecné vzdělání'),
  (190, 9, 'L', 'úplné střední odborné vzdělání s vyučením i maturitou'),
  (190, 10, 'M', 'úplné střední odborné vzdělání s maturitou'),
  (190, 11, 'N', 'vyšší odborné vzdělání'),
  (190, 12, 'P', 'vyšší odborné vzdělání v konzervatoři'),
  (190, 13, 'R', 'vysokoškolské bakalářské vzdělání'),
  (190, 14, 'T', 'vysokoškolské magisterské vzdělání'),
  (190, 15, 'V', 'vysokoškolské doktorské vzdělání'),

  (270, 1, NULL, 'česká'),
  (270, 2, NULL, 'moravská'),
  (270, 3, NULL, 'slezská'),
  (270, 4, NULL, 'slovenská'),
  (270, 5, NULL, 'polská'),
  (270, 6, NULL, 'německá'),
  (270, 7, NULL, 'romská'),
  (270, 8, NULL, 'ukrajinská'),
  (270, 9, NULL, 'vietnamská'),
  (270, 99, NULL, 'jiná'),

  (380, 1, NULL, 'ředitel'),
  (380, 2, NULL, 'vedoucí útvaru'),
  (380, 3, NULL, 'mistr'),

  (442, 1, 'A', 'starší 55 let'),
  (442, 2, 'B', 'pečuje o dítě mladší 10 let'),
  (442, 3, 'C', 'pečuje o závislou osobu'),
  (442, 4, 'D', 'studuje'),
  (442, 5, 'E', 'rekvalifikoval se'),
  (442, 6, 'F', 'osoba se zdravotním postižením'),
  (442, 7, 'G', 'mladší 21 let'),

  (1012, 1, NULL, 'organizační důvody'),
  (1012, 2, NULL, 'zdravotní důvody'),
  (1012, 3, NULL, 'nesplnění předpokladů'),
  (1012, 4, NULL, 'porušení povinností'),
  (1012, 5, NULL, 'odchod do důchodu'),
  (1012, 9, NULL, 'bez udání důvodu')
) C (list, num, code, name)
GO
SET IDENTITY_INSERT cisCisel OFF
GO
INSERT INTO cisIcse (icseKod, icseNazev) VALUES
  (1111, 'zaměstnanci na dobu neurčitou'),
  (1112, 'zaměstnanci na dobu určitou'),
  (1211, 'zaměstnanci na dohodu o pracovní činnosti'),
  (1212, 'zaměstnanci na dohodu o provedení práce'),
  (1410, 'společníci a jednatelé')
GO
INSERT INTO pPersonStatus (ppsId, ppsCode, ppsName) VALUES
  (4, 'D', 'pracovník na dohodu'), (5, 'A', 'agenturní pracovník'), (6, 'S', 'spolupracující osoba')
GO
INSERT INTO sysTypSubj (tsId, tsNazev) VALUES (1004, 'Agentura práce')
GO
