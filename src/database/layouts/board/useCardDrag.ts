import { type DragEvent, useState } from "react";
import type { Column, Row } from "../../../model/records.ts";
import type { DatabaseView } from "../../views/databaseView.ts";
import { type CardPlace, dropCard, isSamePlace, isSortedBoard } from "./boardDrop.ts";
import { groupDragType, rowDragType, startCardDrag } from "./startCardDrag.ts";

/** How long a card shows that it has just landed. */
const landingTime = 650;

/** Carries cards between and within the columns of a board. */
export function useCardDrag(view: DatabaseView, property: Column) {
  const { block, draggedRowId, dragRow, change, stampRow } = view;
  const [place, setPlace] = useState<CardPlace | null>(null);
  const [height, setHeight] = useState(0);
  const [landedId, setLandedId] = useState<string | null>(null);
  const isSorted = isSortedBoard(block, property);

  const aim = (next: CardPlace) => {
    if (!isSamePlace(place, next)) setPlace(next);
  };
  /** Only cards of this board are taken in. */
  const accept = (event: DragEvent) => {
    if (draggedRowId === null) return false;
    event.preventDefault();
    event.dataTransfer.dropEffect = "move";
    return true;
  };

  const drop = (event: DragEvent, key: string, rows: readonly Row[]) => {
    if (draggedRowId === null) return;
    event.preventDefault();
    event.stopPropagation();
    const rowId = event.dataTransfer.getData(rowDragType) || draggedRowId;
    const from = event.dataTransfer.getData(groupDragType);
    dragRow(null);
    setPlace(null);
    setLandedId(rowId);
    setTimeout(() => setLandedId((landed) => (landed === rowId ? null : landed)), landingTime);
    const dropped = { property, rowId, from, to: key, place, landing: rows, stamp: stampRow };
    change((latest) => dropCard(latest, dropped));
  };

  return {
    place: draggedRowId === null ? null : place,
    height,
    isSorted,
    landedId,

    card: (key: string, row: Row) => ({
      draggable: true,
      onDragStart(event: DragEvent<HTMLElement>) {
        event.stopPropagation();
        event.dataTransfer.setData(rowDragType, row.id);
        event.dataTransfer.setData(groupDragType, key);
        event.dataTransfer.effectAllowed = "move";
        setHeight(event.currentTarget.offsetHeight || 80);
        startCardDrag(event, () => {
          dragRow(row.id);
          setPlace(isSorted ? null : { key, rowId: row.id, after: false });
        });
      },
      onDragEnd() {
        // A drop comes first, and still needs to know what was dragged.
        setTimeout(() => {
          dragRow(null);
          setPlace(null);
        });
      },
      onDragOver(event: DragEvent<HTMLElement>) {
        if (!accept(event)) return;
        event.stopPropagation();
        if (isSorted) return aim({ key, rowId: null, after: false });
        const { top, height: size } = event.currentTarget.getBoundingClientRect();
        const after = row.id !== draggedRowId && event.clientY > top + size / 2;
        aim({ key, rowId: row.id, after });
      },
    }),

    column: (key: string, rows: readonly Row[]) => ({
      onDragOver(event: DragEvent<HTMLElement>) {
        if (!accept(event)) return;
        if (isSorted) return aim({ key, rowId: null, after: false });
        const cards = Array.from(event.currentTarget.querySelectorAll<HTMLElement>(".board-card"));
        const isAbove = (card?: HTMLElement) =>
          card !== undefined && event.clientY < card.getBoundingClientRect().bottom;
        // Between two cards, and over the room that opened there, the one that was met last decides.
        if (isAbove(cards.at(-1)) && place?.key === key) return;
        aim({ key, rowId: cards.find(isAbove)?.dataset.liveRow ?? null, after: false });
      },
      onDrop: (event: DragEvent) => drop(event, key, rows),
    }),

    /** Beside the columns, where a card is carried to see more of them, it lands where room is open for it. */
    board: (groups: ReadonlyMap<string, readonly Row[]>) => ({
      onDragOver: (event: DragEvent) => place && accept(event),
      onDrop: (event: DragEvent) => place && drop(event, place.key, groups.get(place.key) ?? []),
    }),
  };
}
