/*
 * Shows the agent's panel for the open workspace and carries its wishes back to the screen:
 * opening and minimizing, going to pages and rows. On phones, useClosingOnPhones watches the
 * navigation and closes the panel when it changes, except while the agent itself is moving.
 */
import { useEffect, useRef } from "react";
import { AgentPanel } from "../../../ai/panel/AgentPanel.tsx";
import { toldPage } from "../../../ai/panel/desk/agentTarget.ts";
import { findRowPage } from "../../../ai/tools/build/findRowPage.ts";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { findPage } from "../../../model/pageMap.ts";
import type { WorkspaceSource } from "../../../store/syncContract.ts";
import { usePhoneLayout } from "../../../ui/phoneLayout.ts";
import { keepFirstBuilt } from "../firstBuild/firstBuiltRecords.ts";
import { useScreen, useScreenState } from "../screenContext.ts";
import { useRoomForPage } from "./useRoomForPage.ts";

/** Hands the open workspace to the agent's panel. */
export function OpenAgentPanel({ source }: { source: WorkspaceSource }) {
  const { activeId, user } = useAccount();
  const { actions, memory, pages, workspace, selectedId, showToast } = useScreen();
  const { isOpen, request } = useScreenState((state) => state.agent);
  const goByItself = useClosingOnPhones();
  useRoomForPage();
  const cloud = source.kind === "team" ? source : source.cloud;
  // The agent's state is replaced as a whole, so a pending request is dropped with it.
  const setOpen = (shallBeOpen: boolean) => memory.set({ agent: { isOpen: shallBeOpen } });

  const openPage = (id: string) => {
    // An id may name a page or a database row; a row is opened by going to the page that holds its
    // database, with pendingPeek set before the page is selected.
    const row = findPage(pages(), id) ? undefined : findRowPage(workspace(), id);
    if (row) memory.set({ pendingPeek: { pageId: row.page.id, blockId: row.database.id, rowId: id } });
    // The keys stay with the panel.
    goByItself(() => actions.setSelectedPage(row?.page.id ?? id));
  };
  const currentPage = () => {
    const row = toldPage(workspace(), memory.state.shownRow?.rowId ?? "");
    // The row counts only while its page is the selected one; otherwise the selected page itself
    // is told.
    return row?.heldBy?.id === selectedId() ? row : toldPage(workspace(), selectedId());
  };
  return (
    <AgentPanel
      // Chats and keys belong to a person.
      key={user?.id}
      isOpen={isOpen}
      request={request}
      workspaceId={activeId}
      chatSync={cloud && !cloud.team.encrypted ? { api: cloud.api, teamId: cloud.team.id } : undefined}
      currentPage={currentPage}
      onOpenPage={openPage}
      onOpen={() => setOpen(true)}
      onMinimize={() => setOpen(false)}
      onFirstBuilt={(built) => keepFirstBuilt(activeId, built)}
      showToast={showToast}
    />
  );
}

/**
 * On a phone the panel lies over the page, and goes when people go elsewhere. The answer is for where the agent goes
 * by itself.
 */
function useClosingOnPhones() {
  const { memory } = useScreen();
  const isPhone = usePhoneLayout();
  const isByAgent = useRef(false);
  useEffect(() => {
    if (!isPhone) return undefined;
    let { navigation: known } = memory.state;
    return memory.subscribe(() => {
      const { navigation, agent } = memory.state;
      // Other changes of memory, such as the one made below, leave the navigation object the same
      // and stop here.
      if (navigation === known) return;
      known = navigation;
      if (agent.isOpen && !isByAgent.current) memory.set({ agent: { ...agent, isOpen: false } });
    });
  }, [memory, isPhone]);
  return (go: () => void) => {
    // The flag covers only what happens before go returns, so go must change the navigation at
    // once, not after waiting.
    isByAgent.current = true;
    go();
    isByAgent.current = false;
  };
}
