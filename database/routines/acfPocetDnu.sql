-- The working days (@sign 1) or the public holidays (@sign -1) in a month of a work calendar.
CREATE FUNCTION acfPocetDnu (@pkaId int, @first datetime, @sign int) RETURNS int AS
BEGIN
    DECLARE @day int, @count int
    SELECT @day = 1, @count = 0
    WHILE @day <= 31
    BEGIN
        IF SIGN(dbo.acfDenKalendare(@pkaId, @first, @day)) = @sign SET @count = @count + 1
        SET @day = @day + 1
    END
    RETURN @count
END
