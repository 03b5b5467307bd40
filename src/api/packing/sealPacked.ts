import { encryptText } from "../sealing.ts";
import { packText } from "./packText.ts";

/** Unpacking thousands of short texts would take longer than fetching them whole. */
const worthPacking = 50_000;

/** Seals a value as `encryptJson` does, a long one packed: sealed text does not get smaller on its way. */
export async function encryptLongJson(key: CryptoKey, value: unknown, label: string): Promise<string> {
  const text = JSON.stringify(value);
  if (text.length <= worthPacking || typeof CompressionStream === "undefined")
    return encryptText(key, text, label);
  return encryptText(key, await (await packText(text)).arrayBuffer(), label);
}
