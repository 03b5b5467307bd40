import { hasForm } from "./operations/forms.ts";

/** Where a link from outside leads; an empty one only brings the program to the front. */
export type OutsideLink =
  | { kind: "page"; pageId: string; ws: string }
  | { kind: "shared"; token: string }
  | { kind: "template"; id: string }
  | { kind: "front" };

/** Reads a link that another program handed over; null for anything that Ruvel does not know. */
export function readOutsideLink(link: string): OutsideLink | null {
  if (/^norvi:(\/\/)?\/?$/i.test(link)) return { kind: "front" };
  const [, word = "", id, ws] =
    /^norvi:\/\/(page|shared|template)\/([^/?]+)\/?(?:\?ws=([^&]*))?$/i.exec(link) ?? [];
  if (!hasForm(id, "id") || (ws && !hasForm(ws, "id"))) return null;
  if (word.toLowerCase() === "page") return { kind: "page", pageId: id, ws: ws ?? "" };
  if (ws !== undefined) return null;
  return word.toLowerCase() === "shared" ? { kind: "shared", token: id } : { kind: "template", id };
}
