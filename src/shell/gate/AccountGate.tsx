/*
 * Turns the state of the account into one screen. The early returns are an order of precedence:
 * starting, signed out, unconfirmed address, consent page, and last the workspace. For a signed-in
 * person the notes key is looked up and, together with the account, gives the source that the
 * workspace screen draws. An encrypted active team without a key stops at a password dialog before
 * that screen is reached.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { UserRecord } from "../../api/contract/records.ts";
import { useAccount } from "../../cloud/account/accountContext.ts";
import { isConsentPage } from "../../cloud/account/consentPage.ts";
import { withKnownSeal } from "../../cloud/sync/sealMarks.ts";
import { setPeople } from "../../model/people.ts";
import { personalWorkspaceId, readActiveId } from "../../platform/openedWorkspace.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { cloudSync } from "../screen/cloudSync.ts";
import { WorkspaceScreen } from "../screen/WorkspaceScreen.tsx";
import { CloudLockedContext } from "./cloudLock.ts";
import { DialogHost } from "./DialogHost.tsx";
import { ErrorBoundary } from "./ErrorBoundary.tsx";
import { LaunchScreen } from "./LaunchScreen.tsx";
import { SignInUnreachable } from "./SignInUnreachable.tsx";
import { useEncryptedCopy, useNotesKey } from "./useNotesKey.ts";
import { sourceKey, workspaceSource } from "./workspaceSource.ts";

const ConfirmEmailScreen = lazyPart(
  () => import("../../cloud/account/ConfirmEmailScreen.tsx").then((file) => file.ConfirmEmailScreen),
  { texts: "account" },
);
const SignInScreen = lazyPart(
  () => import("../../cloud/account/SignInScreen.tsx").then((file) => file.SignInScreen),
  { isUrgent: true, texts: "account" },
);
const OAuthConsentScreen = lazyPart(() =>
  import("../../ai/connectors/OAuthConsentScreen.tsx").then((file) => file.OAuthConsentScreen),
);
const BackgroundWork = lazyPart(() => import("./BackgroundWork.tsx").then((file) => file.BackgroundWork), {
  isForLater: true,
});
const NotesPasswordDialog = lazyPart(() =>
  import("../../cloud/vault/NotesPasswordDialog.tsx").then((file) => file.NotesPasswordDialog),
);

/** Chooses what the person sees: a way in, what is still missing, or their workspace. */
export function AccountGate() {
  const { starting, user, dialog } = useAccount();
  useEffect(() => {
    if (readActiveId() === personalWorkspaceId) return;
    // Nothing is shown of a workspace on the server without it: it comes while the account is looked up.
    cloudSync.fetch().catch(() => {});
  }, []);
  if (starting) return <LaunchScreen />;
  if (!user) {
    return (
      <>
        <ErrorBoundary fallback={(retry) => <SignInUnreachable onRetry={retry} />}>
          <SignInScreen />
        </ErrorBoundary>
        <DialogHost />
      </>
    );
  }
  if (!user.emailVerified) {
    // Of the account dialogs only a password reset may lie over this screen; an invitation, for
    // example, is not drawn until the address is confirmed.
    const isReset = dialog?.kind === "auth" && dialog.mode === "reset";
    return (
      <>
        <ConfirmEmailScreen />
        {isReset && <DialogHost />}
      </>
    );
  }
  if (isConsentPage()) return <OAuthConsentScreen />;
  // A crash in the background work draws nothing and leaves the workspace standing. The key on the
  // user's id mounts SignedIn anew for another account, so its state does not pass from one person
  // to the next.
  return (
    <>
      <ErrorBoundary fallback={() => null}>
        <BackgroundWork userId={user.id} />
      </ErrorBoundary>
      <SignedIn key={user.id} user={user} />
    </>
  );
}

function SignedIn({ user }: { user: UserRecord }) {
  const account = useAccount();
  const { teams, activeId, activeTeam, activeSpace, cloudTeam, dialog, switchTo, refreshTeam } = account;
  // A missing key means "none here" only once isLookedUp is true. Both password dialogs below wait
  // for that, or they would flash up before the lookup ends.
  const { isLookedUp, key, setKey } = useNotesKey(
    user.id,
    teams.some(({ kind }) => kind === "personal"),
  );
  // Starts true, so the dialog comes unasked once; closing it sets false, and onUnlockCloud brings
  // it back.
  const [isUnlockOffered, setUnlockOffered] = useState(true);
  useEncryptedCopy(activeTeam?.kind === "personal" ? activeTeam : cloudTeam, key);

  // Everybody below reads the one list while drawing, so it is set before they do.
  const { members = [], guests = [] } = activeTeam ?? {};
  // Without an active team both lists are empty, and only the person's own record is passed on.
  setPeople([...members, ...guests], { id: user.id, name: user.name, avatar: user.avatar });

  // Signing in leads to the person's own workspace; a link to a page that brought them here leads on.
  const followLink = useEffectEvent(() => {
    const linkedId = new URLSearchParams(window.location.search).get("ws");
    if (linkedId && linkedId !== activeId) switchTo(linkedId);
  });
  // Runs once per mount. If it followed activeId, a person who switched away would be pulled back
  // for as long as the address still names the linked workspace.
  useEffect(() => followLink(), []);

  // An id rather than the team object: a refresh that still brings no members leaves the same id,
  // so it does not by itself set off another.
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

  // Locked and unlockable differ: with a cloud team, a finished lookup and no key, an active space
  // still makes isCloudLocked true for everything below, but canUnlockCloud false, so no password
  // is asked for there.
  const isCloudLocked = cloudTeam !== null && isLookedUp && !key;
  const canUnlockCloud = isCloudLocked && !activeTeam && !activeSpace;
  const source = workspaceSource(account, user.id, key);
  return (
    <CloudLockedContext value={isCloudLocked}>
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
    </CloudLockedContext>
  );
}
