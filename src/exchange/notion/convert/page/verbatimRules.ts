import { codeLanguageName } from "../../../../editor/paste/plainText.ts";
import { cutIndent, indentWidth } from "./lines.ts";
import type { BlockRule } from "./pageReader.ts";

/** The first line from `from` on that passes, or the end of the lines. */
function findLine(lines: readonly string[], from: number, test: (text: string) => boolean): number {
  let at = from;
  while (at < lines.length && !test((lines[at] ?? "").trim())) at++;
  return at;
}

/** The name that code is coloured by, else the word as it is. */
function languageOf(word: string): string {
  const name = codeLanguageName(word);
  return name === "Plain text" && word.toLowerCase() !== "plain text" ? word || name : name;
}

export const codeRule: BlockRule = (text, at, { lines }, { context }) => {
  if (!text.startsWith("```")) return null;
  const end = findLine(lines, at + 1, (line) => line.startsWith("```"));
  const indent = indentWidth(lines[at] ?? "");
  const content = lines
    .slice(at + 1, end)
    .map((line) => cutIndent(line, indent))
    .join("\n");
  const language = languageOf(text.slice(3).trim());
  return { blocks: [{ id: context.newImportId("block"), type: "code", content, language }], next: end + 1 };
};

export const equationRule: BlockRule = (text, at, { lines }, { context }) => {
  const equation = (expression: string, next: number) => ({
    blocks: expression
      ? [{ id: context.newImportId("equation"), type: "equation" as const, expression }]
      : [],
    next,
  });
  if (text === "$$") {
    const end = findLine(lines, at + 1, (line) => line === "$$");
    const expression = lines.slice(at + 1, end).map((line) => line.trim());
    return equation(expression.join("\n").trim(), end + 1);
  }
  const expression = /^\$\$((?:[^$]|\$(?!\$))+)\$\$$/.exec(text)?.[1]?.trim();
  return expression ? equation(expression, at + 1) : null;
};

export const dividerRule: BlockRule = (text, at, _within, { context }) =>
  /^(?:-{3,}|_{3,}|\*{3,})$/.test(text)
    ? { blocks: [{ id: context.newImportId("divider"), type: "divider" }], next: at + 1 }
    : null;

/** Tags of columns and synced blocks, and comments of the program itself, say nothing to people. */
export const isTagLine = (text: string): boolean => /^<[^>]*>$|^<!--.*-->$/.test(text);

export const tagRule: BlockRule = (text, at) => (isTagLine(text) ? { blocks: [], next: at + 1 } : null);
