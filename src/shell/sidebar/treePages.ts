import { useState } from "react";
import type { PageMap } from "../../model/pageMap.ts";
import { areSamePages } from "../../model/pageMap.ts";

/**
 * The pages as the tree shows them: the same map while only what is written in pages changes. Each map
 * is looked through once, and against the one before it, in which all but the edited page are the same.
 */
export function useTreePages(pages: PageMap): PageMap {
  const [known, setKnown] = useState({ kept: pages, seen: pages });
  if (known.seen === pages) return known.kept;
  const kept = areSamePages(known.seen, pages) ? known.kept : pages;
  setKnown({ kept, seen: pages });
  return kept;
}
