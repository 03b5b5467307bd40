-- What the files of a workspace add up to, so that no upload has to sum all of them. Unused ones are held.
ALTER TABLE teams ADD COLUMN files_used INTEGER NOT NULL DEFAULT 0;
ALTER TABLE teams ADD COLUMN files_held INTEGER NOT NULL DEFAULT 0;
UPDATE teams SET
  files_used = (SELECT coalesce(sum(size), 0) FROM files WHERE team = teams.id AND unused_since IS NULL),
  files_held = (SELECT coalesce(sum(size), 0) FROM files WHERE team = teams.id AND unused_since IS NOT NULL);
CREATE TRIGGER file_added AFTER INSERT ON files BEGIN
  UPDATE teams SET files_used = files_used + iif(new.unused_since IS NULL, new.size, 0),
    files_held = files_held + iif(new.unused_since IS NULL, 0, new.size) WHERE id = new.team;
END;
CREATE TRIGGER file_removed AFTER DELETE ON files BEGIN
  UPDATE teams SET files_used = files_used - iif(old.unused_since IS NULL, old.size, 0),
    files_held = files_held - iif(old.unused_since IS NULL, 0, old.size) WHERE id = old.team;
END;
CREATE TRIGGER file_marked AFTER UPDATE OF unused_since ON files
WHEN (old.unused_since IS NULL) <> (new.unused_since IS NULL) BEGIN
  UPDATE teams SET files_used = files_used + iif(new.unused_since IS NULL, new.size, -new.size),
    files_held = files_held - iif(new.unused_since IS NULL, new.size, -new.size) WHERE id = new.team;
END;

-- Pictures of people, apart from their accounts, which every request reads. The key is a part of the address
-- that a picture is fetched from; a new picture has a new one.
CREATE TABLE avatars (
  key TEXT PRIMARY KEY,
  user TEXT NOT NULL UNIQUE REFERENCES users ON DELETE CASCADE,
  -- The data URL that the person set.
  picture TEXT NOT NULL
) STRICT;
INSERT INTO avatars SELECT lower(hex(randomblob(24))), id, avatar FROM users WHERE avatar IS NOT NULL;
UPDATE users SET avatar = (SELECT key FROM avatars WHERE user = users.id) WHERE avatar IS NOT NULL;

-- What the hourly clean-up looks for.
CREATE INDEX sessions_by_use ON sessions (last_used_at);
CREATE INDEX mail_tokens_by_end ON mail_tokens (expires_at);
CREATE INDEX google_codes_by_end ON google_codes (expires_at);
CREATE INDEX google_codes_by_user ON google_codes (user);
CREATE INDEX invites_by_end ON invites (expires_at);
CREATE INDEX teams_deleted ON teams (deleted_at) WHERE deleted_at IS NOT NULL;
CREATE INDEX notifications_read ON notifications (read_at) WHERE read_at IS NOT NULL;
CREATE INDEX mails_by_try ON mails (next_try_at);
-- The workspace first, so that its notifications are found when it is deleted.
DROP INDEX notifications_by_cause;
CREATE INDEX notifications_by_cause ON notifications (team, user, key);
