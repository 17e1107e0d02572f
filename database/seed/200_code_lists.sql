-- Code lists. An entry's cisId is its list's number x 100 plus its numeric code. Kinds: 0 internal, 1 system, 2 users add entries.

INSERT INTO sysTypCis (tcId, tcNazev, tcDruh) VALUES
  (1, 'Klasifikace', 0),
  (10, 'Volby parametrů', 0),
  (100, 'Kategorie pracovníků', 1),
  (110, 'Způsoby odměňování', 1),
  (120, 'Fondy', 1),
  (130, 'Rodinný stav', 1),
  (132, 'Vztah k osobě', 1),
  (140, 'Druhy pracovních poměrů', 1),
  (150, 'Doba trvání pracovního poměru', 1),
  (160, 'Zvláštní skupiny pracovníků', 1),
  (170, 'Evidenční stavy', 1),
  (171, 'Ukončení evidenčního stavu', 1),
  (180, 'Způsoby ukončení pracovního poměru', 1),
  (190, 'Vzdělání', 1),
  (200, 'Druhy důchodů', 1),
  (220, 'Změněná pracovní schopnost', 1),
  (240, 'Vztah k plátci daně', 1),
  (250, 'Změny zdravotní pojišťovny', 1),
  (260, 'Typy kolektivní smlouvy', 1),
  (270, 'Národnost', 1),
  (280, 'Způsoby výpočtu', 1),
  (290, 'Rozpočítání v účetnictví', 1),
  (300, 'Slevy na dani', 1),
  (310, 'Druhy příjemců plateb', 1),
  (320, 'Vazba na účetní systém', 1),
  (340, 'Způsoby odeslání', 1),
  (350, 'Způsoby výpočtu srážek a příspěvků', 2),
  (360, 'Druhy plateb', 1),
  (370, 'Směnnost', 1),
  (380, 'Funkce', 2),
  (390, 'Rozvržení pracovní doby', 1),
  (400, 'Výpočet příspěvku odborům', 1),
  (410, 'Zdravotní pojištění', 1),
  (415, 'Sociální pojištění', 1),
  (431, 'Druhy činnosti pro sociální pojištění', 1),
  (442, 'Důvody slevy na pojistném', 1),
  (500, 'Finanční úřady', 1),
  (501, 'Krajské pobočky úřadu práce', 1),
  (502, 'Specifické právní skutečnosti zaměstnavatele', 1),
  (1012, 'Důvody ukončení pracovního poměru', 1),
  (1022, 'Doklady a průkazy', 1)
