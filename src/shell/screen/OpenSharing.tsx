/*
 * Chooses and fills the dialog through which one page is shared or published. Both dialogs get the
 * same page, page map, trash, picture fetcher and close action; sharing also gets an address for
 * the people it goes to. That address depends on whether the account's active team is an
 * unencrypted team workspace. With no page under the id, nothing is drawn.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import { withKnownSeal } from "../../cloud/sync/sealMarks.ts";
import { PublishDialog } from "../../exchange/publishing/PublishDialog.tsx";
import { notesName } from "../../exchange/sharing/pageFates.ts";
import { ShareDialog } from "../../exchange/sharing/ShareDialog.tsx";
import { visibleWorkspace } from "../../model/visibleWorkspace.ts";
import { useFileStore } from "../../store/files/fileStoreContext.ts";
import { useWorkspace } from "../../store/workspace/useWorkspace.ts";
import { useScreen } from "./screenContext.ts";

/** The dialog in which a page leaves the workspace: for some people, or for everybody. */
export function OpenSharing({ kind, pageId }: { kind: "share" | "publish"; pageId: string }) {
  const { actions, store } = useScreen();
  const { user, activeTeam, activeSpace, cloudTeam } = useAccount();
  const files = useFileStore();
  const pages = useWorkspace((workspace) => visibleWorkspace(workspace, false).pages);
  const trash = useWorkspace((workspace) => workspace.trash);
  const page = pages[pageId];
  if (!page) return null;
  const shared = {
    page,
    pages,
    trash,
    fetchPicture: files ? (ref: string) => files.blob(ref) : undefined,
    onClose: actions.closeOverlay,
  };
  if (kind === "publish") return <PublishDialog {...shared} />;
  // Others can work on a page only where the server can read it.
  const isReadable = activeTeam?.kind === "team" && !withKnownSeal(activeTeam).encrypted;
  // Stays empty while nobody is signed in, so no name can be made from it below.
  const notes = user && {
    userId: user.id,
    owner: user.id,
    teamId: cloudTeam?.id,
    // A function, so the cloud state is read when asked and not frozen at this drawing.
    isJoined: () => store.status.cloudActive,
    spaceId: activeSpace?.id ?? activeTeam?.id,
  };
  // At most one of teamId and spaceId is set: a readable team gives teamId, a signed-in user
  // elsewhere gives spaceId, and otherwise both are undefined.
  return (
    <ShareDialog
      {...shared}
      teamId={isReadable ? activeTeam.id : undefined}
      spaceId={notes && !isReadable ? notesName(notes) : undefined}
      sendChanges={store.saveNow}
    />
  );
}
