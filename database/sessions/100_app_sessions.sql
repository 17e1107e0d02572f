-- Who works now. An embedded database keeps this table in a file of its own, so that a heartbeat waits for nobody's transaction.

CREATE TABLE _AppSessions (
  aseID char(32) NOT NULL,
  aseUser varchar(100) NULL,
  aseUserID char(32) NULL,
  aseHostInfo varchar(255) NULL,
  aseSPID int NULL,
  aseStartTime datetime NOT NULL,
  aseLastActivityTime datetime NOT NULL
)
GO
CREATE INDEX IX__AppSessions_ID ON _AppSessions (aseID)
GO
