import type { AddonBlock } from "./records.ts";

/*
 * Some of what add-ons keep in a page is not the page's text but somebody's memory: what was studied, and how well it
 * is known. It never goes back. Undo and earlier versions leave it as it is, locks do not hold it, copies begin
 * without it, and what two devices add to it is added up.
 */

interface Memory {
  /**
   * The fields of `data` that are memory, each with what two devices make of it: the latest of their "states", the
   * sum of their "counts", or all "entries" of both.
   */
  fields: Readonly<Record<string, "states" | "counts" | "entries">>;
  /** What belongs to the person, too, but is written like text: their own copies have it, others never get it. */
  personal: readonly string[];
}

const memories: Readonly<Record<string, Memory>> = {
  "study:space": {
    fields: { cards: "states", days: "counts", hooks: "entries", hl: "entries" },
    personal: ["palaces"],
  },
};

/** What of a block's data is somebody's memory; undefined when nothing is. */
export const memoryOf = ({ addon, kind }: Pick<AddonBlock, "addon" | "kind">): Memory | undefined =>
  Object.hasOwn(memories, `${addon}:${kind}`) ? memories[`${addon}:${kind}`] : undefined;

function withoutFields(block: AddonBlock, names: readonly string[]): AddonBlock {
  const { data } = block;
  if (typeof data !== "object" || data === null || !names.some((name) => name in data)) return block;
  const kept = Object.entries(data).filter(([name]) => !names.includes(name));
  return { ...block, data: Object.fromEntries(kept) };
}

/** A block as the page's text knows it, and as a copy begins. */
export const withoutMemory = (block: AddonBlock): AddonBlock =>
  withoutFields(block, Object.keys(memoryOf(block)?.fields ?? {}));

/**
 * A block as a lock holds it. Which rows a dashboard tile shows, and how, follows from the properties of its database,
 * as the layout of a linked view does.
 */
export const asLocked = (block: AddonBlock): AddonBlock =>
  block.addon === "modules" ? withoutFields(block, ["narrow", "options"]) : withoutMemory(block);

/** A block for other people: with its settings alone. */
export const forOthers = (block: AddonBlock): AddonBlock =>
  withoutFields(withoutMemory(block), memoryOf(block)?.personal ?? []);

/** An earlier state of a block with what is remembered by now. */
export function withMemoryOf(present: AddonBlock, earlier: AddonBlock): AddonBlock {
  const fields = Object.keys(memoryOf(earlier)?.fields ?? {});
  const now = Object.entries(present.data ?? {}).filter(([name]) => fields.includes(name));
  const { data } = withoutMemory(earlier);
  return typeof data === "object" && data
    ? { ...earlier, data: { ...data, ...Object.fromEntries(now) } }
    : earlier;
}
