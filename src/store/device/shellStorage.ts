import { desktop, phone } from "../../platform/shell.ts";
import { createDesktopStorage, storesWorkspaces } from "./desktopStorage.ts";
import { createPhoneStorage } from "./phoneStorage.ts";
import { setDeviceStorage } from "./storedValues.ts";

/** Lets the desktop or the phone shell keep the notes. To be called before anything is read. */
export function openShellStorage(): void {
  const [bridge, shell] = [desktop(), phone()];
  if (storesWorkspaces(bridge)) setDeviceStorage(createDesktopStorage(bridge));
  else if (shell) setDeviceStorage(createPhoneStorage(shell.files));
}
