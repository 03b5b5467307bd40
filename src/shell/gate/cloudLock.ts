import { createContext, use } from "react";
import type { TeamRecord } from "../../api/contract/records.ts";

/** Set while the cloud copy of the person's notes waits for the notes password on this device. */
export const CloudLockedContext = createContext(false);

/** Whether what is written here stays on this device until the notes password is entered. */
export const useCloudLocked = (): boolean => use(CloudLockedContext);

/** What keeps the notes from their cloud copy. One that was never encrypted may have no password to unlock it yet. */
export const lockedCloudText = ({ encrypted }: Pick<TeamRecord, "encrypted">): string =>
  encrypted
    ? "Your notes are saved on this device. Unlock cloud sync with your notes password to sync them with your other devices."
    : "Your notes are saved on this device. They sync with your other devices once you enter a notes password.";
