import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { buildDesktop, desktopFolder } from "../../scripts/buildDesktop.mjs";
import { requireWindowedChromium } from "../../scripts/chromium.mjs";
import { desktopFailures } from "../../src/platform/desktopFailures.ts";
import { DiskFile, type Host, type HostRooms, type NotesOperations } from "../operations/hostOperations.ts";
import { interfaceFiles, origin } from "./interfaceFiles.ts";
import { type Chromium, startChromium } from "./startChromium.ts";
import { Windows } from "./windows.ts";

const hash = "0a".repeat(32);
const folder = await mkdtemp(join(tmpdir(), "ruvel-windows-"));
/**
 * Clearing the mocks between tests forgets their calls but keeps these default answers; `load` and
 * `trailOf` give undefined until a test says otherwise.
 */
const notes = {
  load: vi.fn<NotesOperations["load"]>(),
  trailOf: vi.fn<NotesOperations["trailOf"]>(),
  save: vi.fn<NotesOperations["save"]>(async () => true),
  saveLast: vi.fn<NotesOperations["saveLast"]>(async () => {}),
};
const openAddress = vi.fn(async (_address: string) => {});
const host: Host = {
  folder,
  system: {
    openAddress,
    openFile: async () => {},
    showInFolder: async () => {},
    registerLinks: async () => {},
  },
  log: () => {},
};
const rooms = { notes: { connect: () => notes } } as unknown as HostRooms;
let chromium: Chromium;
let windows: Windows;
const onEmpty = vi.fn();

beforeAll(async () => {
  await buildDesktop();
  await mkdir(join(folder, "web"));
  await writeFile(join(folder, "web/index.html"), "<!doctype html><title>Notes</title><p>Here");
  // It exists on disk, so the 404 that the last test expects for it is a refusal and not a missing
  // file.
  await writeFile(join(folder, "web/worker.js"), "");
  chromium = startChromium({
    program: requireWindowedChromium(),
    profile: join(folder, "browser"),
    isHeadless: true,
  });
  windows = new Windows({
    chromium,
    host,
    rooms,
    pageScript: await readFile(join(desktopFolder, "page.js"), "utf8"),
    page: { origin, rooms: ["notes"], language: "en" },
    answer: interfaceFiles(join(folder, "web"), async () => null),
    onStart: () => {},
  });
  windows.onEmpty = onEmpty;
  await windows.start();
}, 60_000);

afterAll(async () => {
  // The browser may end before it answers, and the pipe then rejects the command.
  await chromium.pipe.send("Browser.close").catch(() => {});
  // The browser's profile lies in this folder, so the browser must be gone before the folder is
  // removed.
  await chromium.ended;
  await rm(folder, { recursive: true, force: true });
});

/** Runs an expression in a page, and waits for what it promises. */
async function inPage(sessionId: string, expression: string): Promise<unknown> {
  // The page's promise is awaited and its result comes back as a plain value; `userGesture` lets
  // the expression count as an act of the user, as opening windows may require.
  const options = { expression, awaitPromise: true, returnByValue: true, userGesture: true };
  const answer = await chromium.pipe.send<{ result: { value?: unknown }; exceptionDetails?: unknown }>(
    "Runtime.evaluate",
    options,
    sessionId,
  );
  // An exception in the page arrives as an ordinary answer, not as a failed command, so it has to
  // be thrown here.
  if (answer.exceptionDetails) throw new Error(JSON.stringify(answer.exceptionDetails));
  return answer.result.value;
}

/**
 * Finds the new window as the one session that was not there before the call. A session is known
 * before its page has loaded, so the text of the page is awaited too; attempts that fail meanwhile
 * are repeated.
 */
async function openPage(): Promise<string> {
  const before = new Set(windows.sessions);
  await windows.open();
  const sessionId = await vi.waitFor(async () => {
    const [opened] = [...windows.sessions].filter((session) => !before.has(session));
    if (!opened) throw new Error("There is no window yet");
    return opened;
  });
  await vi.waitFor(async () => expect(await inPage(sessionId, "document.body?.textContent")).toBe("Here"));
  return sessionId;
}

