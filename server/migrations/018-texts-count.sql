-- What the texts of a workspace take; they count towards the storage of its owner, as files do.
ALTER TABLE teams ADD COLUMN texts_used INTEGER NOT NULL DEFAULT 0;
UPDATE teams SET texts_used = (SELECT coalesce(sum(octet_length(data)), 0) FROM docs WHERE team = teams.id);
