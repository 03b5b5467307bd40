import type { CursorAnchor } from "../../store/syncContract.ts";
import { attrSelector, textOffsetTo, textSurface } from "./cursorAnchors.ts";

/** Where another person's cursor is by now. */
export interface HeldPlace {
  received: CursorAnchor;
  /** The text of the block when it was looked at last, and the offset in it. */
  text: string;
  offset: number;
}

/** The offset behind which a text was the same before this person wrote; null when somebody else changed it. */
function ownChangeEnd(surface: Element, before: string, text: string): number | null {
  const selection = document.getSelection();
  if (!selection?.focusNode || !surface.contains(selection.focusNode)) return null;
  const caret = textOffsetTo(surface, selection.focusNode, selection.focusOffset);
  const end = before.length - (text.length - caret);
  const [old, now] = [before.slice(0, Math.max(end, 0)), text.slice(0, caret)];
  const isOwn = before.endsWith(text.slice(caret)) && (now.startsWith(old) || old.startsWith(now));
  return end >= 0 && isOwn ? end : null;
}

/**
 * Keeps another person's cursor behind their words while somebody here writes in front of it: until their
 * device knows of that, the place they sent counts in the text as it was.
 */
export function holdPlace(held: HeldPlace | undefined, received: CursorAnchor): HeldPlace {
  const block = received.blockId && document.querySelector(attrSelector("data-block-id", received.blockId));
  const surface = block ? block.querySelector(textSurface) : null;
  const text = surface?.textContent ?? "";
  if (!surface || held?.received !== received) return { received, text, offset: received.offset };
  if (text === held.text) return held;
  const end = ownChangeEnd(surface, held.text, text);
  const isBehind = end !== null && end < held.offset && held.offset <= held.text.length;
  return { received, text, offset: held.offset + (isBehind ? text.length - held.text.length : 0) };
}
