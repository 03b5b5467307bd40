import { createContext, use } from "react";

/** Set while the cloud copy of the person's notes waits for the notes password on this device. */
export const CloudLockedContext = createContext(false);

/** Whether what is written here stays on this device until the notes password is entered. */
export const useCloudLocked = (): boolean => use(CloudLockedContext);
