let wasKey = false;

/** Whether people pressed a key last, and not the mouse or the screen. */
export const wasKeyPressedLast = (): boolean => wasKey;

if (typeof window !== "undefined") {
  for (const press of ["keydown", "pointerdown"])
    window.addEventListener(press, () => (wasKey = press === "keydown"), true);
}
