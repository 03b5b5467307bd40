import type { ApiClient } from "../../api/apiClient.ts";

/** Something that another part of the interface asks of the agent. */
export interface AgentRequest {
  /** When it was made. A new id is a new request. */
  id: number;
  /** Empty to be shown how the agent runs. */
  prompt: string;
  /** Goes on with this chat, if it is still there. */
  chatId?: string;
  /** Builds at once, without asking before each change. */
  firstBuild?: true;
  /** Told once the agent begins with it. Otherwise the prompt waits in its message box. */
  onTaken?(): void;
}

/** What the first build of a workspace left, for the banner over its page. */
export interface FirstBuiltRecord {
  pageId: string;
  chatId: string;
  prompt: string;
  /** Rows that the build made, by the id of their database. */
  samples: Record<string, string[]>;
  /** When the build ended: a row that was edited later is no sample any more. */
  builtAt: number;
  /** At most three changes that the agent offered to make next. */
  suggestions: string[];
}

/** Where the chats of a workspace are kept for the person's other devices. */
export interface ChatSyncLink {
  api: ApiClient;
  teamId: string;
}
