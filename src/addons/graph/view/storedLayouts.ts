import { isPlainObject } from "../../../model/merge/deepEqual.ts";
import type { Workspace } from "../../../model/records.ts";
import type { AddonContext } from "../../api/addonApi.ts";
import type { GraphLayout } from "../graphTypes.ts";

type Storage = Pick<AddonContext, "storage">;

/** All layouts together, in letters: the browser's storage is small, and notes have their last words there. */
const mostRoom = 500_000;

/** How much room each layout takes, the latest first. */
const sizesKey = "layouts";

/** Under which name the graph of a workspace is laid out. */
export const layoutKey = ({ rootPageIds, name }: Workspace) => `layout:${rootPageIds[0] ?? name}`;

const isPlace = (value: unknown) =>
  Array.isArray(value) && value.length === 2 && value.every(Number.isFinite);

export function readLayout({ storage }: Storage, key: string): GraphLayout | undefined {
  const stored = storage.get(key);
  if (!isPlainObject(stored)) return undefined;
  const places = Object.entries(stored).filter(([, place]) => isPlace(place));
  return places.length > 0 ? (Object.fromEntries(places) as GraphLayout) : undefined;
}

const isSize = (value: unknown): value is [string, number] =>
  Array.isArray(value) && typeof value[0] === "string" && Number.isFinite(value[1]);

/** Keeps the layout of a workspace. For want of room the oldest ones go. */
export function keepLayout({ storage }: Storage, key: string, layout: GraphLayout): void {
  const stored = storage.get(sizesKey);
  const others = Array.isArray(stored) ? stored.filter(isSize).filter(([other]) => other !== key) : [];
  const sizes: [string, number][] = [[key, JSON.stringify(layout).length], ...others];
  let room = mostRoom;
  const kept = sizes.filter(([, size]) => {
    if (size > room) return false;
    room -= size;
    return true;
  });
  for (const [other] of sizes) if (!kept.some(([name]) => name === other)) storage.set(other, undefined);
  if (kept[0]?.[0] === key) storage.set(key, layout);
  storage.set(sizesKey, kept);
}
