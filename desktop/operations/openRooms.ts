import type { Host, HostRooms } from "./hostOperations.ts";

/** Opens every room. The bridge offers what stands here; without a room the interface does as in a browser. */
export async function openRooms(_host: Host): Promise<HostRooms> {
  return {};
}
