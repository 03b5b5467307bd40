/*
 * Turns the one-line notation into blocks and back, and runs editor operations on the result
 * without a browser. A test builds a `TestPage` from text, calls `press` with named actions, and
 * compares `toString` with the expected line. For each press the page opens the chain of lists
 * down to the focused block, and the outermost list stores its change in `blocks`. Caret wishes
 * from any of these lists end in the single `focus`, which is what the next press acts on.
 */
import { newId } from "../../model/ids.ts";
import { isTextBlock } from "../../model/kinds/blockKinds.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { Block, TextBlockType } from "../../model/records.ts";
import { splitMarkedText } from "../../model/text/markedText.ts";
import type { BlockDrag, CaretWish, ListEdit } from "../blockList.ts";
import { OpenList } from "../list/operations/openList.ts";
import { pasting } from "../paste/pasting.ts";

// People have it before they can paste.
await pasting.fetch();

/*
 * Lists of blocks as one line, for tests: blocks stand between " / ", their kind is written as people
 * type it, nested blocks in braces, columns as "«a | b»", the caret as "^".
 *   "# Plan / - milk^ {oats / soy} / ---"
 */

const kindMarks: readonly (readonly [mark: string, type: TextBlockType])[] = [
  ["### ", "heading3"],
  ["## ", "heading2"],
  ["# ", "heading1"],
  ["[x] ", "todo"],
  ["[] ", "todo"],
  ["- ", "bulleted"],
  ["1. ", "numbered"],
  ["> ", "toggle"],
  ['" ', "quote"],
  ["``` ", "code"],
];

/** Cuts at a separator that stands outside brackets. */
function cut(text: string, separator: string): string[] {
  // Starting with one empty part means an empty text gives `[""]`, which `readList` turns into one
  // empty paragraph and not into an empty list.
  const parts = [""];
  let depth = 0;
  for (let at = 0; at < text.length; at++) {
    const char = text.charAt(at);
    if ("{«".includes(char)) depth++;
    if ("}»".includes(char)) depth--;
    // Separators inside brackets stay in their part, so "a / b {c / d}" gives "a" and "b {c / d}";
    // the inner one is cut when `readList` runs again on the children.
    if (depth === 0 && text.startsWith(separator, at)) {
      parts.push("");
      at += separator.length - 1;
    } else parts[parts.length - 1] += char;
  }
  return parts;
}

function readBlock(text: string): Block {
  if (text === "---") return { id: newId("divider"), type: "divider" };
  if (text.startsWith("«")) {
    const columns = cut(text.slice(1, -1), " | ").map((part) => ({
      id: newId("column"),
      blocks: readList(part),
    }));
    return { id: newId("columns"), type: "columns", columns };
  }
  const [mark, type] = kindMarks.find(([start]) => text.startsWith(start)) ?? ["", "paragraph" as const];
  // The lazy first group leaves the last part in braces to the second: "milk {oats / soy}" gives
  // the content "milk" and the children "oats / soy". Without braces `children` stays undefined,
  // while "{}" means one empty paragraph.
  const [, content = "", children] = /^(.*?)(?: ?\{(.*)\})?$/s.exec(text.slice(mark.length)) ?? [];
  const block = createBlock(type, content);
  if (block.type === "todo") block.checked = mark === "[x] ";
  // Children come from braces alone. An empty array left here would be written as " {}", and a
  // toggle would not come back as it was read.
  if (block.type === "toggle") delete block.children;
  if (children !== undefined) block.children = readList(children);
  return block;
}

export const readList = (text: string): Block[] => cut(text, " / ").map(readBlock);

type Focus = NonNullable<ListEdit["focus"]>;

function writeBlock(block: Block, focus?: Focus): string {
  if (block.type === "columns") {
    return `«${block.columns.map((column) => writeList(column.blocks, focus)).join(" | ")}»`;
  }
  // Other kinds are shown by their type for comparison; `readBlock` does not read that form back
  // and would make a paragraph of it.
  if (!isTextBlock(block)) return block.type === "divider" ? "---" : `(${block.type})`;
  const isTicked = block.type === "todo" && block.checked;
  // A to-do has two marks in the table, and searching from the end finds "[] ", the one for an
  // open to-do. Kinds without a mark, such as callouts, are written like paragraphs.
  const mark = isTicked ? "[x] " : (kindMarks.findLast(([, type]) => type === block.type)?.[0] ?? "");
  let { content } = block;
  if (focus?.id === block.id) {
    // A selection is shown by its start alone, so the pair [1, 3] in "milk" gives "m^ilk".
    const at = focus.at === "end" ? content.length : typeof focus.at === "number" ? focus.at : focus.at[0];
    content = `${content.slice(0, at)}^${content.slice(at)}`;
  }
  return `${mark}${content}${block.children ? ` {${writeList(block.children, focus)}}` : ""}`;
}

