-- Links to single pages. Of a team's page, or of a private one, which only its person can share; then `team` is null.
CREATE TABLE shares (
  -- Opens the page, or the copy, and is handed out as it is.
  token TEXT PRIMARY KEY,
  team TEXT REFERENCES teams ON DELETE CASCADE,
  -- Who shared it.
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  page TEXT NOT NULL,
  -- 'view' shows the copy to anybody, 'comment' and 'edit' open the page itself.
  role TEXT NOT NULL,
  -- The copy: a folder in published/, with its size.
  folder TEXT NOT NULL,
  size INTEGER NOT NULL,
  updated_at INTEGER NOT NULL
) STRICT;
CREATE UNIQUE INDEX shares_by_team_page ON shares (team, page) WHERE team IS NOT NULL;
CREATE UNIQUE INDEX shares_by_private_page ON shares (user, page) WHERE team IS NULL;

-- Who opened a page by its link. A removed person stays here, so that the link does not let them in again.
CREATE TABLE share_joins (
  share TEXT NOT NULL REFERENCES shares ON DELETE CASCADE,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  removed INTEGER NOT NULL DEFAULT 0,
  joined_at INTEGER NOT NULL,
  PRIMARY KEY (share, user)
) STRICT;
CREATE INDEX share_joins_by_user ON share_joins (user);

-- Who was invited to a page: an address that counts once an account has confirmed it.
CREATE TABLE page_people (
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  page TEXT NOT NULL,
  email TEXT NOT NULL,
  role TEXT NOT NULL,
  -- Whether an invitation ever went out.
  mailed INTEGER NOT NULL DEFAULT 0,
  added_at INTEGER NOT NULL,
  PRIMARY KEY (team, page, email)
) STRICT;
CREATE INDEX page_people_by_email ON page_people (email);

-- Pages for everybody, as they were when they were published.
CREATE TABLE sites (
  slug TEXT PRIMARY KEY,
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  root_page TEXT NOT NULL,
  title TEXT NOT NULL,
  -- JSON of a `SiteLook`.
  look TEXT NOT NULL,
  -- All its pages: a folder in published/, with its size.
  folder TEXT NOT NULL,
  size INTEGER NOT NULL,
  updated_at INTEGER NOT NULL,
  -- Since when its root page has been in the trash.
  gone_since INTEGER,
  UNIQUE (team, root_page)
) STRICT;

-- Databases that calendars subscribe to. The key is the database, which may move between pages.
CREATE TABLE feeds (
  token TEXT PRIMARY KEY,
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  block TEXT NOT NULL,
  -- Where to look for it first.
  page TEXT NOT NULL,
  -- The calendar itself, in workspaces that the server cannot read.
  ics TEXT,
  updated_at INTEGER NOT NULL,
  UNIQUE (team, block)
) STRICT;
