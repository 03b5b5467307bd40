import { History, Minus, Settings2, SquarePen } from "lucide-react";
import {
  type CSSProperties,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { desktop } from "../../platform/shell.ts";
import { AgentFace } from "../../ui/brand/AgentFace.tsx";
import { holdFocus } from "../../ui/focus.ts";
import { IconButton } from "../../ui/IconButton.tsx";
import { useLayer } from "../../ui/layers.ts";
import { prefersReducedMotion } from "../../ui/motion.ts";
import { PanelResizer } from "../../ui/PanelResizer.tsx";
import { screenLength } from "../../ui/screenLength.ts";
import { useKeyboardEdge } from "../../ui/useKeyboardEdge.ts";
import { ChatView } from "./chat/ChatView.tsx";
import { useDesk, useDeskState } from "./desk/useDesk.ts";
import { ChatHistory } from "./history/ChatHistory.tsx";
import { AgentSetup } from "./setup/AgentSetup.tsx";
import "./agentPanel.css";

const closingTime = 180;

const narrowWindow = "screen and (max-width: 760px)";

function followWidth(listener: () => void): () => void {
  const query = window.matchMedia(narrowWindow);
  query.addEventListener("change", listener);
  return () => query.removeEventListener("change", listener);
}

/** Whether the panel lies over the page instead of beside it. */
const useCovers = () => useSyncExternalStore(followWidth, () => window.matchMedia(narrowWindow).matches);

interface OpenAgentProps {
  /** Told whether the focus was in the panel. */
  onMinimize(hadFocus: boolean): void;
}

/** The open panel: the chat, the previous ones, or how the agent runs. */
export function OpenAgent({ onMinimize }: OpenAgentProps) {
  const desk = useDesk();
  const panel = useRef<HTMLElement>(null);
  const view = useDeskState((state) => state.view);
  const isLive = useDeskState(({ runs }) => Object.values(runs).some(({ isBusy }) => isBusy));
  const isReady = useDeskState(({ settings }) => settings !== undefined);
  const covers = useCovers();
  const keyboard = useKeyboardEdge();
  const [isClosing, setClosing] = useState(false);
  useLayoutEffect(() => {
    if (isReady) desk.greet();
  }, [desk, isReady]);
  useEffect(() => (covers && panel.current ? holdFocus(panel.current) : undefined), [covers]);

  const minimize = () => {
    if (isClosing) return;
    const hadFocus = panel.current?.contains(document.activeElement) ?? false;
    if (prefersReducedMotion()) return onMinimize(hadFocus);
    setClosing(true);
    setTimeout(() => onMinimize(hadFocus), closingTime);
  };
  useLayer(minimize, covers);

  return (
    <aside
      ref={panel}
      className="agent-panel"
      aria-label="Ruvel agent"
      data-closing={isClosing || undefined}
      style={{ "--keyboard": screenLength(keyboard) } as CSSProperties}
    >
      {!covers && <PanelResizer variable="--agent-width" min={320} max={960} label="Resize Ruvel agent" />}
      <header className={desktop()?.window?.minimize ? "agent-head beside-controls" : "agent-head"}>
        <span className="agent-orb" data-live={isLive || undefined}>
          <AgentFace />
        </span>
        <h2>Ruvel agent</h2>
        <IconButton icon={SquarePen} label="New chat" onClick={desk.newChat} />
        <IconButton
          icon={History}
          label="Previous chats"
          aria-pressed={view === "history"}
          onClick={() => desk.toggleHistory()}
        />
        <IconButton
          icon={Settings2}
          label="Agent settings"
          aria-pressed={view === "settings"}
          onClick={() => desk.set({ view: view === "settings" ? "chat" : "settings" })}
        />
        <IconButton
          icon={Minus}
          label="Minimize agent"
          data-tip="Minimize (keeps working)"
          onClick={minimize}
        />
      </header>
      {view === "settings" ? (
        <AgentSetup onClose={minimize} />
      ) : view === "history" ? (
        <ChatHistory />
      ) : (
        <ChatView />
      )}
    </aside>
  );
}
