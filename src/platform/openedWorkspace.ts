/* Which notes somebody opened last on this device: the desktop program loads them before the interface asks. */

/** The personal workspace on this device, with or without a cloud copy. */
export const personalWorkspaceId = "personal";

export const activeWorkspaceKey = "norvi-active-workspace";
/** Under it the last account that signed in is kept, as `{ user: { id } }` with more. */
export const accountCacheKey = "norvi-account-cache";

/** Under which owner a private space is stored on the device. */
export function localSpaceOwner(userId: string, spaceId: string): string {
  return `${userId}_${spaceId}`;
}

export function readActiveId(): string {
  const fromAddress = new URLSearchParams(window.location.search).get("ws");
  try {
    return fromAddress || localStorage.getItem(activeWorkspaceKey) || personalWorkspaceId;
  } catch {
    return fromAddress || personalWorkspaceId;
  }
}
