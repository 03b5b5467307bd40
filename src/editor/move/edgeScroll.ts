/** Height of the bands at the upper and lower edge in which a held pointer scrolls, in pixels. */
const band = 56;
/** The most that is scrolled in one frame. */
const fastest = 20;

/** How far to scroll for a pointer at `y` between the edges of a scrolling area; up is negative. */
function edgeScrollStep(y: number, top: number, bottom: number): number {
  if (y < top + band) return -Math.min(1, (top + band - y) / band) * fastest;
  if (y > bottom - band) return Math.min(1, (y - (bottom - band)) / band) * fastest;
  return 0;
}

/** The nearest area around an element that scrolls; the document when there is none. */
export function scrollContainerOf(element: Element): Element {
  for (let area = element.parentElement; area; area = area.parentElement) {
    const { overflowY } = getComputedStyle(area);
    if ((overflowY === "auto" || overflowY === "scroll") && area.scrollHeight > area.clientHeight)
      return area;
  }
  return document.scrollingElement ?? document.documentElement;
}

/** Scrolls for a pointer held near an edge; true when something moved. */
export function scrollAtEdge(area: Element, y: number): boolean {
  const isDocument = area === document.scrollingElement;
  const { top, bottom } = isDocument ? { top: 0, bottom: window.innerHeight } : area.getBoundingClientRect();
  const step = edgeScrollStep(y, top, bottom);
  if (step === 0) return false;
  const before = area.scrollTop;
  area.scrollTop += step;
  return area.scrollTop !== before;
}
