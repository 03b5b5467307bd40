import type { GraphNode } from "../../../model/graph/linkGraph.ts";
import type { AddonContext } from "../../api/addonApi.ts";

/** Leads to the page, the database or the row that a node stands for; answers whether there is one. */
export function openNode(
  { navigate }: Pick<AddonContext, "navigate">,
  { kind, pageId, blockId, rowId }: GraphNode,
  newTab: boolean,
): boolean {
  if (!pageId) return false;
  navigate(pageId, kind === "page" ? { newTab } : { newTab, blockId, rowId });
  return true;
}
