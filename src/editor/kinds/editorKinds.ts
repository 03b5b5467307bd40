import type { BlockOf } from "../../model/kinds/blockKind.ts";
import { blockKinds, isKnownKind } from "../../model/kinds/blockKinds.ts";
import { createColumnsBlock } from "../../model/kinds/columnsKind.ts";
import type { Block, BlockType, FileBlock, TextBlock, TextBlockType } from "../../model/records.ts";
import { slots } from "../../seams/slots.ts";
import { lazyPart } from "../../ui/lazyPart.tsx";
import { drawnBy, drawnByRoom } from "../shell/BlockContent.tsx";
import { ColumnGrid } from "../shell/ColumnGrid.tsx";
import { TextContent } from "../shell/TextContent.tsx";
import type { SlashType } from "../slash/slashCommands.ts";
import { DividerLine } from "./DividerLine.tsx";
import type { EditorKind } from "./editorKind.ts";
import { PageLinkBlock } from "./page/PageLinkBlock.tsx";

/*
 * A page without such blocks is there sooner. Kinds that people make while they write come ahead of the rest, so
 * that the next letters have a place to go.
 */
const onPages = { texts: "page" } as const;
const soon = { isUrgent: true, texts: "page" } as const;
const TableBlock = lazyPart(() => import("./table/TableBlock.tsx").then((file) => file.TableBlock), soon);
const ImageBlock = lazyPart(() => import("./image/ImageBlock.tsx").then((file) => file.ImageBlock), soon);
const FileContent = lazyPart(() => import("./file/FileBlock.tsx").then((file) => file.FileBlock), soon);
const TocBlock = lazyPart(() => import("./page/TocBlock.tsx").then((file) => file.TocBlock), onPages);
const Breadcrumb = lazyPart(() => import("./page/Breadcrumb.tsx").then((file) => file.Breadcrumb), onPages);
const TemplateButton = lazyPart(
  () => import("./button/TemplateButton.tsx").then((file) => file.TemplateButton),
  onPages,
);
const EmbedBlock = lazyPart(() => import("./embed/EmbedBlock.tsx").then((file) => file.EmbedBlock), soon);
const EquationBlock = lazyPart(
  () => import("./equation/EquationBlock.tsx").then((file) => file.EquationBlock),
  onPages,
);

/** What most kinds have in common. */
const common = {
  room: null,
  turnInto: null,
  shortcut: null,
  typed: null,
  isContinued: false,
  isDraggedWhole: false,
  isColored: true,
} as const;

type WordsOfText = Partial<Pick<EditorKind, "turnInto" | "shortcut" | "typed" | "isContinued">>;

const text = (type: TextBlockType & SlashType, own: WordsOfText): EditorKind<TextBlock> => ({
  ...common,
  Content: TextContent,
  entries: { [type]: blockKinds[type].make } as EditorKind["entries"],
  focus: "text",
  ...own,
});

const emptyFile = (accept: FileBlock["accept"]) => (): FileBlock => ({ ...blockKinds.file.make(), accept });

