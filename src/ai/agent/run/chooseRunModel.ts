import type { AgentMessage, AgentSettings, ToolCall } from "../agentRecords.ts";
import { changeOf } from "../calls/writeTools.ts";
import { isToolCall, isToolResult } from "../models/replyParts.ts";

/** Whether something that this chat changed was applied. */
function hasChanged(messages: readonly AgentMessage[]): boolean {
  const parts = messages.flatMap((message) => message.parts);
  const writes = new Set(parts.filter(isToolCall).flatMap(({ id, name }) => (changeOf(name) ? [id] : [])));
  return parts.filter(isToolResult).some(({ id, isError }) => !isError && writes.has(id));
}

/** A chat builds with the main model, and goes on with the one for changes. */
export function chooseRunModel(settings: AgentSettings, messages: readonly AgentMessage[]): AgentSettings {
  if (!hasChanged(messages)) return { ...settings, effort: "" };
  const model = settings.editModel.trim();
  return model ? { ...settings, model } : settings;
}

/** Whether a call changes how a workspace is built, which is not for the cheaper model. */
export function isStructuralCall({ name, args }: ToolCall): boolean {
  const { properties } = args;
  return (
    changeOf(name)?.isStructural === true ||
    (name === "extend_database" && Array.isArray(properties) && properties.length > 0)
  );
}
