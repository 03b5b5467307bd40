/*
 * Shows where the agent will work and lets the person change it. The choice itself is kept on the
 * desk as a page id and block ids; only the open picker is state of this row. Picking a page,
 * removing it and clearing the blocks all write to the desk, which brings the new values back
 * through the hooks. While a run is on, the buttons are disabled, so its target can't be changed
 * from here.
 */
import { Plus, X } from "lucide-react";
import { useRef, useState } from "react";
import { PageIcon } from "../../../seams/PageIcon.tsx";
import { useSettledWorkspace } from "../../../store/workspace/useSettledWorkspace.ts";
import { IconButton } from "../../../ui/IconButton.tsx";
import { focusComposer } from "../chat/focusComposer.ts";
import { findTarget, selectedBlocks } from "../desk/agentTarget.ts";
import { useDesk, useDeskState, useRun } from "../desk/useDesk.ts";
import { AgentPageTargetPicker } from "./AgentPageTargetPicker.tsx";

/** Where the agent is to work: on a page, on some blocks of it, or on a page of its own. */
export function TargetRow() {
  const desk = useDesk();
  const isBusy = useRun((run) => run.isBusy);
  const targetId = useDeskState((state) => state.targetId);
  const blockIds = useDeskState((state) => state.blockIds);
  const workspace = useSettledWorkspace();
  // When nothing is found for the id, the row reads "A new page" and counts no blocks, whatever
  // the desk still holds.
  const target = findTarget(workspace, targetId);
  // Counts what selectedBlocks finds on the target, not the ids on the desk.
  const blocks = target ? selectedBlocks(target, blockIds).length : 0;
  const add = useRef<HTMLButtonElement>(null);
  /** While a page is picked: the one in front of the person then. */
  const [picking, setPicking] = useState<{ from: string | undefined } | null>(null);
  const togglePicker = () => {
    // Read at the press, not at each render: the page offered first stays the same while the
    // picker is open.
    const open = desk.surroundings.currentPage();
    // A page with a heldBy gives the id of that one instead of its own. The object around the id
    // is needed: with no page open, `{ from: undefined }` still counts as picking, where a bare
    // undefined would keep the menu shut.
    setPicking(picking ? null : { from: open?.heldBy?.id ?? open?.id });
  };
  // Block ids belong to one page, so they are emptied in the same change as the target. An empty
  // id stands for a new page.
  const work = (on: string) => desk.set({ targetId: on, blockIds: [] });

  return (
    <div className="agent-target">
      <span>Work in</span>
      {target ? (
        <span className="agent-chip">
          <PageIcon icon={target.icon} size={13} />
          <span
            dir="auto"
            translate="no"
            data-tip={target.title || undefined}
            data-empty-title={!target.title || undefined}
          >
            {target.title || "Untitled"}
          </span>
          <button
            type="button"
            aria-label="Remove picked page"
            data-tip="Make a new page instead"
            disabled={isBusy}
            onClick={() => work("")}
          >
            <X size={12} aria-hidden="true" />
          </button>
        </span>
      ) : (
        <span className="agent-chip" data-tip="With no page picked, the agent makes a new top-level page">
          A new page
        </span>
      )}
      {blocks > 0 && (
        <span className="agent-chip" data-tip="The agent changes only these blocks">
          <span>{blocks === 1 ? "1 block" : `${blocks} blocks`}</span>
          <button
            type="button"
            aria-label="Clear selected blocks"
            data-tip="Work on the whole page"
            disabled={isBusy}
            onClick={() => desk.set({ blockIds: [] })}
          >
            <X size={12} aria-hidden="true" />
          </button>
        </span>
      )}
      <IconButton
        ref={add}
        icon={Plus}
        size={14}
        label="Pick a page to work in"
        aria-expanded={picking !== null}
        aria-haspopup="dialog"
        disabled={isBusy}
        onClick={togglePicker}
      />
      {picking && (
        <AgentPageTargetPicker
          anchorRef={add}
          pages={workspace.pages}
          currentPageId={picking.from}
          onPick={(pageId) => {
            // The picker calls onClose straight after this, so the timer fires when that call is
            // already done.
            work(pageId);
            // Once the menu has given the focus back.
            setTimeout(focusComposer);
          }}
          onClose={() => setPicking(null)}
        />
      )}
    </div>
  );
}
