import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { followEvent } from "../../platform/windowEvents.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { useOpenStore } from "../../store/workspace/useWorkspace.ts";
import type { AgentRequest } from "../agent/agentRequest.ts";
import { AgentLauncher } from "./AgentLauncher.tsx";
import { focusComposer } from "./chat/focusComposer.ts";
import { AgentDesk, type DeskSurroundings } from "./desk/agentDesk.ts";
import { findTargetOfBlocks } from "./desk/agentTarget.ts";
import { takeRequest } from "./desk/askAgent.ts";
import { DeskContext } from "./desk/useDesk.ts";
import { OpenAgent } from "./OpenAgent.tsx";

interface AgentPanelProps extends Omit<DeskSurroundings, "store" | "account" | "files"> {
  isOpen: boolean;
  onMinimize(): void;
  /** What was asked from elsewhere last. */
  request?: AgentRequest;
}

/** The agent beside the page, or its launcher. Its runs go on while it is closed, and end with the workspace. */
export function AgentPanel({ isOpen, onMinimize, request, ...host }: AgentPanelProps) {
  const surroundings = { ...host, store: useOpenStore(), account: useAccount(), files: useFileStore() };
  const [desk] = useState(() => new AgentDesk(surroundings));
  const launcher = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => {
    desk.surroundings = surroundings;
  });
  useEffect(() => {
    desk.begin();
    return () => desk.end();
  }, [desk]);

  const takeBlocks = useEffectEvent((blockIds: readonly string[]) => {
    const { workspace } = surroundings.store;
    const targetId = workspace && findTargetOfBlocks(workspace, blockIds);
    if (!targetId) return;
    desk.set({ targetId, blockIds, view: "chat" });
    host.onOpen();
    // Behind the menu, which gives the focus back to the page.
    setTimeout(focusComposer);
  });
  useEffect(() => followEvent("norvi:agent-selection", ({ blockIds }) => takeBlocks(blockIds)), []);

  const take = useEffectEvent(() => {
    if (!request) return;
    void takeRequest(desk, request);
    // It is forgotten there: a panel that is made anew would take it a second time.
    host.onOpen();
  });
  const requestId = request?.id;
  useEffect(() => {
    if (requestId !== undefined) take();
  }, [requestId]);

  const minimize = (hadFocus: boolean) => {
    onMinimize();
    // The launcher stands there when that is done. Somebody may write elsewhere by then.
    if (hadFocus) setTimeout(() => document.activeElement === document.body && launcher.current?.focus());
  };
  return (
    <DeskContext value={desk}>
      {isOpen ? <OpenAgent onMinimize={minimize} /> : <AgentLauncher ref={launcher} onOpen={host.onOpen} />}
    </DeskContext>
  );
}
