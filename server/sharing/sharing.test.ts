import { afterEach, beforeEach, expect, test } from "vitest";
import type { PageFate, ShareRole } from "../../src/api/contract/sharing.ts";
import type { Page } from "../../src/model/records.ts";
import {
  startTeamServer,
  type TeamServer,
  type TestPerson,
  testPage,
  testTeamId,
} from "../sync/teamFixture.ts";

let server: TeamServer;
const versions = new Map<string, number>();
beforeEach(async () => {
  versions.clear();
  server = await startTeamServer({ mail: "folder" });
  await store({
    title: "Plan",
    blocks: [{ id: "b", type: "paragraph", content: "one" }],
    comments: [theirs],
  });
});
afterEach(() => server.stop());

const hash = "a".repeat(64);
const theirs = { id: "c1", authorId: "usr_member", authorName: "member", text: "Hm", createdAt: 1 };
const live = `/api/shared/${testTeamId}/plan`;

async function store(page: Partial<Page> | null, id = "plan"): Promise<void> {
  const change = {
    kind: "page",
    id,
    baseVersion: versions.get(id) ?? 0,
    page: page && { ...testPage(id), ...page },
  };
  const { body } = await server.ask("member", "POST", "sync", { changes: [change] });
  versions.set(id, body.results[0].version);
}

async function stored(): Promise<Page> {
  const { docs } = (await server.ask("member", "GET", "sync?since=0")).body;
  return docs.find((doc: { id: string }) => doc.id === "plan").data;
}

const invite = (role: ShareRole, person: TestPerson = "member") =>
  server.ask(person, "PUT", "pages/plan/people", { email: "stranger@team.test", role });
const save = async (change: Partial<Page>, person: TestPerson = "stranger") => {
  const { page, version } = (await server.ask(person, "GET", live)).body;
  return server.ask(person, "POST", live, { page: { ...page, ...change }, baseVersion: version });
};

const ready = {
  id: "plan",
  title: "Plan",
  icon: "",
  cover: "",
  fullWidth: false,
  preview: "",
  html: '<p>one</p><img src="data:image/gif;base64,R0lGODlh">',
};
const share = (role: ShareRole, teamId: string | undefined = testTeamId, person: TestPerson = "member") =>
  server.ask(person, "POST", "/api/shares", { page: ready, teamId, role });
const tokenOf = (url: string) => url.split("/").at(-1);
const codeOf = ({ status, body }: { status: number; body: { code?: string } }) => body.code ?? status;

test.each([
  ["view", 200, "view_only", "view_only"],
  ["comment", 200, "comments", "nothing else"],
  ["edit", 200, "comments", "all"],
] as const)("a guest who may %s", async (role, reads, comments, edits) => {
  expect((await invite(role)).body).toEqual({ emailed: true });
  const { mails } = (await server.nobody.get("/api/test/mails?to=stranger%40team.test")).body;
  expect(mails.at(-1).links[0]).toContain("sharedPage=plan");
  expect((await server.ask("stranger", "GET", "/api/shared")).body.pages).toEqual([
    { teamId: testTeamId, teamName: "Seed", pageId: "plan", title: "Plan", icon: "" },
  ]);
  const read = await server.ask("stranger", "GET", live);
  expect([read.status, read.body.role, read.body.teamName]).toEqual([reads, role, "Seed"]);

  const own = { ...theirs, id: "c2", authorId: "usr_owner", authorName: "owner", text: "Me" };
  const commented = await save({ comments: [{ ...theirs, text: "changed", resolved: true }, own] });
  const edited = await save({ title: "New", parentId: "other", passwordLocked: true } as Partial<Page>);
  const page = await stored();
  if (role === "view") {
    expect([codeOf(commented), codeOf(edited)]).toEqual([comments, edits]);
    expect(page).toMatchObject({ title: "Plan", comments: [theirs] });
  } else {
    expect(page.comments).toEqual([
      { ...theirs, resolved: true },
      { ...own, authorId: "usr_stranger", authorName: "stranger" },
    ]);
    expect(page.title).toBe(role === "edit" ? "New" : "Plan");
    expect(page).toMatchObject({ parentId: null });
    expect(page.passwordLocked).toBeUndefined();
    // Nobody else's comment goes, one's own does.
    await save({ comments: [] });
    expect((await stored()).comments).toEqual([{ ...theirs, resolved: true }]);
  }
  for (const path of ["sync?since=0", "files/x", "pages/plan/people", "sites"]) {
    expect((await server.ask("stranger", "GET", path)).status).toBe(404);
  }
});

