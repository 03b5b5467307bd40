import { AgentPanel } from "../../../ai/panel/AgentPanel.tsx";
import type { WorkspaceSource } from "../../../store/syncContract.ts";
import { useScreenState } from "../screenContext.ts";

/** Hands the open workspace to the agent's panel. */
export function OpenAgentPanel({ source: _source }: { source: WorkspaceSource }) {
  const { isOpen } = useScreenState((state) => state.agent);
  return isOpen ? <AgentPanel /> : null;
}
