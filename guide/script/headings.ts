/** The part of an address that leads to a heading; letters of every script stay. */
export const slugify = (text: string): string =>
  text
    .trim()
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, "-")
    .replace(/^-|-$/g, "");

/** Gives every section of an article an id, the same each time. Ids that are there stay. */
export function giveIds(root: ParentNode): void {
  const used = new Set<string>();
  for (const heading of root.querySelectorAll("h2")) {
    const base = slugify(heading.textContent) || "section";
    let id = heading.id || base;
    for (let count = 2; used.has(id); count += 1) id = `${base}-${count}`;
    used.add(id);
    heading.id = id;
  }
}
