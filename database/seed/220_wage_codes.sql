-- Wage codes. AddWageCode says what the letters and words mean.

-- Rates, norms and hours that others rest on
EXEC AddWageCode 100, 'hodiny z docházky', 1, @asks='hours'
EXEC AddWageCode 500, 'hodiny do banky přesčasů', 1, @asks='hours profession'
EXEC AddWageCode 900, 'sazba kolektivní mzdy', 1, @asks='rate profession'
EXEC AddWageCode 910, 'směnová sazba', 1, @asks='rate profession'
EXEC AddWageCode 920, 'částka pro výpočet mzdy', 1, @asks='amount profession'
EXEC AddWageCode 921, '% z částky pro výpočet mzdy', 1, @asks='percent profession'
EXEC AddWageCode 922, 'částka přičtená k platu', 1, @asks='amount profession'
EXEC AddWageCode 950, '% prémie', 1, @asks='percent profession'
EXEC AddWageCode 951, '% prémie 1', 1, @asks='percent profession'
EXEC AddWageCode 952, '% prémie 2', 1, @asks='percent profession'
EXEC AddWageCode 953, '% prémie 3', 1, @asks='percent profession'
EXEC AddWageCode 959, '% prémie mistra', 1, @asks='percent profession'
EXEC AddWageCode 960, '% čtvrtletní prémie', 1, @asks='percent profession', @rate='01000'
EXEC AddWageCode 980, 'hodiny bez rizika', 1, @asks='hours profession'
EXEC AddWageCode 981, 'hodiny v rizikové práci', 1, @asks='hours profession'
EXEC AddWageCode 982, 'hodiny záchranáře', 1, @asks='hours profession'
EXEC AddWageCode 983, 'hodiny v rizikové práci třetí kategorie', 1, @asks='days hours profession'
EXEC AddWageCode 990, 'normohodiny', 1, @asks='hours profession'
EXEC AddWageCode 1010, 'odpracované dny', 1, @asks='days profession'
GO

