import type { Room } from "../frame/context.ts";
import { addAgentChatRoutes } from "./agentChats.ts";
import { addCompletionRoutes } from "./completions.ts";
import { addVoiceRoutes } from "./voiceRoutes.ts";

/** What models and speech services do for people through this server, and their conversations with the agent. */
export const aiRoom: Room = {
  addRoutes(app, server) {
    addCompletionRoutes(app, server);
    addVoiceRoutes(app, server);
    addAgentChatRoutes(app, server);
  },
};
