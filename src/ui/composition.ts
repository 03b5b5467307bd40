let count = 0;
let current = 0;

/** A number of its own for each text that an input method composes; 0 while none does. */
export function compositionNow(): number {
  return current;
}

if (typeof window !== "undefined") {
  const begin = () => {
    current = ++count;
  };
  const end = () => {
    current = 0;
  };
  window.addEventListener("compositionstart", begin, true);
  // Last, so that what a field makes of the accepted text still belongs to it.
  window.addEventListener("compositionend", end);
}