GO
SET IDENTITY_INSERT cisCisel ON
GO
INSERT INTO cisCisel (cisId, cis_tcId, cisNumKod, cisKod, cisNumVal, cisPopis, cisPouzit, cisPristup, cisObdobiOd, cisObdobiDo)
SELECT list * 100 + num, list, num, COALESCE(code, CONVERT(varchar(20), num)), val, name, 1, 1, 200001, 210001 FROM (VALUES
  (10, 1, 'A', NULL, 'ano'),
  (10, 2, 'N', NULL, 'ne'),
  (10, 3, 'H', NULL, 'podle hodin'),
  (10, 4, 'D', NULL, 'podle dnů'),
  (10, 5, 'E', NULL, 'podle pracovních dnů'),

  (100, 1, NULL, 1, 'dělník přímý'),
  (100, 2, NULL, 2, 'dělník režijní'),
  (100, 6, NULL, 6, 'technickohospodářský pracovník'),
  (100, 9, NULL, 9, 'vedoucí pracovník'),

  -- Tens: 1 piece work, 2 of a group, 3 and 4 the same with a shift part, 5 hourly, 6 and 7 monthly, 8 other, 9 by average
  (110, 10, NULL, NULL, 'úkolová mzda'),
  (110, 11, NULL, NULL, 'úkolová mzda s prémií'),
  (110, 12, NULL, NULL, 'úkolová mzda s prémií a stupnicí'),
  (110, 13, NULL, NULL, 'úkolová mzda s prémií podle stupnice'),
  (110, 14, NULL, NULL, 'úkolová mzda s prémií z tarifu'),
  (110, 16, NULL, NULL, 'úkolová mzda s prémií za hodinu'),
  (110, 17, NULL, NULL, 'úkolová mzda s prémií a stupnicí za hodinu'),
  (110, 18, NULL, NULL, 'úkolová mzda s prémií z tarifu a stupnicí za hodinu'),
  (110, 20, NULL, NULL, 'kolektivní úkolová mzda'),
  (110, 21, NULL, NULL, 'kolektivní úkolová mzda s prémií'),
  (110, 22, NULL, NULL, 'kolektivní úkolová mzda s prémií a stupnicí'),
  (110, 26, NULL, NULL, 'kolektivní úkolová mzda s prémií za hodinu'),
  (110, 27, NULL, NULL, 'kolektivní úkolová mzda s prémií a stupnicí za hodinu'),
  (110, 30, NULL, NULL, 'úkolová mzda se směnovou částí'),
  (110, 31, NULL, NULL, 'úkolová mzda se směnovou částí, prémie bez ní'),
  (110, 32, NULL, NULL, 'úkolová mzda se směnovou částí, prémie a stupnice bez ní'),
  (110, 33, NULL, NULL, 'úkolová mzda se směnovou částí, prémie z celku'),
  (110, 34, NULL, NULL, 'úkolová mzda se směnovou částí, prémie a stupnice z celku'),
  (110, 40, NULL, NULL, 'kolektivní úkolová mzda se směnovou částí'),
  (110, 41, NULL, NULL, 'kolektivní úkolová mzda se směnovou částí, prémie bez ní'),
  (110, 42, NULL, NULL, 'kolektivní úkolová mzda se směnovou částí, prémie a stupnice bez ní'),
  (110, 43, NULL, NULL, 'kolektivní úkolová mzda se směnovou částí, prémie z celku'),
  (110, 44, NULL, NULL, 'kolektivní úkolová mzda se směnovou částí, prémie a stupnice z celku'),
  (110, 50, NULL, NULL, 'hodinová mzda'),
  (110, 51, NULL, NULL, 'hodinová mzda s prémií'),
  (110, 52, NULL, NULL, 'hodinová mzda s prémií profese'),
  (110, 53, NULL, NULL, 'hodinová mzda s prémií a stupnicí'),
  (110, 54, NULL, NULL, 'hodinová mzda se stálou prémií i z přesčasů'),
  (110, 55, NULL, NULL, 'hodinová mzda se stálou prémií bez přesčasů'),
  (110, 56, NULL, NULL, 'hodinová mzda s prémií profese za hodinu'),
  (110, 57, NULL, NULL, 'hodinová mzda s prémií a stupnicí za hodinu'),
  (110, 60, NULL, NULL, 'měsíční mzda'),
  (110, 61, NULL, NULL, 'měsíční mzda s prémií'),
  (110, 62, NULL, NULL, 'měsíční mzda se stálou prémií i z přesčasů'),
  (110, 65, NULL, NULL, 'měsíční mzda se stálou prémií bez přesčasů'),
  (110, 66, NULL, NULL, 'měsíční mzda s prémií za hodinu'),
  (110, 67, NULL, NULL, 'měsíční mzda, svátky nejméně průměrem'),
  (110, 70, NULL, NULL, 'měsíční plat'),
  (110, 71, NULL, NULL, 'měsíční plat s prémií'),
  (110, 72, NULL, NULL, 'měsíční plat se stálou prémií i z přesčasů'),
  (110, 75, NULL, NULL, 'měsíční plat se stálou prémií bez přesčasů'),
  (110, 76, NULL, NULL, 'měsíční plat s prémií za hodinu'),
  (110, 77, NULL, NULL, 'měsíční plat, svátky nejméně průměrem'),
  (110, 80, NULL, NULL, 'bez základní mzdy'),
  (110, 85, NULL, NULL, 'hodinová odměna'),
  (110, 87, NULL, NULL, 'měsíční odměna, svátky nejméně průměrem'),
  (110, 90, NULL, NULL, 'odměňování průměrem'),

  (120, 1, NULL, NULL, 'mzdové prostředky'),
  (120, 2, NULL, NULL, 'ostatní osobní náklady'),
  (120, 3, NULL, NULL, 'ostatní osobní náklady - dohody'),
  (120, 4, NULL, NULL, 'mimo fondy'),

  (130, 1, NULL, NULL, 'svobodný/á'),
  (130, 2, NULL, NULL, 'ženatý/vdaná'),
  (130, 3, NULL, NULL, 'rozvedený/á'),
  (130, 4, NULL, NULL, 'ovdovělý/á'),
  (130, 5, NULL, NULL, 'v partnerství'),

  (132, 1, 'D', NULL, 'dítě'),
  (132, 2, 'M', NULL, 'manžel, manželka'),
  (132, 3, 'P', NULL, 'partner, partnerka'),
  (132, 4, 'R', NULL, 'rodič'),
  (132, 5, 'J', NULL, 'jiná osoba v domácnosti'),

  (140, 1, NULL, NULL, 'hlavní pracovní poměr'),
  (140, 2, NULL, NULL, 'vedlejší pracovní poměr'),
  (140, 3, NULL, NULL, 'člen statutárního orgánu'),
  (140, 5, NULL, NULL, 'společník, jednatel'),
  (140, 6, 'DPČ', NULL, 'dohoda o pracovní činnosti'),
  (140, 7, 'DPP', NULL, 'dohoda o provedení práce'),
  (140, 8, NULL, NULL, 'žák, student na praxi'),
  (140, 10, NULL, NULL, 'pozice bez pracovního poměru'),
  (140, 90, NULL, NULL, 'bez výpočtu mzdy'),

  (150, 1, NULL, NULL, 'na dobu neurčitou'),
  (150, 2, NULL, NULL, 'na dobu určitou'),

  -- Ordinary employees have none.
  (160, 1, NULL, NULL, 'osoby ve výkonu trestu'),
  (160, 2, NULL, NULL, 'domáčtí zaměstnanci'),
  (160, 3, NULL, NULL, 'studenti vysokých škol'),
  (160, 4, NULL, NULL, 'studenti středních škol'),
  (160, 5, NULL, NULL, 'žáci na praxi'),
  (160, 6, NULL, NULL, 'učni'),
  (160, 7, NULL, NULL, 'členové orgánů'),
  (160, 8, NULL, NULL, 'ostatní osoby'),
  (160, 14, NULL, NULL, 'agenturní a spolupracující osoby'),

  (170, 10, NULL, NULL, 'vojenské cvičení'),
  (170, 11, NULL, NULL, 'vojenská služba'),
  (170, 21, NULL, NULL, 'mateřská dovolená'),
  (170, 22, NULL, NULL, 'rodičovská dovolená'),
  (170, 41, NULL, NULL, 'uvolnění k výkonu funkce'),
  (170, 42, NULL, NULL, 'uvolnění pro studium'),
  (170, 43, NULL, NULL, 'dlouhodobé uvolnění'),
  (170, 48, NULL, NULL, 'vazba, výkon trestu'),
  (170, 50, NULL, NULL, 'neplacené volno'),
  (170, 51, NULL, NULL, 'neplacené volno bez pojištění'),
  (170, 60, NULL, NULL, 'neomluvená nepřítomnost'),

  (171, 95, NULL, NULL, 'ukončený pracovní poměr'),

  (180, 1, NULL, NULL, 'dohoda'),
  (180, 2, NULL, NULL, 'výpověď zaměstnance'),
  (180, 3, NULL, NULL, 'výpověď zaměstnavatele'),
  (180, 4, NULL, NULL, 'okamžité zrušení zaměstnancem'),
  (180, 5, NULL, NULL, 'okamžité zrušení zaměstnavatelem'),
  (180, 6, NULL, NULL, 'zrušení ve zkušební době'),
  (180, 7, NULL, NULL, 'uplynutí sjednané doby'),
  (180, 8, NULL, NULL, 'úmrtí'),

  (190, 1, 'A', NULL, 'bez vzdělání'),
  (190, 2, 'B', NULL, 'neúplné základní vzdělání'),
  (190, 3, 'C', NULL, 'základní vzdělání'),
  (190, 4, 'D', NULL, 'nižší střední vzdělání'),
  (190, 5, 'E', NULL, 'nižší střední odborné vzdělání'),
  (190, 6, 'H', NULL, 'střední odborné vzdělání s výučním listem'),
  (190, 7, 'J', NULL, 'střední vzdělání bez maturity i výučního listu'),
  (190, 8, 'K', NULL, 'úplné střední všeobecné vzdělání'),
  (190, 9, 'L', NULL, 'úplné střední odborné vzdělání s vyučením i maturitou'),
  (190, 10, 'M', NULL, 'úplné střední odborné vzdělání s maturitou'),
  (190, 11, 'N', NULL, 'vyšší odborné vzdělání'),
  (190, 12, 'P', NULL, 'vyšší odborné vzdělání v konzervatoři'),
  (190, 13, 'R', NULL, 'vysokoškolské bakalářské vzdělání'),
  (190, 14, 'T', NULL, 'vysokoškolské magisterské vzdělání'),
  (190, 15, 'V', NULL, 'vysokoškolské doktorské vzdělání'),
  (190, 99, 'Z', NULL, 'nerelevantní'),

  (200, 11, NULL, NULL, 'invalidní důchod prvního stupně'),
  (200, 12, NULL, NULL, 'invalidní důchod druhého stupně'),
  (200, 13, NULL, NULL, 'starobní důchod'),
  (200, 23, NULL, NULL, 'předčasný starobní důchod'),
  (200, 31, NULL, NULL, 'vdovský důchod'),
  (200, 32, NULL, NULL, 'vdovecký důchod'),
  (200, 33, NULL, NULL, 'sirotčí důchod'),
  (200, 43, NULL, NULL, 'invalidní důchod třetího stupně'),

  (220, 1, NULL, NULL, 'osoba zdravotně znevýhodněná'),
  (220, 2, NULL, NULL, 'osoba se zdravotním postižením'),
  (220, 3, NULL, NULL, 'držitel průkazu ZTP/P'),

  (240, 0, NULL, NULL, 'bez daně'),
  (240, 1, NULL, NULL, 'první plátce, podepsané prohlášení'),
  (240, 2, NULL, NULL, 'daňový nerezident s prohlášením'),
  (240, 3, NULL, NULL, 'další plátce, bez prohlášení'),
  (240, 4, NULL, NULL, 'prohlášení, bez základní slevy'),
  (240, 5, NULL, NULL, 'prohlášení, jen základní sleva'),
  (240, 6, NULL, NULL, 'prohlášení, slevy uplatní ročně'),
  (240, 7, NULL, NULL, 'daňový nerezident bez prohlášení'),

  -- cisNumVal: 1 registers, 2 deregisters
  (250, 1, 'P', 1, 'přihláška při nástupu'),
  (250, 2, 'A', 1, 'přihláška při změně pojišťovny'),
  (250, 3, 'E', 1, 'přihláška občana Evropské unie'),
  (250, 4, 'C', 1, 'přihláška cizince'),
  (250, 5, 'Q', 2, 'odhláška při změně pojišťovny'),
  (250, 6, 'O', 2, 'odhláška při skončení'),

  (270, 1, NULL, NULL, 'česká'),
  (270, 2, NULL, NULL, 'moravská'),
  (270, 3, NULL, NULL, 'slezská'),
  (270, 4, NULL, NULL, 'slovenská'),
  (270, 5, NULL, NULL, 'polská'),
  (270, 6, NULL, NULL, 'německá'),
  (270, 7, NULL, NULL, 'romská'),
  (270, 8, NULL, NULL, 'ukrajinská'),
  (270, 9, NULL, NULL, 'vietnamská'),
  (270, 99, NULL, NULL, 'jiná'),

  (280, 1, NULL, NULL, '% z průměrného výdělku'),
  (280, 2, NULL, NULL, 'sazba profese'),
  (280, 3, NULL, NULL, '% z tarifu'),
  (280, 4, NULL, NULL, 'průměr nebo sazba profese, co je vyšší'),
  (280, 5, NULL, NULL, 'pevná sazba v Kč'),

  (290, 0, NULL, NULL, 'nerozpočítávat'),
  (290, 1, NULL, NULL, 'za rok'),
  (290, 2, NULL, NULL, 'za pololetí'),

  (300, 1, NULL, NULL, 'sleva na poplatníka'),
  (300, 2, NULL, NULL, 'invalidita prvního nebo druhého stupně'),
  (300, 3, NULL, NULL, 'invalidita třetího stupně'),
  (300, 4, NULL, NULL, 'držitel průkazu ZTP/P'),
  (300, 5, NULL, NULL, 'student'),
  (300, 11, 'D1', NULL, 'vyživované dítě'),

  (310, 0, 'S', NULL, 'správa sociálního zabezpečení'),
  (310, 10, 'S', NULL, 'penzijní společnosti a pojišťovny'),
  (310, 20, 'S', NULL, 'sběrná banka'),
  (310, 50, 'S', NULL, 'ostatní příjemci'),
  (310, 99, 'S', NULL, 'úschova srážek'),

  (340, 1, NULL, NULL, 'v hotovosti'),
  (340, 2, NULL, NULL, 'složenkou na adresu'),
  (340, 3, NULL, NULL, 'na účet'),
  (340, 4, NULL, NULL, 'do podnikové spořitelny'),
  (340, 5, NULL, NULL, 'zbytek do podnikové spořitelny'),

  -- cisKod says for which wage codes: P contributions to pensions, Z 8132, E insolvencies
  (350, 1, 'P', NULL, 'pevná částka'),
  (350, 5, 'Z', NULL, 'pevná částka a jednorázová částka'),
  (350, 7, 'E', NULL, 'zákonná splátka'),
  (350, 8, 'E', NULL, 'snížená splátka'),
  (350, 9, 'E', NULL, 'celá mzda'),

  -- Below 100 to offices, from 101 to pension funds and insurers, from 201 through the collecting bank
  (360, 0, 'S', NULL, 'sociální pojištění'),
  (360, 11, 'S', NULL, 'záloha na daň z příjmů'),
  (360, 12, 'S', NULL, 'srážková daň'),
  (360, 20, 'S', NULL, 'důchodové spoření'),
  (360, 80, 'S', NULL, 'zákonné pojištění odpovědnosti'),
  (360, 101, 'S', NULL, 'příspěvek zaměstnance'),
  (360, 102, 'S', NULL, 'příspěvek zaměstnavatele'),
  (360, 103, 'S', NULL, 'příspěvek třetí osoby'),
  (360, 201, 'S', NULL, 'hromadná platba'),
  (360, 202, 'S', NULL, 'poplatky za hromadnou platbu'),

  (370, 1, NULL, NULL, 'jednosměnný provoz'),
  (370, 2, NULL, NULL, 'dvousměnný provoz'),
  (370, 3, NULL, NULL, 'třísměnný provoz'),
  (370, 4, NULL, NULL, 'nepřetržitý provoz'),

  (380, 1, NULL, NULL, 'ředitel'),
  (380, 2, NULL, NULL, 'vedoucí útvaru'),
  (380, 3, NULL, NULL, 'mistr'),

  (390, 1, NULL, NULL, 'rovnoměrně v jedné směně'),
  (390, 2, NULL, NULL, 'rovnoměrně na směny'),
  (390, 3, NULL, NULL, 'nerovnoměrně'),

  (400, 1, NULL, NULL, '1 % z čistého příjmu'),
  (400, 2, NULL, NULL, '0,8 % z hrubého příjmu'),
  (400, 3, NULL, NULL, '0,35 % z čistého příjmu, nejméně 54 Kč'),

  (410, 1, NULL, NULL, 'nejméně z minimální mzdy'),
  (410, 2, NULL, NULL, 'plátcem pojistného je i stát'),
  (410, 3, NULL, NULL, 'ze skutečného příjmu, bez minima'),
  (410, 9, NULL, NULL, 'nepojištěn'),

  (415, 1, NULL, NULL, 'pojištěn'),
  (415, 3, NULL, NULL, 'pracující důchodce'),
  (415, 9, NULL, NULL, 'nepojištěn'),

  (431, 1, '1', NULL, 'pracovní poměr'),
  (431, 6, 'A', NULL, 'dohoda o pracovní činnosti'),
  (431, 7, 'T', NULL, 'dohoda o provedení práce'),
  (431, 8, 'N', NULL, 'člen statutárního orgánu, jednatel'),

  (442, 1, 'A', NULL, 'starší 55 let'),
  (442, 2, 'B', NULL, 'pečuje o dítě mladší 10 let'),
  (442, 3, 'C', NULL, 'pečuje o závislou osobu'),
  (442, 4, 'D', NULL, 'studuje'),
  (442, 5, 'E', NULL, 'rekvalifikoval se'),
  (442, 6, 'F', NULL, 'osoba se zdravotním postižením'),
  (442, 7, 'G', NULL, 'mladší 21 let'),

  (500, 2000, NULL, NULL, 'Finanční úřad pro hlavní město Prahu'),
  (500, 2100, NULL, NULL, 'Finanční úřad pro Středočeský kraj'),
  (500, 2200, NULL, NULL, 'Finanční úřad pro Jihočeský kraj'),
  (500, 2300, NULL, NULL, 'Finanční úřad pro Plzeňský kraj'),
  (500, 2400, NULL, NULL, 'Finanční úřad pro Karlovarský kraj'),
  (500, 2500, NULL, NULL, 'Finanční úřad pro Ústecký kraj'),
  (500, 2600, NULL, NULL, 'Finanční úřad pro Liberecký kraj'),
  (500, 2700, NULL, NULL, 'Finanční úřad pro Královéhradecký kraj'),
  (500, 2800, NULL, NULL, 'Finanční úřad pro Pardubický kraj'),
  (500, 2900, NULL, NULL, 'Finanční úřad pro Kraj Vysočina'),
  (500, 3000, NULL, NULL, 'Finanční úřad pro Jihomoravský kraj'),
  (500, 3100, NULL, NULL, 'Finanční úřad pro Olomoucký kraj'),
  (500, 3200, NULL, NULL, 'Finanční úřad pro Moravskoslezský kraj'),
  (500, 3300, NULL, NULL, 'Finanční úřad pro Zlínský kraj'),
  (500, 4000, NULL, NULL, 'Specializovaný finanční úřad'),

  -- Check: the numbers
  (501, 1, NULL, NULL, 'Krajská pobočka pro hlavní město Prahu'),
  (501, 2, NULL, NULL, 'Krajská pobočka v Příbrami'),
  (501, 3, NULL, NULL, 'Krajská pobočka v Českých Budějovicích'),
  (501, 4, NULL, NULL, 'Krajská pobočka v Plzni'),
  (501, 5, NULL, NULL, 'Krajská pobočka v Karlových Varech'),
  (501, 6, NULL, NULL, 'Krajská pobočka v Ústí nad Labem'),
  (501, 7, NULL, NULL, 'Krajská pobočka v Liberci'),
  (501, 8, NULL, NULL, 'Krajská pobočka v Hradci Králové'),
  (501, 9, NULL, NULL, 'Krajská pobočka v Pardubicích'),
  (501, 10, NULL, NULL, 'Krajská pobočka v Jihlavě'),
  (501, 11, NULL, NULL, 'Krajská pobočka v Brně'),
  (501, 12, NULL, NULL, 'Krajská pobočka v Olomouci'),
  (501, 13, NULL, NULL, 'Krajská pobočka ve Zlíně'),
  (501, 14, NULL, NULL, 'Krajská pobočka v Ostravě'),

  -- Check
  (502, 1, NULL, NULL, 'vstup do likvidace'),
  (502, 2, NULL, NULL, 'úpadek'),
  (502, 3, NULL, NULL, 'zánik s právním nástupcem'),
  (502, 4, NULL, NULL, 'zánik bez právního nástupce'),

  (1012, 1, NULL, NULL, 'organizační důvody'),
  (1012, 2, NULL, NULL, 'zdravotní důvody'),
  (1012, 3, NULL, NULL, 'nesplnění předpokladů'),
  (1012, 4, NULL, NULL, 'porušení povinností'),
  (1012, 5, NULL, NULL, 'odchod do důchodu'),
  (1012, 9, NULL, NULL, 'bez udání důvodu'),

  (1022, 1, 'OP', NULL, 'občanský průkaz'),
  (1022, 2, 'CP', NULL, 'cestovní pas'),
  (1022, 3, 'RP', NULL, 'řidičský průkaz'),
  (1022, 4, 'PP', NULL, 'povolení k pobytu'),
  (1022, 5, 'PT', NULL, 'průkaz zaměstnance'),
  (1022, 9, 'JD', NULL, 'jiný doklad')
) C (list, num, code, val, name)
GO
-- What an item of the accounting interface belongs to (S) and where its value comes from (H): both are numbered from 0.
INSERT INTO cisCisel (cisId, cis_tcId, cisNumKod, cisKod, cisPopis, cisPouzit, cisPristup, cisObdobiOd, cisObdobiDo)
SELECT 32050 + id, 320, num, code, name, 1, 0, 200001, 210001 FROM (VALUES
  (0, 0, 'S', 'obě strany'),
  (1, 1, 'S', 'Má dáti'),
  (2, 2, 'S', 'Dal'),
  (9, 9, 'S', 'záhlaví'),
  (10, 0, 'H', 'příznak'),
  (11, 1, 'H', 'sloupec'),
  (12, 2, 'H', 'konstanta'),
  (13, 3, 'H', 'zvláštní hodnota')
) I (id, num, code, name)
GO
-- The percentage stands in cisNumVal.
INSERT INTO cisCisel (cisId, cis_tcId, cisNumKod, cisKod, cisNumVal, cisPopis, cisPouzit, cisPristup, cisObdobiOd, cisObdobiDo)
SELECT 35020 + num, 350, 2, 'PU', num, CONVERT(varchar(20), num) + '% z vyměřovacího základu', 1, 2, 200001, 210001
FROM (VALUES (1), (2), (3), (4), (5)) P (num)
GO
-- The types that the monthly employer report knows. Check.
INSERT INTO cisCisel (cisId, cis_tcId, cisNumKod, cisKod, cisPopis, cisPouzit, cisPristup, cisObdobiOd, cisObdobiDo)
SELECT 26000 + num, 260, num, CONVERT(varchar(20), num), name, 1, 1, 202601, 210001
FROM (VALUES (0, 'bez kolektivní smlouvy'), (1, 'podniková'), (2, 'vyššího stupně'), (3, 'podniková i vyššího stupně')) K (num, name)
GO
-- Lists with columns of their own: cisNumKod is what the program knows them by. Users add to those with cisPristup 2.
INSERT INTO cisCisel (cisId, cis_tcId, cisNumKod, cisPopis, cisPouzit, cisPristup, cisObdobiOd, cisObdobiDo)
SELECT 100 + num, 1, num, name, 1, access, 200001, 210001 FROM (VALUES
  (1, 2, 'Banky'),
  (2, 2, 'Zaměstnání (CZ-ISCO)'),
  (3, 2, 'Postavení v zaměstnání (CZ-ICSE)'),
  (4, 2, 'Pracovníci ve školství'),
  (5, 2, 'Kmenové obory vzdělání (KKOV)'),
  (6, 2, 'Okresy'),
  (7, 2, 'Ekonomické činnosti'),
  (8, 2, 'Právní formy'),
  (9, 2, 'Finanční kontrola'),
  (10, 2, 'Země'),
  (11, 2, 'Poštovní směrovací čísla')
) C (num, access, name)
GO
-- Entries that users add are numbered from a million, clear of those that come with later versions.
INSERT INTO cisCisel (cisId, cis_tcId) VALUES (999999, 1)
DELETE FROM cisCisel WHERE cisId = 999999
GO
SET IDENTITY_INSERT cisCisel OFF
GO
INSERT INTO cisZpusZdan (zpzId, zpzNazev) VALUES
  (0, 'nezdaňovat'),
  (1, 'zdaňovat'),
  (4, 'srážkou 15 %'),
  (5, 'zálohou'),
  (7, 'srážkou 35 %'),
  (50, 'benefit osvobozený'),
  (51, 'benefit zdaněný nad limit'),
  (52, 'benefit zdaněný nad polovinu limitu')
