/*
 * Plays devices and tabs against a small server in memory and checks which fates of published
 * pages it is told, and when. Each test opens notes with followPrivateNotes, changes the workspace
 * through a small store and reads what arrived since the last look. Tabs and later sessions share
 * one local storage, which carries fates and waiting news from one to the next. The module follows
 * one set of notes at a time for notePublished, so that call reaches the notes opened last.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { ApiError, unreachable } from "../../api/apiError.ts";
import { deleteForever, moveToTrash, restoreFromTrash } from "../../model/operations/trash.ts";
import type { Workspace } from "../../model/records.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import {
  followPrivateNotes,
  notePublished,
  notesName,
  type PrivateNotes,
  tellNotesGone,
  tellWaitingFates,
} from "./pageFates.ts";

// Fates, waiting news and names of notes outlive a closed session in local storage, so a test
// would otherwise start with those of the one before.
beforeEach(() => localStorage.clear());

/** A server that remembers what it was told, and knows what other devices published. */
function startServer() {
  const server = {
    isReachable: true,
    published: [] as string[],
    told: [] as string[],
    moved: [] as string[],
    requests: 0,
    /** A workspace that is no more. */
    refused: "",
    request: async (_method: string, _path: string, body: unknown) => {
      if (!server.isReachable) throw unreachable();
      const { teamId, spaceId, pages, undone, moved } = body as {
        teamId?: string;
        spaceId: string;
        pages: Record<string, string>;
        undone: string[];
        moved?: { from: string; pages: string[] };
      };
      // Thrown before anything is counted or recorded, so refused news leaves no trace in told or
      // requests.
      if (server.refused && teamId === server.refused)
        throw new ApiError(404, "No such workspace", "no_team");
      server.requests++;
      if (moved) server.moved.push(`${moved.pages} from ${moved.from} to ${spaceId}`);
      // An id that is also in undone gets "again", which tells a deletion taken back from a new
      // page with the same id.
      for (const [id, fate] of Object.entries(pages))
        server.told.push(`${id} ${fate}${undone.includes(id) ? " again" : ""}`);
      return { pages: server.published };
    },
    /** What came since the last look. */
    news: () => server.told.splice(0),
  };
  return server;
}

/**
 * The store has just the two members that followPrivateNotes uses. Since rest is spread last, a
 * test can replace the owner, the team or isBehind.
 */
