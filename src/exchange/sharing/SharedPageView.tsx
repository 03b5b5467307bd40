/*
 * Shows a page from another workspace and lets the person read, comment or edit as their role
 * allows. SharedPageView mounts OpenSharedPage anew for each page; that one creates a
 * SharedPageSession, draws from its state and passes edits back through session.update. PageView
 * gets a workspace of this one page, files from SharedPageFileStore, and null for the database
 * actions and the workspace store. When a page is gone with unsent edits, or the state holds a
 * refused page, UnsentText offers the words for copying.
 */
import { ArrowLeft, X } from "lucide-react";
import { type RefObject, useEffect, useLayoutEffect, useState, useSyncExternalStore } from "react";
import type { ShareRole } from "../../api/contract/sharing.ts";
import { linkOrigin } from "../../api/pageLinks.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { blocksToPlainText } from "../../model/blocks/plainText.ts";
import { indexDatabases } from "../../model/databaseIndex.ts";
import { setNamedPeople } from "../../model/people.ts";
import type { Page } from "../../model/records.ts";
import { PageView } from "../../pages/view/PageView.tsx";
import { copyText } from "../../platform/clipboard.ts";
import {
  DatabaseActionsContext,
  DatabaseIndexContext,
  StartUndoStepContext,
} from "../../seams/workspaceContexts.ts";
import { FileStoreContext } from "../../store/files/fileStoreContext.ts";
import { SharedPageFileStore } from "../../store/files/teamFileStore.ts";
import type { EditHistory } from "../../store/workspace/undoHistory.ts";
import { WorkspaceStoreContext } from "../../store/workspace/useWorkspace.ts";
import { Button } from "../../ui/Button.tsx";
import { LogoMark } from "../../ui/brand/Logo.tsx";
import { TextArea } from "../../ui/fields/TextField.tsx";
import { IconButton } from "../../ui/IconButton.tsx";
import { onePageWorkspace } from "./onePageWorkspace.ts";
import { refreshSharedList } from "./sharedList.ts";
import { type SessionOptions, SharedPageSession } from "./sharedPageSession.ts";
import { returnAfterReload, sharedPageLink } from "./shareLinks.ts";
import type { SharedPageRef } from "./sharingRequests.ts";
import "./sharedPageView.css";

const BackArrow = ({ size }: { size?: number }) => <ArrowLeft size={size} className="points-along" />;

/**
 * Only "edit" makes the page writable below; "comment" leaves it read-only but open to comments.
 */
const shareRoleTexts: Record<ShareRole, string> = {
  view: "You can view this page",
  comment: "You can comment on this page",
  edit: "You can edit this page",
};

interface SharedPageViewProps {
  shared: SharedPageRef;
  toolbarSlot: HTMLElement | null;
  /** Takes what undo and redo step through while this page is open. */
  historyRef: RefObject<EditHistory | null>;
  onEdited: SessionOptions["onEdited"];
  /** Leads back to the person's own pages. */
  onClose(): void;
}

/** A page of another workspace. Each one gets a view of its own. */
export function SharedPageView(props: SharedPageViewProps) {
  const { teamId, pageId } = props.shared;
  // The key matters: session and file store are created once per mount, so without it another page
  // would still be shown through the first page's session.
  return <OpenSharedPage key={`${teamId}/${pageId}`} {...props} />;
}

function useSession(ref: SharedPageRef, onEdited: SessionOptions["onEdited"]): SharedPageSession {
  const { api, user, notify } = useAccount();
  // The initialiser runs on mounting only: a later ref, user or onEdited does not reach the
  // session.
  const [session] = useState(
    () =>
      new SharedPageSession(ref, {
        api,
        userId: user?.id ?? "",
        notify: (message) => notify(message, "error"),
        onEdited,
      }),
  );
  useEffect(() => {
    void session.open();
    // Runs on pagehide and on every change of visibility, so both when the tab is hidden and when
    // it is shown again.
    const leave = () => session.leave();
    const retry = () => session.retry();
    window.addEventListener("pagehide", leave);
    document.addEventListener("visibilitychange", leave);
    // Coming back online tries again without waiting for the person.
    window.addEventListener("online", retry);
    return () => {
      window.removeEventListener("pagehide", leave);
      document.removeEventListener("visibilitychange", leave);
      window.removeEventListener("online", retry);
      // Not awaited, as a cleanup cannot wait: whatever close still does goes on after the view is
      // gone.
      void session.close();
    };
  }, [session]);
  return session;
}

