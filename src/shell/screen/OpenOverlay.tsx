/*
 * Turns the overlay held in the screen state into the dialog that belongs to it, and connects that
 * dialog to the workspace's actions. The helper components each read the current pages from the
 * store, so their choices follow changes made while they are open. Both move dialogs keep the
 * chosen target in the overlay itself: a pick writes a new overlay, which comes back as props, and
 * confirming acts on it.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import { NotesPasswordDialog } from "../../cloud/vault/NotesPasswordDialog.tsx";
import { MoveDialog } from "../../editor/move/MoveDialog.tsx";
import { NotionImport } from "../../exchange/notion/NotionImport.tsx";
import { findDatabaseBlock } from "../../model/blocks/databases.ts";
import { addPages } from "../../model/operations/pages.ts";
import type { PageMap } from "../../model/pageMap.ts";
import { healPageLinks } from "../../model/pageRules.ts";
import { isWithin } from "../../model/pageTree.ts";
import { ShortcutsDialog } from "../../pages/shortcuts/ShortcutsDialog.tsx";
import { slots } from "../../seams/slots.ts";
import { useWorkspace } from "../../store/workspace/useWorkspace.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { AddNewDialog } from "../templates/AddNewDialog.tsx";
import { addReadyMade, fillFromReadyMade } from "./actions/readyMadeActions.ts";
import { OpenSharing } from "./OpenSharing.tsx";
import { useScreen } from "./screenContext.ts";
import type { Overlay } from "./screenState.ts";
import { type TransferTarget, transferTargets } from "./transferTargets.ts";
import { usePasswordLock } from "./usePasswordLock.ts";
import { hidesNotes, useTransfer } from "./useTransfer.ts";

const OpenHistory = lazyPart(() => import("./OpenHistory.tsx").then((file) => file.OpenHistory));

/** The one dialog that lies over the workspace. */
export function OpenOverlay({
  overlay,
  isTeam,
}: {
  /**
   * The palette is ruled out by type, so the caller has to handle that kind before it renders
   * this.
   */
  overlay: Exclude<Overlay, { kind: "palette" }>;
  isTeam: boolean;
}) {
  const { actions } = useScreen();
  const close = actions.closeOverlay;
  // There is no default case: a new kind of overlay needs a branch here, or nothing is shown for
  // it.
  switch (overlay.kind) {
    case "shortcuts":
      return <ShortcutsDialog onClose={close} />;
    case "add-new":
      return <AddNew applyTo={overlay.applyTo} isTeam={isTeam} />;
    case "share":
    case "publish":
      return <OpenSharing kind={overlay.kind} pageId={overlay.pageId} />;
    case "history":
      return <OpenHistory row={overlay.row} />;
    case "move-page":
      return <PageMove {...overlay} isTeam={isTeam} />;
    case "move-database":
      return <DatabaseMove {...overlay} />;
    case "notes-password":
      return <NotesPassword {...overlay} isTeam={isTeam} />;
    case "notion-import":
      return <Import />;
  }
}

/**
 * With applyTo, a pick fills that existing page; without it, a pick adds something new. The page
 * being filled is left out of the templates on offer, so it cannot be applied to itself.
 */
function AddNew({ applyTo, isTeam }: { applyTo?: string; isTeam: boolean }) {
  const screen = useScreen();
  const { actions } = screen;
  const pages = useWorkspace((workspace) => workspace.pages);
  return (
    <AddNewDialog
      title={applyTo ? "Start this page from" : "Add new"}
      hasDatabases={slots.database.value !== undefined}
      isTeam={isTeam}
      mine={Object.values(pages).filter((page) => page.template && page.id !== applyTo)}
      onPick={(kind) => (applyTo ? fillFromReadyMade(screen, applyTo, kind) : addReadyMade(screen, kind))}
      onPickMine={(templateId) => actions.applyTemplate(templateId, applyTo)}
      onClose={actions.closeOverlay}
    />
  );
}

function Import() {
  const { actions, store, memory } = useScreen();
  // Mends the links among the imported pages, then adds them in a single update with the root page
  // first. For pages a and b with b as root, the order is b, a. If the root is missing from the
  // map, nothing is added.
  const add = ({ pages, rootPageId }: { pages: PageMap; rootPageId: string }) => {
    const { [rootPageId]: main, ...others } = healPageLinks(pages);
    if (!main) return;
    store.update((current) => addPages(current, [main, ...Object.values(others)]));
    // The dialog stays, with what was brought in and what was not.
    const { overlay } = memory.state;
    // The overlay was read before this call and is set again after it, so that a change of page
    // cannot take the import dialog away.
    actions.setSelectedPage(rootPageId);
    memory.set({ overlay });
  };
  return <NotionImport onImported={add} onClose={actions.closeOverlay} />;
}

