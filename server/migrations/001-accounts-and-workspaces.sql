-- Times are whole milliseconds since 1970; yes and no are 1 and 0.

CREATE TABLE users (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  email TEXT NOT NULL UNIQUE,
  email_verified INTEGER NOT NULL,
  avatar TEXT,
  password_hash TEXT,
  google_sub TEXT UNIQUE,
  google_email TEXT,
  google_off INTEGER NOT NULL DEFAULT 0,
  lang TEXT NOT NULL DEFAULT 'en',
  created_at INTEGER NOT NULL
) STRICT;

CREATE TABLE sessions (
  id TEXT PRIMARY KEY,
  token_hash TEXT NOT NULL UNIQUE,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  created_at INTEGER NOT NULL,
  last_used_at INTEGER NOT NULL
) STRICT;
CREATE INDEX sessions_by_user ON sessions (user);

-- Links and codes sent by e-mail: purpose is 'verify', 'reset' or 'notes'.
CREATE TABLE mail_tokens (
  token_hash TEXT PRIMARY KEY,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  purpose TEXT NOT NULL,
  email TEXT NOT NULL,
  expires_at INTEGER NOT NULL,
  tries INTEGER NOT NULL DEFAULT 0
) STRICT;
CREATE INDEX mail_tokens_by_user ON mail_tokens (user, purpose);

-- Mails that wait to be sent; they hold links, so they are sealed under the server's key.
CREATE TABLE mails (
  id INTEGER PRIMARY KEY,
  sealed TEXT NOT NULL,
  tries INTEGER NOT NULL DEFAULT 0,
  next_try_at INTEGER NOT NULL
) STRICT;

CREATE TABLE google_codes (
  code_hash TEXT PRIMARY KEY,
  challenge TEXT NOT NULL,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  created INTEGER NOT NULL,
  expires_at INTEGER NOT NULL
) STRICT;

-- Without a vault the password is an old one that the server checks itself.
CREATE TABLE notes_locks (
  user TEXT PRIMARY KEY REFERENCES users ON DELETE CASCADE,
  vault TEXT,
  password_hash TEXT NOT NULL,
  backup_hash TEXT NOT NULL
) STRICT;

CREATE TABLE teams (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  kind TEXT NOT NULL,
  encrypted INTEGER NOT NULL,
  frozen INTEGER NOT NULL DEFAULT 0,
  required_addons TEXT NOT NULL DEFAULT '[]',
  -- The last `seq` given to a document.
  counter INTEGER NOT NULL DEFAULT 0,
  created_at INTEGER NOT NULL,
  deleted_at INTEGER
) STRICT;

CREATE TABLE members (
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  role TEXT NOT NULL,
  joined_at INTEGER NOT NULL,
  PRIMARY KEY (team, user)
) STRICT;
CREATE INDEX members_by_user ON members (user);

CREATE TABLE invites (
  id TEXT PRIMARY KEY,
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  email TEXT NOT NULL,
  role TEXT NOT NULL,
  token_hash TEXT NOT NULL UNIQUE,
  invited_by TEXT REFERENCES users ON DELETE SET NULL,
  created_at INTEGER NOT NULL,
  expires_at INTEGER NOT NULL,
  accepted_by TEXT REFERENCES users ON DELETE CASCADE
) STRICT;
CREATE INDEX invites_by_team ON invites (team, email);

-- One document for each page, and the 'meta' document; deleted ones stay as tombstones without data.
CREATE TABLE docs (
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  kind TEXT NOT NULL,
  doc_id TEXT NOT NULL,
  version INTEGER NOT NULL,
  seq INTEGER NOT NULL,
  deleted INTEGER NOT NULL DEFAULT 0,
  data TEXT,
  PRIMARY KEY (team, kind, doc_id)
) STRICT;
CREATE UNIQUE INDEX docs_by_seq ON docs (team, seq);
