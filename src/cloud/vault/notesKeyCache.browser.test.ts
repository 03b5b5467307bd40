/*
 * Tests how notes keys and vault answers are kept in browser storage, which is emptied before each
 * test. Times are passed in as milliseconds, so thirty days go by without waiting.
 */
import { beforeEach, expect, test } from "vitest";
import type { NotesLock } from "../../api/contract/records.ts";
import { exportNotesKey, importNotesKey } from "../../api/sealing.ts";
import { randomBytes } from "../../model/bytes.ts";
import {
  forgetNotesKeys,
  readCachedVault,
  recallNotesKey,
  rememberNotesKey,
  writeCachedVault,
} from "./notesKeyCache.ts";

const hour = 3_600_000;
const newKey = () => importNotesKey(randomBytes(32));

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

test("an unlocked device stays unlocked for thirty days, and stores no readable key", async () => {
  const key = await newKey();
  const raw = await exportNotesKey(key);
  await rememberNotesKey("ann", key, 1000);
  // The entry begins with the moment it ends: 1000 + 30 × 24 × 3,600,000 = 2,592,001,000.
  expect(sessionStorage.getItem("norvi-notes-key:ann")).toMatch(/^2592001000:/);
  expect(JSON.stringify({ ...sessionStorage })).not.toContain(raw);

  // Memory holds one person's key: from here on Ann's comes out of the storage.
  await rememberNotesKey("bob", await newKey());
  const recalled = await recallNotesKey("ann", 719 * hour);
  expect(recalled && (await exportNotesKey(recalled))).toBe(raw);

  await rememberNotesKey("bob", await newKey());
  // Bob's key has pushed Ann's out of memory again. 721 hours are 2,595,600,000 ms, past the end,
  // and asking then also removes the entry.
  expect(await recallNotesKey("ann", 721 * hour)).toBeNull();
  expect(sessionStorage.getItem("norvi-notes-key:ann")).toBeNull();
});

test("signing out leaves no key behind", async () => {
  await rememberNotesKey("ann", await newKey());
  // Keys in local storage, and those of other people, must go as well.
  localStorage.setItem("norvi-notes-key:bob", "1:x");
  forgetNotesKeys();
  expect([await recallNotesKey("ann"), sessionStorage.length, localStorage.length]).toEqual([null, 0, 0]);
});

test("the last answer with a vault is kept until one without", async () => {
  const lock = { enabled: true, vault: { v: 1 } } as unknown as NotesLock;
  writeCachedVault("ann", lock);
  expect(readCachedVault("ann")).toEqual(lock);
  // Without a vault the kept answer is dropped, even though `enabled` is still true.
  writeCachedVault("ann", { enabled: true, vault: null });
  expect(readCachedVault("ann")).toBeNull();
});
