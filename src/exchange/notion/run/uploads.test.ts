/*
 * Checks how an import's uploads are repeated, given up and shared, on a faked clock and with a
 * fake server, so that waits of a minute take no time. The first half drives uploadWithRetry
 * through a list of failures and compares the seconds at which its attempts began. The second half
 * builds the picture and file stores over a client that counts what it is sent, or with no cloud
 * store at all, where a data URL or the desktop cache has to do.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ApiError, unreachable } from "../../../api/apiError.ts";
import { InlineImageStore, TeamFileStore } from "../../../store/files/teamFileStore.ts";
import { ImportFileStore, ImportPictureStore } from "./importStores.ts";
import { uploadWithRetry } from "./uploadWithRetry.ts";

beforeEach(() => {
  // Starting at 0 lets Date.now() / 1000 be read as seconds since the test began.
  vi.useFakeTimers({ now: 0, toFake: ["setTimeout", "clearTimeout", "Date"] });
  // A fixed random number keeps the waits exact: after a limit of 30 s the second attempt begins
  // at 30.75.
  vi.spyOn(Math, "random").mockReturnValue(0.5);
  vi.stubGlobal("navigator", { onLine: true });
});
// Some tests replace navigator or add a window, which the next test would otherwise inherit.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

/**
 * The message is the same for every status. In the table only the 401 row expects it back, which
 * shows that the server's own words are passed on there.
 */
const failure = (status: number, code = "error", data = {}) =>
  new ApiError(status, "Sign in again.", code, data);
const [tooMany, broken, offline] = [failure(429, "slow_down"), failure(500), unreachable()];

/** Uploads that fail so before they succeed; answers what came of it, and when each began, in seconds. */
async function upload(failures: ApiError[], state = { isFull: false }) {
  const begins: number[] = [];
  const waits: (number | null)[] = [];
  // A copy, because shift empties the list while the arrays belong to the table of cases.
  const rest = [...failures];
  const uploading = uploadWithRetry(
    async () => {
      begins.push(Date.now() / 1000);
      const error = rest.shift();
      if (error) throw error;
      return "stored";
    },
    {
      signal: new AbortController().signal,
      // Null says that a wait is over, so it is passed through undivided.
      onWait: (until) => waits.push(until && until / 1000),
      full: state,
      unsupported: "Not that.",
    },
  );
  // The upload has to be started but not yet awaited here. Its waits end only when the faked
  // timers run, so awaiting it first would never finish.
  await vi.runAllTimersAsync();
  const answer = await uploading;
  return { answer: typeof answer === "object" ? answer.skipped : answer, begins, waits };
}

// Without a stated limit the waits after an outage double: 2, 4, 8 and 16 s, so attempts begin at
// 0, 2, 6, 14 and 30. The row with nine failures shows that the fifth attempt is the last.
// Refusals such as 401, 413 and 415 are answered after a single attempt.
test.each<[string, ApiError[], unknown, number[]]>([
  ["at once", [], "stored", [0]],
  ["after a limit of 30 s", [failure(429, "slow_down", { retryAfter: 30 })], "stored", [0, 30.75]],
  ["after a limit without a time", [tooMany], "stored", [0, 60.75]],
  ["after an outage", [offline, broken, offline, broken], "stored", [0, 2, 6, 14, 30]],
  ["never: broken for good", Array(9).fill(broken), "Could not reach the server", [0, 2, 6, 14, 30]],
  ["never: no picture", [failure(415)], "Not that.", [0]],
  ["never: too large", [failure(413, "too_large")], "Larger than the server accepts", [0]],
  ["never: signed out", [failure(401)], "Sign in again.", [0]],
])("an upload succeeds %s", async (_, failures, answer, begins) => {
  expect(await upload(failures)).toMatchObject({ answer, begins });
});

test("people are told how long the limit lasts", async () => {
  // The time told is the bare limit of 60 s, although the next attempt begins at 60.75.
  expect((await upload([tooMany])).waits).toEqual([60, null]);
});

test.each(["storage_full", "disk_full"])("nothing more is sent after %s", async (code) => {
  // Both uploads share this object. The first marks it as full, so the second is answered without
  // an attempt, which its empty begins proves.
  const state = { isFull: false };
  // A 413 can also concern one large file, as in the table above, so the code has to tell the two
  // apart.
  const status = code === "storage_full" ? 413 : 507;
  const full = "The workspace's storage is full";
  expect(await upload([failure(status, code)], state)).toMatchObject({ answer: full, begins: [0] });
  expect(await upload([], state)).toMatchObject({ answer: full, begins: [] });
});

