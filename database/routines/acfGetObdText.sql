-- A period as text: the pattern's RRRR becomes the year, RR its last two digits, MM the month.
CREATE FUNCTION acfGetObdText (@obdId int, @pattern varchar(50)) RETURNS varchar(50) AS
BEGIN
    RETURN REPLACE(REPLACE(REPLACE(@pattern, 'RRRR', CONVERT(varchar(4), @obdId / 100)), 'RR', RIGHT(CONVERT(varchar(4), @obdId / 100), 2)),
        'MM', RIGHT(CONVERT(varchar(6), @obdId), 2))
END
