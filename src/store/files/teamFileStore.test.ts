/*
 * Drives the three file stores against one in-memory server that names bytes by their SHA-256, as
 * the stores expect. Uploads fill its map and downloads log their path, so a test can tell a
 * picture served from memory from one that was fetched. A second store on the same server stands
 * for another device, since it starts with empty memory. Tests reach into the map to alter stored
 * bytes.
 */
import { createHash } from "node:crypto";
import { expect, test } from "vitest";
import { importNotesKey } from "../../api/sealing.ts";
import type { MediaRef } from "../../model/records.ts";
import { blobSha256, InlineImageStore, SharedPageFileStore, TeamFileStore } from "./teamFileStore.ts";

const key = await importNotesKey(new Uint8Array(32).fill(7));
const picture = (text: string) => new Blob([text], { type: "image/png" });

/** A server that keeps bytes under their hash, and counts what it is asked. */
function memoryServer() {
  const stored = new Map<string, Blob>();
  const asked: string[] = [];
  const keep = async (blob: Blob) => {
    const hash = await blobSha256(blob);
    stored.set(hash, blob);
    return { file: { hash } };
  };
  const find = async (path: string, hash: string) => {
    // Logged before the lookup, so failed requests count too.
    asked.push(path);
    const blob = stored.get(hash);
    if (!blob) throw new Error("This file is no longer on the server.");
    return blob;
  };
  return {
    stored,
    asked,
    client: {
      get: async () => ({}),
      // The team is ignored when storing, so a store of another team can fetch the same bytes.
      uploadFile: (_teamId: string, blob: Blob) => keep(blob),
      uploadAttachment: (_teamId: string, blob: Blob) => keep(blob),
      downloadFile: (teamId: string, hash: string) => find(`${teamId}/${hash.slice(0, 4)}`, hash),
      // A SHA-256 in hex has 64 characters, so the end of the path is the hash.
      downloadPath: (path: string) => find(path, path.slice(-64)),
    },
  };
}

test("an uploaded picture shows at once; elsewhere all who show it share one download", async () => {
  const { client, asked } = memoryServer();
  const sender = new TeamFileStore(client, "t1");
  const ref = await sender.upload(picture("a"));
  expect(sender.peek(ref)).toMatch(/^blob:/);
  expect(asked).toEqual([]);

  const reader = new TeamFileStore(client, "t1");
  const [first, second] = await Promise.all([reader.load(ref), reader.load(ref)]);
  expect(first).toBe(second);
  expect(asked).toHaveLength(1);
});

test("an encrypted workspace sends sealed bytes, and refuses what the server changed", async () => {
  const { client, stored } = memoryServer();
  const ref = await new TeamFileStore(client, "t1", key).upload(picture("secret"));
  const [[hash, sealed]] = [...stored] as [[string, Blob]];
  expect(await sealed.text()).not.toContain("secret");

  const reader = new TeamFileStore(client, "t1", key);
  const opened = await reader.downloadAttachment(ref);
  expect([opened.type, await opened.text()]).toEqual(["image/png", "secret"]);
  // The bytes still match their hash, so it is the seal, bound to the label of team t1, that
  // refuses to open for t2.
  await expect(new TeamFileStore(client, "t2", key).load(ref)).rejects.toThrow();

  // The altered bytes stay under the old hash, which is what the check before decryption compares.
  stored.set(hash, new Blob([sealed, "x"]));
  await expect(reader.load(ref)).rejects.toThrow(
    "This file was changed on the server, so Ruvel won't open it.",
  );
  stored.set(hash, sealed);
  // A failed load clears its pending promise, so the same store can download again.
  await expect(reader.load(ref)).resolves.toMatch(/^blob:/);
});

test("memory lets go of what was unseen for longest, never of what is shown", async () => {
  let time = 0;
  // Each look at the clock moves it by one, so no two touches tie and the order of eviction is
  // fixed.
  const files = new TeamFileStore(memoryServer().client, "t1", null, { now: () => time++, cacheLimit: 10 });
  const refs: MediaRef[] = [];
  for (const text of ["aaaa", "bbbb"]) refs.push(await files.upload(picture(text)));
  const [shown = "", seen = ""] = refs;
  files.retain(shown);
  const late = await files.upload(picture("cccc"));
  // The third upload makes 12 bytes against a limit of 10. The first picture is retained, so the
  // second, touched before the third, goes and leaves 8. These peeks also count as touches.
  expect([shown, seen, late].map((ref) => files.peek(ref) !== undefined)).toEqual([true, false, true]);
  // Now 16 bytes are held. Dropping the third picture leaves 12, still too many, so the new one
  // goes as well and just the 4 retained bytes stay.
  await files.upload(picture("dddddddd"));
  expect([shown, late].map((ref) => files.peek(ref) !== undefined)).toEqual([true, false]);
});

test("a download that ends after its screen keeps nothing", async () => {
  const { client } = memoryServer();
  const ref = await new TeamFileStore(client, "t1").upload(picture("a"));
  const files = new TeamFileStore(client, "t1");
  const loading = files.load(ref);
  // load has already made its entry by now; dispose removes it, and the finished download sees
  // that its entry is gone and rejects before making an address.
  files.dispose();
  await expect(loading).rejects.toThrow("closed");
  expect(files.peek(ref)).toBeUndefined();
});

test("a made-up reference never reaches the server", async () => {
  const { client, asked } = memoryServer();
  const files = new TeamFileStore(client, "t1");
  // The form of the reference is checked before a path is built, so the log stays empty.
  await expect(files.downloadAttachment("norvi-file:../../auth/me")).rejects.toThrow("cannot be found");
  expect(asked).toEqual([]);
});

test("shared pages are read through their own address and take no uploads", async () => {
  const { client, asked } = memoryServer();
  const ref = await new TeamFileStore(client, "t1").upload(picture("a"));
  // The space in the team id shows that address parts are encoded, as %20 below.
  const files = new SharedPageFileStore(client, "t 1", "p1");
  await files.load(ref);
  expect(asked).toEqual([`/api/shared/t%201/p1/files/${ref.slice(-64)}`]);
  await expect(files.upload()).rejects.toThrow("Paste a picture's web link instead.");
  // uploadDataUrl is inherited and ends in the overridden upload, hence the same refusal.
  await expect(files.uploadDataUrl("data:image/png;base64,AA==")).rejects.toThrow(
    "Paste a picture's web link",
  );
  await expect(files.uploadAttachment()).rejects.toThrow("Files can't be added to a page shared with you.");
});

test("private notes keep pictures inline and send them sealed only when asked", async () => {
  const { client, stored } = memoryServer();
  const files = new InlineImageStore(client, "t1", key);
  const inline = await files.upload(picture("hi"));
  expect(inline).toBe("data:image/png;base64,aGk=");
  expect(stored.size).toBe(0);
  // This goes through the parent's upload, since the store's own upload would just return a data
  // URL again.
  expect(await files.uploadDataUrl(inline)).toMatch(/^norvi-file:/);
  expect(await files.uploadDataUrl("https://example.com/a.png")).toBeUndefined();
  expect(stored.size).toBe(1);
});

test("a file too large to be read at once has the hash of its whole", async () => {
  // One byte over the limit for hashing whole: 16 pieces of 512 KiB and a last one of a single
  // byte. Values wrap at 256. Node's own hash of the full array is the independent measure.
  const bytes = Uint8Array.from({ length: 8 * 1024 * 1024 + 1 }, (_, index) => index * 31);
  expect(await blobSha256(new Blob([bytes]))).toBe(createHash("sha256").update(bytes).digest("hex"));
});
