/*
 * Draws the dialog that the account state names, and on Android the update prompt beside it. The
 * dialogs are loaded as separate parts, and the kind of the dialog picks which one is mounted;
 * without a dialog, or with a kind not handled here, nothing is drawn.
 */
import { useAccount } from "../../cloud/account/accountContext.ts";
import { phone } from "../../platform/shell.ts";
import { lazyCode, lazyPart } from "../../ui/lazyPart.tsx";

const AndroidUpdatePrompt = lazyPart(() =>
  import("./AndroidUpdatePrompt.tsx").then((file) => file.AndroidUpdatePrompt),
);
const AuthDialog = lazyPart(() =>
  import("../../cloud/account/AuthDialog.tsx").then((file) => file.AuthDialog),
);
const InvitationDialog = lazyPart(() =>
  import("../../cloud/onboarding/InvitationDialog.tsx").then((file) => file.InvitationDialog),
);
const WorkspaceSetupDialog = lazyPart(() =>
  import("../../cloud/onboarding/WorkspaceSetupDialog.tsx").then((file) => file.WorkspaceSetupDialog),
);

/**
 * Copying notes awaits this code when the set-up dialog calls copyNotes, so the dialog can be
 * drawn without it.
 */
const copying = lazyCode(() => import("../../exchange/transfers/copyNotes.ts"));

/** What may lie over the sign-in screen and over every workspace. */
export function DialogHost() {
  return (
    <>
      <OpenAccountDialog />
      {phone()?.platform === "android" && <AndroidUpdatePrompt />}
    </>
  );
}

/** The account dialog that any screen may open. The workspace screen draws the settings itself. */
function OpenAccountDialog() {
  const account = useAccount();
  const { dialog } = account;
  switch (dialog?.kind) {
    case "auth":
      // Mode and token together form the key: going from one mode to another mounts a fresh dialog
      // instead of keeping the state of the last.
      return <AuthDialog key={`${dialog.mode}${dialog.inviteToken}`} dialog={dialog} />;
    case "create-team":
      return (
        <WorkspaceSetupDialog
          kind={dialog.workspace}
          ask={dialog.ask}
          copyNotes={async (notes, teamId, onStep) =>
            (await copying.fetch()).copyNotes(notes, teamId, account, onStep)
          }
        />
      );
    case "invite":
      return <InvitationDialog key={dialog.token} token={dialog.token} />;
    default:
      return null;
  }
}
