import { type Lookup, placeholderWords } from "./dictionary.ts";

const translatedAttributes = ["title", "placeholder", "aria-label", "alt", "data-placeholder", "data-tip"];
const anyTranslatedAttribute = translatedAttributes.map((name) => `[${name}]`).join(",");

/** Areas whose text the person wrote, or that read the same in every language. */
const untranslatedSelector = [
  `[contenteditable]:not([contenteditable="false"])`,
  `[translate="no"]`,
  `[dir="auto"]`,
  "textarea",
  "code",
  "pre",
  ".katex",
].join(",");

/**
 * Marks an element that shows an interface word in place of an empty title, inside an area that is
 * otherwise left alone. Without the mark such a word is what a person typed, and stays.
 */
const placeholderMark = "[data-empty-title]";

/** Translates the English texts of a document in place. */
export function documentTranslator(lookup: Lookup) {
  function translateTextNode(node: Text): void {
    const value = node.data;
    if (!value) return;
    const parent = node.parentElement;
    if (parent?.closest(untranslatedSelector)) {
      if (!placeholderWords.has(value.trim()) || !parent.closest(placeholderMark)) return;
    }
    const translation = lookup(value);
    if (translation !== undefined && translation !== value) node.data = translation;
  }

  function translateAttributes(element: Element): void {
    if (element.closest(`[translate="no"]`)) return;
    for (const name of translatedAttributes) {
      const value = element.getAttribute(name);
      const translation = value ? lookup(value) : undefined;
      if (translation !== undefined && translation !== value) element.setAttribute(name, translation);
    }
  }

  function translateSubtree(node: Node): void {
    if (node instanceof Text) translateTextNode(node);
    if (!(node instanceof Element)) return;
    translateAttributes(node);
    for (const element of node.querySelectorAll(anyTranslatedAttribute)) translateAttributes(element);
    const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
    while (texts.nextNode()) translateTextNode(texts.currentNode as Text);
  }

  /** Translates the document now and whatever changes in it from now on. */
  function follow(root: Element): MutationObserver {
    const observer = new MutationObserver((changes) => {
      for (const change of changes) {
        if (change.type === "childList") for (const node of change.addedNodes) translateSubtree(node);
        else if (change.type === "characterData") translateTextNode(change.target as Text);
        else translateAttributes(change.target as Element);
      }
    });
    observer.observe(root, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
      attributeFilter: translatedAttributes,
    });
    translateSubtree(root);
    return observer;
  }

  return { translateSubtree, follow };
}
