import { confirmServerReads } from "../../../cloud/voice/serverReads.ts";
import type { AgentMessage, AgentSettings } from "../../agent/agentRecords.ts";
import type { AgentRequest } from "../../agent/agentRequest.ts";
import { hostedAiTeam, resolveAgentProvider, usesHostedAi } from "../../agent/settings/hostedAi.ts";
import type { AgentDesk } from "./agentDesk.ts";
import { runChat } from "./runChat.ts";

/** How the agent runs now. Shows its settings when a key or the person's consent is missing. */
async function findProvider(desk: AgentDesk): Promise<AgentSettings | undefined> {
  const settings = await desk.readSettings();
  const { account } = desk.surroundings;
  const provider = resolveAgentProvider(settings, account);
  const isAllowed = !usesHostedAi(settings, account) || confirmServerReads(hostedAiTeam(account), "ai");
  if (provider && isAllowed) return provider;
  desk.set({ view: "settings" });
  return undefined;
}

const said = (text: string): AgentMessage => ({ role: "user", parts: [{ type: "text", text }] });

/** Sends what stands in the message box; it stays there when the agent cannot begin. */
export async function sendAgentMessage(desk: AgentDesk, text = desk.state.text): Promise<void> {
  const { chatId } = desk.state;
  const request = text.trim();
  if (!request || !desk.canRun(chatId)) return;
  const settings = await findProvider(desk);
  await desk.readNewest(chatId);
  if (!settings || !desk.canRun(chatId)) return;
  // Somebody may have written on already.
  if (desk.state.text.startsWith(text)) desk.write(desk.state.text.slice(text.length));
  await runChat(desk, chatId, [...desk.run(chatId).messages, said(request)], settings);
}

/** Carries on where a run was stopped, failed or paused. */
export async function continueChat(desk: AgentDesk): Promise<void> {
  const { chatId } = desk.state;
  if (!desk.canRun(chatId)) return;
  const settings = await findProvider(desk);
  await desk.readNewest(chatId);
  if (settings && desk.canRun(chatId)) await runChat(desk, chatId, desk.run(chatId).messages, settings);
}

/** Takes a request from elsewhere. One that cannot begin now waits in the message box. */
export async function takeRequest(desk: AgentDesk, request: AgentRequest): Promise<void> {
  const { prompt, chatId, firstBuild = false, onTaken } = request;
  if (!prompt) {
    desk.set({ view: "settings" });
    return;
  }
  desk.set({ view: "chat" });
  if (chatId) await desk.readNewest(chatId);
  if (chatId && chatId in desk.state.runs) desk.showChat(chatId);
  else desk.newChat();
  const id = desk.state.chatId;
  const settings = desk.canRun(id) ? await findProvider(desk) : undefined;
  if (!settings || !desk.canRun(id)) {
    const { text } = desk.state;
    desk.write(text.trim() ? `${text}\n${prompt}` : prompt);
    return;
  }
  onTaken?.();
  await runChat(desk, id, [...desk.run(id).messages, said(prompt)], settings, { isFirstBuild: firstBuild });
}
