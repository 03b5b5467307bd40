import { useEffect, useState } from "react";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { personalWorkspaceId } from "../../cloud/account/accountStorage.ts";
import { startNotificationService } from "../../cloud/notifications/notificationService.ts";
import { setPeople } from "../../model/people.ts";
import { phone } from "../../platform/shell.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { WorkspaceScreen } from "../screen/WorkspaceScreen.tsx";
import { DialogHost } from "./DialogHost.tsx";
import { LaunchScreen } from "./LaunchScreen.tsx";
import { useEncryptedCopy, useNotesKey } from "./useNotesKey.ts";
import { sourceKey, withKnownSeal, workspaceSource } from "./workspaceSource.ts";

const AndroidUpdatePrompt = lazyPart(() =>
  import("./AndroidUpdatePrompt.tsx").then((file) => file.AndroidUpdatePrompt),
);
const ConfirmEmailScreen = lazyPart(() =>
  import("../../cloud/account/ConfirmEmailScreen.tsx").then((file) => file.ConfirmEmailScreen),
);
const SignInScreen = lazyPart(() =>
  import("../../cloud/account/SignInScreen.tsx").then((file) => file.SignInScreen),
);
const NotesPasswordDialog = lazyPart(() =>
  import("../../cloud/vault/NotesPasswordDialog.tsx").then((file) => file.NotesPasswordDialog),
);

/** Chooses what the person sees: a way in, what is still missing, or their workspace. */
export function AccountGate() {
  const account = useAccount();
  const { starting, user } = account;
  if (starting) return <LaunchScreen />;
  if (!user) {
    return (
      <>
        <SignInScreen />
        <DialogHost />
        {phone()?.platform === "android" && <AndroidUpdatePrompt />}
      </>
    );
  }
  return user.emailVerified ? <SignedIn key={user.id} /> : <ConfirmEmailScreen />;
}

function SignedIn() {
  const account = useAccount();
  const { user, activeTeam, activeSpace, cloudTeam, dialog, api, switchTo, refreshTeam } = account;
  const userId = user?.id ?? "";
  const { isLookedUp, key, setKey } = useNotesKey(userId);
  const [isUnlockOffered, setUnlockOffered] = useState(true);
  useEncryptedCopy(activeTeam?.kind === "personal" ? activeTeam : cloudTeam, key);

  // Everybody below reads the one list while drawing, so it is set before they do.
  setPeople(activeTeam?.members ?? [], user && { id: user.id, name: user.name, avatar: user.avatar });

  useEffect(() => startNotificationService(userId, api, switchTo), [userId, api, switchTo]);

  const teamWithoutMembers = activeTeam && !activeTeam.members ? activeTeam.id : null;
  useEffect(() => {
    if (teamWithoutMembers) void refreshTeam(teamWithoutMembers);
  }, [teamWithoutMembers, refreshTeam]);

  if (activeTeam && withKnownSeal(activeTeam).encrypted && !key) {
    return (
      <>
        <LaunchScreen />
        {isLookedUp && (
          <NotesPasswordDialog
            initial="unlock"
            purpose="cloud"
            onDone={setKey}
            onClose={() => switchTo(personalWorkspaceId)}
          />
        )}
      </>
    );
  }

  const canUnlockCloud = !activeTeam && !activeSpace && cloudTeam !== null && isLookedUp && !key;
  const source = workspaceSource(account, userId, key);
  return (
    <>
      <WorkspaceScreen
        key={sourceKey(source)}
        source={source}
        onUnlockCloud={canUnlockCloud ? () => setUnlockOffered(true) : undefined}
      />
      {canUnlockCloud && isUnlockOffered && !dialog && (
        <NotesPasswordDialog
          initial="unlock"
          purpose="cloud"
          onDone={setKey}
          onClose={() => setUnlockOffered(false)}
        />
      )}
      <DialogHost />
      {phone()?.platform === "android" && <AndroidUpdatePrompt />}
    </>
  );
}