-- Wage
EXEC AddWageCode 1110, 'prostoj', 1, 'SZEK', 1, @fund=1, @method=1, @percent=80, @asks='hours computed profession'
EXEC AddWageCode 1140, 'částečná nezaměstnanost', 1, 'SZEK', 1, @fund=1, @method=1, @percent=60, @asks='hours computed profession'
EXEC AddWageCode 1200, 'přesčas', 1, 'PSZEK', 1, @fund=1, @method=1, @percent=25, @asks='hours computed profession'
EXEC AddWageCode 1202, 'náhradní volno za přesčas', 1, 'PSZEK', 1, @fund=1, @method=1, @percent=25, @asks='hours computed profession'
EXEC AddWageCode 1230, 'přesčas bez příplatku', 1, 'PSZEK', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1280, 'doplatek základní mzdy', 1, 'PSZEK', 1, @fund=1, @asks='amount profession'
EXEC AddWageCode 1300, 'práce placená hodinovým tarifem', 1, 'PSZEKMTA', 1, @fund=1, @method=3, @percent=100, @asks='hours computed profession'
EXEC AddWageCode 1310, 'základní mzda', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession', @rate='10567'
EXEC AddWageCode 1311, 'úkolová mzda', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1312, 'základní mzda - jiná práce', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1313, 'základní mzda - režijní práce', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1314, 'základní mzda - režijní práce 2', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1315, 'hodinová mzda', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1316, 'hodinová mzda - režie', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1317, 'měsíční mzda', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1318, 'odměna za práci', 1, 'PSZEKMTA', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1319, 'základní mzda za přesčas', 1, 'PSZEK', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 1390, 'plnění norem v %', 9, 'K', @asks='profession'
EXEC AddWageCode 1350, 'konto pracovní doby - stálá mzda', 1, 'PSZE', 1, @fund=1, @asks='hours amount profession', @rate='00040'
EXEC AddWageCode 1351, 'konto pracovní doby - doplatek', 1, 'PSZE', 1, @fund=1, @asks='hours amount profession'
EXEC AddWageCode 1401, 'prémie', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1402, 'prémie za kvalitu', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1403, 'prémie za výkon', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1404, 'osobní ohodnocení', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1405, 'příplatek za vedení', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1406, 'příplatek za zastupování', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1407, 'zvláštní příplatek', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1408, 'příplatek za praxi', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1409, 'příplatek za jazyky', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1410, 'stálá prémie 10', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1411, 'stálá prémie 11', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1412, 'stálá prémie 12', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1413, 'stálá prémie 13', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1414, 'prémie za docházku', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1415, 'stálá prémie 15', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1416, 'stálá prémie 16', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1417, 'stálá prémie 17', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1418, 'stálá prémie 18', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1419, 'stálá prémie 19', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1480, 'příplatek za vedení', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='00040'
EXEC AddWageCode 1490, 'osobní příplatek', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1491, 'příplatek k platu 1', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1492, 'příplatek k platu 2', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1493, 'příplatek k platu 3', 1, 'PSZEKMA', 1, @fund=1, @asks='hours amount profession', @rate='01349'
EXEC AddWageCode 1500, 'příplatek za práci ve svátek', 1, 'PSZEK', 1, @fund=1, @method=1, @percent=100, @asks='hours computed profession'
EXEC AddWageCode 1515, 'příplatek za práci v sobotu a v neděli', 1, 'PSZEK', 1, @fund=1, @method=1, @percent=10, @asks='hours computed profession'
EXEC AddWageCode 1540, 'příplatek za vedení čety', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1550, 'příplatek za odpolední směnu', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1551, 'příplatek za odpolední směnu 2', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1560, 'příplatek za noční práci', 1, 'PSZEK', 1, @fund=1, @method=1, @percent=10, @asks='hours computed profession'
EXEC AddWageCode 1561, 'příplatek za práci pouze v noci', 1, 'PSZEK', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1580, 'příplatek za ztížené prostředí', 1, 'PSZEK', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1581, 'příplatek za ztížené prostředí 2', 1, 'PSZEK', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1582, 'příplatek za ztížené prostředí 3', 1, 'PSZEK', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1585, 'stálý příplatek za ztížené prostředí', 1, 'PSZEK', 1, @fund=1, @asks='hours amount profession', @rate='00340'
EXEC AddWageCode 1590, 'příplatek za fyzickou námahu', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1600, 'příplatek za námahu řidičů', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1610, 'příplatek za práci ve výškách', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1611, 'příplatek za práci ve výškách 2', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1620, 'paušální příplatek', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession', @rate='00040'
EXEC AddWageCode 1621, 'paušální příplatek za měsíc', 1, 'PSZEKM', 1, @fund=1, @asks='hours amount profession', @rate='00049'
EXEC AddWageCode 1630, 'příplatek za dělenou směnu', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1640, 'příplatek za zastupování', 1, 'PSZEKM', 1, @fund=1, @asks='hours amount profession', @rate='00040'
EXEC AddWageCode 1650, 'příplatek v % z tarifu', 1, 'PSZEKM', 1, @fund=1, @asks='hours amount profession', @rate='01000'
EXEC AddWageCode 1670, 'příplatek za jazyky', 1, 'PSZEKM', 1, @fund=1, @asks='hours amount profession', @rate='00040'
EXEC AddWageCode 1790, 'ostatní příplatky', 1, 'PSZEKM', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1801, 'pohotovost', 1, 'SZEK', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1806, 'pohotovost 2', 1, 'SZEK', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1807, 'pohotovost 3', 1, 'SZEK', 1, @fund=1, @method=2, @asks='hours computed profession'
EXEC AddWageCode 1900, 'doplatek za náhradní práci', 1, 'PSZEK', 1, @fund=1, @asks='hours amount profession', @rate='01300'
EXEC AddWageCode 1910, 'doplatek do tarifu', 1, 'PSZEK', 1, @fund=1, @asks='hours amount profession'
EXEC AddWageCode 1911, 'doplatek do tarifu profese', 1, 'PSZEK', 1, @fund=1, @asks='hours amount profession'
EXEC AddWageCode 1920, 'doplatek do průměru', 1, 'PSZEK', 1, @fund=1, @asks='hours amount profession'
GO