GO
INSERT INTO sysTypSubj (tsId, tsNazev) VALUES
  (0, 'Organizace'), (1, 'Osoba'), (10, 'Zdravotní pojišťovna'), (20, 'Odborová organizace'), (120, 'Příjemce srážek'), (1004, 'Agentura práce')
GO
INSERT INTO cisSubject (sub_tsId, subNazev, subZkracNazev, subPojKod) VALUES
  (10, 'Všeobecná zdravotní pojišťovna České republiky', 'VZP ČR', '111'),
  (10, 'Vojenská zdravotní pojišťovna České republiky', 'VoZP ČR', '201'),
  (10, 'Česká průmyslová zdravotní pojišťovna', 'ČPZP', '205'),
  (10, 'Oborová zdravotní pojišťovna zaměstnanců bank, pojišťoven a stavebnictví', 'OZP', '207'),
  (10, 'Zaměstnanecká pojišťovna Škoda', 'ZPŠ', '209'),
  (10, 'Zdravotní pojišťovna ministerstva vnitra České republiky', 'ZP MV ČR', '211'),
  (10, 'RBP, zdravotní pojišťovna', 'RBP', '213')
GO
INSERT INTO pPersonStatus (ppsId, ppsCode, ppsName) VALUES
  (0, 'U', 'uchazeč'), (1, 'Z', 'zaměstnanec'), (2, 'B', 'bývalý zaměstnanec'), (3, 'O', 'ostatní'),
  (4, 'D', 'pracovník na dohodu'), (5, 'A', 'agenturní pracovník'), (6, 'S', 'spolupracující osoba'),
  (7, 'BA', 'bývalý agenturní pracovník'), (8, 'BS', 'bývalá spolupracující osoba')
