import { PanelResizer } from "../../ui/PanelResizer.tsx";
import "./agentPanel.css";

/** The agent beside the page. */
export function AgentPanel() {
  return (
    <aside className="agent-panel" aria-label="Ruvel agent">
      <PanelResizer variable="--agent-width" min={320} max={960} label="Resize Ruvel agent" />
    </aside>
  );
}
