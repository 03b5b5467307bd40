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

/** Whether a picture, given as a `data:` address, is missing or shows an older state. */
export function isOutdated(picture: string | undefined, data: DrawingData | null): boolean {
  if (!data) return false;
  if (!picture) return data.elements.some(isShown);
  const [, text] = /^data:image\/svg\+xml;base64,(.*)/.exec(picture.slice(0, headLength)) ?? [];
  if (!text) return false;
  const head = atob(text.slice(0, text.length - (text.length % 4)));
  const [, stamp] = new RegExp(`${attribute}="([^"]*)"`).exec(head) ?? [];
  return stamp !== undefined && stamp !== stampOf(data);
}
