import { darkId, turnedBack } from "../api/darkPreview.ts";
import { type DrawingData, drawingSignature, isShown } from "./drawingData.ts";

/*
 * The picture of a drawing says which state it shows. It can be an older one: the page was closed before the
 * picture was drawn, or two people drew at once.
 */

/** A picture on its way into the block. */
export interface DrawnPicture {
  /** What it shows. */
  data: DrawingData;
  /** Missing for an empty drawing. */
  url?: string;
}

const attribute = "data-drawing";
/** The first tag of the picture has room within this many characters. */
const headLength = 2000;

const stampOf = ({ elements, appState }: DrawingData) =>
  encodeURIComponent(drawingSignature(elements, appState));

export const stampPicture = (picture: SVGSVGElement, data: DrawingData): void =>
  picture.setAttribute(attribute, stampOf(data));

const hasPhotos = ({ elements }: DrawingData) =>
  elements.some((element) => element.type === "image" && isShown(element));

/** Photos keep their colours in the dark theme. Pictures that were drawn as lines are turned round with the others. */
export function keepPhotos(picture: SVGSVGElement, data: DrawingData): void {
  if (!hasPhotos(data)) return;
  picture.id = darkId;
  for (const use of picture.querySelectorAll("use")) {
    const id = use.getAttribute("href")?.slice(1) ?? "";
    const image = picture.querySelector(`[id="${CSS.escape(id)}"] image`);
    if (!image?.getAttribute("href")?.startsWith("data:image/svg")) use.classList.add("photo");
  }
  const style = document.createElementNS(picture.namespaceURI, "style");
  style.textContent = `#${darkId}:target .photo{${turnedBack}}`;
  picture.prepend(style);
}

/** Whether a picture, given as a `data:` address, is missing, shows an older state or its photos as negatives. */
export function isOutdated(picture: string | undefined, data: DrawingData | null): boolean {
  if (!data) return false;
  if (!picture) return data.elements.some(isShown);
  const [, text] = /^data:image\/svg\+xml;base64,(.*)/.exec(picture.slice(0, headLength)) ?? [];
  if (!text) return false;
  const head = atob(text.slice(0, text.length - (text.length % 4)));
  const [, stamp] = new RegExp(`${attribute}="([^"]*)"`).exec(head) ?? [];
  if (stamp === undefined) return false;
  return stamp !== stampOf(data) || (hasPhotos(data) && !head.includes(`id="${darkId}"`));
}