/**
 * Shares one id space with pages and workspaces in the move dialog, and is turned into null before
 * it reaches movePage.
 */
const topPlace = "top";

const transferNote = "It moves with its subpages and opens there. A copy stays in this workspace's Trash.";

/** The server reads what several people share, and each of them has a notes password. */
const lockedTransferNote =
  "It moves with its subpages and opens there. Other members open what is locked with their own notes password, and the server can read it. A copy stays in this workspace's Trash.";

/**
 * Moves a page within the workspace or hands it over to another one; both kinds of target stand in
 * the same dialog and are told apart on confirming.
 */
function PageMove({ pageId, to, isTeam }: { pageId: string; to?: string; isTeam: boolean }) {
  const { actions, memory } = useScreen();
  const workspaces = transferTargets(useAccount());
  const transfer = useTransfer();
  const pages = useWorkspace((workspace) => workspace.pages);
  const page = pages[pageId];
  if (!page) return null;
  // The longer note needs both conditions: the target has isName set, and the page hides notes.
  // Otherwise the plain one is shown.
  const noteFor = ({ isName }: TransferTarget) =>
    isName && hidesNotes(pages, pageId) ? lockedTransferNote : transferNote;
  // Templates cannot take the page, and neither can pages within its own subtree, since a page
  // placed under its own descendant would form a loop.
  const targets = Object.fromEntries(
    Object.entries(pages).filter(([id, target]) => !target.template && !isWithin(pages, id, pageId)),
  );
  return (
    <MoveDialog
      noun="page"
      pages={targets}
      title={page.title}
      fromPageId={pageId}
      toPageId={to}
      places={[
        ...(page.parentId ? [{ id: topPlace, label: isTeam ? "Shared" : "Private" }] : []),
        ...workspaces.map((target) => ({ ...target, note: noteFor(target) })),
      ]}
      onPick={(id) => memory.set({ overlay: { kind: "move-page", pageId, to: id } })}
      onConfirm={() => {
        actions.closeOverlay();
        // A workspace's id leads to a transfer. Otherwise a page's id becomes the new parent,
        // while "top" or no choice at all gives null, the top level.
        if (to && workspaces.some(({ id }) => id === to)) transfer(pageId, to);
        else actions.movePage(pageId, to && to !== topPlace ? to : null);
      }}
      onClose={actions.closeOverlay}
    />
  );
}

function DatabaseMove(move: { blockId: string; fromPageId: string; toPageId?: string }) {
  const { actions, memory } = useScreen();
  const pages = useWorkspace((workspace) => workspace.pages);
  // If the source page is gone, the empty list yields no database and the dialog disappears
  // instead of failing.
  const database = findDatabaseBlock(pages[move.fromPageId]?.blocks ?? [], move.blockId);
  if (!database) return null;
  return (
    <MoveDialog
      pages={pages}
      title={database.title}
      fromPageId={move.fromPageId}
      toPageId={move.toPageId}
      onPick={(toPageId) => memory.set({ overlay: { kind: "move-database", ...move, toPageId } })}
      onConfirm={() => {
        actions.closeOverlay();
        // Confirming without a target just closes the dialog.
        if (move.toPageId) actions.moveBlock(move.blockId, move.fromPageId, move.toPageId);
      }}
      onClose={actions.closeOverlay}
    />
  );
}

function NotesPassword({
  mode,
  lockPageId,
  isTeam,
}: Extract<Overlay, { kind: "notes-password" }> & { isTeam: boolean }) {
  const { actions, memory } = useScreen();
  const { lockPage } = usePasswordLock();
  // Handed over as onSet and called again in onDone, so lockPage can run twice for the same page
  // and has to bear that. Without a page to lock it does nothing.
  const lockWanted = () => {
    if (lockPageId) lockPage(lockPageId);
  };
  return (
    <NotesPasswordDialog
      initial={mode}
      purpose="lock"
      isShared={isTeam}
      onSet={lockWanted}
      onDone={() => {
        lockWanted();
        // Closes the dialog and sets the lock state in one step. If a page was to be locked, notes
        // end up locked, or that page would stay readable; if not, the password was given to open
        // them.
        memory.set({ overlay: null, notesUnlocked: !lockPageId });
      }}
      onClose={actions.closeOverlay}
    />
  );
}
