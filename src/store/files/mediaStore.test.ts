/*
 * Runs MediaStore against a backend made of a Map, with a log of writes and a switch that makes it
 * full. The tests follow data URLs through prepare and strip, and use object identity to show that
 * untouched records are not copied.
 */
import { expect, test } from "vitest";
import { MediaStore } from "./mediaStore.ts";

const picture = (name: string) => `data:image/png;base64,${btoa(name)}`;

function createStore() {
  const stored = new Map<string, string>();
  const puts: string[] = [];
  const disk = { isFull: false };
  const store = new MediaStore({
    has: async (hash) => stored.has(hash),
    put: async (hash, dataUrl) => {
      if (disk.isFull) throw new Error("There is not enough room on this device.");
      puts.push(dataUrl);
      stored.set(hash, dataUrl);
    },
  });
  return { store, puts, disk };
}

test("a value without pictures comes back as the very same object", async () => {
  const { store, puts } = createStore();
  // Both texts contain "data:" and so get past the quick check to the pattern, which must match
  // neither. Freezing makes a write to the value throw.
  const value = Object.freeze({ pages: Object.freeze([{ text: "data: none" }]), link: "data:text/plain,x" });
  expect(await store.prepare(value)).toBe(value);
  expect(store.strip(value)).toBe(value);
  expect(puts).toEqual([]);
});

test("one picture is stored once, and unchanged pages are not walked again", async () => {
  const { store, puts } = createStore();
  let walks = 0;
  const page = {
    get cover() {
      walks++;
      return picture("a");
    },
  };
  const first = await store.prepare({ pages: { a: page, b: { cover: picture("a") } } });
  expect(first.pages.a.cover).toMatch(/^norvi-media:[0-9a-f]{64}$/);
  expect(first.pages.b.cover).toBe(first.pages.a.cover);
  expect(puts).toEqual([picture("a")]);

  const walksSoFar = walks;
  // The outer object is new, but the page is the same object and is found in the store's finished
  // results, so its getter is not read.
  expect((await store.prepare({ pages: { a: page } })).pages.a).toBe(first.pages.a);
  expect(walks).toBe(walksSoFar);
});

test("a picture that is not stored yet stays inline, also after a failed save", async () => {
  const { store, puts, disk } = createStore();
  const page = { cover: picture("new") };
  // An incomplete result is not remembered; otherwise the page would keep its inline picture after
  // a later successful save.
  expect(store.strip({ page }).page).toBe(page);
  disk.isFull = true;
  await expect(store.prepare({ page })).rejects.toThrow("not enough room");
  expect(store.strip({ page }).page).toBe(page);
  disk.isFull = false;
  expect((await store.prepare({ page })).page.cover).toMatch(/^norvi-media:/);
  expect(puts).toEqual([picture("new")]);
});
