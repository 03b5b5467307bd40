import { useEffect } from "react";
import { useAccount } from "../../../cloud/account/accountContext.ts";
import { useFileStore } from "../../../store/files/fileStoreContext.ts";
import { merging } from "../../../store/merging.ts";
import { lazyCode } from "../../../ui/lazyPart.tsx";
import type { OpenScreen } from "../screenContext.ts";

const connection = lazyCode(
  async () => {
    const [code] = await Promise.all([import("./connectAddons.ts"), merging.fetch()]);
    return code;
  },
  { isForLater: true },
);

/** Starts the add-ons after the first screen, and lets them see and use the open workspace. */
export function useAddonServices(screen: OpenScreen): void {
  const { activeId, user } = useAccount();
  const files = useFileStore();
  const userId = user?.id;
  useEffect(() => {
    let isOpen = true;
    let disconnect = () => {};
    connection.fetch().then(
      ({ connectAddons }) => {
        if (isOpen) disconnect = connectAddons(screen, { files, workspaceId: activeId, userId });
      },
      // Without a connection there are no add-ons until the next start.
      () => {},
    );
    return () => {
      isOpen = false;
      disconnect();
    };
  }, [screen, files, activeId, userId]);
}
