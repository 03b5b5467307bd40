-- Names the latest time that the workspace was brought back from a backup: devices then send what it lacks.
ALTER TABLE teams ADD COLUMN restored TEXT;
