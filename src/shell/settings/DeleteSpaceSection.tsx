/*
 * Binds the typed-name deletion form to the removal of one private workspace. Confirming closes
 * the dialog and takes the space off the account first; a later timer task then reports its notes
 * as gone and deletes its stored pages, ending in a success or an error notice.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import type { PrivateSpace } from "../../cloud/account/accountStorage.ts";
import { tellNotesGone } from "../../exchange/sharing/pageFates.ts";
import { localSpaceOwner } from "../../platform/openedWorkspace.ts";
import { deleteLocalWorkspace } from "../../store/device/storedValues.ts";
import { DeletionForm } from "./DeletionForm.tsx";

/** The end of a private workspace on this device. */
export function DeleteSpaceSection({ space }: { space: PrivateSpace }) {
  const { api, user, removeSpace, closeDialog, notify } = useAccount();
  const deleteSpace = () => {
    // Signed out there is no user id to build the owner key from, so nothing happens.
    if (!user) return;
    const owner = localSpaceOwner(user.id, space.id);
    closeDialog();
    removeSpace(space.id);
    // Once its screen has closed: nothing may write the pages back.
    setTimeout(() => {
      // Not awaited, so the local deletion starts without waiting for the server to answer.
      void tellNotesGone(api, user.id, owner);
      deleteLocalWorkspace(owner).then(
        () => notify("Workspace deleted"),
        () => notify("Could not delete the workspace's pages. Try again.", "error"),
      );
    });
  };
  return (
    <DeletionForm
      name={space.name}
      notes={[
        {
          text: "Permanently deletes this workspace and every page in it from this device. This cannot be undone.",
        },
      ]}
      onDelete={deleteSpace}
    />
  );
}