-- Work of an earlier month: the run books it under the code that is lower by 1000
EXEC AddWageCode 2010, 'odpracované dny - minulé měsíce', 1, @asks='days profession'
EXEC AddWageCode 2110, 'prostoj - minulé měsíce', 1, 'SZE', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 2200, 'přesčas - minulé měsíce', 1, 'PSZE', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 2310, 'základní mzda - minulé měsíce', 1, 'PSZE', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 2401, 'prémie - minulé měsíce', 1, 'PSZE', 1, @fund=1, @asks='hours amount profession'
EXEC AddWageCode 2500, 'příplatek za práci ve svátek - minulé měsíce', 1, 'PSZE', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 2515, 'příplatek za práci v sobotu a v neděli - minulé měsíce', 1, 'PSZE', 1, @fund=1, @asks='hours computed profession'
EXEC AddWageCode 2560, 'příplatek za noční práci - minulé měsíce', 1, 'PSZE', 1, @fund=1, @asks='hours computed profession'
GO

-- Compensations
EXEC AddWageCode 3000, 'dovolená', 1, 'SZE', 1, @fund=1, @method=1, @percent=100, @asks='days hours computed'
EXEC AddWageCode 3020, 'svátek', 1, 'SZE', 1, @fund=1, @method=1, @percent=100, @asks='days hours computed dates'
EXEC AddWageCode 3060, 'překážky v práci', 1, 'SZE', 1, @fund=1, @method=1, @percent=100, @asks='days hours computed dates'
EXEC AddWageCode 3080, 'překážky na straně zaměstnavatele', 1, 'SZE', 1, @fund=1, @method=1, @percent=100, @asks='days hours computed dates'
EXEC AddWageCode 3100, 'náhrada mzdy při nemoci', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3101, 'náhrada mzdy při nemoci 1', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3102, 'náhrada mzdy při ostatním úrazu', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3103, 'náhrada mzdy při pracovním úrazu', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3104, 'náhrada mzdy při nemoci z povolání', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3105, 'náhrada mzdy při karanténě', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3106, 'náhrada mzdy při nemoci 6', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3107, 'náhrada mzdy při nemoci 7', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3108, 'příspěvek při karanténě', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3109, 'oprava náhrady mzdy při nemoci', 9, 'E', @fund=2, @asks='days dates'
EXEC AddWageCode 3110, 'náhrada mzdy při nemoci nad rámec zákona', 9, 'SZE', 1, @fund=2, @asks='days dates'
EXEC AddWageCode 3120, 'rekondiční volno', 1, 'SZE', 1, @fund=1, @method=1, @percent=100, @asks='days hours computed dates'
EXEC AddWageCode 3200, 'neplacené volno', 1, @asks='days hours dates'
EXEC AddWageCode 3210, 'neomluvená absence', 1, @asks='days hours dates'
EXEC AddWageCode 3220, 'hodiny započtené do fondu', 1, @asks='days hours dates'
EXEC AddWageCode 3500, 'proplacená dovolená', 1, 'SZE', 1, @fund=1, @method=1, @percent=100, @asks='days hours computed'
EXEC AddWageCode 3521, 'náhrada mzdy při uvolnění pro jiného zaměstnavatele', 1, 'PSZE', 1, @fund=1, @method=1, @percent=100, @asks='days hours computed dates'
EXEC AddWageCode 3700, 'náhrada placená za dny', 1, 'SZE', 1, @fund=1, @method=5, @asks='days computed', @rate='00200'
EXEC AddWageCode 4000, 'odměna', 1, 'PSZEM', 1, @fund=1, @asks='amount cash'
EXEC AddWageCode 4069, 'odměna podle denního průměru', 1, 'SZE', 1, @fund=1, @asks='days computed'
EXEC AddWageCode 4070, 'věrnostní bonus', 9, 'PSZE', 1, @fund=1
EXEC AddWageCode 4600, 'odstupné', 1, 'E', 1, @fund=2, @method=1, @percent=100, @asks='number computed'
EXEC AddWageCode 4690, 'doplatek do minimální mzdy', 9, 'PSZE', 1, @fund=1
EXEC AddWageCode 4700, 'další odměna', 1, 'PSZE', 1, @fund=1, @asks='amount cash'
EXEC AddWageCode 4800, 'odměna z dohody', 1, 'PSZE', 1, @fund=3, @asks='hours amount cash'
EXEC AddWageCode 4850, 'odměna z dohody o pracovní činnosti', 1, 'PSZE', 1, @fund=3, @asks='hours amount cash'
EXEC AddWageCode 4900, 'produktivní práce učňů', 1, 'PSZE', 1, @fund=1, @asks='hours amount'
GO

