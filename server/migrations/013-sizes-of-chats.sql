-- What each person's chats take is added up at every start, which read all of them.
CREATE INDEX agent_chats_by_size ON agent_chats (user, size);
