-- Fills the copy of a table by the names of its columns. A copy that keeps every period says in which column, and gets the rows of one.
CREATE PROCEDURE CopyTable @master varchar(128), @copy varchar(128), @periodColumn varchar(128) = NULL, @obdId int = NULL AS
BEGIN
    EXEC FitCopy @master, @copy
    DECLARE @columns varchar(max), @period varchar(20) = CONVERT(varchar(20), @obdId)
    SELECT @columns = STRING_AGG(CONVERT(varchar(max), QUOTENAME(C.name)), ',')
    FROM sys.columns C INNER JOIN sys.columns M ON M.name = C.name AND M.object_id = OBJECT_ID(@master)
    WHERE C.object_id = OBJECT_ID(@copy) AND C.is_identity = 0
    IF @periodColumn IS NULL
    BEGIN
        EXEC ('DELETE FROM ' + @copy)
        EXEC ('INSERT INTO ' + @copy + ' (' + @columns + ') SELECT ' + @columns + ' FROM ' + @master)
    END
    ELSE
    BEGIN
        EXEC ('DELETE FROM ' + @copy + ' WHERE ' + @periodColumn + '=' + @period)
        EXEC ('INSERT INTO ' + @copy + ' (' + @periodColumn + ',' + @columns + ') SELECT ' + @period + ',' + @columns + ' FROM ' + @master)
    END
END