-- Outside the wage
EXEC AddWageCode 5030, 'stravenkový paušál', 1, @method=5, @percent=100, @asks='days computed'
EXEC AddWageCode 5035, 'stravenkový paušál nad limit', 9, 'SZE', 1
EXEC AddWageCode 5050, 'náhrada za práci z domova v % ze mzdy', 1, @asks='amount', @rate='01000'
EXEC AddWageCode 5051, 'náhrada za práci z domova', 1, @method=5, @percent=4.5, @asks='hours computed'
EXEC AddWageCode 5059, 'náhrada za práci z domova nad limit', 9, 'SZE', 1
EXEC AddWageCode 5120, 'stálá měsíční částka', 1, 'SZE', 1, @asks='amount', @rate='00040'
EXEC AddWageCode 5150, 'podíl ze mzdy v %', 1, 'SZE', 1, @asks='amount', @rate='01000'
EXEC AddWageCode 5210, 'částka za odpracované hodiny', 1, 'SZE', 1, @asks='amount', @rate='00300'
EXEC AddWageCode 5230, 'částka za odpracované hodiny nebo měsíc', 1, 'SZE', 1, @asks='amount', @rate='00349'
EXEC AddWageCode 5280, 'převod z minulého měsíce', 9
EXEC AddWageCode 5500, 'přeplatek z ročního zúčtování daně', 9
EXEC AddWageCode 5501, 'doplatek daňového bonusu', 9
EXEC AddWageCode 5600, 'benefit - rekreace, sport a kultura', 5, @tax=52
EXEC AddWageCode 5610, 'benefit - zdravotní péče', 5, @tax=51
EXEC AddWageCode 5900, 'půjčka zaměstnance', 9
EXEC AddWageCode 5901, 'úrok z půjčky zaměstnance', 9
GO

-- Sickness
EXEC AddWageCode 6900, 'nemoc', 2, @sickness=2
EXEC AddWageCode 6902, 'ostatní úraz', 2, @sickness=2
EXEC AddWageCode 6903, 'pracovní úraz', 2, @sickness=2
EXEC AddWageCode 6904, 'nemoc z povolání', 2, @sickness=2
EXEC AddWageCode 6905, 'karanténa', 2, @sickness=2
EXEC AddWageCode 6908, 'příspěvek při karanténě', 9
EXEC AddWageCode 6909, 'oprava dokladu o nemoci', 2, @sickness=1
EXEC AddWageCode 6910, 'ošetřovné', 2, @sickness=3
EXEC AddWageCode 6911, 'dlouhodobé ošetřovné', 2, @sickness=3
EXEC AddWageCode 6970, 'vyrovnávací příspěvek v těhotenství a mateřství', 2, @asks='average', @sickness=4
EXEC AddWageCode 6980, 'peněžitá pomoc v mateřství', 2, @sickness=4
EXEC AddWageCode 6990, 'otcovská', 2, @sickness=4
UPDATE mdkodZVP SET mdkodKl_Zobraz = 0 WHERE mdkodId = 6908 -- nobody enters a document of it: the run works it out
GO

-- Insurance and tax
EXEC AddWageCode 7000, 'sociální pojištění', 3, @asks='monthly'
EXEC AddWageCode 7002, 'sociální pojištění ze zaměstnání malého rozsahu', 9
EXEC AddWageCode 7003, 'sleva pracujícího důchodce na sociálním pojištění', 9
EXEC AddWageCode 7010, 'zdravotní pojištění', 3, @asks='monthly'
EXEC AddWageCode 7020, 'důchodové spoření', 9
EXEC AddWageCode 7100, 'záloha na daň', 3, @asks='monthly'
EXEC AddWageCode 7102, 'další záloha na daň', 3, @asks='monthly'
EXEC AddWageCode 7104, 'slevy na dani', 3, @asks='monthly'
EXEC AddWageCode 7105, 'sleva na děti', 3, @asks='monthly'
EXEC AddWageCode 7106, 'daňový bonus', 3, @asks='monthly'
EXEC AddWageCode 7112, 'srážková daň 15 %', 3, @asks='monthly'
EXEC AddWageCode 7114, 'srážková daň z ostatních příjmů', 3, @asks='monthly'
EXEC AddWageCode 7115, 'srážková daň z dohod', 3, @asks='monthly'
EXEC AddWageCode 7117, 'srážková daň 35 %', 3, @asks='monthly'
EXEC AddWageCode 7118, 'srážková daň nerezidenta', 3, @asks='monthly'
GO

