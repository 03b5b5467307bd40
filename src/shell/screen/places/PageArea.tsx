import { LockKeyhole } from "lucide-react";
import type { ReactNode } from "react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { useCloudSignedIn } from "../../../exchange/cloudWorkspace.ts";
import { pageIn } from "../../../model/pageMap.ts";
import { isPasswordLocked, rowPageId } from "../../../model/pageRules.ts";
import { PageView } from "../../../pages/view/PageView.tsx";
import { useSettledWorkspace } from "../../../store/workspace/useSettledWorkspace.ts";
import { useOpenStore, useWorkspace, useWorkspaceStatus } from "../../../store/workspace/useWorkspace.ts";
import { Button } from "../../../ui/Button.tsx";
import { LogoMark } from "../../../ui/brand/Logo.tsx";
import { lazyPart } from "../../../ui/lazyPart.tsx";
import { mayShowFirstBuild } from "../firstBuild/mayShowFirstBuild.ts";
import { useScreen, useScreenState } from "../screenContext.ts";
import { useHistoryScope } from "../useHistoryScope.ts";
import { useMarkdownExport } from "../useMarkdownExport.ts";
import { usePasswordLock } from "../usePasswordLock.ts";
import { OpenDatabases } from "./OpenDatabases.tsx";
import type { PagePlace } from "./place.ts";
import type { PlaceProps } from "./placeKind.ts";

const FirstBuild = lazyPart(() => import("../firstBuild/FirstBuild.tsx").then((file) => file.FirstBuild));

/** What the menu offers for giving the page to others. */
function useSharing(pageId: string, readOnly: boolean) {
  const { memory } = useScreen();
  const { available, user, openDialog } = useAccount();
  const canPublish = useCloudSignedIn();
  if (readOnly) return {};
  const open = (kind: "share" | "publish") => () => memory.set({ overlay: { kind, pageId } });
  const signIn = () => openDialog({ kind: "auth", mode: "signin" });
  return {
    onShareLink: available ? (user ? open("share") : signIn) : undefined,
    onPublish: canPublish ? open("publish") : undefined,
  };
}

/** A page of the open workspace, or what stands there while it cannot be shown. */
export function PageArea({ place, toolbarSlot }: PlaceProps<PagePlace>) {
  const { actions, memory } = useScreen();
  const { pageId } = place;
  const notesUnlocked = useScreenState((state) => state.notesUnlocked);
  const pendingPeek = useScreenState((state) => state.pendingPeek);
  const page = useWorkspace((workspace) => pageIn(workspace, pageId));
  const workspace = useSettledWorkspace();
  const { readOnly } = useWorkspaceStatus(useOpenStore());
  const lock = usePasswordLock();
  const sharing = useSharing(pageId, readOnly);
  const exportMarkdown = useMarkdownExport();
  const historyScope = useHistoryScope();
  const mayBeNew = mayShowFirstBuild(useAccount());

  if (!page) {
    return (
      <main className="empty-screen">
        <LogoMark />
        <h1>Your space is ready.</h1>
        <p>Create a page and start shaping an idea.</p>
        <Button variant="primary" onClick={() => actions.createPage()}>
          Create your first page
        </Button>
      </main>
    );
  }
  if (isPasswordLocked(workspace.pages, page) && !notesUnlocked) {
    return (
      <main className="empty-screen">
        <LockKeyhole size={28} />
        <h1 dir="auto" data-empty-title={page.title ? undefined : true}>
          {page.title || "Untitled"}
        </h1>
        <p>This page is locked with your notes password.</p>
        <Button variant="primary" onClick={lock.unlock}>
          Unlock
        </Button>
      </main>
    );
  }
  const draw = (banner?: ReactNode) => (
    <OpenDatabases>
      <PageView
        page={page}
        banner={banner}
        workspace={workspace}
        toolbarSlot={toolbarSlot}
        readOnly={readOnly}
        notesUnlocked={notesUnlocked}
        onUpdate={actions.updatePage}
        onSelectPage={actions.selectPage}
        onMoveBlockToPage={actions.moveBlockToPage}
        pendingPeek={pendingPeek?.pageId === pageId ? pendingPeek : null}
        onPendingPeekOpened={() => memory.set({ pendingPeek: null })}
        onShowRow={(shownRow) => memory.set({ shownRow })}
        onOpenDailyNote={actions.openDailyNote}
        onChooseDailyTemplate={actions.chooseDailyTemplate}
        onOpenTemplates={() => actions.openAddNew(pageId)}
        onApplyTemplate={(templateId) => actions.applyTemplate(templateId, pageId)}
        onSaveAsTemplate={() => actions.saveAsTemplate()}
        onOpenHistory={historyScope ? (row) => memory.set({ overlay: { kind: "history", row } }) : undefined}
        onExportMarkdown={exportMarkdown}
        {...sharing}
        onPrint={() => window.print()}
        onEnterZen={() => actions.setZen(true)}
        onCreateSubpage={actions.createSubpage}
        onDelete={() => actions.trashPage()}
        onDuplicate={() => actions.duplicatePage()}
        onMove={() => actions.openPageMove()}
        onToggleFavorite={actions.toggleFavorite}
        onTogglePasswordLock={() => void lock.toggle(page)}
        onLockNow={lock.lockNow}
        onUnlockNotes={lock.unlock}
        onToggleRowPasswordLock={({ databaseId, rowId }, passwordLocked) =>
          void lock.toggle({ id: rowPageId(databaseId, rowId), passwordLocked })
        }
      />
    </OpenDatabases>
  );
  return mayBeNew ? <FirstBuild pageId={pageId} draw={draw} /> : draw();
}