function open(api: PrivateNotes["api"], notes: Workspace, rest: Partial<PrivateNotes> = {}) {
  let settled = notes;
  const listeners = new Set<() => void>();
  const store = {
    get settled() {
      return settled;
    },
    subscribe: (listener: () => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  // Calls the listeners without a new workspace, for when only isBehind has changed. The copy
  // keeps the loop steady if a listener leaves during it.
  const tellAll = () => {
    for (const listener of [...listeners]) listener();
  };
  return {
    tellAll,
    change(step: (workspace: Workspace) => Workspace) {
      settled = step(settled);
      tellAll();
      return settled;
    },
    close: followPrivateNotes(
      store,
      { api, userId: "ann", owner: "ann", isBehind: () => false, ...rest },
      notes,
    ),
  };
}

const lock = (id: string, passwordLocked: boolean) => (one: Workspace) => ({
  ...one,
  pages: { ...one.pages, [id]: { ...one.pages[id], passwordLocked } as Workspace["pages"][string] },
});
const notes = () =>
  workspace([page("page_home"), page("diary"), page("below", [], { parentId: "diary" }), page("other")]);

test("the server hears what becomes of published pages, and nothing of others", async () => {
  const server = startServer();
  const { change, close } = open(server, notes());
  // Nothing is followed for "elsewhere", since these notes hold no such page; below is followed
  // and told as open.
  notePublished(["below", "elsewhere"]);
  await vi.waitFor(() => expect(server.news()).toContain("below open"));

  const steps: [(one: Workspace) => Workspace, string][] = [
    [lock("diary", true), "below closed"],
    [lock("diary", false), "below open"],
    [(one) => moveToTrash(one, "diary"), "below closed"],
    [(one) => restoreFromTrash(one, "diary"), "below open"],
    [(one) => deleteForever(moveToTrash(one, "diary"), "diary"), "below gone"],
  ];
  for (const [step, news] of steps) {
    // Each step starts from the result of the one before. The unpublished page_home is deleted
    // along with it, and must add nothing to the single piece of news expected.
    change((one) => deleteForever(moveToTrash(step(one), "page_home"), "page_home"));
    await vi.waitFor(() => expect(server.news()).toEqual([news]));
  }
  close();
});

test.each([
  ["on other devices, too, opens it again in case one of them was behind", "cloud", ["diary open"]],
  ["here alone says nothing: another device may have locked a page with the same id", undefined, []],
])("what is published and %s", async (_what, teamId, news) => {
  const server = startServer();
  const first = open(server, notes(), { teamId });
  notePublished(["diary"]);
  await vi.waitFor(() => expect(server.news()).toContain("diary open"));
  first.close();
  const asked = server.requests;
  const second = open(server, notes(), { teamId });
  // Without a team no news is expected, so the test waits for the request of the second session;
  // otherwise an empty list could just mean that nothing was sent yet.
  await vi.waitFor(() => expect(server.requests).toBeGreaterThan(asked));
  expect(server.news()).toEqual(news);
  second.close();
});

test("what another device published meanwhile is closed with its page, too", async () => {
  const server = startServer();
  const { change, close } = open(server, notes(), { teamId: "cloud" });
  await vi.waitFor(() => expect(server.requests).toBe(1));
  server.published = ["below"];
  change((one) => ({ ...one, favorites: ["other"] }));
  // A request would be counted before change returns, so this needs no wait. Favorites close no
  // page, hence the count stays at 1.
  expect(server.requests).toBe(1);
  // No fate is known here yet, but diary is open no longer, so the server is asked. Its answer
  // names below, which is then followed as closed, because its parent is locked, and told in a
  // second request.
  change(lock("diary", true));
  await vi.waitFor(() => expect(server.news()).toEqual(["below closed"]));
  close();
});

test("only who takes a deletion back says so, not who makes a page with the same id", async () => {
  const server = startServer();
  const { change, close } = open(server, notes());
  notePublished(["other"]);
  await vi.waitFor(() => expect(server.news()).toContain("other open"));
  const before = notes();
  const remade = page("other", [], { createdAt: 99 });
  // A page that returns after "gone" counts as undone only if its createdAt equals that of the
  // deleted one. The remade page has 99 and is plainly "open"; once it is deleted too, the trash
  // entry with 99 matches and gives "closed again".
  const steps: [(one: Workspace) => Workspace, string][] = [
    [(one) => deleteForever(moveToTrash(one, "other"), "other"), "other gone"],
    [(one) => ({ ...one, pages: { ...one.pages, other: remade } }), "other open"],
    [(one) => deleteForever(moveToTrash(one, "other"), "other"), "other gone"],
    [
      (one) => ({ ...one, trash: moveToTrash({ ...before, pages: { other: remade } }, "other").trash }),
      "other closed again",
    ],
    [(one) => restoreFromTrash(one, "other"), "other open"],
  ];
  for (const [step, news] of steps) {
    change(step);
    await vi.waitFor(() => expect(server.news()).toEqual([news]));
  }
  close();
});

test("links go over from a device's own notes to those that it keeps in step with others", async () => {
  const entry = "ruvel.page-fates:ann:ann";
  // An entry with neither spaceId nor teamId, so its links still have to move to the name that the
  // notes get on first telling.
  localStorage.setItem(entry, JSON.stringify({ fates: { diary: "open" }, waiting: [] }));
  const server = startServer();
  let isJoined = false;
  const joined = { isJoined: () => isJoined, teamId: "cloud" };
  const alone = open(server, notes());
  await vi.waitFor(() => expect(server.moved).toHaveLength(1));
  alone.close();
  // Although a teamId is given, isJoined still answers false, so this reads back the device name
  // that the first session stored.
  const name = notesName({ userId: "ann", owner: "ann", ...joined });
  expect(name).toMatch(/^device_/);
  isJoined = true;
  const { close } = open(server, notes(), joined);
  await vi.waitFor(() => expect(server.moved).toHaveLength(2));
  expect(server.moved).toEqual([`diary from  to ${name}`, `diary from ${name} to cloud`]);
  close();
});

test("a tab that has not heard of a lock yet does not open the page again", async () => {
  const server = startServer();
  // Both tabs read and write the same stored fates, but each has its own workspace and its own
  // last look.
  const [one, other] = [open(server, notes()), open(server, notes())];
  notePublished(["diary"]);
  await vi.waitFor(() => expect(server.news()).toContain("diary open"));
  one.change(lock("diary", true));
  await vi.waitFor(() => expect(server.news()).toEqual(["diary closed"]));
  // Storage says closed while this tab sees diary open both before and after the change. Since
  // nothing changed here, look skips it; a second "diary open" would otherwise turn up in the last
  // check.
  other.change((workspace) => ({ ...workspace, favorites: ["other"] }));
  other.change(lock("diary", true));
  one.change(lock("diary", false));
  await vi.waitFor(() => expect(server.news()).toEqual(["diary open"]));
  for (const tab of [one, other]) tab.close();
});

test("notes whose news the server refuses hold up no others", async () => {
  const server = startServer();
  for (const owner of ["ann", "ann_two"]) {
    const { change, close } = open(server, notes(), { owner, teamId: owner });
    notePublished(["diary"]);
    await vi.waitFor(() => expect(server.news()).toContain("diary open"));
    // The request fails while change is still running, so the lock is left waiting under this
    // owner even though the server is reachable again right after close.
    server.isReachable = false;
    change(lock("diary", true));
    close();
    server.isReachable = true;
  }
  server.refused = "ann";
  // Both owners have entries under the same person. The refusal of the first is caught inside the
  // loop, so the second is still told.
  await tellWaitingFates(server, "ann");
  expect(server.news()).toEqual(["diary closed"]);
});

test("what happened without a connection is told later, whatever is on screen then", async () => {
  const server = startServer();
  // The answer to the first request brings both ids; only diary is in these notes, so only diary
  // is taken in and told.
  server.published = ["diary", "elsewhere"];
  const first = open(server, notes());
  await vi.waitFor(() => expect(server.news()).toEqual(["diary open"]));
  server.isReachable = false;
  const locked = first.change(lock("diary", true));
  first.close();

  server.isReachable = true;
  await tellWaitingFates(server, "somebody else");
  await tellWaitingFates(server, "ann");
  expect(server.news()).toEqual(["diary closed"]);
  // What was told has left the waiting list, so a second call finds nothing to send.
  await tellWaitingFates(server, "ann");
  expect(server.news()).toEqual([]);

  // That it is open again counts once nobody can have locked it elsewhere meanwhile.
  let isBehind = true;
  const second = open(server, locked, { isBehind: () => isBehind });
  // A page that is not open is told anew whenever its notes are opened, even if the server heard
  // it before.
  await vi.waitFor(() => expect(server.news()).toEqual(["diary closed"]));
  second.change(lock("diary", false));
  // The fate is open now, which this function leaves to the notes themselves, and they hold it
  // back while isBehind is true.
  await tellWaitingFates(server, "ann");
  expect(server.news()).toEqual([]);
  isBehind = false;
  // The workspace is the same as before; the news goes out because isBehind went from true to
  // false.
  second.tellAll();
  await vi.waitFor(() => expect(server.news()).toEqual(["diary open"]));
  second.close();

  // Marks every known fate as gone and sends it without any notes being open.
  await tellNotesGone(server, "ann", "ann");
  expect(server.news()).toEqual(["diary gone"]);
});
