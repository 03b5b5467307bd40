-- JSON list of [sender, push, version]: the latest push of each open workspace that is part of a document.
-- By it a device whose answer was lost knows its own words again.
ALTER TABLE docs ADD COLUMN pushes TEXT;