let page: string;
beforeEach(async () => {
  // Cleared before the page opens, so that calls made while it loads count for the test.
  vi.clearAllMocks();
  page = await openPage();
  // Vitest runs a function returned from `beforeEach` after the test.
  return () => windows.closeAll();
}, 60_000);

test("values and pictures travel both ways as files, and failures as sentences", async () => {
  // Two million characters, but 3.6 million bytes in UTF-8, since each letter takes two: a letter
  // broken on the way would show in the comparison.
  const text = "كلمة ".repeat(400_000);
  expect(
    await inPage(page, `norvi.saveWorkspace("ann", { text: "كلمة ".repeat(400_000) }, ["b", "a"])`),
  ).toBe(true);
  const [key, value, trail] = notes.save.mock.lastCall ?? [];
  expect([key, trail, JSON.parse(Buffer.from(value ?? []).toString())]).toEqual([
    "ann",
    ["b", "a"],
    { text },
  ]);

  const files = [join(folder, "whole.json"), join(folder, "picture")] as const;
  // The first address has its picture in the answer below and is replaced by the content; the
  // second has none and must come back unchanged.
  await writeFile(
    files[0],
    JSON.stringify({ text: `see norvi-media:${hash}`, lost: `norvi-media:${"1".repeat(64)}` }),
  );
  await writeFile(files[1], "data:image/png;base64,aGVyZQ==");
  notes.load.mockResolvedValue({
    trail: ["b"],
    whole: new DiskFile(files[0]),
    left: [],
    pictures: { [hash]: new DiskFile(files[1]) },
  });
  expect(await inPage(page, `norvi.loadWorkspace("ann")`)).toEqual({
    trail: ["b"],
    whole: { text: "see data:image/png;base64,aGVyZQ==", lost: `norvi-media:${"1".repeat(64)}` },
    left: [],
  });

  // `load` still answers with the same file, whose content is now no JSON.
  await writeFile(files[0], "{broken");
  const failure = (call: string, part = "message") => inPage(page, `${call}.catch((error) => error.${part})`);
  expect(await failure(`norvi.loadWorkspace("ann")`)).toBe(desktopFailures.unreadableNotes.message);
  // The rejection serves one call, hence the second one below. The page must get the prepared
  // sentence, not this message with its path.
  notes.save.mockRejectedValueOnce(Object.assign(new Error("ENOSPC: /home/ann"), { code: "ENOSPC" }));
  expect(await failure(`norvi.saveWorkspace("ann", {})`)).toBe(desktopFailures.fullDisk.message);
  notes.save.mockRejectedValueOnce(Object.assign(new Error("ENOSPC: /home/ann"), { code: "ENOSPC" }));
  expect(await failure(`norvi.saveWorkspace("ann", {})`, "name")).toBe("QuotaExceededError");
});

test("the notes opened last are on their way before the interface asks, and are read again when others saved since", async () => {
  // Windows of one origin share this storage, so the pages opened below find the account as they
  // start.
  await inPage(page, `localStorage.setItem("norvi-account-cache", '{"user":{"id":"ann"}}')`);
  const path = join(folder, "ahead.json");
  const answer = (trail: string) => ({ trail: [trail], whole: new DiskFile(path), left: [], pictures: {} });
  // The early load has the trail "a". When "a" is still stored, that one load is enough; when "b"
  // is stored, the notes are loaded a second time.
  for (const [stored, loads] of [
    ["a", 1],
    ["b", 2],
  ] as const) {
    await writeFile(path, `{"state":"a"}`);
    // In the first round the second answer queued below is never used; without the reset it would
    // be left for the next round.
    notes.load.mockReset().mockResolvedValueOnce(answer("a"));
    const opened = await openPage();
    await vi.waitFor(() => expect(notes.load).toHaveBeenCalledOnce());
    expect(notes.load).toHaveBeenCalledWith("ann", []);
    notes.trailOf.mockResolvedValueOnce([stored]);
    notes.load.mockResolvedValueOnce(answer(stored));
    const found = { trail: [stored], whole: { state: "a" }, left: [] };
    expect(await inPage(opened, `norvi.loadWorkspace("ann")`)).toEqual(found);
    expect(notes.load).toHaveBeenCalledTimes(loads);
  }
  // The storage outlives the window, and pages of later tests would load notes ahead as well.
  await inPage(page, "localStorage.clear()");
});

