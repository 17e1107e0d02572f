-- An empty date as one before every period (kind 0) or after every period (kind 1).
CREATE FUNCTION acfGetNull2Date (@date datetime, @kind int) RETURNS datetime AS
BEGIN
    RETURN CASE WHEN @date IS NOT NULL THEN @date WHEN @kind = 1 THEN '2100-01-01' ELSE '1900-01-01' END
END
