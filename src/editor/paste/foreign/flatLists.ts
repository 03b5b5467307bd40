/*
 * Word processors and chats write nested lists flat: as paragraphs or as lists of their own that say how
 * deep they stand. This makes real lists of them, in a document that is not shown.
 */

interface FlatItem {
  /** A paragraph or list item, beside the ones that it follows. */
  element: Element;
  level: number;
  tag: "UL" | "OL";
}

const wordStyle = /mso-list:\s*l\d+\s+level(\d+)/i;

/** Takes the written-out bullet or number of a list paragraph away and says which it was. */
function takeMarker(paragraph: Element): "UL" | "OL" {
  const markers = [...paragraph.querySelectorAll("span[style]")].filter((span) =>
    /mso-list:\s*ignore/i.test(span.getAttribute("style") ?? ""),
  );
  const text = markers.map((marker) => marker.textContent).join("");
  for (const marker of markers) marker.remove();
  return /[\p{L}\p{N}]+[.)]/u.test(text) ? "OL" : "UL";
}

/** How deep an item says that it stands, where its lists do not show it. */
function levelOf(item: Element): number {
  const list = item.parentElement;
  const told = item.getAttribute("data-aria-level") ?? list?.getAttribute("data-indent");
  const [, indent] = /(?:^|\s)ql-indent-(\d)/.exec(item.getAttribute("class") ?? "") ?? [];
  return Number(told ?? indent) || 0;
}

const flatLists = "ul[data-indent],ol[data-indent],li[data-aria-level],li[class*='ql-indent-']";

/** Takes items out of lists that stand side by side, so that they can be put into one. */
function takeApart(list: Element): FlatItem[] {
  const tag = list.tagName === "OL" ? "OL" : "UL";
  const items = [...list.children]
    .filter((child) => child.tagName === "LI")
    .map((element): FlatItem => ({ element, level: levelOf(element), tag }));
  // Some give each list a box of its own.
  let place = list;
  while (place.parentElement?.tagName === "DIV" && place.parentElement.childElementCount === 1) {
    place = place.parentElement;
  }
  for (const { element } of items) place.before(element);
  place.remove();
  return items;
}

function flatItemOf(element: Element): FlatItem | null {
  if (element.tagName === "LI") return { element, level: 0, tag: "UL" };
  const [, level] = wordStyle.exec(element.getAttribute("style") ?? "") ?? [];
  return level ? { element, level: Number(level), tag: takeMarker(element) } : null;
}

export function restoreLists(body: Element): void {
  const known = new Map<Element, FlatItem>();
  const lists = new Set(
    [...body.querySelectorAll(flatLists)].map((found) =>
      found.tagName === "LI" ? found.parentElement : found,
    ),
  );
  for (const list of lists) {
    if (!list || !/^[OU]L$/.test(list.tagName)) continue;
    for (const item of takeApart(list)) known.set(item.element, item);
  }

  // Items without a list come from a selection within one.
  const loose = "p[style*='mso-list'],:not(ul,ol,menu)>li";
  const document = body.ownerDocument;
  let root: Element | null = null;
  let open: { level: number; list: Element }[] = [];
  for (const element of body.querySelectorAll(loose)) {
    const item = known.get(element) ?? flatItemOf(element);
    if (!item) continue;
    const { level, tag } = item;
    if (!root || element.previousElementSibling !== root) open = [];
    while ((open.at(-1)?.level ?? -1) > level) open.pop();
    if (open.at(-1)?.level === level && open.at(-1)?.list.tagName !== tag) open.pop();

    let list = open.at(-1)?.level === level ? open.at(-1)?.list : undefined;
    if (!list) {
      list = document.createElement(tag);
      const owner = open.at(-1)?.list.lastElementChild;
      if (owner) owner.append(list);
      else {
        element.before(list);
        root = list;
      }
      open.push({ level, list });
    }
    if (element.tagName === "LI") list.append(element);
    else {
      const entry = document.createElement("li");
      while (element.firstChild) entry.append(element.firstChild);
      list.append(entry);
      element.remove();
    }
  }
}
