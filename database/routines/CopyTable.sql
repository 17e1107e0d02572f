-- Fills the copy of a table by the names of its columns; those that the master has got since are added to the copy first.
-- A copy that keeps every period says in which column, and gets the rows of one.
CREATE PROCEDURE CopyTable @master varchar(128), @copy varchar(128), @periodColumn varchar(128) = NULL, @obdId int = NULL AS
BEGIN
    DECLARE @added varchar(max), @columns varchar(max), @period varchar(20), @condition varchar(200), @into varchar(200)
    SELECT @added = STRING_AGG(CONVERT(varchar(max), QUOTENAME(COLUMN_NAME) + ' ' + DATA_TYPE + CASE
        WHEN CHARACTER_MAXIMUM_LENGTH = -1 THEN '(max)'
        WHEN CHARACTER_MAXIMUM_LENGTH > 0 THEN '(' + CONVERT(varchar(10), CHARACTER_MAXIMUM_LENGTH) + ')'
        WHEN DATA_TYPE IN ('decimal', 'numeric')
            THEN '(' + CONVERT(varchar(10), NUMERIC_PRECISION) + ',' + CONVERT(varchar(10), NUMERIC_SCALE) + ')'
        ELSE '' END + ' NULL'), ',')
    FROM INFORMATION_SCHEMA.COLUMNS
    WHERE TABLE_NAME = @master AND COLUMN_NAME NOT IN (SELECT name FROM sys.columns WHERE object_id = OBJECT_ID(@copy))
    IF @added IS NOT NULL EXEC ('ALTER TABLE ' + @copy + ' ADD ' + @added)

    SELECT @columns = STRING_AGG(CONVERT(varchar(max), QUOTENAME(C.name)), ',')
    FROM sys.columns C INNER JOIN sys.columns M ON M.name = C.name AND M.object_id = OBJECT_ID(@master)
    WHERE C.object_id = OBJECT_ID(@copy) AND C.is_identity = 0
    SET @period = CONVERT(varchar(20), @obdId)
    SET @condition = ISNULL(' WHERE ' + @periodColumn + '=' + @period, '')
    SET @into = ISNULL(@periodColumn + ',', '')
    SET @period = ISNULL(@period + ',', '')
    EXEC ('DELETE FROM ' + @copy + @condition)
    EXEC ('INSERT INTO ' + @copy + ' (' + @into + @columns + ') SELECT ' + @period + @columns + ' FROM ' + @master)
END
