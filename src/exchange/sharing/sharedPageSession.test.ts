/*
 * Runs shared page sessions against a small server in memory, to check that edits are sent, joined
 * with those of others, and kept when they cannot be sent. Time is faked and moves on through
 * `wait`, which sets off the session's timers for saving, polling and retrying. Device storage is
 * a map and a stubbed `localStorage`, both emptied before each test but shared by the sessions
 * within it. So a second `open` in a test plays a later window that finds what the first one left.
 * Tests steer the server through its fields and then compare the words on both sides.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ApiError, unreachable } from "../../api/apiError.ts";
import type { PushOrigin } from "../../api/contract/records.ts";
import type { PersonName, SharedPageRecord, SharedSave, ShareRole } from "../../api/contract/sharing.ts";
import type { ServerClient } from "../../api/serverClient.ts";
import type { Page } from "../../model/records.ts";
import { paragraph, page as testPage } from "../../model/workspaceFixture.ts";
import { merging } from "../../store/merging.ts";
import { SharedPageSession, sendUnsentEdits } from "./sharedPageSession.ts";
import { listUnsentEdits } from "./unsentEdits.ts";

const stored = new Map<string, unknown>();
// Vitest lifts this call above the imports. That works because `stored` is touched only when one
// of these functions runs, not when the mock is set up.
vi.mock("../../store/device/storedValues.ts", () => {
  // The clone freezes the value as it was when written, as real storage would; otherwise later
  // changes to the object would show up in what was kept.
  const write = async (key: string, value: unknown) => void stored.set(key, structuredClone(value));
  const readStoredValue = async (key: string) => stored.get(key) ?? null;
  return { readStoredValue, writeStoredValue: write, deviceStorage: () => ({ writeNow: write }) };
});

// The session waits for this beside every page it fetches; here it is done once while the timers
// are still real.
await merging.fetch();

const ref = { teamId: "team_1", pageId: "plan" };
/**
 * Ids follow the position, so the same place in two pages is the same block to the merge:
 * `withWords("one", "two")` gives `b0` and `b1`.
 */
const withWords = (...words: string[]) =>
  testPage(
    "plan",
    words.map((content, index) => paragraph(`b${index}`, content)),
  );
const words = (page: Page | null) => page?.blocks.map((block) => ("content" in block ? block.content : ""));

/** The server's side of one shared page, whose connection can be cut. */
class SharedServer {
  page = withWords("one", "two");
  version = 1;
  role: ShareRole = "edit";
  people: PersonName[] = [];
  /**
   * Counts every post that passes the fault and the role check, also those answered with a
   * conflict.
   */
  saves = 0;
  /**
   * Asked at each request; an error that it returns is thrown, null lets the request through.
   */
  fault: ((method: string) => Error | null) | null = null;
  /** The answer is lost after the page was stored. */
  losesAnswer = false;

  /** Something else answers whatever is asked. */
  answersAsHotel = false;

  pushes: NonNullable<SharedPageRecord["pushes"]> = [];

  /**
   * Without an origin this is an edit by somebody else: the version rises, but no push is noted.
   */
  change(page: Page, origin?: PushOrigin): void {
    this.page = page;
    this.version++;
    if (!origin) return;
    // One entry for each sender, the latest: push 2 stored as version 3 replaces `[sender, 1, 2]`
    // with `[sender, 2, 3]`.
    const others = this.pushes.filter(([sender]) => sender !== origin[0]);
    this.pushes = [...others, [...origin, this.version]];
  }

  api = {
    get: async () => {
      this.#fail("GET");
      if (this.answersAsHotel) return {};
      return {
        page: this.page,
        version: this.version,
        teamName: "Work",
        role: this.role,
        people: [...this.people],
        pushes: this.pushes,
      };
    },
    post: async (
      _path: string,
      body: { page: Page; baseVersion: number; origin: PushOrigin },
    ): Promise<SharedSave> => {
      this.#fail("POST");
      if (this.answersAsHotel) return {} as SharedSave;
      if (this.role === "view") throw new ApiError(403, "You may only look.", "view_only");
      this.saves++;
      // A post written on an older version stores nothing; the sender gets the newer page to join
      // with and must post again.
      if (body.baseVersion < this.version) {
        return { status: "conflict", version: this.version, page: this.page, pushes: this.pushes };
      }
      this.change(body.page, body.origin);
      // Comes after the change on purpose: the page is stored, yet the sender sees a failed
      // connection.
      if (this.losesAnswer) throw unreachable();
      return { status: "ok", version: this.version };
    },
  } as unknown as ServerClient;

