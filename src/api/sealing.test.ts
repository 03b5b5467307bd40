/*
 * Checks sealing by round trips and refusals: the right key and label give back what went in,
 * while another key, another label or a changed bit makes opening reject.
 */
import { expect, test } from "vitest";
import { base64ToBytes } from "../model/bytes.ts";
import {
  decryptFileBlob,
  decryptJson,
  encryptFileBlob,
  encryptJson,
  importNotesKey,
  openBytes,
  sealBytes,
} from "./sealing.ts";

const key = await importNotesKey(Uint8Array.from({ length: 32 }, (_, index) => index));

/** Written once by another AES-GCM implementation: seals must stay readable for ever. */
const sealedHello = "AAECAwQFBgcICQoLPCC+fqmJrTm3Y08yaU6h6VpTpUnXt2OnZafwMCo/nni2bSfz";

test("a seal made elsewhere opens with its key and label only", async () => {
  expect(await decryptJson(key, sealedHello, "ruvel/doc/t1/page/p1")).toEqual({ hello: "عالم" });
  await expect(decryptJson(key, sealedHello, "ruvel/doc/t1/page/p2")).rejects.toThrow();
  const other = await importNotesKey(new Uint8Array(32));
  await expect(decryptJson(other, sealedHello, "ruvel/doc/t1/page/p1")).rejects.toThrow();
});

test("every seal is fresh, and one changed bit keeps it shut", async () => {
  const bytes = new TextEncoder().encode("text");
  const first = await sealBytes(key, bytes, "a");
  // The fresh IV makes two seals of the same bytes under the same label differ.
  expect(await sealBytes(key, bytes, "a")).not.toEqual(first);
  expect(await openBytes(key, first, "a")).toEqual(bytes);
  const last = first.length - 1;
  // AES-GCM puts its authentication tag last, so this flips one bit of the tag.
  first[last] = (first[last] ?? 0) ^ 1;
  await expect(openBytes(key, first, "a")).rejects.toThrow();
});

test.each(["image/png", ""])("a file of type “%s” opens as it was", async (type) => {
  // The content has line feeds of its own, but the first one in the payload ends the type: index 9
  // for image/png, 0 for an empty type.
  const sealed = await encryptFileBlob(key, new Blob(["a\nb\n"], { type }), "f");
  expect(sealed.type).toBe("application/octet-stream");
  const opened = await decryptFileBlob(key, sealed, "f");
  expect([opened.type, await opened.text()]).toEqual([type, "a\nb\n"]);
});

test("long texts survive", async () => {
  const text = "ü".repeat(200_000);
  const sealed = await encryptJson(key, text, "x");
  // Each ü takes two bytes in UTF-8, so the quotes, IV and tag come on top of 400,000 bytes.
  expect(base64ToBytes(sealed).length).toBeGreaterThan(400_000);
  expect(await decryptJson(key, sealed, "x")).toBe(text);
});
