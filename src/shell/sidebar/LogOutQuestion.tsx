import { LogOut } from "lucide-react";
import type { AccountContextValue } from "../../cloud/account/accountContext.ts";
import { MenuItem } from "../../ui/menu/MenuItem.tsx";
import { useCloudLocked } from "../gate/cloudLock.ts";

const takeFocus = (button: HTMLButtonElement | null) => button?.focus();

/**
 * Says before somebody logs out of a browser that private notes stay in it, and what would remove them. It stands in
 * the menu itself: people log out without a connection, too, when a dialog may not be there.
 */
export function LogOutQuestion({ account, onClose }: { account: AccountContextValue; onClose(): void }) {
  const { cloudTeam, spaces, signOut } = account;
  const isCloudLocked = useCloudLocked();
  const isCopied = cloudTeam !== null && !isCloudLocked && spaces.length === 0;
  return (
    <>
      <div className="log-out-note">
        <p>
          Your private notes stay in this browser, and whoever uses it can read them. To remove them, delete
          the browser's data for this address.
        </p>
        {isCopied ? (
          <p>Before that, wait until they are synced: what is not in your cloud copy yet would be lost.</p>
        ) : (
          <p>Before that, export them: private workspaces that are not synced exist nowhere else.</p>
        )}
      </div>
      <MenuItem
        ref={takeFocus}
        icon={LogOut}
        label="Log out"
        onSelect={() => {
          onClose();
          void signOut();
        }}
      />
      <MenuItem label="Cancel" onSelect={onClose} />
    </>
  );
}
