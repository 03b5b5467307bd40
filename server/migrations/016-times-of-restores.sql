-- Times at which the server was brought back from a backup, and how new that was. Who joined a workspace between the
-- two is known to devices alone.
CREATE TABLE restores (backup_at INTEGER NOT NULL, restored_at INTEGER NOT NULL) STRICT;

-- One row: when somebody was last taken out of a workspace, or one was deleted. A backup is at least as new.
CREATE TABLE last_removal (id INTEGER PRIMARY KEY CHECK (id = 1), at INTEGER NOT NULL) STRICT;
INSERT INTO last_removal VALUES (1, unixepoch() * 1000);