test("the last words of the last window arrive, and only then the program hears that it is closed", async () => {
  await inPage(
    page,
    `addEventListener("beforeunload", () => norvi.saveWorkspaceNow("ann", { text: "x".repeat(5e6) }, ["c"]))`,
  );
  let isWritten = false;
  // The save takes a while, so a program that heard of the closing too early would find
  // `isWritten` still false.
  notes.saveLast.mockImplementationOnce(async () => {
    await new Promise((done) => setTimeout(done, 100));
    isWritten = true;
  });
  onEmpty.mockImplementationOnce(() => expect(isWritten).toBe(true));
  await inPage(page, "norvi.window.close()");
  await vi.waitFor(() => expect(onEmpty).toHaveBeenCalledOnce());
  // The JSON around the text, `{"text":"` and `"}`, adds 9 and 2 characters.
  expect(notes.saveLast.mock.lastCall?.[2]).toHaveLength(5e6 + 11);
  // A failed expectation inside `onEmpty` would only end in the silent log; the mock records it as
  // "throw", which is noticed here.
  expect(onEmpty.mock.results[0]?.type).toBe("return");
});

test("links that lead away open elsewhere, and the window stays", async () => {
  // `void` keeps the expressions from returning a window, which cannot be passed back by value.
  const follow = [
    `void (location.href = "https://example.org/here")`,
    `void window.open("https://example.org/there", "_blank", "noopener")`,
    `void window.open("https://example.org/where")`,
    `void Object.assign(document.createElement("a"), { href: "https://example.org/link", target: "_blank" }).click()`,
  ];
  for (const [number, expression] of follow.entries()) {
    await inPage(page, expression);
    // Waiting after each step fixes the order of the calls compared below.
    await vi.waitFor(() => expect(openAddress).toHaveBeenCalledTimes(number + 1));
  }
  expect(openAddress.mock.calls.flat().map((address) => new URL(address).pathname)).toEqual([
    "/here",
    "/there",
    "/where",
    "/link",
  ]);
  // The windows that the page opened must be gone, and its own must still show the interface.
  await vi.waitFor(async () => {
    const { targetInfos } = await chromium.pipe.send<{ targetInfos: { type: string; url: string }[] }>(
      "Target.getTargets",
    );
    expect(targetInfos.filter(({ type }) => type === "page").map(({ url }) => url)).toEqual([`${origin}/`]);
  });
});

test("frames in a page and unknown names get nothing", async () => {
  const seen = await inPage(
    page,
    `(() => {
      const frame = document.body.appendChild(document.createElement("iframe"));
      const { norvi, ruvelEnd, ruvelCall } = frame.contentWindow;
      ruvelCall?.(JSON.stringify({ id: 0, op: "notes.saveLast", args: ["ann", "1"] }));
      return [typeof norvi, typeof ruvelEnd];
    })()`,
  );
  expect(seen).toEqual(["undefined", "undefined"]);
  // Several of these names exist on ordinary objects by inheritance, and must not be found that
  // way. The inner JSON is the message, the outer makes it a string literal in the expression.
  for (const op of ["notes.constructor", "notes.toString", "constructor.name", "__proto__.x", "nothing", ""])
    await inPage(page, `ruvelCall(${JSON.stringify(JSON.stringify({ id: 0, op, args: ["ann", "1"] }))})`);
  await inPage(page, "norvi.saveWorkspace('ann', null)");
  expect(notes.saveLast).not.toHaveBeenCalled();
  expect(await inPage(page, `fetch("/worker.js").then((answer) => answer.status)`)).toBe(404);
  // Leads from `web` up to the file that the first test wrote beside it.
  expect(await inPage(page, `fetch("/%2e%2e/whole.json").then((answer) => answer.status)`)).toBe(404);
});
