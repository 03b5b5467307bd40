/** The marks of a page that speak for showing its name, the strongest first. */
const marksByWeight = ["selected", "here", "match", "near"];

function weightOf(page: Element): number {
  const mark = marksByWeight.findIndex((name) => page.classList.contains(name));
  if (mark >= 0) return mark;
  const depth = Number(page.getAttribute("data-depth"));
  return marksByWeight.length + depth + (page.classList.contains("dim") ? marksByWeight.length : 0);
}

/** Lines of text may come this near, in pixels. */
const tolerance = 2;

const areOverlapping = (a: DOMRect, b: DOMRect) =>
  a.left < b.right &&
  b.left < a.right &&
  a.top + tolerance < b.bottom - tolerance &&
  b.top + tolerance < a.bottom - tolerance;

/** Hides the names that lie over more important ones, where nobody could read either. */
export function hideCoveredNames(drawing: Element): void {
  const pages = [...drawing.querySelectorAll(".map-page")].flatMap((page) => {
    const box = page.querySelector("text")?.getBoundingClientRect();
    const isSeen =
      box &&
      box.width > 0 &&
      box.right > 0 &&
      box.left < innerWidth &&
      box.bottom > 0 &&
      box.top < innerHeight;
    return isSeen ? { page, box, weight: weightOf(page) } : [];
  });
  const shown: DOMRect[] = [];
  for (const { page, box } of pages.sort((a, b) => a.weight - b.weight)) {
    const isCovered = shown.some((other) => areOverlapping(other, box));
    page.toggleAttribute("data-covered", isCovered);
    if (!isCovered) shown.push(box);
  }
}
