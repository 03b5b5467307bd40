interface SurroundingEvents {
  resize(): void;
  /** Somebody can see it now, or no longer. */
  sight(isInSight: boolean): void;
  /** Texts may look different now: the browser fetches a font when it first draws with it. */
  fonts(): void;
  /** Somebody writes, here or elsewhere on the page. */
  keys(): void;
}

/** Tells what happens around a canvas. Answers how this ends. */
export function watchSurroundings(
  element: Element,
  { resize, sight, fonts, keys }: SurroundingEvents,
): () => void {
  let isNear = true;
  let wasInSight = true;
  const compare = () => {
    const isInSight = isNear && !document.hidden;
    if (isInSight === wasInSight) return;
    wasInSight = isInSight;
    sight(isInSight);
  };
  const sized = new ResizeObserver(resize);
  const seen = new IntersectionObserver((entries) => {
    isNear = entries.at(-1)?.isIntersecting ?? true;
    compare();
  });
  sized.observe(element);
  seen.observe(element);
  document.addEventListener("visibilitychange", compare);
  document.fonts.addEventListener("loadingdone", fonts);
  document.addEventListener("keydown", keys, { capture: true, passive: true });
  return () => {
    sized.disconnect();
    seen.disconnect();
    document.removeEventListener("visibilitychange", compare);
    document.fonts.removeEventListener("loadingdone", fonts);
    document.removeEventListener("keydown", keys, { capture: true });
  };
}
