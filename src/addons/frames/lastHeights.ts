import { keepLocalEntry, readLocalRecord } from "../../store/device/localEntries.ts";

/*
 * How high the blocks of add-ons were when they were last drawn. An add-on comes a moment after the page, and
 * nothing that somebody reads is to move then.
 */

const storageKey = "norvi-addon-heights";
/** Those of a few large pages. */
const mostBlocks = 300;
const savingDelay = 1000;

/** In a window of another width they would be others. */
const kept = readLocalRecord(storageKey);
const heights = new Map<string, number>(
  kept.width === innerWidth && Array.isArray(kept.heights) ? kept.heights : [],
);
let timer: ReturnType<typeof setTimeout> | undefined;

function save(): void {
  const newest = Array.from(heights).slice(-mostBlocks);
  keepLocalEntry(storageKey, JSON.stringify({ width: innerWidth, heights: newest }));
}

const ids = new WeakMap<Element, string>();
const observer = new ResizeObserver((changes) => {
  for (const { target, borderBoxSize } of changes) {
    const [height, id] = [Math.round(borderBoxSize[0]?.blockSize ?? 0), ids.get(target)];
    if (!id || !height || heights.get(id) === height) continue;
    heights.delete(id);
    heights.set(id, height);
    clearTimeout(timer);
    timer = setTimeout(save, savingDelay);
  }
});

/** In pixels; undefined for a block that was never drawn here. */
export const lastHeight = (blockId: string): number | undefined => heights.get(blockId);

/** Notes how high a block is until the answer is called. */
export function followHeight(frame: Element, blockId: string): () => void {
  ids.set(frame, blockId);
  observer.observe(frame);
  return () => observer.unobserve(frame);
}