/** Every kind of block as the editor knows it. "Turn into" offers them in this order. */
const editorKinds: { readonly [Type in BlockType]: EditorKind<BlockOf<Type>> } = {
  paragraph: text("paragraph", { turnInto: "Text", shortcut: "turnText" }),
  heading1: text("heading1", { turnInto: "Heading 1", shortcut: "turnH1", typed: /^#\s$/ }),
  heading2: text("heading2", { turnInto: "Heading 2", shortcut: "turnH2", typed: /^##\s$/ }),
  heading3: text("heading3", { turnInto: "Heading 3", shortcut: "turnH3", typed: /^###\s$/ }),
  todo: text("todo", {
    turnInto: "To-do",
    shortcut: "turnTodo",
    typed: /^\[( ?\]\s|\])$/,
    isContinued: true,
  }),
  toggle: text("toggle", { turnInto: "Toggle list", shortcut: "turnToggle", typed: /^>\s$/ }),
  bulleted: text("bulleted", {
    turnInto: "Bulleted list",
    shortcut: "turnBullet",
    typed: /^[-*+]\s$/,
    isContinued: true,
  }),
  numbered: text("numbered", { shortcut: "turnNumber", typed: /^[1ai]\.\s$/, isContinued: true }),
  quote: text("quote", { typed: /^"\s$/ }),
  callout: text("callout", { typed: /^"""\s$/ }),
  code: text("code", { shortcut: "turnCode", typed: /^```$/ }),
  page: {
    ...common,
    Content: drawnBy(PageLinkBlock),
    entries: { page: blockKinds.page.make },
    turnInto: "Page",
    shortcut: "turnPage",
    focus: "below",
    isDraggedWhole: true,
  },
  divider: {
    ...common,
    Content: DividerLine,
    entries: { divider: blockKinds.divider.make },
    typed: /^---$/,
    focus: "below",
    isDraggedWhole: true,
  },
  toc: {
    ...common,
    Content: drawnBy(TocBlock),
    entries: { toc: blockKinds.toc.make },
    focus: "below",
    isDraggedWhole: true,
  },
  breadcrumb: {
    ...common,
    Content: drawnBy(Breadcrumb),
    entries: { breadcrumb: blockKinds.breadcrumb.make },
    focus: "below",
    isDraggedWhole: true,
  },
  image: {
    ...common,
    Content: drawnBy(ImageBlock),
    entries: { image: blockKinds.image.make },
    focus: "fields",
  },
  embed: {
    ...common,
    Content: drawnBy(EmbedBlock),
    entries: { embed: blockKinds.embed.make, bookmark: blockKinds.embed.make },
    focus: "fields",
  },
  file: {
    ...common,
    Content: drawnBy(FileContent),
    entries: {
      file: emptyFile("any"),
      pdf: emptyFile("pdf"),
      video: emptyFile("video"),
      audio: emptyFile("audio"),
      voice: emptyFile("audio"),
    },
    focus: "fields",
    isDraggedWhole: true,
  },
  equation: {
    ...common,
    Content: drawnBy(EquationBlock),
    entries: { equation: blockKinds.equation.make },
    focus: "fields",
  },
  table: {
    ...common,
    Content: drawnBy(TableBlock),
    entries: { table: blockKinds.table.make },
    focus: "fields",
  },
  button: {
    ...common,
    Content: drawnBy(TemplateButton),
    entries: { button: blockKinds.button.make },
    focus: "fields",
  },
  columns: {
    ...common,
    Content: ColumnGrid,
    entries: { columns2: () => createColumnsBlock(2), columns3: () => createColumnsBlock(3) },
    focus: "itself",
    isColored: false,
  },
  database: {
    ...common,
    Content: drawnByRoom(slots.database),
    room: slots.database,
    entries: { database: blockKinds.database.make },
    focus: "itself",
  },
  view: {
    ...common,
    Content: drawnByRoom(slots.linkedView),
    room: slots.linkedView,
    entries: { view: blockKinds.view.make },
    focus: "itself",
  },
  addon: {
    ...common,
    Content: drawnByRoom(slots.addonBlock),
    room: slots.addonBlock,
    // The add-ons that are on say what they offer.
    entries: null,
    focus: "itself",
  },
};

/** Kinds of later versions are shown as texts. */
export function editorKindOf({ type }: Pick<Block, "type">): EditorKind {
  return (isKnownKind(type) ? editorKinds[type] : editorKinds.paragraph) as EditorKind;
}

const everyKind = Object.entries(editorKinds) as [BlockType, EditorKind][];

/** The kinds for which something holds, such as those that "Turn into" offers. */
export const findKinds = (test: (kind: EditorKind) => boolean): BlockType[] =>
  everyKind.filter(([, kind]) => test(kind)).map(([type]) => type);

const kindsByEntry = new Map(
  everyKind.flatMap(([type, { entries }]) =>
    Object.keys(entries ?? {}).map((entry) => [entry, type] as const),
  ),
);

/** The kind that an entry of the slash menu makes; undefined for those that do something else. */
export const kindOfEntry = (entry: string): BlockType | undefined =>
  entry.startsWith("addon:") ? "addon" : kindsByEntry.get(entry);