-- Deductions
EXEC AddWageCode 7200, 'stálá záloha', 3, @asks='instalment monthly payee'
EXEC AddWageCode 7220, 'záloha vyplacená v hotovosti', 3, @asks='instalment monthly payee'
EXEC AddWageCode 7228, 'ostatní stálá srážka', 3, @asks='instalment monthly'
EXEC AddWageCode 7310, 'insolvence', 3, @asks='delivery debt instalment monthly fee contribution payee'
EXEC AddWageCode 7311, 'insolvence - srážka ze mzdy bez odstupného', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7312, 'insolvence - další', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7320, 'výživné', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7321, 'výživné rozvedené manželky', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7322, 'výživné - další', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7323, 'výživné zletilých dětí', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7324, 'náhradní výživné', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7330, 'exekuce přednostní', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7331, 'záloha na odměnu insolvenčního správce', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7332, 'exekuce na daně a pojistné', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7350, 'exekuce nepřednostní', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7351, 'dohoda o srážkách nahrazující exekuci', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7370, 'exekuce bez srážení', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7380, 'exekuce z daňového bonusu', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7381, 'exekuce z přeplatku daně', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7390, 'exekuce - dohoda se zaměstnancem', 3, @asks='delivery debt instalment monthly fee payee'
EXEC AddWageCode 7500, 'splátka úvěru', 3, @asks='debt instalment monthly fee payee'
EXEC AddWageCode 7600, 'náhrada škody', 3, @asks='debt instalment monthly fee payee'
EXEC AddWageCode 7610, 'ostatní srážka', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7730, 'náhrada nákladů plátce mzdy', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7740, 'poštovné', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7750, 'příspěvek odborům', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7780, 'příspěvek v promile z příjmu', 3, @asks='hours instalment monthly fee payee'
EXEC AddWageCode 7781, 'příspěvek v promile ze mzdy', 3, @asks='hours instalment monthly fee payee'
EXEC AddWageCode 7782, 'příspěvek v promile z vyměřovacího základu', 3, @asks='hours instalment monthly fee payee'
EXEC AddWageCode 7820, 'stravné', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7830, 'penzijní připojištění', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7831, 'životní pojištění', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7840, 'spoření', 3, @asks='instalment monthly fee payee'
EXEC AddWageCode 7844, 'spoření v podnikové spořitelně', 9
GO

-- Pay-out
EXEC AddWageCode 7900, 'výplata', 3, @asks='payee'
EXEC AddWageCode 7901, 'výplata v hotovosti', 3
EXEC AddWageCode 7902, 'výplata složenkou', 3
EXEC AddWageCode 7903, 'výplata na účet', 3
EXEC AddWageCode 7904, 'výplata do podnikové spořitelny', 3
EXEC AddWageCode 7905, 'zbytek výplaty do podnikové spořitelny', 3
EXEC AddWageCode 7980, 'převod zaokrouhlení do dalšího měsíce', 9
EXEC AddWageCode 7990, 'dluh převedený do dalšího měsíce', 9
GO

