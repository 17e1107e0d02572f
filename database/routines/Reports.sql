-- Valid reports with their codes and Czech titles.
CREATE VIEW Reports AS
SELECT R.*, frmName AS repReportName, lntShortText AS DocName, lntShortText AS RepNazev
FROM _Reports R INNER JOIN _Forms ON frmID = rep_frmID AND frmValid <> 0
LEFT JOIN _LangText ON lntObjectID = frmID AND lnt_obtID = 3 AND lnt_lngID = 1029
WHERE repValid <> 0
