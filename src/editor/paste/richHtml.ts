import { elementInlineText, elementPlainText, inlineTextOf, isHiddenElement } from "./inlineHtml.ts";
import { isPastedText, type PastedBlock, type PastedImage, type PastedText } from "./pastedBlocks.ts";
import { restoreWordLists } from "./wordLists.ts";

const structureSelector = "h1,h2,h3,h4,h5,h6,p,ul,ol,table,img,details,blockquote,pre,figure,hr";
const blockElementTags = (
  "ADDRESS ARTICLE ASIDE BLOCKQUOTE CENTER DD DETAILS DIV DL DT FIELDSET FIGCAPTION FIGURE FOOTER FORM " +
  "H1 H2 H3 H4 H5 H6 HEADER HR IMG LI MAIN NAV OL P PRE SECTION SUMMARY TABLE TBODY TD TFOOT TH THEAD TR UL"
).split(" ");
const blockTags = new Set(blockElementTags);
const blockSelector = blockElementTags.join(",");

const isElement = (node: Node): node is Element => node.nodeType === Node.ELEMENT_NODE;

function hasBlockElements(element: Element): boolean {
  return element.querySelector(blockSelector) !== null;
}

/** The source of a pasted picture: its own data or a web address; anything else is refused. */
function safeImageSource(address: string): string | null {
  if (/^data:image\//i.test(address)) return address;
  if (!URL.canParse(address)) return null;
  const url = new URL(address);
  return url.protocol === "http:" || url.protocol === "https:" ? url.href : null;
}

const inlineBlock = (type: PastedText["type"], content: string): PastedBlock[] =>
  content ? [{ type, content }] : [];

/** The blocks of some neighbouring nodes; runs of inline content become blocks of the given kind. */
function blocksOfNodes(nodes: Iterable<Node>, kind: PastedText["type"]): PastedBlock[] {
  const blocks: PastedBlock[] = [];
  let run: Node[] = [];
  const endRun = () => {
    if (run.length > 0) blocks.push(...inlineBlock(kind, inlineTextOf(run)));
    run = [];
  };
  for (const node of nodes) {
    if (isElement(node)) {
      if (isHiddenElement(node)) continue;
      if (blockTags.has(node.tagName) || hasBlockElements(node)) {
        endRun();
        blocks.push(...parseRichElement(node));
        continue;
      }
    }
    run.push(node);
  }
  endRun();
  return blocks;
}

function parseRichHtmlBlocks(element: Element, kind: PastedText["type"] = "paragraph"): PastedBlock[] {
  return blocksOfNodes(element.childNodes, kind);
}

const isImage = (block: PastedBlock): block is PastedImage => block.type === "image";

function parseFigure(figure: Element): PastedBlock[] {
  const blocks = parseRichHtmlBlocks(figure);
  const label = figure.querySelector("figcaption");
  const image = blocks.find(isImage);
  if (!image || !label) return blocks;
  const caption = elementPlainText(label);
  const written = elementInlineText(label);
  return blocks
    .filter((block) => !(isPastedText(block) && (block.content === caption || block.content === written)))
    .map((block) => (block === image ? { ...image, caption } : block));
}

function parseHtmlTable(table: Element): { rows: string[][]; headerRow: boolean } {
  const rowElements = [...table.querySelectorAll("tr")].filter((row) => row.closest("table") === table);
  const cellsOf = (row: Element) => [...row.children].filter((cell) => /^T[DH]$/.test(cell.tagName));
  const rows = rowElements.map((row) =>
    cellsOf(row).flatMap((cell) => {
      const span = Math.min(Math.max(Math.trunc(Number(cell.getAttribute("colspan"))) || 1, 1), 12);
      return [elementPlainText(cell), ...Array.from({ length: span - 1 }, () => "")];
    }),
  );
  const width = Math.max(1, ...rows.map((row) => row.length));
  const [first] = rowElements;
  const headerRow =
    !!first &&
    (first.closest("thead") !== null || [...first.children].every((cell) => cell.tagName === "TH"));
  return {
    rows: rows.map((row) => [...row, ...Array.from({ length: width - row.length }, () => "")]),
    headerRow,
  };
}

function parseListItem(item: Element, kind: "bulleted" | "numbered"): PastedBlock[] {
  const box = item.querySelector<HTMLInputElement>('input[type="checkbox"]');
  const blocks = parseRichHtmlBlocks(item, kind);
  const at = blocks.findIndex((block) => block.type === "paragraph" || block.type === kind);
  const head = blocks[at];
  if (!head || !isPastedText(head)) return blocks;
  const children = [...(head.children ?? []), ...blocks.slice(at + 1)];
  const entry: PastedText = {
    type: box ? "todo" : kind,
    content: head.content,
    ...(box && { checked: box.checked || box.hasAttribute("checked") }),
    ...(children.length > 0 && { children }),
  };
  return [...blocks.slice(0, at), entry];
}

const isListEntry = (block: PastedBlock | undefined): block is PastedText =>
  !!block && ["bulleted", "numbered", "todo"].includes(block.type);

function parseList(list: Element): PastedBlock[] {
  const kind = list.tagName === "OL" ? "numbered" : "bulleted";
  const blocks: PastedBlock[] = [];
  for (const child of list.children) {
    if (isHiddenElement(child)) continue;
    if (child.tagName === "LI") {
      blocks.push(...parseListItem(child, kind));
      continue;
    }
    // Some editors put a nested list beside the item that it belongs to, not into it.
    const inner = parseRichElement(child);
    const owner = blocks.at(-1);
    if (/^[OU]L$/.test(child.tagName) && isListEntry(owner)) {
      owner.children = [...(owner.children ?? []), ...inner];
    } else blocks.push(...inner);
  }
  return blocks;
}

function parseDetails(details: Element): PastedBlock[] {
  const summary = [...details.children].find((child) => child.tagName === "SUMMARY");
  const rest = [...details.childNodes].filter((node) => node !== summary);
  const children = blocksOfNodes(rest, "paragraph");
  return [{ type: "toggle", content: summary ? elementInlineText(summary) : "", children }];
}

/** The blocks that one block-level element stands for. */
function parseRichElement(element: Element): PastedBlock[] {
  const tag = element.tagName;
  switch (tag) {
    case "H1":
    case "H2":
    case "H3":
    case "H4":
    case "H5":
    case "H6":
      return inlineBlock(`heading${Math.min(Number(tag[1]), 3) as 1 | 2 | 3}`, elementInlineText(element));
    case "HR":
      return [{ type: "divider" }];
    case "IMG": {
      const src = safeImageSource(element.getAttribute("src") ?? "");
      return src ? [{ type: "image", src, alt: element.getAttribute("alt") ?? "", caption: "" }] : [];
    }
    case "FIGURE":
      return parseFigure(element);
    case "TABLE": {
      const table = parseHtmlTable(element);
      return table.rows.some((row) => row.some(Boolean)) ? [{ type: "table", ...table }] : [];
    }
    case "PRE": {
      const content = (element.textContent ?? "").replace(/\n$/, "");
      return content.trim() ? [{ type: "code", content, language: "Plain text" }] : [];
    }
    case "DETAILS":
      return parseDetails(element);
    case "BLOCKQUOTE":
      return parseRichHtmlBlocks(element).map((block) =>
        block.type === "paragraph" ? { ...block, type: "quote" } : block,
      );
    case "UL":
    case "OL":
      return parseList(element);
    default:
      return parseRichHtmlBlocks(element);
  }
}

/** The blocks of HTML with a structure of its own; null when its plain text tells more. */
export function parseRichHtml(html: string): PastedBlock[] | null {
  if (!html.trim()) return null;
  // A document made by the parser runs no script and loads nothing.
  const { body } = new DOMParser().parseFromString(html, "text/html");
  if (!body.querySelector(structureSelector)) return null;
  restoreWordLists(body);
  const blocks = parseRichHtmlBlocks(body);
  return blocks.length > 0 ? blocks : null;
}
