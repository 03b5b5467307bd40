interface SightEvents {
  resize(): void;
  /** Somebody can see it now, or no longer. */
  sight(isInSight: boolean): void;
}

/** Tells when an element changes its size, is scrolled away, or lies in a hidden window. Answers how this ends. */
export function watchSight(element: Element, { resize, sight }: SightEvents): () => void {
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
  return () => {
    sized.disconnect();
    seen.disconnect();
    document.removeEventListener("visibilitychange", compare);
  };
}
