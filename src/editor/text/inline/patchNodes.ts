import { diffRegion } from "../../../model/merge/diffRegion.ts";

/** Whether a drawn element can become the wanted one by changing only what is inside it. */
function isSameFrame(old: Element, wanted: Element): boolean {
  if (old.nodeName !== wanted.nodeName || old.attributes.length !== wanted.attributes.length) return false;
  if (old.matches(".inline-chip, .md-equation")) return false;
  return [...wanted.attributes].every(({ name, value }) => old.getAttribute(name) === value);
}

/** Replaces only the characters that differ: spelling marks and selections elsewhere stay. */
function patchText(old: Text, wanted: string): void {
  const { start, end, text } = diffRegion(old.data, wanted);
  old.replaceData(start, end - start, text);
}

function patchNode(old: Node, wanted: Node): boolean {
  if (old instanceof Text && wanted instanceof Text) {
    patchText(old, wanted.data);
    return true;
  }
  if (!(old instanceof Element && wanted instanceof Element && isSameFrame(old, wanted))) return false;
  patchNodes(old, [...wanted.childNodes]);
  return true;
}

/**
 * Gives an element the wanted children and keeps every drawn node that already shows what it should.
 * Answers whether anything had to change.
 */
export function patchNodes(parent: Element, wanted: readonly Node[]): boolean {
  const old = [...parent.childNodes];
  let start = 0;
  while (start < old.length && start < wanted.length && old[start]?.isEqualNode(wanted[start] ?? null))
    start++;
  let end = 0;
  const room = Math.min(old.length, wanted.length) - start;
  while (end < room && old.at(-1 - end)?.isEqualNode(wanted.at(-1 - end) ?? null)) end++;

  const fresh = wanted.slice(start, wanted.length - end);
  const stale = old.slice(start, old.length - end);
  const following = old[old.length - end] ?? null;
  fresh.forEach((node, index) => {
    const before = stale[index];
    if (before && patchNode(before, node)) return;
    if (before) before.replaceWith(node);
    else parent.insertBefore(node, following);
  });
  for (const node of stale.slice(fresh.length)) node.remove();
  return fresh.length > 0 || stale.length > 0;
}
