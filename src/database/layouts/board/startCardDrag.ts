import type { DragEvent } from "react";

export const rowDragType = "text/norvi-row";
export const groupDragType = "text/norvi-board-group";

/** Room around the card, so that its shadow is in the picture too. */
const margin = 24;

/**
 * Hands the platform a picture of the card, taken where its styles hold. `begin` runs once the platform has
 * it: from then on the card itself may fold away.
 */
export function startCardDrag(event: DragEvent<HTMLElement>, begin: () => void): void {
  const card = event.currentTarget;
  const { left, top, width } = card.getBoundingClientRect();
  const box = document.createElement("div");
  box.className = "card-drag-picture";
  box.style.inlineSize = `${width + 2 * margin}px`;
  const picture = card.cloneNode(true) as HTMLElement;
  // Whatever looks a row up by its mark must find the real card.
  delete picture.dataset.liveRow;
  box.append(picture);
  card.parentElement?.append(box);
  event.dataTransfer.setDragImage(box, event.clientX - left + margin, event.clientY - top + margin);
  setTimeout(() => {
    box.remove();
    begin();
  });
}
