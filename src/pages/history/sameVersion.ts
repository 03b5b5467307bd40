import { withoutMemories } from "../../model/blocks/memories.ts";
import { deepEqual } from "../../model/merge/deepEqual.ts";
import type { Block, Page } from "../../model/records.ts";

const areSame = (a: Block[], b: Block[]) => deepEqual(withoutMemories(a), withoutMemories(b));

/**
 * Whether two states of a page are one version: where it stands, who looked at it and what somebody studied makes no
 * other.
 */
export function sameVersionContent(a: Page, b: Page): boolean {
  return a.title === b.title && a.icon === b.icon && areSame(a.blocks, b.blocks);
}