test("what came between is merged by the guest, and what was changed back shows at the next look", async () => {
  await invite("edit");
  const first = (await server.ask("stranger", "GET", live)).body;
  await store({ title: "Ours" });
  const late = await server.ask("stranger", "POST", live, { page: first.page, baseVersion: first.version });
  expect(late.body).toMatchObject({ status: "conflict", version: 2, page: { title: "Ours" } });
  const saved = await server.ask("stranger", "POST", live, {
    page: { ...late.body.page, title: "Both" },
    baseVersion: 2,
  });
  expect(saved.body).toEqual({ status: "ok", version: 3 });
  expect((await server.ask("stranger", "GET", live)).body).toMatchObject({
    version: 3,
    page: { title: "Both" },
  });
  // The lock is not theirs to set: the page goes on to a version that they have not seen.
  expect((await save({ title: "More", passwordLocked: true })).body).toEqual({ status: "ok", version: 4 });
  expect((await server.ask("stranger", "GET", live)).body.version).toBe(5);
  expect((await save({})).body).toEqual({ status: "ok", version: 5 });
});

test("locked rows stay behind, and come back when a guest saves", async () => {
  const words = [{ id: "p", type: "paragraph", content: `secret norvi-file:${hash}` }];
  const rows = [
    { id: "open", cells: {}, comments: [theirs], blocks: [] },
    { id: "locked", cells: { t: "Shown" }, passwordLocked: true, comments: [theirs], blocks: words },
  ];
  const database = { id: "d", type: "database", title: "", columns: [], view: "table", rows };
  await store({ blocks: [database as never] });
  await invite("edit");
  const { page } = (await server.ask("stranger", "GET", live)).body;
  expect(JSON.stringify(page)).not.toContain("secret");
  expect(page.blocks[0].rows).toEqual([
    rows[0],
    { id: "locked", cells: { t: "Shown" }, passwordLocked: true },
  ]);
  expect(codeOf(await server.ask("stranger", "GET", `${live}/files/${hash}`))).toBe("no_file");

  const own = page.blocks[0].rows.map((row: object) => ({
    ...row,
    cells: { t: "Theirs" },
    passwordLocked: false,
  }));
  await save({ blocks: [{ ...page.blocks[0], rows: own }] });
  expect((await stored()).blocks[0]).toMatchObject({
    rows: [
      { cells: { t: "Theirs" }, comments: [theirs] },
      { ...rows[1], cells: { t: "Theirs" } },
    ],
  });
});

test("guests learn the names of those whom the page names and of nobody else, and members those of guests", async () => {
  const rows = [
    { id: "open", cells: { who: ["usr_owner", "usr_gone"] }, createdBy: "usr_stranger" },
    { id: "locked", cells: {}, passwordLocked: true, comments: [{ ...theirs, authorId: "usr_admin" }] },
  ];
  const database = { id: "d", type: "database", title: "", columns: [], view: "table", rows };
  await store({ blocks: [database as never], comments: [theirs] });
  await invite("view");
  const { people } = (await server.ask("stranger", "GET", live)).body;
  const { guests } = (await server.ask("viewer", "GET", `/api/teams/${testTeamId}`)).body.team;
  expect(guests).toEqual([{ id: "usr_stranger", name: "stranger" }]);
  expect(people).toEqual([
    { id: "usr_owner", name: "owner" },
    { id: "usr_member", name: "member" },
    { id: "usr_stranger", name: "stranger" },
  ]);
});

test("who may comment does so on rows, too, and changes nothing else there", async () => {
  const rows = [
    { id: "open", cells: { t: "One" }, comments: [theirs], blocks: [] },
    { id: "locked", cells: { t: "Two" }, passwordLocked: true },
  ];
  const database = { id: "d", type: "database", title: "", columns: [], view: "table", rows };
  await store({ blocks: [database as never] });
  await invite("comment");
  const own = { ...theirs, id: "c2", authorId: "usr_stranger", authorName: "stranger" };
  const commented = rows.map((row) => ({ ...row, cells: {}, comments: [own] }));
  await save({ blocks: [{ ...database, rows: commented } as never] });
  expect((await stored()).blocks[0]).toMatchObject({
    rows: [{ ...rows[0], comments: [theirs, own] }, rows[1]],
  });
  expect(JSON.stringify(await stored()).split("c2").length).toBe(2);
});