  #fail(method: string): void {
    const error = this.fault?.(method);
    if (error) throw error;
  }
}

let server: SharedServer;
let said: string[];
/**
 * A function, since `server` is replaced before each test and for each random seed; a constant
 * would hold on to an old one.
 */
const options = () => ({
  api: server.api,
  userId: "me",
  notify: (message: string) => void said.push(message),
});

async function open(): Promise<SharedPageSession> {
  const session = new SharedPageSession(ref, options());
  await session.open();
  return session;
}

beforeEach(() => {
  vi.useFakeTimers();
  const entries = new Map<string, string>();
  vi.stubGlobal(
    "localStorage",
    new Proxy(
      {
        getItem: (key: string) => entries.get(key) ?? null,
        setItem: (key: string, text: string) => void entries.set(key, text),
        removeItem: (key: string) => void entries.delete(key),
      },
      {
        // Lets `Object.keys` list the stored entries. It asks for a descriptor of each key too,
        // and would leave out those that the target object lacks.
        ownKeys: () => [...entries.keys()],
        getOwnPropertyDescriptor: () => ({ enumerable: true, configurable: true }),
      },
    ),
  );
  stored.clear();
  server = new SharedServer();
  said = [];
});
afterEach(() => {
  // Also drops timers still pending, so a session that a test left open polls no more.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

test("what is written goes out once it rests, and is joined with what others wrote", async () => {
  const session = await open();
  session.update(withWords("one, mine", "two"));
  await wait(500);
  session.update(withWords("one, mine!", "two"));
  server.change(withWords("one", "two, theirs"));
  // The second edit, at 500 ms, starts the 700 ms of calm again: the save is due at 1200, and this
  // stops at 1199.
  await wait(699);
  expect(server.saves).toBe(0);
  await wait(100);
  expect(words(server.page)).toEqual(["one, mine!", "two, theirs"]);
  expect(words(session.state.page)).toEqual(["one, mine!", "two, theirs"]);
  expect(session.state.hasUnsentEdits).toBe(false);

  server.change(withWords("one", "newer"));
  // Long enough for the next poll. Nothing is unsent by then, so the server's page is taken as it
  // is.
  await wait(5000);
  expect(words(session.state.page)).toEqual(["one", "newer"]);
  await session.close();
});

test("undo takes back one's own words and leaves those of others", async () => {
  const session = await open();
  expect(session.undo()).toBe(false);
  session.update(withWords("one, mine", "two"));
  server.change(withWords("one", "two, theirs"));
  await wait(5000);
  expect(session.undo()).toBe(true);
  expect(words(session.state.page)).toEqual(["one", "two, theirs"]);
  await wait(1000);
  expect(words(server.page)).toEqual(["one", "two, theirs"]);
  expect([session.redo(), words(session.state.page)]).toEqual([true, ["one, mine", "two, theirs"]]);
  await session.close();
});

test("without a connection nothing is lost, whatever becomes of the window", async () => {
  const session = await open();
  server.fault = unreachable;
  session.update(withWords("kept", "two"));
  await wait(60_000);
  // Tries fall at 0.7, 2.7, 6.7, 14.7 and 30.7 seconds, but only the first failure in a row is
  // told.
  expect(said).toEqual(["Your change could not be saved. Check your connection."]);
  expect(words(session.state.page)).toEqual(["kept", "two"]);
  session.update(withWords("kept too", "two"));
  session.leave();

  // The window is gone; another one begins, still without a connection.
  const next = await open();
  // A new session starts as `view` without a page; both the words and the role come from what was
  // kept.
  expect([words(next.state.page), next.state.role]).toEqual([["kept too", "two"], "edit"]);
  server.fault = null;
  server.change(withWords("one", "theirs"));
  next.retry();
  await wait(1000);
  expect(words(server.page)).toEqual(["kept too", "theirs"]);
  expect(listUnsentEdits("me")).toEqual([]);
});

test("a page opens without a connection as it was seen last, and can be written on", async () => {
  server.people = [{ id: "u1", name: "Ada" }];
  const before = await open();
  server.change(withWords("one", "newest"));
  await wait(5000);
  before.update(withWords("one, mine", "newest"));
  await before.close();

  server.answersAsHotel = true;
  const next = await open();
  expect(next.state).toMatchObject({
    role: "edit",
    teamName: "Work",
    people: server.people,
    problem: null,
    isOffline: true,
    hasUnsentEdits: false,
  });
  expect(words(next.state.page)).toEqual(["one, mine", "newest"]);
  next.update(withWords("one, mine", "newest, too"));
  await wait(1000);
  expect(next.state.hasUnsentEdits).toBe(true);

  server.answersAsHotel = false;
  // The base is "one, mine" and "newest". The first line now differs only on the server, the
  // second only here, so the merge takes both changes.
  server.change(withWords("one, theirs", "newest"));
  next.retry();
  await wait(1000);
  expect(words(server.page)).toEqual(["one, theirs", "newest, too"]);
  expect(next.state).toMatchObject({ isOffline: false, hasUnsentEdits: false });
  await next.close();

  // Once the page is withdrawn, nothing of it stays.
  server.fault = () => new ApiError(404, "This page is no longer shared.", "share_gone");
  await (await open()).close();
  server.fault = unreachable;
  // The 404 made the session forget the kept page, so there is nothing to fall back on.
  expect((await open()).state).toMatchObject({ page: null, isGone: false });
});

test("closing sends the last words, also those written while a save runs", async () => {
  const session = await open();
  session.update(withWords("first", "two"));
  // Not awaited, so that the next edit falls into the running save; `close` goes on waiting while
  // another save follows.
  const closed = session.close();
  session.update(withWords("first", "second"));
  await closed;
  expect(words(server.page)).toEqual(["first", "second"]);
});

test("edits that no window could send go out with the next start", async () => {
  const session = await open();
  server.fault = unreachable;
  session.update(withWords("late", "two"));
  await session.close();
  expect(listUnsentEdits("me")).toEqual([ref]);
  server.fault = null;
  await sendUnsentEdits(options(), () => false);
  expect(words(server.page)).toEqual(["late", "two"]);
  expect(listUnsentEdits("me")).toEqual([]);
});

test("a stored page whose answer was lost is not written twice", async () => {
  const session = await open();
  server.losesAnswer = true;
  session.update(withWords("once", "two"));
  await wait(700);
  server.losesAnswer = false;
  // The retry fetches first, finds its own push named there, and takes the sent page as base:
  // nothing is left to send.
  await wait(10_000);
  expect(words(server.page)).toEqual(["once", "two"]);
  expect([words(session.state.page), session.state.hasUnsentEdits]).toEqual([["once", "two"], false]);
});

test("who writes without a pause is heard after five seconds", async () => {
  const session = await open();
  for (let letter = 1; letter <= 11; letter++) {
    session.update(withWords("m".repeat(letter), "two"));
    await wait(500);
  }
  // The first edit sets a limit of 5000 ms. The tenth, at 4500, therefore waits 500 instead of
  // 700, and goes out before the eleventh is written.
  expect(words(server.page)).toEqual(["m".repeat(10), "two"]);
  await session.close();
});

test.each([
  ["while they write on", 300],
  ["after a pause", 3000],
])(
  "when somebody may only look from now on, %s, the page stays, and their last words wait",
  async (_when, gap) => {
    const session = await open();
    session.update(withWords("mine", "two"));
    await wait(1000);
    server.role = "view";
    server.change(withWords("mine", "theirs"));
    for (let letter = 1; letter <= 20 && session.state.role === "edit"; letter++) {
      session.update(withWords(`mine${"!".repeat(letter)}`, "two"));
      await wait(gap);
    }
    expect(session.state).toMatchObject({ role: "view", isGone: false, problem: null });
    expect(words(session.state.page)).toEqual(["mine", "theirs"]);
    expect(words(session.state.refused)).toEqual([expect.stringMatching(/^mine!+$/), "two"]);
    await session.close();

    // Whoever closed the window too soon finds them again, until they let go of them.
    const next = await open();
    // The words were kept with the role held before, so this session sees the right lowered once
    // more and sets them aside again.
    expect(words(next.state.refused)).toEqual([expect.stringMatching(/^mine!+$/), "two"]);
    next.letGo();
    await next.close();
    expect((await open()).state.refused).toBeNull();
  },
);

test("when the page is shared no more, unsent words stay to be copied", async () => {
  const session = await open();
  server.fault = unreachable;
  session.update(withWords("mine", "two"));
  await wait(1000);
  server.fault = () => new ApiError(404, "This page is no longer shared.", "share_gone");
  // The retry after two seconds meets the 404. The session ends there, with the page left as it
  // was written.
  await wait(10_000);
  expect(session.state).toMatchObject({ isGone: true, hasUnsentEdits: true });
  expect(words(session.state.page)).toEqual(["mine", "two"]);
  expect(words(server.page)).toEqual(["one", "two"]);
});

test.each([
  ["view", false],
  ["comment", true],
] as const)("who may %s sends no more than that", async (role, sendsComments) => {
  server.role = role;
  const session = await open();
  session.update({ ...withWords("folded", "two") });
  // Outlasts both the longest wait of five seconds and a poll, so a save that was merely late
  // would show.
  await wait(6000);
  expect(server.saves).toBe(0);
  expect(words(session.state.page)).toEqual(["folded", "two"]);
  const comments = [{ id: "c", authorId: "me", authorName: "Me", text: "Hm", createdAt: 1 }];
  session.update({ ...withWords("one", "two"), comments });
  await wait(1000);
  expect(server.saves > 0).toBe(sendsComments);
});

test("random words of three people, with cut lines, end equal and whole", async () => {
  for (let seed = 1; seed <= 400; seed++) {
    let state = seed;
    const random = (below: number) => {
      // A repeatable generator: the same seed gives the same run. The seed must not be 0, which
      // would stay 0; the products stay small enough to be exact.
      state = (state * 48_271) % 2_147_483_647;
      return state % below;
    };
    server = new SharedServer();
    stored.clear();
    server.page = withWords(...Array.from({ length: 4 }, (_, index) => `line${index}`));
    // Two users, since what is kept on the device is filed by user. The third person has no
    // session and changes the server directly.
    const guests = [await open(), new SharedPageSession(ref, { ...options(), userId: "you" })];
    await guests[1]?.open();
    const written: string[] = [];
    for (let step = 0; step < 30; step++) {
      server.fault = random(4) === 0 ? unreachable : null;
      server.losesAnswer = random(6) === 0;
      const word = `w${seed}x${step}.`;
      const place = random(4);
      const add = (page: Page): Page => ({
        ...page,
        blocks: page.blocks.map((block, index) =>
          index === place && "content" in block ? { ...block, content: `${block.content} ${word}` } : block,
        ),
      });
      const who = random(3);
      const session = guests[who];
      const before = session ? session.state.page : server.page;
      if (!before) continue;
      const after = add(before);
      if (words(after)?.join().includes(word)) written.push(word);
      if (session) session.update(after);
      else server.change(after);
      // Pauses from 0 to 3999 ms, so some edits fall within the calm before a save and others
      // after it.
      await wait(random(4000));
    }
    server.fault = null;
    server.losesAnswer = false;
    for (const guest of guests) guest.retry();
    await wait(60_000);
    const end = words(server.page)?.join(" ") ?? "";
    // 0 would mean a lost word, 2 a doubled one. The dot that ends each word keeps `w1x1.` from
    // being found in `w1x12.`.
    for (const word of written) expect(end.split(word).length - 1, `${word} in ${end}`).toBe(1);
    for (const guest of guests) expect(words(guest.state.page)).toEqual(words(server.page));
    for (const guest of guests) await guest.close();
  }
});
