import { AuthDialog } from "../../cloud/account/AuthDialog.tsx";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { InvitationDialog } from "../../cloud/onboarding/InvitationDialog.tsx";
import { WorkspaceSetupDialog } from "../../cloud/onboarding/WorkspaceSetupDialog.tsx";

/** The account dialog that any screen may open. The workspace screen draws the settings itself. */
export function DialogHost() {
  const { dialog } = useAccount();
  switch (dialog?.kind) {
    case "auth":
      return <AuthDialog key={`${dialog.mode}${dialog.inviteToken}`} dialog={dialog} />;
    case "create-team":
      return <WorkspaceSetupDialog kind={dialog.workspace} ask={dialog.ask} />;
    case "invite":
      return <InvitationDialog key={dialog.token} token={dialog.token} />;
    default:
      return null;
  }
}