test.each([
  [
    "the invitation is withdrawn",
    () => server.ask("member", "DELETE", "pages/plan/people/stranger%40team.test"),
  ],
  ["the page is locked", () => store({ passwordLocked: true })],
  [
    "a page above is locked",
    async () => {
      await store({ parentId: "top" });
      await store({ passwordLocked: true }, "top");
    },
  ],
  ["the page is in the trash", () => store(null)],
  [
    "the workspace is deleted",
    () => server.ask("owner", "DELETE", `/api/teams/${testTeamId}`, { confirmName: "Seed" }),
  ],
])("a guest loses the page when %s", async (_when, withdraw) => {
  await invite("edit");
  expect((await server.ask("stranger", "GET", live)).status).toBe(200);
  await withdraw();
  expect(codeOf(await server.ask("stranger", "GET", live))).toBe("share_gone");
  expect(codeOf(await server.ask("stranger", "POST", live, { page: testPage("plan"), baseVersion: 9 }))).toBe(
    "share_gone",
  );
  expect((await server.ask("stranger", "GET", "/api/shared")).body.pages).toEqual([]);
});

test("who leaves a workspace, or is removed, keeps no way to its pages", async () => {
  const { db } = server.context;
  const { url } = (await share("edit")).body.share;
  const join = (person: TestPerson) => server.ask(person, "POST", `/api/shares/${tokenOf(url)}/join`, {});
  await invite("edit");
  await join("stranger");
  expect((await server.ask("stranger", "GET", live)).status).toBe(200);
  db.prepare("INSERT INTO members VALUES (?, 'usr_stranger', 'member', 9)").run(testTeamId);
  await server.ask("owner", "DELETE", "members/usr_stranger");
  await server.ask("viewer", "DELETE", "members/usr_viewer");

  for (const person of ["stranger", "viewer"] as const) {
    expect(codeOf(await join(person))).toBe("share_gone");
    expect(codeOf(await server.ask(person, "GET", live))).toBe("share_gone");
    expect((await server.ask(person, "GET", "/api/shared")).body.pages).toEqual([]);
  }
  expect((await server.ask("member", "GET", "pages/plan/people")).body.people).toEqual([]);
  // Invited to the page again, they are let in again.
  await invite("comment");
  await join("stranger");
  expect((await server.ask("stranger", "GET", live)).body.role).toBe("edit");
});

test("an address counts once it is confirmed", async () => {
  server.context.db.prepare("UPDATE users SET email_verified = 0 WHERE id = 'usr_stranger'").run();
  await invite("edit");
  expect(codeOf(await server.ask("stranger", "GET", live))).toBe("share_gone");
});

test("a link shows a copy to everybody, or opens the page for people who sign in", async () => {
  const { url } = (await share("view")).body.share;
  const copy = await (await fetch(url)).text();
  expect(copy).toContain('<p dir="auto">one</p>');
  const [, picture = ""] = /src="([^"]+\.gif)"/.exec(copy) ?? [];
  expect((await fetch(picture)).headers.get("content-type")).toBe("image/gif");
  await store({ passwordLocked: true });
  expect((await fetch(url)).status).toBe(404);
  await store({});
  expect(codeOf(await server.ask("stranger", "POST", `/api/shares/${tokenOf(url)}/join`, {}))).toBe(
    "link_only_shows",
  );

  expect((await share("edit")).body.share).toMatchObject({ url, role: "edit" });
  expect((await fetch(url, { redirect: "manual" })).headers.get("location")).toBe(
    `${server.url}/?shared=${tokenOf(url)}`,
  );
  const join = () => server.ask("stranger", "POST", `/api/shares/${tokenOf(url)}/join`, {});
  expect((await join()).body).toEqual({ teamId: testTeamId, pageId: "plan" });
  await join();
  expect((await server.ask("member", "GET", "pages/plan/people")).body.people).toEqual([
    { email: "stranger@team.test", name: "stranger", role: "edit", viaLink: true },
  ]);
  expect((await server.ask("stranger", "GET", live)).body.role).toBe("edit");

  await server.ask("member", "DELETE", "pages/plan/people/stranger%40team.test");
  expect([codeOf(await join()), codeOf(await server.ask("stranger", "GET", live))]).toEqual([
    "share_gone",
    "share_gone",
  ]);
  await invite("view");
  expect((await server.ask("stranger", "GET", live)).body.role).toBe("view");
  await join();
  expect((await server.ask("stranger", "GET", live)).body.role).toBe("edit");

  await server.ask("member", "DELETE", `/api/shares/plan?team=${testTeamId}`);
  expect((await server.ask("stranger", "GET", live)).body.role).toBe("view");
  expect([(await fetch(url)).status, codeOf(await join())]).toEqual([404, "share_gone"]);
});