/** The pictures and files that belong to the page, and to nothing else of its workspace. */
function useSharedFiles({ teamId, pageId }: SharedPageRef): SharedPageFileStore {
  const { api } = useAccount();
  const [files] = useState(() => new SharedPageFileStore(api, teamId, pageId));
  // The store lives as long as the view, and is disposed of on unmount.
  useEffect(() => () => files.dispose(), [files]);
  return files;
}

function OpenSharedPage({ shared, toolbarSlot, historyRef, onEdited, onClose }: SharedPageViewProps) {
  const { notify } = useAccount();
  const session = useSession(shared, onEdited);
  const files = useSharedFiles(shared);
  // subscribe is passed on its own, so it must not depend on being called as a method.
  // session.state must stay the same object until something changes, or React would render without
  // end.
  const state = useSyncExternalStore(session.subscribe, () => session.state);
  const { page, teamName, role, people, problem, isGone, refused } = state;
  useEffect(() => {
    if (isGone) refreshSharedList();
  }, [isGone]);
  useEffect(() => returnAfterReload(shared), [shared]);
  // Layout effects set the names before the browser paints. The clearing stands apart with no
  // dependencies, so it happens only on leaving and not between two values of people.
  useLayoutEffect(() => setNamedPeople(people), [people]);
  useLayoutEffect(() => () => setNamedPeople(null), []);
  useEffect(() => {
    // Undo and redo act on this session while the page is open; the cleanup takes it out again so
    // that they don't reach a closed one.
    historyRef.current = session;
    return () => {
      historyRef.current = null;
    };
  }, [historyRef, session]);

  // A problem hides the page even when it was loaded. The text to copy appears only if the page is
  // gone and edits were left unsent.
  if (!page || problem) {
    return (
      <main className="empty-screen">
        <LogoMark />
        <p role="status">{problem ?? "Opening…"}</p>
        {page && isGone && state.hasUnsentEdits && <UnsentText page={page} />}
        {problem && (
          <Button variant="primary" onClick={onClose}>
            Back to my workspace
          </Button>
        )}
      </main>
    );
  }
  const refuse = () => notify("That isn't available on a page shared with you.", "error");
  // PageView takes a workspace, so one is made around this single page.
  const workspace = onePageWorkspace(page, teamName);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: no key leads to the mentions in a text
    <div
      className="shared-page"
      onClick={({ target }) => {
        // A click on a part inside a chip counts too, since closest climbs from the clicked
        // element.
        if ((target as Element).closest(".inline-chip[data-missing]")) refuse();
      }}
    >
      <div className="shared-page-bar">
        <Button variant="quiet" icon={BackArrow} onClick={onClose}>
          Back to my workspace
        </Button>
        <span>
          {`Shared from ${teamName}`} · <span>{shareRoleTexts[role]}</span>
        </span>
        {state.isOffline && (
          <span role="status">{state.hasUnsentEdits ? "Offline · saved here" : "Offline"}</span>
        )}
      </div>
      {refused && (
        <div className="refused-text">
          <UnsentText page={refused} />
          <IconButton icon={X} label="Close" onClick={session.letGo} />
        </div>
      )}
      <FileStoreContext value={files}>
        <DatabaseIndexContext value={indexDatabases(workspace.pages)}>
          <DatabaseActionsContext value={null}>
            <WorkspaceStoreContext value={null}>
              <StartUndoStepContext value={session.startUndoStep}>
                <PageView
                  page={page}
                  workspace={workspace}
                  toolbarSlot={toolbarSlot}
                  readOnly={role !== "edit"}
                  canComment={role === "comment"}
                  linkToPage={sharedPageLink(linkOrigin(), shared)}
                  onUpdate={(next) => session.update(next)}
                  onSelectPage={refuse}
                  onDelete={refuse}
                  onDuplicate={refuse}
                  onCreateSubpage={() => {
                    // The callback gives back a text although no subpage is made.
                    refuse();
                    return "";
                  }}
                  onToggleFavorite={() => {}}
                />
              </StartUndoStepContext>
            </WorkspaceStoreContext>
          </DatabaseActionsContext>
        </DatabaseIndexContext>
      </FileStoreContext>
    </div>
  );
}

/** What the person wrote and nobody can take any more. */
function UnsentText({ page }: { page: Page }) {
  const { notify } = useAccount();
  // Title first, then the text of the blocks, joined by line breaks; formatting is not kept.
  const text = [page.title, ...blocksToPlainText(page.blocks)].join("\n");
  return (
    <div className="unsent-text">
      <TextArea
        readOnly
        rows={8}
        label="What you wrote was not saved there. Copy it to keep it."
        value={text}
        translate="no"
      />
      <Button onClick={async () => (await copyText(text)) && notify("Copied")}>Copy</Button>
    </div>
  );
}