-- Additions and the employer's contributions
EXEC AddWageCode 8010, 'zdaněný příspěvek na penzijní připojištění', 4, 'SZE', 1
EXEC AddWageCode 8011, 'nepeněžní příjem - auto k soukromému použití', 4, 'SZ', 1
EXEC AddWageCode 8012, 'nepeněžní příjem 2', 4, 'SZ', 1
EXEC AddWageCode 8013, 'nepeněžní příjem 3', 4, 'SZ', 1
EXEC AddWageCode 8014, 'zdaněný příspěvek na životní pojištění', 4, 'SZ', 1
EXEC AddWageCode 8015, 'zdaněný příspěvek na dlouhodobý investiční produkt', 4, 'SZ', 1
EXEC AddWageCode 8016, 'zdaněný příspěvek na pojištění dlouhodobé péče', 4, 'SZ', 1
EXEC AddWageCode 8017, 'zdaněný příspěvek za rizikovou práci', 4, 'SZ', 1
EXEC AddWageCode 8018, 'nepeněžní příjem 8', 4, 'SZ', 1
EXEC AddWageCode 8019, 'nepeněžní příjem 9', 4, 'SZ', 1
EXEC AddWageCode 8030, 'benefity nad polovinu limitu', 4, 'SZ', 1
EXEC AddWageCode 8031, 'benefity nad limit', 4, 'SZ', 1
EXEC AddWageCode 8050, 'zahraniční pojištění', 4, @tax=1, @asks='hours'
EXEC AddWageCode 8102, 'příspěvek zaměstnavatele na penzijní připojištění', 3, @asks='instalment monthly contribution payee'
EXEC AddWageCode 8104, 'příspěvek zaměstnavatele na životní pojištění', 3, @asks='instalment monthly contribution payee'
EXEC AddWageCode 8105, 'příspěvek zaměstnavatele na dlouhodobý investiční produkt', 3, @asks='instalment monthly contribution payee'
EXEC AddWageCode 8106, 'příspěvek zaměstnavatele na pojištění dlouhodobé péče', 3, @asks='instalment monthly contribution payee'
EXEC AddWageCode 8107, 'příspěvek zaměstnavatele za rizikovou práci - penzijní', 3, @asks='instalment monthly contribution payee'
EXEC AddWageCode 8108, 'příspěvek zaměstnavatele za rizikovou práci - životní', 3, @asks='instalment monthly contribution payee'
EXEC AddWageCode 8132, 'příspěvek zaměstnavatele na životní pojištění - stálý', 3, @asks='instalment monthly contribution payee'
EXEC AddWageCode 8300, 'nezabavitelná částka uplatněná u jiného plátce', 3, @asks='instalment'
GO

-- What the employer pays, and statistics
EXEC AddWageCode 8500, 'sociální pojištění zaměstnavatele', 9
EXEC AddWageCode 8502, 'sociální pojištění zaměstnavatele - rizikové práce', 9
EXEC AddWageCode 8503, 'sociální pojištění zaměstnavatele - záchranáři', 9
EXEC AddWageCode 8510, 'zdravotní pojištění zaměstnavatele', 9
EXEC AddWageCode 8520, 'odpočet náhrad při nemoci', 9
EXEC AddWageCode 8524, 'sleva zaměstnavatele na sociálním pojištění', 9
EXEC AddWageCode 8600, 'zákonné pojištění odpovědnosti', 9
EXEC AddWageCode 8610, 'poplatky za hromadnou platbu', 9
EXEC AddWageCode 8611, 'hromadná platba sběrné bance', 9
EXEC AddWageCode 9000, 'kalendářní dny bez práce', 9
EXEC AddWageCode 9010, 'hodiny zkrácené pracovní doby', 9
EXEC AddWageCode 9200, 'evidenční počet - celý úvazek', 9
EXEC AddWageCode 9201, 'evidenční počet - kratší úvazek', 9
EXEC AddWageCode 9600, 'fyzický počet pracovníků', 9
EXEC AddWageCode 9610, 'přepočtený počet pracovníků', 9
EXEC AddWageCode 9700, 'počet podle dnů pojištění', 9
GO

-- Out of register: one code for each state, code list 170
EXEC AddWageCode 9110, 'mimo evidenci - vojenské cvičení', 9
EXEC AddWageCode 9111, 'mimo evidenci - vojenská služba', 9
EXEC AddWageCode 9121, 'mimo evidenci - mateřská dovolená', 9
EXEC AddWageCode 9122, 'mimo evidenci - rodičovská dovolená', 9
EXEC AddWageCode 9141, 'mimo evidenci - uvolnění k výkonu funkce', 9
EXEC AddWageCode 9142, 'mimo evidenci - uvolnění pro studium', 9
EXEC AddWageCode 9143, 'mimo evidenci - dlouhodobé uvolnění', 9
EXEC AddWageCode 9148, 'mimo evidenci - vazba, výkon trestu', 9
EXEC AddWageCode 9150, 'mimo evidenci - neplacené volno', 9
EXEC AddWageCode 9151, 'mimo evidenci - neplacené volno bez pojištění', 9
EXEC AddWageCode 9160, 'mimo evidenci - neomluvená nepřítomnost', 9
GO
