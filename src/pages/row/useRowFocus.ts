import { type RefObject, useEffect, useEffectEvent, useState } from "react";
import { focusableIn, holdFocus, returnFocus } from "../../ui/focus.ts";
import type { OpenRow } from "./rowPeekProps.ts";

/** Where a row stands on the page behind: its line in a table, or its card. */
function findRowOnPage(rowId: string, opener: Element | null): HTMLElement | null {
  const id = CSS.escape(rowId);
  const place = document.querySelector<HTMLElement>(
    `.page-scroll :is([data-row-id="${id}"], [data-live-row="${id}"])`,
  );
  if (!place || place.matches("button")) return place;
  // A key opened the row from a cell: there the arrows go on.
  if (opener instanceof HTMLTableCellElement && place.contains(opener)) return opener;
  return place.querySelector<HTMLElement>("[data-row-title]") ?? focusableIn(place)[0] ?? null;
}

/** Leads back to the row on its page once its own page closes, unless people went on elsewhere. */
function leaveRow(peek: HTMLElement, rowId: string, opener: Element | null): void {
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && peek.contains(activeElement)) activeElement.blur();
  returnFocus(findRowOnPage(rowId, opener) ?? document.querySelector(".page-scroll"));
}

/** Keeps the keyboard inside a row that lies over everything, and gives it back when the row closes. */
export function useRowFocus(
  ref: RefObject<HTMLElement | null>,
  { rowId, leaving }: OpenRow,
  mode: OpenRow["mode"],
): void {
  useEffect(() => (mode === "center" && ref.current ? holdFocus(ref.current) : undefined), [ref, mode]);

  const [opener] = useState(() => document.activeElement);
  const leave = useEffectEvent((peek: HTMLElement) => leaveRow(peek, rowId, opener));
  useEffect(() => {
    const peek = ref.current;
    if (leaving || !peek) return;
    // The page behind can take the focus only after this drawing.
    return () => queueMicrotask(() => leave(peek));
  }, [ref, leaving]);
}
