import { packText } from "./packing/packText.ts";

/** Packing less than this costs more time than it saves. */
const worthPacking = 50_000;

/** A body whose sender made its JSON text already. */
export class JsonText {
  constructor(
    readonly text: string,
    /** Sealed contents hardly get smaller. */
    readonly isSealed = false,
  ) {}
}

export const jsonText = (body: unknown): string =>
  body instanceof JsonText ? body.text : JSON.stringify(body);

const headers = { "Content-Type": "application/json" };

/** How a body travels. Only large ones are worth a wait: a page that closes may still send small ones. */
export function jsonBody(body: unknown): JsonRequest | Promise<JsonRequest> {
  const text = jsonText(body);
  const isPacked =
    text.length > worthPacking &&
    !(body instanceof JsonText && body.isSealed) &&
    typeof CompressionStream !== "undefined";
  if (!isPacked) return { body: text, headers };
  return packText(text).then((packed) => ({
    body: packed,
    headers: { ...headers, "Content-Encoding": "gzip" },
  }));
}

interface JsonRequest {
  body: string | Blob;
  headers: Record<string, string>;
}
