import {
  isBlockElement,
  isElement,
  isHiddenElement,
  isMonoElement,
  keepsBreaks,
  styleOf,
} from "../html/elements.ts";
import { codeLanguageName } from "../plainText.ts";

/*
 * Code as editors and web pages copy it. Each piece ends up as one "pre" that holds nothing but its text.
 */

/** On a "pre": the word for its language. */
export const languageMark = "data-language";

/** The text of code. Elements that stand on lines of their own make lines. */
function codeText(code: Element): string {
  let text = "";
  let isLineBegun = false;
  const endLine = () => {
    if (isLineBegun) text += "\n";
    isLineBegun = false;
  };
  const read = (node: Node) => {
    if (node.nodeType === Node.TEXT_NODE && node.nodeValue) {
      const value = node.nodeValue.replace(/\r\n?/g, "\n").replaceAll("\u00a0", " ");
      text += value;
      isLineBegun = !value.endsWith("\n");
    }
    if (!isElement(node) || isHiddenElement(node)) return;
    if (node.tagName === "BR") {
      text += "\n";
      isLineBegun = false;
      return;
    }
    const isLine = isBlockElement(node);
    if (isLine) endLine();
    node.childNodes.forEach(read);
    if (isLine) endLine();
  };
  code.childNodes.forEach(read);
  return text;
}

/** White space and comments. */
const isBlank = (node: Node) =>
  !isElement(node) && (node.nodeType !== Node.TEXT_NODE || !node.nodeValue?.trim());
const isBreak = (node: Node) => isElement(node) && node.tagName === "BR";
const isEditorCode = (node: Node) =>
  isElement(node) && styleOf(node)["white-space"] === "pre" && isMonoElement(node) === true;

/** Code editors write lines of any element, in letters of one width and with all blanks kept. */
function gatherEditorLines(body: Element): void {
  for (const first of body.querySelectorAll("[style*='white-space']")) {
    if (!isEditorCode(first) || first.closest("pre")) continue;
    const lines: ChildNode[] = [first];
    let next = first.nextSibling;
    for (; next && (isEditorCode(next) || isBreak(next) || isBlank(next)); next = next.nextSibling) {
      lines.push(next);
    }
    let previous = first.previousSibling;
    while (previous && isBlank(previous)) previous = previous.previousSibling;
    // A word within a sentence is no box of code.
    if ((previous || next) && !lines.some((line) => isElement(line) && isBlockElement(line))) continue;
    const box = body.ownerDocument.createElement("pre");
    first.before(box);
    for (const line of lines) box.append(line);
  }
  for (const code of body.querySelectorAll("code")) {
    const hasLines =
      code.querySelector("br") || (keepsBreaks(code) && code.textContent?.trim().includes("\n"));
    if (!hasLines || code.closest("pre")) continue;
    const box = body.ownerDocument.createElement("pre");
    code.replaceWith(box);
    box.append(code);
  }
}

const lineNumbers = "td[data-line-number],td.linenos,td.lineno";

/** Code whose lines are numbered stands in tables. */
function gatherNumberedLines(body: Element): void {
  const numbers = [...body.querySelectorAll(lineNumbers)];
  for (const table of new Set(numbers.map((number) => number.closest("table")))) {
    if (!table) continue;
    const box = body.ownerDocument.createElement("pre");
    for (const row of table.rows) {
      for (const cell of row.cells)
        if (!cell.matches(lineNumbers)) box.append(`${codeText(cell).replace(/\n$/, "")}\n`);
    }
    table.replaceWith(box);
  }
}

const languageClass = /(?:^|\s)(?:lang(?:uage)?-|brush:\s*|highlight-source-)([\w+#-]+)/;

function languageOf(box: Element): string {
  const told = box.getAttribute(languageMark);
  if (told) return told;
  const named = [...box.querySelectorAll("code"), box, box.parentElement];
  for (const element of named) {
    const [, word] = languageClass.exec(element?.getAttribute("class") ?? "") ?? [];
    if (word) return word;
  }
  return "";
}

/** What stands in a box beside the code itself; nothing when loose text belongs to the code. */
function besideCode(box: Element): Element[] {
  const found: Element[] = [];
  let hasLooseText = false;
  const look = (parent: Element) => {
    for (const child of parent.childNodes) {
      if (!isElement(child)) hasLooseText ||= !isBlank(child);
      else if (child.tagName === "CODE") continue;
      else if (child.querySelector("code")) look(child);
      else if (child.tagName !== "BR") found.push(child);
    }
  };
  if (box.querySelector("code")) look(box);
  return hasLooseText ? [] : found;
}

/** Whether an element in front of a box of code only names its language or offers to copy it. */
function isHeader(element: Element, language: string): boolean {
  const isBar = /^(?:DIV|SPAN|HEADER|BUTTON|.+-.+)$/.test(element.tagName);
  if (!isBar || (element.textContent?.length ?? 0) > 80) return false;
  const words = element.cloneNode(true) as Element;
  const buttons = words.querySelectorAll("button");
  for (const button of buttons) button.remove();
  const label = words.textContent?.trim() ?? "";
  const named = codeLanguageName(label);
  const isLanguage =
    label.toLowerCase() === language.toLowerCase() ||
    (named !== "Plain text" && named === codeLanguageName(language));
  return buttons.length > 0 ? /^\S{0,20}$/.test(label) : label !== "" && isLanguage;
}

/** Takes away what a page writes over a box of code, inside the box or in a frame around it. */
function dropHeader(box: Element, language: string): void {
  for (const button of box.querySelectorAll("button")) button.remove();
  for (const element of besideCode(box)) element.remove();
  let frame: Element | null = box;
  for (let level = 0; level < 4 && frame && frame.tagName !== "BODY"; level++) {
    const above: Element | null = frame.previousElementSibling;
    if (above) {
      if (isHeader(above, language)) above.remove();
      return;
    }
    frame = frame.parentElement;
  }
}

export function restoreCode(body: Element): void {
  gatherEditorLines(body);
  gatherNumberedLines(body);
  for (const box of body.querySelectorAll("pre")) {
    const language = languageOf(box);
    dropHeader(box, language);
    box.textContent = codeText(box);
    box.setAttribute(languageMark, language);
  }
}
