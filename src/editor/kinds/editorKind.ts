import type { ReactNode } from "react";
import type { Block } from "../../model/records.ts";
import type { Slot } from "../../seams/slot.ts";
import type { ContentProps } from "../shell/shellProps.ts";
import type { SlashType } from "../slash/slashCommands.ts";

/** One line of the slash menu at least, each with the block that it puts on the page. */
type SlashLines = { readonly [Line in SlashType]?: () => Block } & {
  [Line in SlashType]: { readonly [One in Line]: () => Block };
}[SlashType];

/**
 * What the editor knows of one kind of block; `model/kinds/` says everything that needs no screen. Every
 * field is asked for, so that the compiler names what a new kind has forgotten.
 */
export interface EditorKind<Kind extends Block = Block> {
  /** Draws what stands inside the frame of the block. */
  Content(props: ContentProps<Kind>): ReactNode;
  /** The slot of the room that brings the kind: while it is empty, nobody can make such a block. */
  room: Slot<unknown> | null;
  /** What makes one in the slash menu; null when a room brings the lines. */
  entries: SlashLines | null;
  /** Its name under "Turn into"; null when it is not offered there. */
  turnInto: string | null;
  /** The shortcut that makes one of a text. */
  shortcut: string | null;
  /** Typed as the whole text of a block, this makes one of it. At most four characters. */
  typed: RegExp | null;
  /** Enter in its text begins another one; in an empty one it ends the list. */
  isContinued: boolean;
  /**
   * Where the keyboard goes on when such a block has come, and whose its keys are: in its `text`; in the first
   * of its `fields`; `below`, since it only shows something; or as the kind does it by `itself`.
   */
  focus: "text" | "fields" | "below" | "itself";
  /** It is dragged by its whole frame, since a pointer has nothing to select or to move in it. */
  isDraggedWhole: boolean;
  /** Its text and its background can have a colour. */
  isColored: boolean;
}
