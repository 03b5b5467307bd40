import type { Block } from "../../../../model/records.ts";
import { foldText } from "../cells/foldText.ts";
import type { ImportContext } from "../importContext.ts";
import { plainNotionText } from "../text/plainText.ts";
import { isBlank } from "./lines.ts";
import { notionMarkdownToBlocks } from "./notionMarkdownToBlocks.ts";

const titleLine = /^#(?:[ \t]+(.*))?$/m;

/** The text of the first heading of a page, else the title in its file name. */
export function pageTitle(text: string, fallback: string): string {
  return plainNotionText(titleLine.exec(text)?.[1] ?? "") || fallback;
}

export const linesOf = (text: string): string[] => text.split(/\r\n?|\n/);

function skipBlank(lines: readonly string[], from: number): number {
  let at = from;
  while (isBlank(lines[at])) at++;
  return at;
}

/** Behind the title, when the page begins with one. */
function bodyStart(lines: readonly string[]): number {
  const start = skipBlank(lines, 0);
  return titleLine.test((lines[start] ?? "").trim()) ? start + 1 : start;
}

export interface PageProperties {
  /** Folded values by folded names. */
  values: ReadonlyMap<string, string>;
  /** The line behind them. */
  end: number;
}

const propertyLine = /^([^:]{1,80}):\s*(.*)$/;

/**
 * The properties that Notion writes below the title of a database row's page. They end at the first blank line:
 * a text of the page may begin with the name of a property, too.
 */
export function readPageProperties(
  lines: readonly string[],
  propertyNames: ReadonlySet<string>,
): PageProperties {
  const values = new Map<string, string>();
  let end = skipBlank(lines, bodyStart(lines));
  for (; end < lines.length; end++) {
    const [, name = "", value = ""] = propertyLine.exec((lines[end] ?? "").trim()) ?? [];
    if (!propertyNames.has(foldText(name))) break;
    values.set(foldText(name), foldText(value));
  }
  return { values, end };
}

/** The blocks of a page file; with the names of its properties for the page of a database row. */
export function convertNotionPage(
  path: string,
  propertyNames: ReadonlySet<string> | null,
  context: ImportContext,
): Block[] {
  const lines = linesOf(context.pageText(path));
  const start = propertyNames ? readPageProperties(lines, propertyNames).end : bodyStart(lines);
  return notionMarkdownToBlocks(lines.slice(start), path, context);
}
