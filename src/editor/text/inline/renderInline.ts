import type { PageMap } from "../../../model/pageMap.ts";
import { type InlineNode, markTag, parseInlineMarks } from "../../../model/text/inlineMarks.ts";
import { normalizeLink, splitLinks } from "../../../model/text/links.ts";
import { splitMentionChips } from "../../../model/text/mentionChips.ts";
import { loadTypesetter, renderTex } from "../../kinds/equation/typesetter.ts";
import { createChipElement } from "./chipElement.ts";
import { patchNodes } from "./patchNodes.ts";
import "./inlineText.css";

function createSpan(className: string, text = ""): HTMLElement {
  const element = document.createElement("span");
  element.className = className;
  element.textContent = text;
  return element;
}

/** Text in the grammar's own letters; it has no say in the direction of what surrounds it. */
function createSyntax(className: string, text: string): HTMLElement {
  const element = createSpan(className, text);
  element.dir = "ltr";
  return element;
}
const createMarker = (text: string) => createSyntax("md-marker", text);

/** Only addresses that `normalizeLink` lets through ever become one that a browser follows. */
function createLink(className: string, address: string | null): HTMLAnchorElement {
  const link = document.createElement("a");
  link.className = className;
  if (address) {
    link.href = address;
    link.title = address;
    link.rel = "noopener noreferrer";
  }
  return link;
}

/** Text nodes, with anchors around bare addresses when these are asked for. */
function linkifiedTextNodes(text: string, link: boolean): Node[] {
  if (!link) return [new Text(text)];
  return splitLinks(text).map((run) => {
    if (!run.href) return new Text(run.text);
    const anchor = createLink("inline-link", run.href);
    anchor.textContent = run.text;
    return anchor;
  });
}

type MarkNode = Extract<InlineNode, { kind: "mark" }>;

/** Typesets the equations that are shown for the first time; without a connection their source stays. */
function typesetEquations(surface: Element): void {
  for (const view of surface.querySelectorAll(".md-equation-view")) {
    if (view.shadowRoot) continue;
    const source = view.parentElement?.querySelector(".md-equation-source")?.textContent ?? "";
    const root = view.attachShadow({ mode: "open" });
    const draw = () => {
      root.innerHTML = renderTex(source, false, "mathml");
    };
    draw();
    loadTypesetter().then(draw, () => {});
  }
}

/** An equation within a text: its source while the text is edited, typeset otherwise. */
function createEquationElement(element: HTMLElement, node: MarkNode): HTMLElement {
  const source = node.children.map((child) => (child.kind === "text" ? child.text : "")).join("");
  const view = createSpan("md-equation-view");
  view.contentEditable = "false";
  element.append(
    createMarker(node.marker),
    createSyntax("md-equation-source", source),
    createMarker(node.marker),
    view,
  );
  return element;
}

function renderInlineNodes(nodes: readonly InlineNode[], link: boolean): Node[] {
  return nodes.flatMap((node) => {
    if (node.kind === "text") return linkifiedTextNodes(node.text, link);
    if (node.kind === "link") {
      const anchor = createLink("md md-link inline-link", normalizeLink(node.href));
      anchor.append(
        createMarker(node.open),
        ...renderInlineNodes(node.children, false),
        createMarker(node.close),
      );
      return anchor;
    }
    const element = document.createElement(markTag(node.mark));
    element.className = `md md-${node.mark}`;
    if (node.mark === "equation") return createEquationElement(element, node);
    element.append(
      createMarker(node.marker),
      ...renderInlineNodes(node.children, link && node.mark !== "code"),
      createMarker(node.marker),
    );
    return element;
  });
}

/** A stored text as the nodes that show it; their texts, joined, are the stored text. */
function inlineContentNodes(content: string, link: boolean, pages?: PageMap): Node[] {
  const nodes = splitMentionChips(content).flatMap((run) =>
    run.chip
      ? createChipElement(run.text, run.chip, pages)
      : renderInlineNodes(parseInlineMarks(run.text), link),
  );
  // A line break that ends a text needs a line after it to be seen.
  return content.endsWith("\n") ? [...nodes, document.createElement("br")] : nodes;
}

/** Shows a stored text in a surface, and touches only what is not shown yet; false when all of it was. */
export function renderInlineContent(
  surface: Element,
  content: string,
  link: boolean,
  pages?: PageMap,
): boolean {
  const isChanged = patchNodes(surface, inlineContentNodes(content, link, pages));
  if (isChanged && content.includes("$$")) typesetEquations(surface);
  return isChanged;
}
