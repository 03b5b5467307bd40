import type { PageMap } from "../pageMap.ts";
import type { Block, CodeBlock } from "../records.ts";
import { stripColorMarks } from "../text/inlineMarks.ts";
import { databaseTable, pageLinkText } from "./databaseTable.ts";

/*
 * Blocks as Markdown for other programs. It only goes out: what nobody outside the workspace can use,
 * such as colours and buttons, is left away.
 */

const indented = (entries: readonly string[], by: number) => entries.map((entry) => " ".repeat(by) + entry);

/** The rows of a pipe table; cells keep to one line. */
export function markdownTable(rows: readonly (readonly string[])[], hasHead: boolean): string[] {
  const line = (cells: readonly string[]) => `| ${cells.join(" | ")} |`;
  const lines = rows.map((cells) =>
    line(cells.map((cell) => cell.replaceAll("|", "\\|").replaceAll("\n", " "))),
  );
  const [head, ...rest] = lines;
  if (!hasHead || head === undefined) return lines;
  return [head, line((rows[0] ?? []).map(() => "---")), ...rest];
}

/** The word after an opening fence. */
export function fenceLanguageTag(language: CodeBlock["language"]): string {
  return !language || language === "Plain text" ? "" : language.toLowerCase().replace(/\s/g, "");
}

/** What stands before the first line of a text, and before each further one. */
function linePrefixes(block: Block, number: number): readonly [first: string, further: string] | null {
  switch (block.type) {
    case "paragraph":
      return ["", ""];
    case "heading1":
      return ["# ", ""];
    case "heading2":
      return ["## ", ""];
    case "heading3":
      return ["### ", ""];
    case "bulleted":
      return ["- ", ""];
    case "numbered":
      return [`${number}. `, ""];
    case "todo":
      return [block.checked ? "- [x] " : "- [ ] ", ""];
    case "quote":
      return ["> ", "> "];
    case "callout":
      return [`> ${block.calloutIcon || "💡"} `, "> "];
    default:
      return null;
  }
}

function renderOther(block: Block, pages: PageMap): string[] {
  switch (block.type) {
    case "toggle": {
      const children = renderBlocksMarkdown(block.children ?? [], pages);
      return [`- ${stripColorMarks(block.content)}`, ...indented(children, 2)];
    }
    case "code":
      return [`\`\`\`${fenceLanguageTag(block.language)}`, ...block.content.split("\n"), "```"];
    case "divider":
      return ["---"];
    case "table":
      return markdownTable(block.rows, block.headerRow === true);
    case "image": {
      const picture = `![${block.alt || block.caption}](${block.dataUrl})`;
      return [/^https?:/i.test(block.dataUrl) ? picture : "", block.caption].filter(Boolean);
    }
    case "embed":
      if (!block.url) return [];
      return [block.caption ? `[${block.caption}](${block.url})` : block.url];
    case "page":
      return [pageLinkText(block, pages)];
    case "file":
      return [block.name && `📎 ${block.name}`, block.transcript ?? ""].filter(Boolean);
    case "equation":
      return block.expression ? ["$$", block.expression, "$$"] : [];
    case "addon":
      return block.text ? block.text.split(/\r?\n/) : [];
    case "columns":
      return block.columns.flatMap((column) => renderBlocksMarkdown(column.blocks, pages));
    case "database":
      return [...(block.title ? [block.title] : []), ...markdownTable(databaseTable(block), true)];
    default:
      return [];
  }
}

/** The entries of a list of blocks, to be joined with line feeds. */
export function renderBlocksMarkdown(blocks: readonly Block[], pages: PageMap): string[] {
  let number = 0;
  return blocks.flatMap((block) => {
    number = block.type === "numbered" ? number + 1 : 0;
    const prefixes = linePrefixes(block, number);
    if (!prefixes || !("content" in block)) return renderOther(block, pages);
    const [first, further] = prefixes;
    const lines = stripColorMarks(block.content).split("\n");
    const own = lines.map((line, index) => (index === 0 ? first : further) + line);
    const children = block.type === "paragraph" ? [] : renderBlocksMarkdown(block.children ?? [], pages);
    return [...own, ...indented(children, 4)];
  });
}

/** A whole page as the text of a Markdown file. */
export function pageMarkdown(title: string, blocks: readonly Block[], pages: PageMap): string {
  return `# ${title || "Untitled"}\n\n${renderBlocksMarkdown(blocks, pages).join("\n")}\n`;
}

/** The name of a page's file; characters that some systems refuse become dashes. */
export function markdownFileName(title: string): string {
  return `${Array.from((title || "Untitled").replace(/[\\/:*?"<>|]/g, "-"))
    .slice(0, 80)
    .join("")}.md`;
}
