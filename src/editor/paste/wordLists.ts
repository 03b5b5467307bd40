const listStyle = /mso-list:\s*l\d+\s+level(\d+)/i;

const levelOf = (element: Element) => {
  const match = element.tagName === "P" && listStyle.exec(element.getAttribute("style") ?? "");
  return match ? Number(match[1]) : 0;
};

/** Takes the written-out bullet or number of a list paragraph away and says which it was. */
function takeMarker(paragraph: Element): "UL" | "OL" {
  const markers = [...paragraph.querySelectorAll("span[style]")].filter((span) =>
    /mso-list:\s*ignore/i.test(span.getAttribute("style") ?? ""),
  );
  const text = markers.map((marker) => marker.textContent).join("");
  for (const marker of markers) marker.remove();
  return /[\p{L}\p{N}]+[.)]/u.test(text) ? "OL" : "UL";
}

/**
 * A common word processor writes lists as plain paragraphs with a level in their style and the bullet
 * in their text. This makes real lists of them, in a document that is not shown.
 */
export function restoreWordLists(body: Element): void {
  const paragraphs = [...body.querySelectorAll("p[style*='mso-list']")].filter((element) => levelOf(element));
  const document = body.ownerDocument;
  let previous: Element | null = null;
  let open: { level: number; list: Element }[] = [];
  for (const paragraph of paragraphs) {
    const level = levelOf(paragraph);
    const root = open[0]?.list;
    if (!root || previous !== root || paragraph.previousElementSibling !== root) open = [];
    while ((open.at(-1)?.level ?? 0) > level) open.pop();

    const tag = takeMarker(paragraph);
    const parent = open.at(-1);
    let list = parent?.level === level ? parent.list : undefined;
    if (!list) {
      list = document.createElement(tag);
      const item = parent?.list.lastElementChild;
      if (item) item.append(list);
      else paragraph.before(list);
      open.push({ level, list });
    }
    const item = document.createElement("li");
    item.append(...paragraph.childNodes);
    list.append(item);
    paragraph.remove();
    previous = open[0]?.list ?? null;
  }
}
