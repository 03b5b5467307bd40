-- Keys with which programs of others read and change chosen pages.
CREATE TABLE integrations (
  id TEXT PRIMARY KEY,
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  name TEXT NOT NULL,
  can_write INTEGER NOT NULL,
  -- JSON list of the connected pages; it reaches what lies below them, too.
  page_ids TEXT NOT NULL,
  key_hash TEXT NOT NULL UNIQUE,
  -- The key can do no more than this person, and nothing once they left.
  key_holder TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  created_at INTEGER NOT NULL,
  last_used_at INTEGER,
  webhook_url TEXT,
  -- Sealed under the server's key.
  webhook_secret TEXT,
  -- One of the words in webhookStatus.ts.
  webhook_status TEXT
) STRICT;
CREATE INDEX integrations_by_team ON integrations (team);
CREATE INDEX integrations_by_holder ON integrations (key_holder);

-- Earlier states of pages, for as long as changes since then are gathered. Without data the page was not there.
CREATE TABLE page_states (
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  page TEXT NOT NULL,
  version INTEGER NOT NULL,
  data TEXT,
  PRIMARY KEY (team, page, version)
) STRICT;

-- Pages that changed and about which an integration is still to be told.
CREATE TABLE webhook_pages (
  id INTEGER PRIMARY KEY,
  integration TEXT NOT NULL REFERENCES integrations ON DELETE CASCADE,
  team TEXT NOT NULL,
  page TEXT NOT NULL,
  before_version INTEGER NOT NULL,
  -- Set once the integration itself changed the page: what comes after is its own.
  after_version INTEGER,
  first_at INTEGER NOT NULL,
  last_at INTEGER NOT NULL
) STRICT;
CREATE UNIQUE INDEX webhook_pages_open ON webhook_pages (integration, page) WHERE after_version IS NULL;
CREATE INDEX webhook_pages_by_state ON webhook_pages (team, page);

-- Events that wait to be delivered.
CREATE TABLE webhook_events (
  id TEXT PRIMARY KEY,
  integration TEXT NOT NULL REFERENCES integrations ON DELETE CASCADE,
  type TEXT NOT NULL,
  -- JSON text, as it is sent.
  body TEXT NOT NULL,
  created_at INTEGER NOT NULL,
  tries INTEGER NOT NULL DEFAULT 0,
  next_try_at INTEGER NOT NULL
) STRICT;
CREATE INDEX webhook_events_by_try ON webhook_events (integration, next_try_at);
