-- The notes of a person that a shared private page stands in: their id, or that of one of their further private
-- workspaces. Starter pages have the same ids in all of them.
ALTER TABLE shares ADD COLUMN place TEXT;
UPDATE shares SET place = user WHERE team IS NULL;
DROP INDEX shares_by_private_page;
CREATE UNIQUE INDEX shares_by_private_page ON shares (place, page) WHERE team IS NULL;
