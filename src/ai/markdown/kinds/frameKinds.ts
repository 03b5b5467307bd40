import type { Block, CalloutBlock, ColumnsBlock, LayoutColumn, ToggleBlock } from "../../../model/records.ts";
import type { MarkdownReader } from "../markdownReader.ts";
import { calloutColors, defaultCalloutIcon, readTagAttribute, stripHeadingMarks } from "../markdownTags.ts";
import { newToolId } from "../newToolId.ts";
import { newText, textLines } from "./lineKinds.ts";
import { type MarkdownKind, type MarkdownRule, partsOf } from "./markdownKind.ts";

/* Blocks that are written as tags around others. */

const step = "  ";
const withChildren = (children: Block[]) => (children.length > 0 ? { children } : {});

const readCallout: MarkdownRule = (line, reader) => {
  const [, attributes = "", text] = /^<callout(?:\s([^>]*))?>(.*)$/s.exec(line) ?? [];
  if (text === undefined) return null;
  const isClosed = text.endsWith("</callout>");
  if (!isClosed && !reader.mayNest) return null;
  const color = calloutColors.find((name) => name === readTagAttribute(attributes, "color"));
  const block: CalloutBlock = {
    id: newToolId("block"),
    type: "callout",
    content: stripHeadingMarks(text.replace(/<\/callout>$/, "")),
    calloutIcon: readTagAttribute(attributes, "icon") || defaultCalloutIcon,
    ...(color && { backgroundColor: color }),
  };
  if (isClosed) return [block];
  const body = reader.readBlocks("</callout>");
  const [first, ...rest] = body;
  if (block.content || first?.type !== "paragraph") return [{ ...block, ...withChildren(body) }];
  return [{ ...block, content: first.content, ...withChildren(rest) }];
};

const callout: MarkdownKind<CalloutBlock> = {
  print: (block, { inner }) => {
    const { calloutIcon, backgroundColor, content, children } = block;
    const color = backgroundColor ? ` color="${backgroundColor}"` : "";
    const start = `<callout icon="${calloutIcon || defaultCalloutIcon}"${color}>`;
    // Behind further lines of text the end tag would not be read as one, and all that follows would end up inside.
    const isLong = children?.length || content.includes("\n");
    if (isLong) return [...textLines(block, start), ...inner(children), "</callout>"];
    return partsOf(block, [`${start}${content}</callout>`], [content]);
  },
  framesChildren: true,
  read: readCallout,
};

const summaryLine = /^<summary>(.*)<\/summary>$/s;

const readToggle: MarkdownRule = (line, reader) => {
  const found = /^<details>\s*(?:<summary>(.*?)<\/summary>)?(.*?)(<\/details>)?$/s.exec(line);
  if (!found || !reader.mayNest) return null;
  const [, ownTitle, rest = "", end] = found;
  const nextTitle = summaryLine.exec(reader.peek() ?? "")?.[1];
  const takesNext = !end && ownTitle === undefined && !rest && nextTitle !== undefined;
  if (takesNext) reader.take();
  const children = [...reader.readText(rest), ...(end ? [] : reader.readBlocks("</details>"))];
  const block: Omit<ToggleBlock, "open"> = {
    id: newToolId("block"),
    type: "toggle",
    content: stripHeadingMarks((takesNext ? nextTitle : ownTitle) ?? ""),
    ...withChildren(children),
  };
  return [block as ToggleBlock];
};

const toggle: MarkdownKind<ToggleBlock> = {
  print: (block, { inner }) => {
    const title = block.content.replaceAll("\n", " ");
    const start = partsOf(block, [`<details><summary>${title}</summary>`], [title]);
    return [...start, ...inner(block.children), "</details>"];
  },
  framesChildren: true,
  read: readToggle,
};

function readColumn(attributes: string, reader: MarkdownReader): LayoutColumn {
  const blocks = reader.readBlocks("</column>");
  const width = Number(readTagAttribute(attributes, "width"));
  return {
    id: newToolId("column"),
    blocks: blocks.length > 0 ? blocks : [newText("paragraph", "")],
    ...(width > 0 && Number.isFinite(width) && { width }),
  };
}

const readColumns: MarkdownRule = (line, reader) => {
  if (line !== "<columns>" || !reader.mayNest) return null;
  const found: LayoutColumn[] = [];
  const isClosed = reader.hasColumnsEnd;
  for (let next = reader.peek(); next !== undefined; next = reader.peek()) {
    const column = /^<column(?:\s([^>]*))?>$/.exec(next);
    // Where the end was forgotten, all that follows would be lost.
    if (!column && !isClosed && next) break;
    reader.take();
    if (next === "</columns>") break;
    if (column) found.push(readColumn(column[1] ?? "", reader));
  }
  if (found.length < 2) return found[0]?.blocks ?? [];
  const block: ColumnsBlock = { id: newToolId("columns"), type: "columns", columns: found };
  return [block];
};

const columns: MarkdownKind<ColumnsBlock> = {
  print: (block, { inner }) => [
    "<columns>",
    ...block.columns.flatMap(({ width, blocks }) => [
      `${step}<column${width ? ` width="${width}"` : ""}>`,
      ...inner(blocks, 2),
      `${step}</column>`,
    ]),
    "</columns>",
  ],
  read: readColumns,
};

export const frameKinds = { callout, toggle, columns };
