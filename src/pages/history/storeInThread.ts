import type { Block, Page, Row } from "../../model/records.ts";
import type { NewVersion } from "./storeVersion.ts";

/** Handing over so many takes a few milliseconds. */
const rowsAtOnce = 500;

/** Rows of the database at a place of the page. */
export interface HandedRows {
  place: number;
  rows: Row[];
}

const isLarge = (block: Block) => block.type === "database" && block.rows.length > rowsAtOnce;

export const isLargePage = ({ blocks }: Page): boolean => blocks.some(isLarge);

let last: Promise<unknown> = Promise.resolve();

/**
 * Keeps a version on a thread of its own: comparing and storing thousands of rows would hold up whoever writes. They
 * are handed over a few at a time, and one version after another.
 */
export function storeInThread(version: NewVersion): Promise<void> {
  const stored = last.then(() => handOver(version));
  last = stored.catch(() => {});
  return stored;
}

async function handOver({ page, ...version }: NewVersion): Promise<void> {
  const thread = new Worker(new URL("./versionThread.ts", import.meta.url), { type: "module" });
  const stored = new Promise<void>((resolve, reject) => {
    thread.onmessage = ({ data: failure }: MessageEvent<string | null>) =>
      failure === null ? resolve() : reject(new Error(failure));
    thread.onerror = reject;
  });
  // It may fail before anybody waits for it.
  stored.catch(() => {});
  try {
    const blocks = [...page.blocks];
    for (const [place, block] of page.blocks.entries()) {
      if (block.type !== "database" || !isLarge(block)) continue;
      blocks[place] = { ...block, rows: [] };
      for (let from = 0; from < block.rows.length; from += rowsAtOnce) {
        const rows = block.rows.slice(from, from + rowsAtOnce);
        thread.postMessage({ place, rows } satisfies HandedRows);
        await new Promise((resolve) => setTimeout(resolve));
      }
    }
    thread.postMessage({ ...version, page: { ...page, blocks } } satisfies NewVersion);
    await stored;
  } finally {
    thread.terminate();
  }
}
