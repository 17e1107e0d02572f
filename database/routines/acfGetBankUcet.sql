-- An account as people read it: prefix-number, with the bank's code, else the IBAN when @iban is set, and with its description.
CREATE FUNCTION acfGetBankUcet (@cucId int, @bank int, @iban int, @description int) RETURNS varchar(200) AS
BEGIN
    RETURN (SELECT CASE
            WHEN ISNULL(cucUcet2, '') = '' THEN CASE WHEN @iban = 1 THEN ISNULL(cucIBAN, '') ELSE '' END
            ELSE CASE WHEN ISNULL(cucUcet1, '') = '' THEN '' ELSE cucUcet1 + '-' END + cucUcet2
                + CASE WHEN @bank = 1 AND banKod IS NOT NULL THEN '/' + banKod ELSE '' END END
            + CASE WHEN @description = 1 AND ISNULL(cucPopis, '') <> '' THEN ' ' + cucPopis ELSE '' END
        FROM cisUcet LEFT JOIN cisBanka ON cuc_banId = banId WHERE cucId = @cucId)
END
