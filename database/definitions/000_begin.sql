-- Definitions say all that is shipped: whatever none of them names any more is taken out of use at the end.
UPDATE _Shipped SET shpCurrent = 0
GO
