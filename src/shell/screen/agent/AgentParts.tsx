import { useDesktopMcpServer } from "../../../ai/desktopMcp/useDesktopMcpServer.ts";
import type { WorkspaceSource } from "../../../store/syncContract.ts";
import { ErrorBoundary } from "../../gate/ErrorBoundary.tsx";
import { CrashedPart } from "../CrashedPart.tsx";
import { OpenAgentPanel } from "./OpenAgentPanel.tsx";

/** Everything of the agent, of writing help and of voice that the workspace screen shows. Each part fails by itself. */
export function AgentParts({ source }: { source: WorkspaceSource }) {
  useDesktopMcpServer();
  return (
    <ErrorBoundary fallback={(retry) => <CrashedPart onRetry={retry} />}>
      <OpenAgentPanel source={source} />
    </ErrorBoundary>
  );
}
