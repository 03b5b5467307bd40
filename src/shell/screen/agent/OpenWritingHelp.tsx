/*
 * Renders the writing help unless the workspace is read-only, and lets it open the agent's panel.
 */
import { WritingHelp } from "../../../ai/writing/WritingHelp.tsx";
import { useOpenStore, useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { useScreen } from "../screenContext.ts";

/** The AI at the cursor, wherever the person may write. */
export function OpenWritingHelp() {
  const { memory, selectedId } = useScreen();
  const { readOnly } = useWorkspaceStatus(useOpenStore());
  if (readOnly) return null;
  // The id is the time, so that a later request counts as a new one.
  const openAgent = () => memory.set({ agent: { isOpen: true, request: { id: Date.now(), prompt: "" } } });
  return <WritingHelp openPageId={selectedId} onOpenAgent={openAgent} />;
}
