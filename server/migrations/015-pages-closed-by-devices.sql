-- The encrypted workspace that a shared private page stands in, by which other devices with the same notes know of
-- the link; empty for notes of one device alone. Links from before that was asked for name nothing.
ALTER TABLE shares ADD COLUMN source TEXT;

-- Published pages of private notes that nobody may read now: they are locked, in the trash or gone, which only
-- devices can tell.
CREATE TABLE closed_pages (
  -- An encrypted workspace for what stands on its sites, and a person for links to private pages.
  place TEXT NOT NULL,
  page TEXT NOT NULL,
  closed_at INTEGER NOT NULL,
  -- 1 when it was deleted for good.
  gone INTEGER NOT NULL,
  PRIMARY KEY (place, page)
) STRICT;
