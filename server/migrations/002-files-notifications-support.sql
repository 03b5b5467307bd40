-- Stored pictures and attachments; the bytes lie in files/<team>/<first two digits>/<hash>.
CREATE TABLE files (
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  hash TEXT NOT NULL,
  -- The media type of a picture; without one they are plain bytes.
  type TEXT,
  size INTEGER NOT NULL,
  created_at INTEGER NOT NULL,
  -- Since when nothing refers to it any more.
  unused_since INTEGER,
  PRIMARY KEY (team, hash)
) STRICT;

CREATE TABLE notifications (
  id TEXT PRIMARY KEY,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  actor TEXT REFERENCES users ON DELETE SET NULL,
  kind TEXT NOT NULL,
  page TEXT NOT NULL,
  block TEXT,
  row TEXT,
  -- Names the cause, so that a repeat can be told.
  key TEXT NOT NULL,
  created_at INTEGER NOT NULL,
  read_at INTEGER
) STRICT;
CREATE INDEX notifications_by_user ON notifications (user, created_at);
CREATE INDEX notifications_by_cause ON notifications (user, team, key);

-- Phones that take pushes; signing out forgets them.
CREATE TABLE push_tokens (
  token TEXT PRIMARY KEY,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  session TEXT NOT NULL REFERENCES sessions ON DELETE CASCADE,
  platform TEXT NOT NULL,
  kinds TEXT NOT NULL
) STRICT;
CREATE INDEX push_tokens_by_user ON push_tokens (user);
CREATE INDEX push_tokens_by_session ON push_tokens (session);

-- Copies of pages behind template links. The token opens what stands beside it, so it is kept as it is.
CREATE TABLE template_shares (
  token TEXT PRIMARY KEY,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  page TEXT NOT NULL,
  created_at INTEGER NOT NULL
) STRICT;
CREATE INDEX template_shares_by_user ON template_shares (user);

CREATE TABLE tickets (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  kind TEXT NOT NULL,
  subject TEXT NOT NULL,
  -- 'open' waits for support, 'waiting' was answered, 'solved' is closed.
  status TEXT NOT NULL,
  app_version TEXT NOT NULL,
  team TEXT,
  screenshot TEXT,
  created_at INTEGER NOT NULL,
  solved_at INTEGER
) STRICT;
CREATE INDEX tickets_by_user ON tickets (user);

CREATE TABLE ticket_messages (
  id TEXT PRIMARY KEY,
  ticket INTEGER NOT NULL REFERENCES tickets ON DELETE CASCADE,
  author TEXT NOT NULL,
  operator TEXT,
  body TEXT NOT NULL,
  created_at INTEGER NOT NULL
) STRICT;
CREATE INDEX ticket_messages_by_ticket ON ticket_messages (ticket);

CREATE TABLE onboarding (
  day TEXT NOT NULL,
  step TEXT NOT NULL,
  count INTEGER NOT NULL,
  total_ms INTEGER NOT NULL,
  PRIMARY KEY (day, step)
) STRICT;