test("a private page is shared as a copy, by its own person alone", async () => {
  const own = await server.ask("stranger", "POST", "/api/shares", { page: ready, role: "view" });
  expect(own.status).toBe(200);
  expect((await server.ask("member", "GET", "/api/shares/plan")).body).toEqual({ share: null });
  expect(codeOf(await server.ask("stranger", "POST", "/api/shares", { page: ready, role: "edit" }))).toBe(
    "view_only_link",
  );
  await server.ask("member", "DELETE", "/api/shares/plan");
  expect((await fetch(own.body.share.url)).status).toBe(200);
});

test("the link of a private page rests while its device calls it closed, and goes a day after it is gone", async () => {
  const publish = async () =>
    (await server.ask("stranger", "POST", "/api/shares", { page: ready, role: "view" })).body.share.url;
  const url = await publish();
  const tell = async (fate: PageFate, person: TestPerson = "stranger") => {
    await server.ask(person, "PUT", "/api/published-pages", { pages: { plan: fate } });
    return (await fetch(url)).status;
  };
  expect([await tell("closed", "member"), await tell("closed"), await tell("open")]).toEqual([200, 404, 200]);
  await tell("closed");
  expect([await publish(), (await fetch(url)).status]).toEqual([url, 200]);

  await tell("gone");
  const count = () => server.context.db.prepare("SELECT count(*) FROM shares").pluck().get();
  await server.advance(23 * 3_600_000);
  expect(count()).toBe(1);
  await server.advance(2 * 3_600_000);
  expect(count()).toBe(0);
  expect(server.context.db.prepare("SELECT * FROM closed_pages").all()).toEqual([]);
});

test("the link of a deleted page is not for a new one with its id, and opens when the deletion is taken back", async () => {
  const notes = { spaceId: "device_one" };
  const publish = async () =>
    (await server.ask("stranger", "POST", "/api/shares", { page: ready, role: "view", ...notes })).body.share
      .url;
  const url = await publish();
  const known = async () =>
    (await server.ask("stranger", "GET", "/api/shares/plan?space=device_one")).body.share?.url;
  const tell = async (fate: PageFate, rest = {}) => {
    const body = { ...notes, pages: { plan: fate }, ...rest };
    await server.ask("stranger", "PUT", "/api/published-pages", body);
    return [(await fetch(url)).status, await known()];
  };
  for (const fate of ["gone", "open", "closed", "open"] as const)
    expect(await tell(fate)).toEqual([404, undefined]);
  expect(await tell("closed", { undone: ["plan"] })).toEqual([404, url]);
  expect(await tell("open")).toEqual([200, url]);
  await tell("gone");
  const other = await publish();
  expect(other).not.toBe(url);
  expect([(await fetch(url)).status, (await fetch(other)).status]).toEqual([404, 200]);
});

test("notes of two devices have links of their own, which go with them into the cloud", async () => {
  const publish = async (spaceId?: string) =>
    (await server.ask("stranger", "POST", "/api/shares", { page: ready, role: "view", spaceId })).body.share
      .url;
  const find = async (space: string) =>
    (await server.ask("stranger", "GET", `/api/shares/plan?space=${space}`)).body.share;
  const tell = (spaceId: string, from: string) =>
    server.ask("stranger", "PUT", "/api/published-pages", {
      spaceId,
      pages: {},
      moved: { from, pages: ["plan"] },
    });
  // From before notes had names: all can end it, and only the device that made it knows it for its own.
  const older = await publish();
  expect(await find("device_two")).toMatchObject({ url: older, isOlder: true });
  await tell("device_one", "");
  expect([await find("device_one"), await find("device_two")]).toMatchObject([{ url: older }, null]);
  const other = await publish("device_two");
  expect(other).not.toBe(older);

  await tell("team_cloud", "device_one");
  expect([await find("device_one"), await find("team_cloud")]).toMatchObject([null, { url: older }]);
  // Two links of one page become one, since nobody could end the other.
  await tell("team_cloud", "device_two");
  expect([(await fetch(older)).status, (await fetch(other)).status]).toEqual([200, 404]);
  const again = await publish();
  await server.ask("stranger", "DELETE", "/api/shares/plan?space=");
  expect((await fetch(again)).status).toBe(404);
});

