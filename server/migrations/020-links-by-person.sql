-- Devices ask for all links of a person whenever pages close.
CREATE INDEX shares_by_user_page ON shares (user, page) WHERE team IS NULL;
