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
  if (!request || desk.run(chatId).isBusy) return;
  const settings = await findProvider(desk);
  await desk.readNewest(chatId);
  if (!settings || desk.run(chatId).isBusy) return;
  if (text === desk.state.text) desk.write("");
  await runChat(desk, chatId, [...desk.run(chatId).messages, said(request)], settings);
}

/** Carries on where a run was stopped, failed or paused. */
export async function continueChat(desk: AgentDesk): Promise<void> {
  const { chatId } = desk.state;
  if (desk.run(chatId).isBusy) return;
  const settings = await findProvider(desk);
  await desk.readNewest(chatId);
  if (settings && !desk.run(chatId).isBusy) await runChat(desk, chatId, desk.run(chatId).messages, settings);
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
  const settings = desk.run(id).isBusy ? undefined : await findProvider(desk);
  if (!settings || desk.run(id).isBusy) {
    const { text } = desk.state;
    desk.write(text.trim() ? `${text}\n${prompt}` : prompt);
    return;
  }
  onTaken?.();
  await runChat(desk, id, [...desk.run(id).messages, said(prompt)], settings, { isFirstBuild: firstBuild });
}
