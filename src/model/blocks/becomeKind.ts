import { kindOf } from "../kinds/blockKinds.ts";
import type { Block } from "../records.ts";

/** A block that was made in the place of one of another kind, with what it takes over. */
export const becomeKind = (old: Block, made: Block): Block =>
  ({ ...kindOf(old).handsOver(old), ...made, id: old.id }) as Block;
