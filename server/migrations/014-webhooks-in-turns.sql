-- Each integration has its turn, however many pages another one waits for.
CREATE INDEX webhook_pages_by_integration ON webhook_pages (integration);
