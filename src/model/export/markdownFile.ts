import { findPage, type PageMap } from "../pageMap.ts";
import type { Block, TextBlock } from "../records.ts";
import { type InlineNode, isRawMark, parseInlineMarks, stripColorMarks } from "../text/inlineMarks.ts";
import { lastingLabel, type ParsedMentionChip, splitMentionChips } from "../text/mentionChips.ts";
import { databaseTable } from "./databaseTable.ts";
import { markdownTable } from "./tables.ts";
import { writtenKindOf } from "./writtenKinds.ts";
import { fenceLanguageTag } from "./writtenTexts.ts";

/*
 * A page as a file for programs that read Markdown. What is copied goes line by line, so that it can be pasted back;
 * here each block stays one of its own, whatever opens it.
 */

export interface MarkdownFile {
  text: string;
  /** How many pictures are not in it: a text has no room for those that are stored with the notes. */
  leftOut: number;
}

export function markdownFile(title: string, blocks: readonly Block[], pages: PageMap): MarkdownFile {
  const writer = new FileWriter(pages);
  const lines = [`# ${title || "Untitled"}`, "", ...writer.lines(blocks)];
  return { text: `${lines.join("\n").trimEnd()}\n`, leftOut: writer.leftOut };
}

/** The name of a page's file; characters that some systems refuse become dashes. */
export function markdownFileName(title: string): string {
  return `${Array.from((title || "Untitled").replace(/[\\/:*?"<>|]/g, "-"))
    .slice(0, 80)
    .join("")}.md`;
}

type List = "bullets" | "numbers" | undefined;

function listOf({ type }: Block): List {
  if (type === "numbered") return "numbers";
  return type === "bulleted" || type === "todo" || type === "toggle" ? "bullets" : undefined;
}

/** Columns below each other. The empty paragraphs keep their lists apart. */
function withoutColumns(blocks: readonly Block[]): Block[] {
  const gap: Block = { id: "", type: "paragraph", content: "" };
  return blocks.flatMap((block) =>
    block.type === "columns"
      ? [gap, ...block.columns.flatMap((column) => [...withoutColumns(column.blocks), gap])]
      : [block],
  );
}

const prefixed = (lines: readonly string[], prefix: string) =>
  lines.map((line) => (line ? prefix + line : prefix.trimEnd()));

/** A line that somebody wrote must not begin a heading, a list or another block. */
const asText = (line: string) =>
  line
    .trimStart()
    .replace(/^(?=#{1,6}\s|[-+*]\s|>|```|~~~|\[[^\]]+\]:|(?:[-=*_]\s*){3,}$)/, "\\")
    .replace(/^(\d{1,9})(?=[.)]\s)/, "$1\\");

class FileWriter {
  readonly #pages: PageMap;
  leftOut = 0;

  constructor(pages: PageMap) {
    this.#pages = pages;
  }

  lines(blocks: readonly Block[] = []): string[] {
    const lines: string[] = [];
    let number = 0;
    let above: List;
    let isRightAbove = false;
    for (const block of withoutColumns(blocks)) {
      number = block.type === "numbered" ? number + 1 : 0;
      const own = this.#block(block, number);
      if (!own.some(Boolean)) {
        isRightAbove = false;
        continue;
      }
      const list = listOf(block);
      if (lines.length > 0 && !(list && list === above && isRightAbove)) {
        lines.push("");
        // Behind a blank line alone the numbers above would go on.
        if (list === "numbers" && above === "numbers") lines.push("<!-- -->", "");
      }
      lines.push(...own);
      above = list;
      isRightAbove = true;
    }
    return lines;
  }

  #block(block: Block, number: number): string[] {
    switch (block.type) {
      case "heading1":
      case "heading2":
      case "heading3":
        return [
          `${"#".repeat(Number(block.type.at(-1)))} ${this.#words(block.content).replaceAll("\n", " ")}`,
        ];
      case "quote":
        return prefixed(this.#text(block.content), "> ");
      case "callout": {
        const held = this.lines(block.children);
        const words = this.#text(`${block.calloutIcon || "💡"} ${block.content}`);
        return prefixed(held.length > 0 ? [...words, "", ...held] : words, "> ");
      }
      case "bulleted":
      case "toggle":
        return this.#item("- ", block);
      case "todo":
        return this.#item(block.checked ? "- [x] " : "- [ ] ", block);
      case "numbered":
        return this.#item(`${number}. `, block);
      case "code": {
        const inside = block.content.match(/`{3,}/g) ?? [];
        const fence = "`".repeat(Math.max(3, ...inside.map(({ length }) => length + 1)));
        return [fence + fenceLanguageTag(block.language), ...block.content.split("\n"), fence];
      }
      case "divider":
        return ["---"];
      case "equation":
        return block.expression ? ["$$", block.expression, "$$"] : [];
      case "table": {
        // Without a head other programs see no table.
        const head = block.headerRow ? [] : [(block.rows[0] ?? []).map(() => "")];
        return this.#table([...head, ...block.rows]);
      }
      case "database": {
        const table = this.#table(databaseTable(block, true));
        return block.title ? [...this.#text(block.title), "", ...table] : table;
      }
      default: {
        const picture = block.type === "image" ? block.dataUrl : block.type === "addon" ? block.preview : "";
        if (picture && !/^https?:/i.test(picture)) this.leftOut++;
        const rendering = { pages: this.#pages, number, inner: () => [] };
        return this.#text(writtenKindOf(block).markdown(block, rendering).join("\n"));
      }
    }
  }

  #item(marker: string, { content, children }: TextBlock): string[] {
    const held = this.lines(children);
    const isList = /^(?:-|\d+\.) /.test(held[0] ?? "");
    const [first = "", ...further] = this.#text(content);
    const inside = content && held.length > 0 && !isList ? ["", ...held] : held;
    // Some programs ask for four blanks, and long numbers for more.
    const sign = marker.indexOf(" ");
    const indent = Math.max(4, sign + 1);
    // A heading inside has to begin exactly below the text.
    const isWide = held.some((line) => line.startsWith("#"));
    const start = marker.replace(" ", " ".repeat(isWide ? indent - sign : 1));
    return [start + first, ...prefixed([...further, ...inside], " ".repeat(indent))];
  }

  #table(rows: readonly (readonly string[])[]): string[] {
    return markdownTable(
      rows.map((cells) => cells.map((cell) => this.#words(cell))),
      true,
    );
  }

  /** A text in lines that stay lines. */
  #text(text: string): string[] {
    const lines = this.#words(text).split("\n").map(asText);
    return lines.map((line, index) => (line && index < lines.length - 1 ? `${line}  ` : line));
  }

  #nameOf(chip: ParsedMentionChip): string {
    const page = chip.kind === "page" ? findPage(this.#pages, chip.id) : undefined;
    return page?.title || lastingLabel(chip);
  }

  /** A text with its marks and links, and with the names of what it mentions. */
  #words(text: string): string {
    const plain = stripColorMarks(text);
    const write = (node: InlineNode): string => {
      if (node.kind === "text")
        return splitMentionChips(node.text)
          .map(({ chip, text: written }) => (chip ? this.#nameOf(chip) : written))
          .join("")
          .replace(/<(?=[a-z/!?])/gi, "\\<");
      if (node.kind === "mark" && isRawMark(node.mark)) return plain.slice(node.start, node.end);
      const inside = node.children.map(write).join("");
      return node.kind === "link" ? node.open + inside + node.close : node.marker + inside + node.marker;
    };
    return parseInlineMarks(plain).map(write).join("");
  }
}
