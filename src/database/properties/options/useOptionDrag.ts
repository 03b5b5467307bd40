import { type PointerEvent, useRef, useState } from "react";

export interface OptionDrag {
  option: string;
  /** Absent while the pointer is over no other option. */
  over?: { option: string; after: boolean };
}

/** The option row at the height of the pointer, and whether the pointer is in its lower half. */
function rowAt(list: HTMLElement, y: number): OptionDrag["over"] {
  for (const row of list.querySelectorAll<HTMLElement>("[data-option]")) {
    const { top, bottom } = row.getBoundingClientRect();
    if (y >= top && y <= bottom) return { option: row.dataset.option ?? "", after: y >= (top + bottom) / 2 };
  }
  return undefined;
}

/** Lets options be dragged by their handles to another place in the list. */
export function useOptionDrag(onMove: (option: string, target: string, after: boolean) => void) {
  const list = useRef<HTMLDivElement>(null);
  const [drag, setDrag] = useState<OptionDrag | null>(null);

  const start = (event: PointerEvent<HTMLElement>, option: string) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const handle = event.currentTarget;
    handle.setPointerCapture(event.pointerId);
    let current: OptionDrag = { option };
    setDrag(current);
    const ending = new AbortController();
    const { signal } = ending;
    const end = () => {
      ending.abort();
      setDrag(null);
    };
    handle.addEventListener(
      "pointermove",
      (move: globalThis.PointerEvent) => {
        const over = list.current ? rowAt(list.current, move.clientY) : undefined;
        current = { option, ...(over && over.option !== option && { over }) };
        setDrag(current);
      },
      { signal },
    );
    handle.addEventListener(
      "pointerup",
      () => {
        end();
        if (current.over) onMove(option, current.over.option, current.over.after);
      },
      { signal },
    );
    handle.addEventListener("pointercancel", end, { signal });
    window.addEventListener("blur", end, { signal });
  };
  return { list, drag, start };
}
