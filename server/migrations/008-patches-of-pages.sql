-- What changed in large pages, one patch for each version: devices that know an earlier one need no more. The
-- first row has none and stands for the version that was stored whole.
CREATE TABLE page_patches (
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  page TEXT NOT NULL,
  version INTEGER NOT NULL,
  seq INTEGER NOT NULL,
  patch TEXT,
  PRIMARY KEY (team, page, version)
) STRICT;
