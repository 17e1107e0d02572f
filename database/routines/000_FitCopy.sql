-- Gives the copy of a table the columns that it has got since, and room for its longer texts.
CREATE PROCEDURE FitCopy @master varchar(128), @copy varchar(128) AS
BEGIN
    DECLARE @changes varchar(max)
    SELECT @changes = STRING_AGG(CONVERT(varchar(max), 'ALTER TABLE ' + QUOTENAME(@copy)
        + CASE WHEN C.COLUMN_NAME IS NULL THEN ' ADD ' ELSE ' ALTER COLUMN ' END + QUOTENAME(M.COLUMN_NAME) + ' ' + M.DATA_TYPE
        + CASE WHEN M.CHARACTER_MAXIMUM_LENGTH = -1 THEN '(max)'
            WHEN M.CHARACTER_MAXIMUM_LENGTH > 0 THEN '(' + CONVERT(varchar(10), M.CHARACTER_MAXIMUM_LENGTH) + ')'
            WHEN M.DATA_TYPE IN ('decimal', 'numeric')
                THEN '(' + CONVERT(varchar(10), M.NUMERIC_PRECISION) + ',' + CONVERT(varchar(10), M.NUMERIC_SCALE) + ')'
            ELSE '' END + ' NULL'), ' ') WITHIN GROUP (ORDER BY M.ORDINAL_POSITION)
    FROM INFORMATION_SCHEMA.COLUMNS M
    LEFT JOIN INFORMATION_SCHEMA.COLUMNS C ON C.TABLE_NAME = @copy AND C.COLUMN_NAME = M.COLUMN_NAME
    WHERE M.TABLE_NAME = @master AND (C.COLUMN_NAME IS NULL OR C.CHARACTER_MAXIMUM_LENGTH > 0
        AND (M.CHARACTER_MAXIMUM_LENGTH = -1 OR M.CHARACTER_MAXIMUM_LENGTH > C.CHARACTER_MAXIMUM_LENGTH))
    EXEC (@changes)
END
GO
-- All copies at once (schema/280_payroll_copies.sql), before the views that read them and their masters by SELECT *
DECLARE @all varchar(max)
SELECT @all = STRING_AGG(CONVERT(varchar(max), 'EXEC FitCopy ''' + M.name + ''', ''' + C.name + ''''), ' ')
FROM sys.tables M INNER JOIN sys.tables C ON C.name IN ('a' + M.name, 'z' + M.name)
EXEC (@all)
