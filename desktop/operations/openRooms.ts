import { openAddons } from "./addons/openAddons.ts";
import { openFiles } from "./files/openFiles.ts";
import { openOutside } from "./files/openOutside.ts";
import { openSpelling } from "./files/openSpelling.ts";
import type { Host, HostRooms } from "./hostOperations.ts";
import { openMcp } from "./mcp/openMcp.ts";
import { openNotes } from "./notes/openNotes.ts";

/** Opens every room. The bridge offers what stands here; without a room the interface does as in a browser. */
export async function openRooms(host: Host): Promise<HostRooms> {
  const finding = openSpelling(host);
  const rooms: HostRooms = {
    notes: await openNotes(host),
    files: openFiles(host),
    outside: openOutside(host),
    addons: await openAddons(host),
    mcp: await openMcp(host),
  };
  const spelling = await finding;
  return spelling ? { ...rooms, spelling } : rooms;
}
