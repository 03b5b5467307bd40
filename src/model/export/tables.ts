import type { HtmlRendering } from "./writtenKind.ts";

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

export function tableToHtml(
  rows: readonly (readonly string[])[],
  hasHead: boolean,
  hasHeadColumn: boolean,
  words: HtmlRendering["words"],
): string {
  if (rows.length === 0) return "";
  const cell = (tag: "th" | "td", text: string) => `<${tag}>${words(text)}</${tag}>`;
  const [first = []] = rows;
  const head = hasHead ? `<thead><tr>${first.map((text) => cell("th", text)).join("")}</tr></thead>` : "";
  const body = (hasHead ? rows.slice(1) : rows)
    .map((row) => row.map((text, index) => cell(hasHeadColumn && index === 0 ? "th" : "td", text)).join(""))
    .map((cells) => `<tr>${cells}</tr>`)
    .join("");
  return `<table>${head}<tbody>${body}</tbody></table>`;
}