GO
INSERT INTO pInfo (pinId, pin_picId, pinName, pinType_tcId) VALUES (1, 7, 'Doklady a průkazy', 1022)
GO
INSERT INTO cisIcse (icseKod, icseNazev) VALUES
  (1111, 'zaměstnanci na dobu neurčitou'),
  (1112, 'zaměstnanci na dobu určitou'),
  (1211, 'zaměstnanci na dohodu o pracovní činnosti'),
  (1212, 'zaměstnanci na dohodu o provedení práce'),
  (1410, 'společníci a jednatelé')
GO
INSERT INTO cisMesic (mesId, mesNazev) VALUES (1, 'leden'), (2, 'únor'), (3, 'březen'), (4, 'duben'), (5, 'květen'), (6, 'červen'),
  (7, 'červenec'), (8, 'srpen'), (9, 'září'), (10, 'říjen'), (11, 'listopad'), (12, 'prosinec')
GO
INSERT INTO cisBanka (banKod, banNazev, banSwift) VALUES
  ('0100', 'Komerční banka, a.s.', 'KOMBCZPP'),
  ('0300', 'Československá obchodní banka, a. s.', 'CEKOCZPP'),
  ('0600', 'MONETA Money Bank, a.s.', 'AGBACZPP'),
  ('0710', 'Česká národní banka', 'CNBACZPP'),
  ('0800', 'Česká spořitelna, a.s.', 'GIBACZPX'),
  ('2010', 'Fio banka, a.s.', 'FIOBCZPP'),
  ('2700', 'UniCredit Bank Czech Republic and Slovakia, a.s.', 'BACXCZPP'),
  ('3030', 'Air Bank a.s.', 'AIRACZPP'),
  ('5500', 'Raiffeisenbank a.s.', 'RZBCCZPP')
GO
