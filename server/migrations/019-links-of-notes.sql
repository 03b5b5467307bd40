-- Private notes on two devices that are not kept in step have pages with the same ids: daily notes, starter pages.
-- `place` names the notes themselves from now on. What names only a person is an older link of nobody knows which.
UPDATE shares SET place = user || '_' || source WHERE team IS NULL AND place = user AND source <> '';
INSERT OR IGNORE INTO closed_pages (place, page, closed_at, gone)
  SELECT shares.place, closed_pages.page, closed_at, gone FROM shares
  JOIN closed_pages ON closed_pages.place = shares.user AND closed_pages.page = shares.page
  WHERE shares.team IS NULL AND shares.source <> '';
