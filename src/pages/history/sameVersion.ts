import { deepEqual } from "../../model/merge/deepEqual.ts";
import type { Page } from "../../model/records.ts";

/** Whether two states of a page are one version: where it stands and who looked at it makes no other. */
export function sameVersionContent(a: Page, b: Page): boolean {
  return a.title === b.title && a.icon === b.icon && deepEqual(a.blocks, b.blocks);
}
