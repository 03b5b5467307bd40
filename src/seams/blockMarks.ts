/** Marks in the document by which other parts of the interface find blocks, their texts and editors. */
export const marks = {
  shell: "block-shell",
  editor: "block-editor",
  editable: '[data-editable="true"]',
  dragRoot: "[data-drag-root]",
  /** The outermost list of a page: a button's template, within which blocks are dragged by themselves, is none. */
  page: "[data-drag-root]:not([data-drag-root] *)",
  addonHost: "[data-addon-host]",
} as const;

/** The frame of a block. Ids come from other devices too, so they are escaped. */
export function findBlockElement(root: ParentNode, blockId: string): HTMLElement | null {
  return root.querySelector<HTMLElement>(`.${marks.shell}[data-block-id="${CSS.escape(blockId)}"]`);
}

/** Under this clipboard type copied blocks travel as records, a JSON list, beside their text and HTML. */
export const blocksClipboardType = "application/norvi-blocks";
