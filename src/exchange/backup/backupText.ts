import { isFileRef } from "../../model/media/mediaRefs.ts";
import { mapWorkspaceMedia } from "../../model/media/mediaWalk.ts";
import type { MediaRef, Workspace } from "../../model/records.ts";

/** What is put together at once. The browser can move everything before it out of memory. */
const pieceLength = 4 * 1024 * 1024;
const step = "  ";

/** Answers a stored picture as the text that stands in its place; null when it cannot be had. */
export type FindPicture = (ref: MediaRef) => Promise<Blob | null>;

/**
 * The JSON text of a workspace with its stored pictures inside, as `JSON.stringify` would write it. It comes page
 * by page and picture by picture: in one text it would be longer than a text may be, and than a phone can hold.
 */
export async function backupText(workspace: Workspace, findPicture: FindPicture): Promise<Blob> {
  // Files are named as pictures are, and stay named: only the places of pictures are marked.
  const mark = `picture-${crypto.randomUUID()}:`;
  const marked = mapWorkspaceMedia(workspace, (ref) => (isFileRef(ref) ? mark + ref : undefined));
  const markedPicture = new RegExp(`${mark}(norvi-file:[0-9a-f]{64})`);

  const pieces: Blob[] = [];
  let waiting: (string | Blob)[] = [];
  let length = 0;
  const add = (text: string) => {
    waiting.push(text);
    length += text.length;
  };
  const addValue = async (value: unknown, depth: number) => {
    // No text in JSON holds a line end, so that only the lines themselves move.
    const text = JSON.stringify(value, null, step).replaceAll("\n", `\n${step.repeat(depth)}`);
    for (const [index, part] of text.split(markedPicture).entries()) {
      const picture = index % 2 === 1 && (await findPicture(part));
      if (picture) waiting.push(picture);
      else add(part);
    }
    if (length < pieceLength) return;
    pieces.push(new Blob(waiting));
    waiting = [];
    length = 0;
    // The person goes on working meanwhile.
    await new Promise((resolve) => setTimeout(resolve));
  };

  /** The pages and the trash are written item by item, everything else is short. */
  const addField = async (value: unknown) => {
    if (value !== marked.pages && value !== marked.trash) return addValue(value, 1);
    const [open, close] = Array.isArray(value) ? "[]" : "{}";
    const items = Object.entries(value);
    add(open as string);
    for (const [index, [key, item]] of items.entries()) {
      add(`${index > 0 ? "," : ""}\n${step}${step}${Array.isArray(value) ? "" : `${JSON.stringify(key)}: `}`);
      await addValue(item, 2);
    }
    add(`${items.length > 0 ? `\n${step}` : ""}${close}`);
  };
  const fields = Object.entries(marked).filter(([, value]) => value !== undefined);
  for (const [index, [name, value]] of fields.entries()) {
    add(`${index > 0 ? "," : "{"}\n${step}${JSON.stringify(name)}: `);
    await addField(value);
  }
  add("\n}");
  return new Blob([...pieces, ...waiting], { type: "application/json" });
}
