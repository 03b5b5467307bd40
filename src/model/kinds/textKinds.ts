import { newId } from "../ids.ts";
import type { Block, TextBlock, TextBlockType } from "../records.ts";
import { contentPlainText } from "../text/contentText.ts";
import { type BlockKind, type BlockOf, handsOverColors, keepCopy, mapChildMedia } from "./blockKind.ts";
import { optional, text } from "./shapes.ts";

type TextKind<Kind extends TextBlock = TextBlock> = BlockKind<Kind>;

/** What all kinds with one text have in common. */
const common = {
  holdsText: true,
  isVerbatim: false,
  staysOutOf: [],
  lists: null,
  renew: keepCopy,
  mapMedia: mapChildMedia,
  searchParts: (block: TextBlock) => [{ texts: [contentPlainText(block.content)], blocks: block.children }],
} as const;

const alone = {
  ...common,
  nests: false,
  structure: () => undefined,
  lines: (block: TextBlock) => [contentPlainText(block.content)],
} as const;

const nesting = {
  ...common,
  nests: true,
  structure: (block: TextBlock, keyOf: (blocks: readonly Block[]) => string) =>
    block.children?.length ? keyOf(block.children) : undefined,
  lines: (block: TextBlock, inner: (blocks: readonly Block[]) => string[]) => [
    contentPlainText(block.content),
    ...inner(block.children ?? []),
  ],
} as const;

const written = () => ({ content: text });
const paragraph: TextKind<BlockOf<"paragraph">> = {
  ...alone,
  make: () => ({ id: newId("block"), type: "paragraph", content: "" }),
  shape: written,
  handsOver: handsOverColors,
};

function heading(type: "heading1" | "heading2" | "heading3"): TextKind<BlockOf<"heading1">> {
  return {
    ...alone,
    make: () => ({ id: newId("block"), type, content: "" }),
    shape: written,
    handsOver: handsOverColors,
  };
}

export const textKinds: { [Type in TextBlockType]: TextKind<BlockOf<Type, TextBlock>> } = {
  paragraph,
  heading1: heading("heading1"),
  heading2: heading("heading2"),
  heading3: heading("heading3"),
  quote: {
    ...alone,
    make: () => ({ id: newId("block"), type: "quote", content: "" }),
    shape: written,
    handsOver: handsOverColors,
  },
  bulleted: {
    ...nesting,
    make: () => ({ id: newId("block"), type: "bulleted", content: "" }),
    shape: written,
    handsOver: handsOverColors,
  },
  numbered: {
    ...nesting,
    make: () => ({ id: newId("block"), type: "numbered", content: "" }),
    shape: written,
    handsOver: handsOverColors,
  },
  todo: {
    ...nesting,
    make: () => ({ id: newId("block"), type: "todo", content: "", checked: false }),
    shape: written,
    handsOver: handsOverColors,
  },
  toggle: {
    ...nesting,
    make: () => ({
      id: newId("block"),
      type: "toggle",
      content: "",
      open: true,
      children: [paragraph.make()],
    }),
    shape: written,
    handsOver: handsOverColors,
    structure: (block, keyOf) => keyOf(block.children ?? []),
    renew: (copy) => ({ ...copy, children: copy.children ?? [] }),
  },
  callout: {
    ...nesting,
    make: () => ({ id: newId("block"), type: "callout", content: "", calloutIcon: "💡" }),
    shape: () => ({ ...written(), calloutIcon: optional(text) }),
    handsOver: handsOverColors,
  },
  code: {
    ...alone,
    isVerbatim: true,
    make: () => ({ id: newId("block"), type: "code", content: "", language: "Plain text" }),
    shape: () => ({ ...written(), language: optional(text) }),
    handsOver: handsOverColors,
  },
};

/** A new text block with the defaults of its kind. */
export function createBlock(type: TextBlockType = "paragraph", content = ""): TextBlock {
  return { ...textKinds[type].make(), content };
}
