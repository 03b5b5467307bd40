-- A calendar has one text and one address for each person who subscribed to it. Addresses that were handed
-- out before name nobody and go on for everybody who has them.
ALTER TABLE feeds RENAME TO former_feeds;
CREATE TABLE feeds (
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  -- The database, which may move between pages.
  block TEXT NOT NULL,
  -- Where to look for it first.
  page TEXT NOT NULL,
  -- The calendar itself, in workspaces that the server cannot read.
  ics TEXT,
  updated_at INTEGER NOT NULL,
  PRIMARY KEY (team, block)
) STRICT;
INSERT INTO feeds SELECT team, block, page, ics, updated_at FROM former_feeds;
CREATE TABLE feed_addresses (
  token TEXT PRIMARY KEY,
  team TEXT NOT NULL,
  block TEXT NOT NULL,
  user TEXT REFERENCES users ON DELETE CASCADE,
  UNIQUE (team, block, user),
  FOREIGN KEY (team, block) REFERENCES feeds ON DELETE CASCADE
) STRICT;
CREATE INDEX feed_addresses_by_user ON feed_addresses (user);
INSERT INTO feed_addresses SELECT token, team, block, NULL FROM former_feeds;
DROP TABLE former_feeds;
