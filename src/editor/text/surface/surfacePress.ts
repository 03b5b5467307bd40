import type { MouseEvent } from "react";
import { openLink } from "../../../api/links.ts";
import { findPage } from "../../../model/pageMap.ts";
import { forgetPlacedSelection, textOffsetTo } from "../caret.ts";
import type { TextPlace, TextSurface } from "./TextSurface.ts";

/** A date or reminder in the text that a person pressed to change it. */
export interface PressedDate {
  token: string;
  place: TextPlace;
  box: DOMRect;
}

interface PressTargets {
  onEditDate(date: PressedDate): void;
  /** Opens a record; false when none of that id is known. */
  openRow(rowId: string): boolean;
}

/** Presses on mentions and links act; any other press puts the caret into the text. */
export function handleSurfacePress(
  surface: TextSurface,
  event: MouseEvent,
  { onEditDate, openRow }: PressTargets,
): void {
  forgetPlacedSelection();
  if (event.button !== 0 || event.altKey || !(event.target instanceof Element)) return;
  const chip = event.target.closest<HTMLElement>(".inline-chip");
  const { kind, pageId, rowId } = chip?.dataset ?? {};
  const { pages, onOpenPage } = surface.props;

  if (chip && (kind === "date" || kind === "remind") && !chip.closest(".page-locked")) {
    event.preventDefault();
    event.stopPropagation();
    const token = chip.textContent ?? "";
    const start = textOffsetTo(surface.element, chip, 0);
    onEditDate({
      token,
      place: surface.follow(start, start + token.length),
      box: chip.getBoundingClientRect(),
    });
  } else if (pageId && findPage(pages, pageId) && onOpenPage) {
    event.preventDefault();
    onOpenPage(pageId);
  } else if (rowId && openRow(rowId)) {
    event.preventDefault();
  } else if (!surface.isFocused) {
    const link = event.target.closest<HTMLAnchorElement>("a.inline-link");
    if (!link) return;
    event.preventDefault();
    if (link.href) void openLink(link.href);
  }
}
