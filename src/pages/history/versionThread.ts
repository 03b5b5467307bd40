import type { HandedRows } from "./storeInThread.ts";
import { type NewVersion, storeVersion } from "./storeVersion.ts";

const handed: HandedRows[] = [];

/** Puts the rows that came before back into their databases. */
function wholePage({ page }: NewVersion): NewVersion["page"] {
  const blocks = page.blocks.map((block, at) => {
    const rows = handed.filter(({ place }) => place === at).flatMap((part) => part.rows);
    return block.type === "database" && rows.length > 0 ? { ...block, rows } : block;
  });
  return { ...page, blocks };
}

/** Rows come first, and the page without them last; the answer tells why it was not kept, if it was not. */
self.onmessage = ({ data }: MessageEvent<HandedRows | NewVersion>) => {
  if ("rows" in data) {
    handed.push(data);
    return;
  }
  storeVersion({ ...data, page: wholePage(data) }).then(
    () => self.postMessage(null),
    (error) => self.postMessage(String(error)),
  );
};
