import { expect, test, vi } from "vitest";
import { withChanges } from "../../model/merge/patchBeside.ts";
import type { Workspace } from "../../model/records.ts";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import type { DesktopBridge } from "../../platform/desktopBridge.ts";
import { type MemoryDesktop, memoryDesktop } from "../../platform/memoryDesktop.ts";
import { merging } from "../merging.ts";
import { createDesktopStorage } from "./desktopStorage.ts";
import { mergeSaved } from "./mergeSaved.ts";
import { StoredWorkspace } from "./storedWorkspace.ts";

await merging.fetch();

const startPages = Array.from({ length: 30 }, (_, number) =>
  page(`start${number}`, [paragraph(`block${number}`, "Long enough that a patch is shorter than all of it")]),
);

/** A window of the program with the notes open, as the workspace store has them. */
async function openWindow(bridge: DesktopBridge) {
  let open = workspace([]);
  const place = new StoredWorkspace("ann", createDesktopStorage(bridge), (incoming, base) => {
    const before = base ?? { ...incoming, pages: {}, rootPageIds: [], trash: [] };
    open = open === base ? incoming : mergeSaved(open, before, incoming);
    return open;
  });
  open = (await place.load()) ?? open;
  return {
    pages: () => Object.keys(open.pages).sort(),
    write(id: string) {
      open = { ...open, pages: { ...open.pages, [id]: page(id) }, rootPageIds: [...open.rootPageIds, id] };
    },
    remove(id: string) {
      const { [id]: _gone, ...pages } = open.pages;
      open = { ...open, pages, rootPageIds: open.rootPageIds.filter((one) => one !== id) };
    },
    save: () => place.save(open),
    async end() {
      await place.saveNow(open);
      place.close();
    },
  };
}

function startDesktop(): MemoryDesktop {
  const desktop = memoryDesktop();
  desktop.values.set("ann", JSON.stringify(workspace(startPages)));
  return desktop;
}

/** What the next start finds. */
async function storedPages(desktop: MemoryDesktop): Promise<string[]> {
  const { value } = await createDesktopStorage(desktop.window()).read("ann");
  return Object.keys((value as Workspace).pages).sort();
}

const joinInQuiet = (desktop: MemoryDesktop) =>
  desktop.joinChanges("ann", (whole, changes) => withChanges(whole, changes.save, changes));

const moment = () => new Promise((done) => setTimeout(done, Math.random() * 3));

test("two windows that write at once see each other's pages, and all of them are stored", async () => {
  const desktop = startDesktop();
  const windows = [await openWindow(desktop.window()), await openWindow(desktop.window())];
  const written = startPages.map(({ id }) => id);
  for (let round = 0; round < 40; round++) {
    const saves = windows.map((window, number) => {
      const id = `page${round}-${number}`;
      written.push(id);
      window.write(id);
      return window.save();
    });
    if (round % 3 > 0) await Promise.all(saves);
    else await moment();
    if (round % 5 === 0) joinInQuiet(desktop);
  }
  written.sort();
  await vi.waitFor(async () => {
    await Promise.all(windows.map((window) => window.save()));
    expect([...windows.map((window) => window.pages()), await storedPages(desktop)]).toEqual(
      Array(3).fill(written),
    );
  });
});

test("a window that closes while another one saves takes nothing with it", async () => {
  for (let round = 0; round < 30; round++) {
    const desktop = startDesktop();
    const [closing, staying] = [await openWindow(desktop.window()), await openWindow(desktop.window())];
    staying.write("first");
    await staying.save();
    if (round % 2) await moment();
    if (round % 5 === 0) joinInQuiet(desktop);
    closing.write("last words");
    staying.write("second");
    const saving = staying.save();
    if (round % 3) await moment();
    await closing.end();
    await saving;
    await vi.waitFor(async () => {
      await staying.save();
      expect(await storedPages(desktop)).toEqual(
        [...startPages.map(({ id }) => id), "first", "last words", "second"].sort(),
      );
    });
  }
});

test("two windows that close at once both leave their words to the next start", async () => {
  for (let round = 0; round < 20; round++) {
    const desktop = startDesktop();
    const windows = [await openWindow(desktop.window()), await openWindow(desktop.window())];
    for (const [number, window] of windows.entries()) window.write(`early${number}`);
    if (round % 2) await Promise.all(windows.map((window) => window.save()));
    for (const [number, window] of windows.entries()) window.write(`late${number}`);
    for (const window of windows) {
      void window.end();
      if (round % 3) await moment();
    }
    desktop.endWindows();
    const written = ["early0", "early1", "late0", "late1"];
    expect(await storedPages(desktop)).toEqual([...startPages.map(({ id }) => id), ...written].sort());
  }
});

test.each([
  ["at once", 0],
  ["after the disk was full", 1],
])(
  "what many windows left is joined %s, and what is deleted of it then stays deleted",
  async (_, failures) => {
    const desktop = startDesktop();
    const windows = await Promise.all(Array.from({ length: 12 }, () => openWindow(desktop.window())));
    for (const [number, window] of windows.entries()) {
      window.write(`last${number}`);
      void window.end();
    }
    desktop.endWindows();
    for (let times = 0; times < failures; times++)
      for (const op of ["saveWorkspace", "saveChanges"]) desktop.fail(op, "The disk is full");
    const next = await openWindow(desktop.window());
    const written = windows.map((_window, number) => `last${number}`);
    expect(next.pages()).toEqual([...startPages.map(({ id }) => id), ...written].sort());
    for (const id of written) next.remove(id);
    await next.save().catch(() => next.save());
    expect(await storedPages(desktop)).toEqual(startPages.map(({ id }) => id).sort());
  },
);

test("on a full disk a save fails, however much was left", async () => {
  const desktop = startDesktop();
  for (const window of await Promise.all(Array.from({ length: 12 }, () => openWindow(desktop.window())))) {
    window.write("last");
    void window.end();
  }
  desktop.endWindows();
  const bridge = desktop.window();
  const [stored = ""] = (await bridge.loadWorkspace("ann", [])).trail;
  let tries = 0;
  const save = async (_key: string, _value: unknown, trail: readonly string[] = []) => {
    if (++tries > 50) return new Promise<never>(() => {});
    if (!trail.includes(stored)) return false;
    throw new Error("The disk is full");
  };
  const next = await openWindow({ ...bridge, saveWorkspace: save, saveChanges: save });
  next.write("more");
  await expect(next.save()).rejects.toThrow("The disk is full");
});

test("words that could not be written by a window that then stayed open are saved again", async () => {
  const desktop = startDesktop();
  const bridge = desktop.window();
  // The program takes them, and finds the disk full.
  const window = await openWindow({ ...bridge, leaveWords: () => true });
  window.write("kept");
  await expect(window.end()).rejects.toThrow();
  await window.save();
  expect(await storedPages(desktop)).toContain("kept");
});

test("a save carries only what changed, also after the program has joined it with the whole", async () => {
  const desktop = startDesktop();
  const window = await openWindow(desktop.window());
  for (const id of ["one", "two", "three"]) {
    window.write(id);
    await window.save();
    joinInQuiet(desktop);
  }
  const saves = desktop.calls.filter(({ op }) => op.startsWith("save"));
  expect(new Set(saves.map(({ op }) => op))).toEqual(new Set(["saveChanges"]));
  expect(JSON.stringify(saves.at(-1)?.args).length).toBeLessThan(1500);
  expect(await storedPages(desktop)).toContain("three");
});
