-- New template copies are files in templates/: in the database megabytes of pictures would hold everybody up.
-- Without a file the copy stands in `page`, as all did before.
ALTER TABLE template_shares ADD COLUMN file TEXT;
ALTER TABLE template_shares ADD COLUMN size INTEGER NOT NULL DEFAULT 0;
UPDATE template_shares SET size = octet_length(page);
DROP INDEX template_shares_by_user;
CREATE INDEX template_shares_by_user ON template_shares (user, size);
-- Bytes of texts and picture.
ALTER TABLE tickets ADD COLUMN size INTEGER NOT NULL DEFAULT 0;
UPDATE tickets SET size = (SELECT coalesce(sum(octet_length(body)), 0) FROM ticket_messages WHERE ticket = tickets.id);
DROP INDEX tickets_by_user;
CREATE INDEX tickets_by_user ON tickets (user, size);
CREATE INDEX tickets_with_old_pictures ON tickets (solved_at) WHERE screenshot IS NOT NULL;
