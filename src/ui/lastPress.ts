/** So soon and so near, a second press makes a double click. Fingers are less exact. */
const doubleClick = { time: 500, reach: 5, fingerReach: 25 };

let wasKey = false;
let last: PointerEvent | null = null;
/** The last press is to do nothing more, should it become a double click. */
let isDone = false;
let isSecondTap = false;

/** Whether people pressed a key last, and not the mouse or the screen. */
export const wasKeyPressedLast = (): boolean => wasKey;

/**
 * For a click that brings something else under the pointer: the second press of a double click would act on that, and
 * does nothing.
 */
export function ignoreSecondPress(): void {
  isDone = true;
}

/** For a button that stays under the pointer, whatever its click shows: it acts as often as it is pressed. */
export function heedSecondPress(): void {
  isDone = false;
}

function notePress(event: PointerEvent): void {
  wasKey = false;
  const isFinger = event.pointerType === "touch";
  const reach = isFinger ? doubleClick.fingerReach : doubleClick.reach;
  const isNear =
    last !== null && Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY) < reach;
  const isSoon = last !== null && event.timeStamp - last.timeStamp < doubleClick.time;
  isDone &&= isNear;
  last = event;
  isSecondTap = isDone && isSoon && isFinger;
  if (isDone && isSoon) event.stopImmediatePropagation();
}

/** Here the browser itself says which press it is; not all of them count the taps of fingers. */
function noteClick(event: MouseEvent): void {
  if (isDone && (event.detail > 1 || (isSecondTap && event.detail === 1))) {
    event.preventDefault();
    event.stopImmediatePropagation();
  } else if (event.type === "mousedown") isDone = false;
}

if (typeof window !== "undefined") {
  window.addEventListener("keydown", () => (wasKey = true), true);
  window.addEventListener("pointerdown", notePress, true);
  for (const type of ["mousedown", "click", "dblclick"] as const)
    window.addEventListener(type, noteClick, true);
}
