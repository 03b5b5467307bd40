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

/** What a database's table tells about the properties on the pages of its rows; all texts are folded. */
export interface PropertyTexts {
  names: ReadonlySet<string>;
  /** The lines of cells but their first ones. */
  furtherLines: ReadonlySet<string>;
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
  { names, furtherLines }: PropertyTexts,
): PageProperties {
  const values = new Map<string, string>();
  let name = "";
  let end = skipBlank(lines, bodyStart(lines));
  for (; end < lines.length; end++) {
    const line = foldText(lines[end] ?? "");
    const [, lineName = "", value = ""] = propertyLine.exec(line) ?? [];
    if (names.has(lineName.trim())) {
      name = lineName.trim();
      values.set(name, value);
    } else if (name && furtherLines.has(line)) values.set(name, `${values.get(name)} ${line}`.trim());
    else break;
  }
  return { values, end };
}

/** The blocks of a page file; that of a database row has properties on top, which are left out. */
export function convertNotionPage(
  path: string,
  properties: PropertyTexts | null,
  context: ImportContext,
): Block[] {
  const lines = linesOf(context.pageText(path));
  const start = properties ? readPageProperties(lines, properties).end : bodyStart(lines);
  return notionMarkdownToBlocks(lines.slice(start), path, context);
}
