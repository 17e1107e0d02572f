-- Adds a wage code to a new company; from then on it belongs to the company.
CREATE PROCEDURE AddWageCode
  @id int, @name varchar(100),
  @kind int, -- 1 monthly data, 2 sickness, 3 deduction, 4 addition, 5 untaxed benefit, 9 what only the run gives
  @counts varchar(10) = '', -- into P average earnings, S social and Z health insurance, E enforcement, K the working-time account,
    -- and what the top-ups compare with their target: M minimum wage, T tariff, A average
  @tax int = 0, -- row of cisZpusZdan
  @fund int = 4, -- working-time fund, code list 120
  @method int = NULL, @percent float = NULL, -- how the amount is worked out, code list 280
  @asks varchar(100) = '', -- what the input screens ask for: the words below. Hours are called "hours", "percent", "rate" or "number";
    -- "computed" is an amount that the run works out unless it is typed
  @sickness int = 0, -- of kind 2: its kind of document
  @rate varchar(5) = NULL -- a standing monthly rate of this kind
AS
BEGIN
  DECLARE @words varchar(100)
  SET @words = ' ' + @asks + ' '
  INSERT INTO mdkodZVP (mdkodId, mdkodKod, mdkodNazev, mdkodTyp, mdkodTrid, mdkodPlati, mdkodPlatnostOd, mdkodPlatnostDo,
    mdkod_zpzId, mdkodFond_cisId, mdkodVypocet_cisId, mdkodProcVyp, mdkodZuct_cisId, mdkodDuchP, mdkodPodily,
    mdkodPrumPu, mdkodSoz, mdkodVzp, mdkodExekuce, mdkodKontoPd,
    mdkodSysDoplMinMzda, mdkodSysDoplTarif, mdkodSysDoplZaskol, mdkodSysDoplPrum,
    mdkodKl_dny, mdkodKl_hod,
    mdkodKl_hodN,
    mdkodKl_pen, mdkodKl_vyp,
    mdkodKl_profese, mdkodKl_zakazka, mdkodKl_oddo,
    mdkodKl_prummd, mdkodKl_doruc, mdkodKl_dluh,
    mdkodKl_splatka, mdkodKl_splatkaM, mdkodKl_poplatek,
    mdkodKl_zvprisp, mdkodKl_odes,
    mdkodKl_typND, mdkodKl_KDM, mdkodKl_kdmTyp, mdkodKl_Zobraz, mdkodKl_Ucto,
    mdkodZmKod, mdkodZmNazev, mdkodZmFond, mdkodZmVypoc, mdkodZmProc, mdkodZmZuct, mdkodZmPrum, mdkodZmKontoPd, mdkodZmPodily, mdkodZmExekuce,
    mdkodZmSOZ, mdkodZmVZP, mdkodZmDan)
  VALUES (@id, CONVERT(varchar(5), @id), @name, @kind, @id, 1, '2000-01-01', '2100-01-01',
    @tax, 12000 + @fund, 28000 + @method, @percent, 29000, 0, 0,
    SIGN(CHARINDEX('P', @counts)), SIGN(CHARINDEX('S', @counts)), SIGN(CHARINDEX('Z', @counts)), SIGN(CHARINDEX('E', @counts)), SIGN(CHARINDEX('K', @counts)),
    SIGN(CHARINDEX('M', @counts)), SIGN(CHARINDEX('T', @counts)), SIGN(CHARINDEX('T', @counts)), SIGN(CHARINDEX('A', @counts)),
    SIGN(CHARINDEX(' days ', @words)), SIGN(CHARINDEX(' hours ', @words) + CHARINDEX(' percent ', @words) + CHARINDEX(' rate ', @words) + CHARINDEX(' number ', @words)),
    CASE WHEN @words LIKE '% percent %' THEN 1 WHEN @words LIKE '% rate %' THEN 2 WHEN @words LIKE '% number %' THEN 3 ELSE 0 END,
    CASE WHEN @words LIKE '% computed %' THEN 2 ELSE SIGN(CHARINDEX(' amount ', @words)) END, SIGN(CHARINDEX(' cash ', @words)),
    SIGN(CHARINDEX(' profession ', @words)), SIGN(CHARINDEX(' order ', @words)), SIGN(CHARINDEX(' dates ', @words)),
    SIGN(CHARINDEX(' average ', @words)), SIGN(CHARINDEX(' delivery ', @words)), SIGN(CHARINDEX(' debt ', @words)),
    SIGN(CHARINDEX(' instalment ', @words)), SIGN(CHARINDEX(' monthly ', @words)), SIGN(CHARINDEX(' fee ', @words)),
    SIGN(CHARINDEX(' contribution ', @words)), SIGN(CHARINDEX(' payee ', @words)),
    @sickness, CASE WHEN @rate IS NULL THEN 0 WHEN @id = 1310 THEN 1 ELSE 2 END, ISNULL(@rate, '00000'), 1, CASE @kind WHEN 9 THEN 1 ELSE 0 END,
    1, 1, 1, 1, 1, 1, 1, 1, CASE WHEN @kind = 1 AND @id BETWEEN 1100 AND 4999 AND @id NOT BETWEEN 1311 AND 1319 THEN 1 ELSE 0 END, -- those follow 1310
    1, 1, 1, 1)
END
GO
