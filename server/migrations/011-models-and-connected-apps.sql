-- Tokens of Ruvel AI that each person used in a month, as '2026-12'.
CREATE TABLE ai_usage (
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  month TEXT NOT NULL,
  tokens INTEGER NOT NULL,
  PRIMARY KEY (user, month)
) STRICT, WITHOUT ROWID;

-- A person's conversations with the agent in a workspace. Deleted ones stay without data, so that no device
-- brings them back.
CREATE TABLE agent_chats (
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  team TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
  chat TEXT NOT NULL,
  updated INTEGER NOT NULL,
  -- JSON text, as the device wrote it.
  data TEXT,
  size INTEGER NOT NULL,
  PRIMARY KEY (user, team, chat)
) STRICT;
CREATE INDEX agent_chats_by_team ON agent_chats (team);

-- What people asked the support chat: a ticket can begin with it.
CREATE TABLE support_chats (
  id TEXT PRIMARY KEY,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  -- JSON list of { role, content }.
  messages TEXT NOT NULL,
  updated_at INTEGER NOT NULL
) STRICT;
CREATE INDEX support_chats_by_user ON support_chats (user);
CREATE INDEX support_chats_by_time ON support_chats (updated_at);

-- Apps that anybody may register; they reach nothing until somebody allows it.
CREATE TABLE oauth_clients (
  id TEXT PRIMARY KEY,
  name TEXT NOT NULL,
  -- JSON list of addresses.
  redirect_uris TEXT NOT NULL,
  created_at INTEGER NOT NULL
) STRICT;

-- What people allowed.
CREATE TABLE oauth_grants (
  id TEXT PRIMARY KEY,
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  client TEXT NOT NULL REFERENCES oauth_clients ON DELETE CASCADE,
  -- The person's notes key, sealed under a key that only the app's tokens hold.
  notes_key TEXT,
  created_at INTEGER NOT NULL,
  -- Null until the app has come for its tokens.
  connected_at INTEGER
) STRICT;
CREATE INDEX oauth_grants_by_user ON oauth_grants (user);
CREATE INDEX oauth_grants_by_client ON oauth_grants (client);

-- Kind is 'code', 'access' or 'refresh'.
CREATE TABLE oauth_tokens (
  token_hash TEXT PRIMARY KEY,
  grant_id TEXT NOT NULL REFERENCES oauth_grants ON DELETE CASCADE,
  kind TEXT NOT NULL,
  -- Of a code: the fingerprint of the secret that its app began with, and where the browser went.
  challenge TEXT,
  redirect_uri TEXT,
  expires_at INTEGER NOT NULL,
  -- Codes and refresh tokens work once. Used ones stay until they end: one that comes back was stolen.
  used_at INTEGER
) STRICT;
CREATE INDEX oauth_tokens_by_grant ON oauth_tokens (grant_id, kind);
CREATE INDEX oauth_tokens_by_end ON oauth_tokens (expires_at);

-- Personal links for apps that cannot sign in, one for each person.
CREATE TABLE mcp_links (
  user TEXT PRIMARY KEY REFERENCES users ON DELETE CASCADE,
  token_hash TEXT NOT NULL UNIQUE
) STRICT, WITHOUT ROWID;
