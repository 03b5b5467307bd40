import { base64ToBytes, sha256 } from "../bytes.ts";
import { isDataImageUrl } from "./mediaRefs.ts";

/** The hash under which a device keeps a picture: that of the data URL's text. */
export function sha256OfText(text: string): Promise<string> {
  return sha256(new TextEncoder().encode(text));
}

/** The picture in a data URL; null for any other text and for a body that cannot be decoded. */
export function dataUrlToBlob(text: string): Blob | null {
  const comma = text.indexOf(",");
  if (!isDataImageUrl(text) || comma < 0) return null;
  const [type = "", ...parameters] = text.slice("data:".length, comma).split(";");
  const body = text.slice(comma + 1);
  try {
    const isBase64 = parameters.includes("base64");
    return new Blob([isBase64 ? base64ToBytes(body) : decodeURIComponent(body)], { type });
  } catch {
    return null;
  }
}
