import { type Bytes, base64ToBytes, bytesToBase64, randomBytes } from "../model/bytes.ts";

/*
 * The one way in which anything is encrypted: AES-GCM with a fresh 12-byte IV in front. The label is
 * bound to the content, so that what was sealed for one place cannot be passed off in another.
 */

const ivLength = 12;
const lineFeed = 10;
const encoder = new TextEncoder();
const decoder = new TextDecoder();

export async function sealBytes(key: CryptoKey, bytes: BufferSource, label: string): Promise<Bytes> {
  const iv = randomBytes(ivLength);
  const cipher = { name: "AES-GCM", iv, additionalData: encoder.encode(label) };
  const ciphertext = new Uint8Array(await crypto.subtle.encrypt(cipher, key, bytes));
  const sealed = new Uint8Array(ivLength + ciphertext.length);
  sealed.set(iv);
  sealed.set(ciphertext, ivLength);
  return sealed;
}

/** Rejects when the key, the label or the bytes are not those of the seal. */
export async function openBytes(key: CryptoKey, sealed: Bytes, label: string): Promise<Bytes> {
  const iv = sealed.subarray(0, ivLength);
  const cipher = { name: "AES-GCM", iv, additionalData: encoder.encode(label) };
  return new Uint8Array(await crypto.subtle.decrypt(cipher, key, sealed.subarray(ivLength)));
}

/** A sealed text, which may be packed, as base64. */
export async function encryptText(
  key: CryptoKey,
  text: string | ArrayBuffer,
  label: string,
): Promise<string> {
  const bytes = typeof text === "string" ? encoder.encode(text) : text;
  return bytesToBase64(await sealBytes(key, bytes, label));
}

/** The sealed JSON text of a value. */
export const encryptJson = (key: CryptoKey, value: unknown, label: string): Promise<string> =>
  encryptText(key, JSON.stringify(value), label);

/** With this byte packed texts begin, and JSON never does. */
export const gzipMark = 0x1f;

/** Opens JSON text, packed or not. */
export async function decryptJson(key: CryptoKey, sealed: string, label: string): Promise<unknown> {
  const bytes = await openBytes(key, base64ToBytes(sealed), label);
  if (bytes[0] !== gzipMark) return JSON.parse(decoder.decode(bytes));
  return new Response(new Blob([bytes]).stream().pipeThrough(new DecompressionStream("gzip"))).json();
}

/** Seals a file together with its media type. */
export async function encryptFileBlob(key: CryptoKey, blob: Blob, label: string): Promise<Blob> {
  const payload = new Blob([`${blob.type}\n`, blob]);
  const sealed = await sealBytes(key, await payload.arrayBuffer(), label);
  return new Blob([sealed], { type: "application/octet-stream" });
}

export async function decryptFileBlob(key: CryptoKey, sealed: Blob, label: string): Promise<Blob> {
  const payload = await openBytes(key, new Uint8Array(await sealed.arrayBuffer()), label);
  const typeEnd = payload.indexOf(lineFeed);
  return new Blob([payload.subarray(typeEnd + 1)], { type: decoder.decode(payload.subarray(0, typeEnd)) });
}

/** A notes key from its 32 raw bytes. */
export function importNotesKey(bytes: BufferSource): Promise<CryptoKey> {
  return crypto.subtle.importKey("raw", bytes, "AES-GCM", true, ["encrypt", "decrypt"]);
}

/** The notes key's raw bytes as base64. */
export async function exportNotesKey(key: CryptoKey): Promise<string> {
  return bytesToBase64(new Uint8Array(await crypto.subtle.exportKey("raw", key)));
}
