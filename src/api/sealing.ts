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

/** The sealed JSON text of a value, as base64. */
export async function encryptJson(key: CryptoKey, value: unknown, label: string): Promise<string> {
  return bytesToBase64(await sealBytes(key, encoder.encode(JSON.stringify(value)), label));
}

export async function decryptJson(key: CryptoKey, sealed: string, label: string): Promise<unknown> {
  return JSON.parse(decoder.decode(await openBytes(key, base64ToBytes(sealed), label)));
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
