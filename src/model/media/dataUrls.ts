import { isDataImageUrl } from "./mediaRefs.ts";

function bytesToHex(bytes: ArrayBuffer): string {
  return Array.from(new Uint8Array(bytes), (byte) => byte.toString(16).padStart(2, "0")).join("");
}

export async function sha256OfBytes(bytes: BufferSource): Promise<string> {
  return bytesToHex(await crypto.subtle.digest("SHA-256", bytes));
}

/** The hash under which a device keeps a picture: that of the data URL's text. */
export function sha256OfText(text: string): Promise<string> {
  return sha256OfBytes(new TextEncoder().encode(text));
}

function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text);
  const bytes = new Uint8Array(characters.length);
  for (let index = 0; index < characters.length; index++) bytes[index] = characters.charCodeAt(index);
  return bytes;
}

/** The picture in a data URL; null for any other text and for a body that cannot be decoded. */
export function dataUrlToBlob(text: string): Blob | null {
  const comma = text.indexOf(",");
  if (!isDataImageUrl(text) || comma < 0) return null;
  const [type = "", ...parameters] = text.slice("data:".length, comma).split(";");
  const body = text.slice(comma + 1);
  try {
    const bytes = parameters.includes("base64")
      ? base64ToBytes(body)
      : new TextEncoder().encode(decodeURIComponent(body));
    return new Blob([bytes], { type });
  } catch {
    return null;
  }
}
