import {
  type DrawingAppState,
  type DrawingData,
  type DrawingElement,
  type FileMeta,
  isShown,
  pickAppState,
} from "../drawingData.ts";

/** So long others are told that an element was deleted. */
const deletionsKept = 30 * 24 * 60 * 60 * 1000;

/**
 * What is kept of a scene. The editor changes its elements in place, so these are copies; an element that did
 * not change since the `earlier` snapshot stays the same record.
 */
export function makeDrawingSnapshot(
  elements: readonly DrawingElement[],
  appState: DrawingAppState,
  fileMeta: FileMeta,
  now: number,
  earlier: readonly DrawingElement[] = [],
): DrawingData {
  const known = new Map(earlier.map((element) => [element.id, element]));
  const kept = elements
    .filter((element) => isShown(element) || now - (element.updated ?? now) < deletionsKept)
    .map((element) => {
      const before = known.get(element.id);
      const isSame = before?.version === element.version && before.versionNonce === element.versionNonce;
      return isSame ? before : { ...element };
    });
  const used = new Set(kept.filter(isShown).map(({ fileId }) => fileId));
  return {
    elements: kept,
    appState: pickAppState(appState),
    fileMeta: Object.fromEntries(Object.entries(fileMeta).filter(([id]) => used.has(id))),
  };
}

/** The words in a drawing, for search and copies. */
export function extractDrawingText(elements: readonly DrawingElement[]): string {
  return elements
    .filter((element) => element.type === "text" && isShown(element))
    .map(({ originalText, text = "" }) => (originalText ?? text).trim())
    .filter(Boolean)
    .join("\n");
}