export const writeList = (blocks: readonly Block[], focus?: Focus): string =>
  blocks.map((block) => writeBlock(block, focus)).join(" / ");

const noDrag: BlockDrag = { draggingIds: [], dropHint: null, start() {}, hint() {}, end() {} };

/** A page of nested editors without a screen: every list is wired to the one around it. */
export class TestPage {
  blocks: Block[];
  focus: Focus | undefined;
  pages: string[] = [];

  constructor(text: string) {
    this.blocks = readList(text);
    // The first "^" in document order becomes the focus and is taken out of the content: "mi^lk"
    // is stored as "milk" with the caret at 2. Without one, `focus` stays undefined and `press`
    // does nothing.
    const caret = this.everyBlock().find((block) => isTextBlock(block) && block.content.includes("^"));
    if (!caret || !isTextBlock(caret)) return;
    this.focus = { id: caret.id, at: caret.content.indexOf("^") };
    caret.content = caret.content.replace("^", "");
  }

  everyBlock(blocks = this.blocks): Block[] {
    return blocks.flatMap((block) => [
      block,
      ...this.everyBlock(block.children ?? []),
      ...(block.type === "columns" ? block.columns.flatMap((column) => this.everyBlock(column.blocks)) : []),
    ]);
  }

  /** The editor that holds a block, opened as shells open it. */
  listOf(blockId: string): OpenList {
    // Opens a list and, if the block is not in it, tries the children and columns of each block in
    // turn. Each inner list gets callbacks bound to the list around it, so a change inside is
    // handed outward one level at a time.
    const open = (
      blocks: Block[],
      props: Partial<OpenList["props"]> & Pick<OpenList["props"], "onChange">,
    ): OpenList | undefined => {
      const full = { blocks, onCreatePage: (title: string) => this.addPage(title), ...props };
      const list = new OpenList({ props: full, drag: noDrag, ownsDrag: true }, (id, at = "end") =>
        this.moveCaret(id, at),
      );
      list.open();
      if (list.find(blockId)) return list;
      for (const block of blocks) {
        const found = block.children?.length
          ? open(block.children, {
              nesting: "toggle",
              onChange: (children) => list.fx.changeBlock(block.id, (parent) => ({ ...parent, children })),
              onOutdent: (leaving) => list.fx.outdentFromToggle(block.id, leaving),
            })
          : undefined;
        if (found) return found;
        for (const column of block.type === "columns" ? block.columns : []) {
          const inColumn = open(column.blocks, {
            nesting: "column",
            onChange: (inner) => list.fx.updateColumn(block.id, column.id, inner),
            onEmptied: () => list.fx.removeColumnFromLayout(block.id, column.id),
          });
          if (inColumn) return inColumn;
        }
      }
      return undefined;
    };
    const list = open(this.blocks, {
      onChange: (blocks) => {
        this.blocks = blocks;
      },
    });
    if (!list) throw new Error(`No list holds ${blockId}`);
    return list;
  }

  /**
   * Acts on the focused block and returns the page, so presses can be chained. Without a focused
   * text block, or for a key that matches no branch, such as "backspace" away from the start,
   * nothing changes.
   */
  press(key: string): this {
    const { focus } = this;
    const list = focus && this.listOf(focus.id);
    const block = list?.find(focus?.id ?? "");
    if (!focus || !list || !block || !isTextBlock(block)) return this;
    const at =
      focus.at === "end" ? block.content.length : typeof focus.at === "number" ? focus.at : focus.at[0];
    if (key === "enter") list.fx.splitBlock(block.id, ...splitMarkedText(block.content, at));
    else if (key === "backspace" && at === 0) list.fx.backspaceAtStart(block.id);
    else if (key.startsWith("turn ")) list.fx.changeType(block.id, key.slice(5));
    else if (key.startsWith("/")) this.chooseFromMenu(list, block.id, block.content + key, key.slice(1));
    else if (key.startsWith("type ")) list.fx.applyMarkdown(block.id, key.slice(5));
    else if (key.startsWith("paste ")) {
      const [before, after] = splitMarkedText(block.content, at);
      list.fx.pasteStructuredText(block.id, before, after, key.slice(6), "");
    } else if (key === "delete") list.fx.removeBlock(block.id);
    else if (key === "delete at end") list.fx.deleteAtEnd(block.id);
    return this;
  }

  toString(): string {
    return writeList(this.blocks, this.focus);
  }

  private chooseFromMenu(list: OpenList, blockId: string, typed: string, kind: string): void {
    list.fx.changeBlock(blockId, (block) => ({ ...block, content: typed }) as Block);
    list.set({ slash: { blockId, query: kind, index: 0, at: typed.length - kind.length - 1 } });
    list.fx.changeType(blockId, kind, true);
  }

  private moveCaret(id: string, at: CaretWish): void {
    this.focus = { id, at };
  }

  private addPage(title: string): string {
    this.pages.push(title);
    return newId("page");
  }
}