test("programs that don't name notes yet close and end the links from before", async () => {
  const publish = () => server.ask("stranger", "POST", "/api/shares", { page: ready, role: "view" });
  const { url } = (await publish()).body.share;
  // Other devices of the person are kept in step from here on.
  const { team } = (await server.ask("stranger", "POST", "/api/teams", { name: "Cloud", kind: "personal" }))
    .body;
  const tell = async (fate: PageFate, teamId?: string) => {
    await server.ask("stranger", "PUT", "/api/published-pages", { teamId, pages: { plan: fate } });
    return (await fetch(url)).status;
  };
  expect([await tell("closed"), await tell("open")]).toEqual([404, 200]);
  // And this one is now, too.
  expect([await tell("closed", team.id), await tell("open", team.id)]).toEqual([404, 200]);
  expect((await server.ask("stranger", "GET", "/api/shares/plan")).body.share.url).toBe(url);
  await server.ask("stranger", "DELETE", "/api/shares/plan");
  expect((await fetch(url)).status).toBe(404);
});

test("pages with one id in two private workspaces of a person have links of their own", async () => {
  const places = [{}, { spaceId: "space_two" }] as const;
  const urls: string[] = [];
  for (const place of places) {
    const body = { page: ready, role: "view", ...place };
    urls.push((await server.ask("stranger", "POST", "/api/shares", body)).body.share.url);
  }
  const tell = async (at: 0 | 1, fate: PageFate) => {
    await server.ask("stranger", "PUT", "/api/published-pages", { ...places[at], pages: { plan: fate } });
    return Promise.all(urls.map(async (url) => (await fetch(url)).status));
  };
  expect(await tell(1, "closed")).toEqual([200, 404]);
  expect(await tell(0, "open")).toEqual([200, 404]);
  expect(await tell(0, "closed")).toEqual([404, 404]);
  expect(await tell(1, "open")).toEqual([404, 200]);
  await server.ask("stranger", "DELETE", "/api/shares/plan");
  expect((await server.ask("stranger", "GET", "/api/shares/plan?space=space_two")).body.share.url).toBe(
    urls[1],
  );
});

test("devices with the same encrypted notes learn which of their pages are published, and others don't", async () => {
  await server.stop();
  server = await startTeamServer({ encrypted: true });
  const tell = async (pages: Record<string, PageFate>, teamId?: string) =>
    (await server.ask("owner", "PUT", "/api/published-pages", { teamId, pages })).body.pages;
  const body = { page: ready, role: "view", spaceId: testTeamId };
  const { url } = (await server.ask("owner", "POST", "/api/shares", body)).body.share;
  expect(await tell({})).toEqual([]);
  expect(await tell({}, testTeamId)).toEqual(["plan"]);
  await tell({ plan: "closed", unpublished: "closed" }, testTeamId);
  expect((await fetch(url)).status).toBe(404);
  expect(server.context.db.prepare("SELECT page FROM closed_pages").pluck().all()).toEqual(["plan"]);
  expect(
    codeOf(await server.ask("stranger", "PUT", "/api/published-pages", { teamId: testTeamId, pages: {} })),
  ).toBe("no_team");
});

test.each([
  ["viewer", "view_only"],
  ["stranger", "no_team"],
] as const)("a %s shares nothing of a workspace", async (person, code) => {
  expect([codeOf(await share("view", testTeamId, person)), codeOf(await invite("view", person))]).toEqual([
    code,
    code,
  ]);
  const address = `/api/shares/plan?team=${testTeamId}`;
  expect(codeOf(await server.ask(person, "GET", address))).toBe(code);
  expect(codeOf(await server.ask(person, "DELETE", address))).toBe(code);
});
