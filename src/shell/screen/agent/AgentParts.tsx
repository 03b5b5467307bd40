import { useDesktopMcpServer } from "../../../ai/desktopMcp/useDesktopMcpServer.ts";
import type { WorkspaceSource } from "../../../store/syncContract.ts";
import { ErrorBoundary } from "../../gate/ErrorBoundary.tsx";
import { CrashedPart } from "../CrashedPart.tsx";
import { OpenAgentPanel } from "./OpenAgentPanel.tsx";
import { OpenVoice } from "./OpenVoice.tsx";
import { OpenWritingHelp } from "./OpenWritingHelp.tsx";

/** Everything of the agent, of writing help and of voice that the workspace screen shows. Each part fails by itself. */
export function AgentParts({ source }: { source: WorkspaceSource }) {
  useDesktopMcpServer();
  const crashed = (retry: () => void) => <CrashedPart onRetry={retry} />;
  return (
    <>
      <ErrorBoundary fallback={crashed}>
        <OpenAgentPanel source={source} />
      </ErrorBoundary>
      <ErrorBoundary fallback={crashed}>
        <OpenWritingHelp />
      </ErrorBoundary>
      <ErrorBoundary fallback={crashed}>
        <OpenVoice />
      </ErrorBoundary>
    </>
  );
}
