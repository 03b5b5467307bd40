import { useAccount } from "../../cloud/account/accountContext.ts";
import { editorServices } from "../../editor/contract.ts";
import { findDatabaseBlock } from "../../model/blocks/databases.ts";
import { isWithin } from "../../model/pageTree.ts";
import type { WorkspaceSource } from "../../store/syncContract.ts";
import { useWorkspace } from "../../store/workspace/useWorkspace.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { Notice } from "../../ui/Notice.tsx";
import { usePhoneLayout } from "../../ui/phoneLayout.ts";
import { ErrorBoundary } from "../gate/ErrorBoundary.tsx";
import { OpenInAppPrompt } from "../openInApp/OpenInAppPrompt.tsx";
import { useOfferedTemplate } from "../templates/useSharedTemplates.ts";
import { useScreen, useScreenState } from "./screenContext.ts";
import type { Overlay } from "./screenState.ts";
import { useUiScale } from "./uiScale.ts";
import { usePasswordLock } from "./usePasswordLock.ts";

const OpenSettings = lazyPart(() => import("./OpenSettings.tsx").then((file) => file.OpenSettings));
const OpenPalette = lazyPart(() => import("./OpenPalette.tsx").then((file) => file.OpenPalette));
const ShortcutsDialog = lazyPart(() =>
  import("../../pages/shortcuts/ShortcutsDialog.tsx").then((file) => file.ShortcutsDialog),
);
const AddNewDialog = lazyPart(() =>
  import("../templates/AddNewDialog.tsx").then((file) => file.AddNewDialog),
);
const MoveDialog = lazyPart(() => import("../../editor/move/MoveDialog.tsx").then((file) => file.MoveDialog));
const NotesPasswordDialog = lazyPart(() =>
  import("../../cloud/vault/NotesPasswordDialog.tsx").then((file) => file.NotesPasswordDialog),
);
const AddSharedTemplateDialog = lazyPart(() =>
  import("../templates/AddSharedTemplateDialog.tsx").then((file) => file.AddSharedTemplateDialog),
);

/** What lies over the workspace: one thing at a time, and the settings. */
export function ScreenOverlays({ source }: { source: WorkspaceSource }) {
  const { activeId, dialog } = useAccount();
  const isPhone = usePhoneLayout();
  const uiScale = useUiScale(useWorkspace((workspace) => workspace.settings.uiScale));
  const overlay = useScreenState((state) => state.overlay);
  const pageId = useScreenState((state) => state.navigation.pageId);
  const crashed = (retry: () => void) => (
    <Notice
      kind="error"
      message="This part could not be shown."
      action={{ label: "Try again", run: retry }}
    />
  );
  return (
    <>
      <ErrorBoundary fallback={crashed} subject={overlay}>
        {overlay && <OpenOverlay overlay={overlay} isTeam={source.kind === "team"} />}
        <OfferedTemplate />
      </ErrorBoundary>
      <ErrorBoundary fallback={crashed} subject={dialog}>
        {dialog?.kind === "settings" && <OpenSettings section={dialog.section} uiScale={uiScale} />}
      </ErrorBoundary>
      <OpenInAppPrompt pageId={pageId} workspaceId={activeId} phone={isPhone} />
    </>
  );
}

function OpenOverlay({ overlay, isTeam }: { overlay: Overlay; isTeam: boolean }) {
  const { actions } = useScreen();
  const close = actions.closeOverlay;
  switch (overlay.kind) {
    case "palette":
      return <OpenPalette />;
    case "shortcuts":
      return <ShortcutsDialog onClose={close} />;
    case "add-new":
      return <AddNew applyTo={overlay.applyTo} />;
    case "move-page":
      return <PageMove {...overlay} isTeam={isTeam} />;
    case "move-database":
      return <DatabaseMove {...overlay} />;
    case "notes-password":
      return <NotesPassword {...overlay} />;
  }
}

function AddNew({ applyTo }: { applyTo?: string }) {
  const { actions } = useScreen();
  const pages = useWorkspace((workspace) => workspace.pages);
  return (
    <AddNewDialog
      title={applyTo ? "Start this page from" : "Add new"}
      hasDatabases={editorServices.databases === true}
      mine={Object.values(pages).filter((page) => page.template && page.id !== applyTo)}
      onPick={(kind) => (applyTo ? actions.startPageFrom(applyTo, kind) : actions.addNew(kind))}
      onPickMine={(templateId) => actions.applyTemplate(templateId, applyTo)}
      onClose={actions.closeOverlay}
    />
  );
}

function OfferedTemplate() {
  const { actions } = useScreen();
  const [offered, close] = useOfferedTemplate();
  if (!offered) return null;
  return (
    <AddSharedTemplateDialog
      {...offered}
      onAdd={() => {
        close();
        actions.addSharedTemplate(offered.page);
      }}
      onClose={close}
    />
  );
}

const topPlace = "top";

function PageMove({ pageId, to, isTeam }: { pageId: string; to?: string; isTeam: boolean }) {
  const { actions, memory } = useScreen();
  const pages = useWorkspace((workspace) => workspace.pages);
  const page = pages[pageId];
  if (!page) return null;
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
      places={page.parentId ? [{ id: topPlace, label: isTeam ? "Shared" : "Private" }] : []}
      onPick={(id) => memory.set({ overlay: { kind: "move-page", pageId, to: id } })}
      onConfirm={() => {
        actions.closeOverlay();
        actions.movePage(pageId, to && to !== topPlace ? to : null);
      }}
      onClose={actions.closeOverlay}
    />
  );
}

function DatabaseMove(move: { blockId: string; fromPageId: string; toPageId?: string }) {
  const { actions, memory } = useScreen();
  const pages = useWorkspace((workspace) => workspace.pages);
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
        if (move.toPageId) actions.moveBlock(move.blockId, move.fromPageId, move.toPageId);
      }}
      onClose={actions.closeOverlay}
    />
  );
}

function NotesPassword({ mode, lockPageId }: Extract<Overlay, { kind: "notes-password" }>) {
  const { actions, memory } = useScreen();
  const { lockPage } = usePasswordLock();
  return (
    <NotesPasswordDialog
      initial={mode}
      purpose="lock"
      onDone={() => {
        if (lockPageId) lockPage(lockPageId);
        memory.set({ overlay: null, notesUnlocked: !lockPageId });
      }}
      onClose={actions.closeOverlay}
    />
  );
}