/** A server that answers every upload with the hash of its number, or fails. */
function serverClient(error?: ApiError) {
  // Hashes count the uploads and do not depend on content. Equal pictures would get different
  // hashes if both were sent, so equal answers prove a single upload.
  const sent: Blob[] = [];
  const take = async (_team: string, blob: Blob) => {
    if (error) throw error;
    sent.push(blob);
    return { file: { hash: `${sent.length}`.padStart(64, "0") } };
  };
  return { sent, client: { uploadFile: take, uploadAttachment: take } as never };
}
const options = { signal: new AbortController().signal, onWait: () => {} };
const png = (text: string) => new Blob([text], { type: "image/png" });
const ref = (number: number) => `norvi-file:${`${number}`.padStart(64, "0")}`;

test("the same picture is sent once, also where new pictures stay on the device", async () => {
  const { client, sent } = serverClient();
  const { store } = new ImportPictureStore({
    ...options,
    desktop: false,
    files: new InlineImageStore(client, "t"),
  });
  // All three calls start before the first upload can finish, so the third has to join one that is
  // still under way. Which picture becomes number 1 is left open, hence the comparison as sets.
  const answers = await Promise.all([png("a"), png("b"), png("a")].map(store));
  expect(answers[2]).toBe(answers[0]);
  expect(new Set(answers)).toEqual(new Set([ref(1), ref(2)]));
  expect(sent).toHaveLength(2);
});

test("without a connection only a private workspace keeps pictures", async () => {
  vi.stubGlobal("navigator", { onLine: false });
  const { client } = serverClient(offline);
  const storeIn = (files: TeamFileStore) =>
    new ImportPictureStore({ ...options, desktop: false, files }).store;
  // Nothing runs the faked timers in this test, so a store that waited for another attempt would
  // never answer. YQ== is the letter a in base64.
  expect(await storeIn(new InlineImageStore(client, "t"))(png("a"))).toBe("data:image/png;base64,YQ==");
  expect(await storeIn(new TeamFileStore(client, "t"))(png("a"))).toEqual({
    skipped: "Could not reach the server",
  });
});

test("a browser keeps two megabytes of pictures in its notes, and no other files", async () => {
  const { store } = new ImportPictureStore({ ...options, desktop: false, files: null });
  // One such picture fits, while two would come to 3 million bytes. The small one still fits
  // afterwards, so a refused picture does not use up the limit.
  const large = (letter: string) => png(letter.repeat(1_500_000));
  expect(await store(large("a"))).toMatch(/^data:image/);
  expect(await store(large("b"))).toMatchObject({
    skipped: expect.stringContaining("This browser keeps only"),
  });
  expect(await store(png("small"))).toMatch(/^data:image/);
  const files = new ImportFileStore({ ...options, files: null });
  expect(await files.store(png("a"), "a.pdf")).toMatchObject({
    skipped: expect.stringContaining("Files need cloud sync or the desktop app."),
  });
});

test("the desktop shell keeps files in its cache", async () => {
  // The file id is the start of the hash, so it follows from the content and not from the name.
  const cacheFile = vi.fn(async (hash: string, name: string) =>
    name === "full.pdf" ? { ok: false, error: "The disk is full." } : { ok: true, fileId: hash.slice(0, 4) },
  );
  vi.stubGlobal("window", { norvi: { cacheFile } });
  const { store } = new ImportFileStore({ ...options, files: null });
  expect(await store(new Blob(["a"]), "x/a.pdf")).toEqual({ fileId: "ca97", size: 1 });
  expect(await store(new Blob(["a"]), "x/again.pdf")).toEqual({ fileId: "ca97", size: 1 });
  expect(await store(new Blob(["b"]), "x/full.pdf")).toEqual({ skipped: "The disk is full." });
  // again.pdf is not among the calls, since the same content was cached as a.pdf before. The
  // folder x/ is cut off before the name is handed over.
  expect(cacheFile.mock.calls.map(([, name]) => name)).toEqual(["a.pdf", "full.pdf"]);
});
