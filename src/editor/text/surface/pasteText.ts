/*
 * Puts what a clipboard holds into a surface: one address over selected words becomes their link,
 * other content is offered to onPaste, and plain text is typed where that declines. While the
 * readers are still to be fetched, or a picture to be read, the paste waits and follows its place
 * in the text, so that writing can go on meanwhile.
 */
import type { ClipboardEvent } from "react";
import { normalizeLink } from "../../../model/text/links.ts";
import { blocksClipboardType } from "../../../seams/blockMarks.ts";
import { readAsDataUrl } from "../../../store/files/teamFileStore.ts";
import { htmlReader } from "../../paste/htmlReader.ts";
import { pasting } from "../../paste/pasting.ts";
import { linkText } from "../inline/editText.ts";
import type { TextSurface } from "./TextSurface.ts";

const oneAddress = /^(?:https?:\/\/|www\.|mailto:)\S+$/i;

/** What reads a clipboard comes after the first screen. */
const fetchReaders = () => Promise.all([pasting.fetch(), htmlReader.fetch()]);

/** Pastes once the HTML is there; without it, the plain text. Whoever writes on meanwhile does so behind it. */
async function pasteLater(
  surface: TextSurface,
  text: string,
  read: () => Promise<string>,
  records?: string,
): Promise<void> {
  const { start, end } = surface.selection();
  const place = surface.follow(start, end);
  try {
    // A failed read counts as no HTML: plain text still goes in, while a picture, which brings
    // none, leaves the text as it was.
    const html = await read().catch(() => "");
    if (!surface.isOnScreen || !(text || html)) return;
    const [before, after] = surface.split(place);
    // If the place ends at 7, behind "one two", and " three" is typed meanwhile, the selection
    // ends at 13 and 6 is handed on. A caret in front of the place counts as 0.
    const written = surface.selection().end - place.end;
    const caret = document.activeElement === surface.element ? Math.max(0, written) : null;
    const isTaken = surface.props.onPaste(before, after, text, html, { caret, records });
    if (!isTaken && text) surface.typing.type(text.replace(/\r\n?/g, "\n"), place);
  } finally {
    surface.release(place);
  }
}

const pastePicture = (surface: TextSurface, file: File) =>
  pasteLater(surface, "", async () => {
    const image = document.createElement("img");
    const [source] = await Promise.all([readAsDataUrl(file), fetchReaders()]);
    image.setAttribute("src", source);
    return image.outerHTML;
  });

/** Makes the selected words a link when the clipboard holds one address. */
function pasteAddress(surface: TextSurface, text: string): boolean {
  const address = oneAddress.test(text.trim()) ? normalizeLink(text) : null;
  const { start, end } = surface.selection();
  const selected = surface.text.slice(start, end);
  // Without selected words the address goes in like other text. A line break or a square bracket
  // among them would upset the brackets that a link is written with.
  if (!address || !selected.trim() || /[\n[\]]/.test(selected)) return false;
  const { text: linked, caret } = linkText(surface.text, start, end, address);
  surface.change(linked, caret);
  return true;
}

export function handleSurfacePaste(surface: TextSurface, event: ClipboardEvent): void {
  const { clipboardData } = event;
  const text = clipboardData.getData("text/plain");
  const html = clipboardData.getData("text/html");
  const records = clipboardData.getData(blocksClipboardType);
  const picture = [...clipboardData.files].find((file) => file.type.startsWith("image/"));
  if (!text && !html && !records) {
    if (!picture) return;
    event.preventDefault();
    void pastePicture(surface, picture);
    return;
  }
  // This has to come before any waiting: once the event is over, the browser has already pasted by
  // itself.
  event.preventDefault();
  if (pasteAddress(surface, text)) return;
  // HTML that comes with records does not wait for the HTML reader.
  if (!pasting.part || (html && !records && !htmlReader.part)) {
    void pasteLater(surface, text, () => fetchReaders().then(() => html), records || undefined);
    return;
  }
  const isTaken = surface.props.onPaste(...surface.split(), text, html, { records: records || undefined });
  if (isTaken) return;
  if (text) surface.typing.type(text.replace(/\r\n?/g, "\n"));
  // Word processors name a file of their own device beside the picture itself.
  else if (picture) void pastePicture(surface, picture);
}
