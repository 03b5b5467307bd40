import type { MouseEvent } from "react";
import { openLink } from "../../../api/links.ts";
import { findPage } from "../../../model/pageMap.ts";
import { splitLinks } from "../../../model/text/links.ts";
import { forgetPlacedSelection, textOffsetTo } from "../caret.ts";
import type { TextPlace, TextSurface } from "./TextSurface.ts";

/** A date or reminder in the text that a person pressed to change it. */
export interface PressedDate {
  token: string;
  place: TextPlace;
  box: DOMRect;
}

export interface PressTargets {
  onEditDate(date: PressedDate): void;
  /** Opens a record; false when none of that id is known. */
  openRow(rowId: string): boolean;
}

/** Opens what a mention stands for; false when there is nothing to open. */
function openMention(
  surface: TextSurface,
  chip: HTMLElement,
  { onEditDate, openRow }: PressTargets,
): boolean {
  const { kind, pageId, rowId } = chip.dataset;
  const { pages, onOpenPage } = surface.props;
  if ((kind === "date" || kind === "remind") && !chip.closest(".page-locked")) {
    const token = chip.textContent ?? "";
    const start = textOffsetTo(surface.element, chip, 0);
    onEditDate({
      token,
      place: surface.follow(start, start + token.length),
      box: chip.getBoundingClientRect(),
    });
    return true;
  }
  if (pageId && findPage(pages, pageId) && onOpenPage) {
    onOpenPage(pageId);
    return true;
  }
  return rowId !== undefined && openRow(rowId);
}

/** Presses on mentions and links act; any other press puts the caret into the text. */
export function handleSurfacePress(surface: TextSurface, event: MouseEvent, targets: PressTargets): void {
  forgetPlacedSelection();
  if (event.button !== 0 || event.altKey || !(event.target instanceof Element)) return;
  const chip = event.target.closest<HTMLElement>(".inline-chip");
  if (chip && openMention(surface, chip, targets)) {
    event.preventDefault();
    event.stopPropagation();
  } else if (!surface.isFocused) {
    const link = event.target.closest<HTMLAnchorElement>("a.inline-link");
    if (!link) return;
    event.preventDefault();
    if (link.href) void openLink(link.href);
  }
}

/** Does by the keyboard what a press does: opens the mention or the link that the caret touches. */
export function openAtCaret(surface: TextSurface, targets: PressTargets): void {
  const { element, text } = surface;
  const { start, end } = surface.selection();
  const isTouched = (from: number, length: number) => from <= end && start <= from + length;
  for (const found of element.querySelectorAll<HTMLElement>(".inline-chip, a.inline-link")) {
    if (!isTouched(textOffsetTo(element, found, 0), found.textContent?.length ?? 0)) continue;
    const { href } = found as HTMLAnchorElement;
    if (href) void openLink(href);
    if (href || openMention(surface, found, targets)) return;
  }
  // While a text is written in, addresses in it are no links.
  let from = 0;
  for (const run of splitLinks(text)) {
    if (run.href && isTouched(from, run.text.length)) return void openLink(run.href);
    from += run.text.length;
  }
}
