import { memoryOf } from "../addonMemory.ts";
import { mapMemories, memoriesIn } from "../blocks/memories.ts";
import type { AddonBlock, Page } from "../records.ts";
import { deepEqual, isPlainObject, ownValue } from "./deepEqual.ts";
import { mergeAddonData } from "./mergeFields.ts";

type Plain = Record<string, unknown>;

const numberOf = (value: unknown): number => (Number.isFinite(value) ? Number(value) : 0);

/** Of two states of one thing, the one that was written more often; of equal ones the later. */
function isLatest(state: Plain, other: Plain): boolean {
  const difference = numberOf(state.version) - numberOf(other.version);
  return difference === 0 ? numberOf(state.last) >= numberOf(other.last) : difference > 0;
}

/** The states of both sides, the latest last. None is ever taken away. */
function joinStates(local: unknown, remote: unknown): unknown[] {
  const states = new Map<unknown, Plain>();
  for (const state of [remote, local].flat()) {
    if (!isPlainObject(state)) continue;
    const other = states.get(state.id);
    if (!other || isLatest(state, other)) states.set(state.id, state);
  }
  return [...states.values()].sort((a, b) => numberOf(a.last) - numberOf(b.last));
}

/** What both sides had, and what each has added. Without a common state nobody knows that: the larger number stays. */
function addUp(base: number | undefined, local: number, remote: number): number {
  return Math.max(local, remote, base === undefined ? 0 : local + remote - base);
}

const part = (record: unknown, key: string): unknown =>
  isPlainObject(record) ? ownValue(record, key) : undefined;
const keysOf = (...records: unknown[]) =>
  new Set(records.flatMap((record) => (isPlainObject(record) ? Object.keys(record) : [])));

/** Numbers by day, or by whatever else they are counted. */
function joinCounts(base: unknown, local: unknown, remote: unknown, hasBase: boolean): unknown {
  const isCount = [local, remote].every((value) => value === undefined || typeof value === "number");
  if (isCount) return addUp(hasBase ? numberOf(base) : undefined, numberOf(local), numberOf(remote));
  if (!isPlainObject(local ?? {}) || !isPlainObject(remote ?? {})) return local ?? remote;
  const join = (key: string) => joinCounts(part(base, key), part(local, key), part(remote, key), hasBase);
  return Object.fromEntries(Array.from(keysOf(local, remote), (key) => [key, join(key)]));
}

/** Merges the data of a block in which an add-on remembers something: nothing of it is ever lost. */
function mergeRemembered(fields: Plain, base: unknown, local: Plain, remote: Plain): unknown {
  const merged = mergeAddonData(base, local, remote) as Plain;
  const joined = Object.entries(fields).flatMap(([name, kind]) => {
    const [here, there] = [local[name], remote[name]];
    if (kind === "entries" || (here === undefined && there === undefined)) return [];
    if (kind === "states") return [[name, joinStates(here ?? [], there ?? [])]];
    return [[name, joinCounts(part(base, name), here, there, isPlainObject(base))]];
  });
  const result = { ...merged, ...Object.fromEntries(joined) };
  if (deepEqual(result, local)) return local;
  return deepEqual(result, remote) ? remote : result;
}

/** A page with what add-ons remember in another copy of it, where nobody knows what both began with. */
export function joinMemories(page: Page, copy: Page): Page {
  const others = memoriesIn(copy.blocks);
  if (others.size === 0) return page;
  const blocks = mapMemories(page.blocks, (block) => {
    const other = others.get(block.id);
    const data = other ? addonDataMerger(block)(undefined, block.data, other.data) : block.data;
    return data === block.data ? block : { ...block, data };
  });
  return blocks === page.blocks ? page : { ...page, blocks };
}

/** The rule for what an add-on keeps in a block that both sides changed. */
export function addonDataMerger(block: Pick<AddonBlock, "addon" | "kind">): typeof mergeAddonData {
  const memory = memoryOf(block);
  if (!memory) return mergeAddonData;
  return (base, local, remote) =>
    isPlainObject(local) && isPlainObject(remote)
      ? mergeRemembered(memory.fields, base, local, remote)
      : mergeAddonData(base, local, remote);
}
