import { type RefObject, useEffect } from "react";

/** How far a hand may slip while it clicks. */
const slack = 4;

/** Lets a click anywhere in the empty space below the last block go on writing there. */
export function useWritingBelow(scrollRef: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const area = scrollRef.current;
    if (!area) return;
    let pressed = { x: 0, y: 0 };
    const onPress = ({ clientX, clientY }: PointerEvent) => {
      pressed = { x: clientX, y: clientY };
    };
    const onClick = ({ target, clientX, clientY }: MouseEvent) => {
      const wasDrag = Math.abs(clientX - pressed.x) > slack || Math.abs(clientY - pressed.y) > slack;
      const page = area.querySelector(":scope > .page-document:not(.page-locked)");
      if (wasDrag || !page || (target !== area && target !== page)) return;
      const end = page.querySelector<HTMLElement>(":scope > .block-editor > .end-cap");
      if (end && clientY > end.getBoundingClientRect().bottom) end.click();
    };
    area.addEventListener("pointerdown", onPress);
    area.addEventListener("click", onClick);
    return () => {
      area.removeEventListener("pointerdown", onPress);
      area.removeEventListener("click", onClick);
    };
  }, [scrollRef]);
}
