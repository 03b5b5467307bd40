-- Whether the account ever had a confirmed address. Where it never had one, somebody else may have made the
-- account under the address, and what they left in it goes when its owner comes.
ALTER TABLE users ADD COLUMN once_confirmed INTEGER NOT NULL DEFAULT 1;

-- The client addresses, as keyed fingerprints, from which somebody signed in: wrong tries from elsewhere do
-- not shut these out.
CREATE TABLE sign_in_places (
  user TEXT NOT NULL REFERENCES users ON DELETE CASCADE,
  place TEXT NOT NULL,
  last_used_at INTEGER NOT NULL,
  PRIMARY KEY (user, place)
) STRICT, WITHOUT ROWID;
CREATE INDEX sign_in_places_by_use ON sign_in_places (last_used_at);

-- Open invitations of people who have left since, or who could no longer send them.
DELETE FROM invites WHERE accepted_by IS NULL AND NOT EXISTS (
  SELECT 1 FROM members WHERE members.team = invites.team AND members.user = invites.invited_by
    AND (members.role = 'owner' OR (members.role = 'admin' AND invites.role <> 'admin'))
);
