import type { Block, BlockType, MediaRef } from "../records.ts";
import type { Fields, Mend } from "./shapes.ts";

export type BlockOf<Type extends BlockType, Some extends Block = Block> = Some extends Block
  ? Type extends Some["type"]
    ? Some
    : never
  : never;

/** Gets one picture value; answers what stands there instead, or nothing to keep it. */
export type MediaChange = (value: MediaRef) => MediaRef | undefined;

export type Surroundings = "columns" | "children";

/** A stretch of a block that search answers as one place. */
export interface SearchPart {
  texts: readonly (string | undefined)[];
  /** Blocks behind these texts. */
  blocks?: readonly Block[];
  /** These blocks can be scrolled to themselves; others are found at the block that holds them. */
  arePlaces?: boolean;
}

/**
 * What the notes themselves know of one kind of block; `editor/kinds/` says how it is drawn and offered.
 * Every field is asked for, so that the compiler names what a new kind has forgotten.
 */
export interface BlockKind<Kind extends Block = Block> {
  /** A new block, ready to write in or to be filled. */
  make(): Kind;
  /** Its content is one text, in `content`. */
  holdsText: boolean;
  /** That text is kept word for word: nothing in it is a mark, a link or a mention. */
  isVerbatim: boolean;
  /** `children` are written as a list of their own, below the block. */
  nests: boolean;
  /**
   * The field whose records each hold a list of blocks. `inPlace` when the editor shows these lists in the
   * block itself, so that blocks are moved into and out of them.
   */
  lists: { field: "columns" | "rows"; inPlace: boolean } | null;
  /** What stays when it becomes another kind, besides its text and what is nested in it. */
  handsOver(block: Kind): Partial<Block>;
  /** Where it may not stand, at any depth: in columns, or among the children of a block. */
  staysOutOf: readonly Surroundings[];
  /** The fields that the interface relies on, for records from outside. */
  shape(blocks: Mend): Fields;
  /** Gives everything inside a fresh copy ids of its own; `children` have theirs already. */
  renew(copy: Kind, renewAll: (blocks: readonly Block[]) => Block[]): Kind;
  /**
   * What is a step of undo by itself when it changes; texts and values that are typed are left out. Of the
   * records in `lists` it tells their ids and the keys of their blocks alone: they are compared one by one.
   */
  structure(block: Kind, keyOf: (blocks: readonly Block[]) => string): string | undefined;
  /** The block with its pictures changed; `inner` does the same for lists of blocks. */
  mapMedia(block: Kind, change: MediaChange, inner: (blocks: Block[]) => Block[]): Kind;
  /** The readable lines, for copies, previews and word counts. */
  lines(block: Kind, inner: (blocks: readonly Block[]) => string[]): readonly (string | undefined)[];
  /** What search looks through. */
  searchParts(block: Kind): readonly SearchPart[];
}

/** For kinds of which nothing else would be of use. */
export const handsOverColors = ({ textColor, backgroundColor }: Block): Partial<Block> => ({
  ...(textColor && { textColor }),
  ...(backgroundColor && { backgroundColor }),
});
/** For kinds whose inside needs no ids. */
export const keepCopy = <Kind extends Block>(copy: Kind): Kind => copy;
/** For kinds that have no structure beyond their place. */
export const noStructure = (): undefined => undefined;
/** For kinds without pictures of their own. */
export function mapChildMedia<Kind extends Block>(
  block: Kind,
  _change: MediaChange,
  inner: (blocks: Block[]) => Block[],
): Kind {
  return withFields<Block>(block, { children: block.children && inner(block.children) }) as Kind;
}

/** What most kinds have in common that hold no text and no lists of blocks; each says what pictures it has. */
export const withoutText = {
  holdsText: false,
  isVerbatim: false,
  nests: false,
  lists: null,
  handsOver: handsOverColors,
  staysOutOf: [],
  renew: keepCopy,
  structure: noStructure,
} as const;

/** The record with the given fields changed; the very record when none of them differs. */
export function withFields<Item extends object>(record: Item, fields: Partial<Item>): Item {
  const changed = Object.entries(fields).filter(([key, value]) => value !== record[key as keyof Item]);
  return changed.length === 0 ? record : { ...record, ...Object.fromEntries(changed) };
}

/** A change for one field: an empty or absent value is not handed over. */
export function changeMedia<Value extends MediaRef | undefined>(value: Value, change: MediaChange): Value {
  return (value && (change(value) as Value | undefined)) || value;
}
