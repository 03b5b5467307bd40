import { once } from "node:events";
import { type IncomingMessage, request } from "node:http";
import { text } from "node:stream/consumers";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { PageFate, PublishedPage } from "../../src/api/contract/sharing.ts";
import { plainSiteLook } from "../../src/exchange/publishing/siteLook.ts";
import { startTeamServer, type TeamServer, testPage, testTeamId } from "../sync/teamFixture.ts";

let server: TeamServer;
beforeEach(async () => {
  server = await startTeamServer();
});
afterEach(() => server.stop());

const ready = (id: string, rest: Partial<PublishedPage> = {}): PublishedPage => ({
  id,
  title: id,
  icon: "",
  cover: "",
  fullWidth: false,
  preview: "",
  html: `<p>${id}</p>`,
  ...rest,
});

const publish = (pages: PublishedPage[], slug?: string, person: "member" | "viewer" = "member") =>
  server.ask(person, "POST", "sites", { rootPageId: pages[0]?.id, slug, look: plainSiteLook, pages });

async function read(path: string) {
  const answer = await fetch(`${server.url}/s/${path}`, { redirect: "manual" });
  return { status: answer.status, text: await answer.text(), headers: answer.headers };
}

test("strangers read a site and nothing of it can run", async () => {
  const preview = "data:image/jpeg;base64,/9j/";
  const { body } = await publish([
    ready("Trip to Petra!".replaceAll(/\W/g, ""), {
      title: 'Trip <b>"to"</b> Petra',
      cover: "linear-gradient(120deg, #fff 0%, #000 100%)",
      icon: "🐪",
      preview,
      html: "<p>Hello</p><script>alert(1)</script>",
    }),
    ready("day1", {
      title: "اليوم الأول",
      icon: '<u onclick="">',
      cover: "red;background:url(https://spy.example)",
    }),
  ]);
  expect(body).toEqual({
    slug: "trip-b-to-b-petra",
    url: `${server.url}/s/trip-b-to-b-petra/`,
    updatedAt: expect.any(Number),
  });
  const front = await read("trip-b-to-b-petra/");
  expect(front.text).toContain("Trip &lt;b&gt;&quot;to&quot;&lt;/b&gt; Petra</h1>");
  expect(front.text).toContain('<p dir="auto">Hello</p>');
  expect(front.text).toContain("linear-gradient");
  expect(front.text).not.toContain("<script");
  expect(front.headers.get("content-security-policy")).toMatch(/default-src 'none'.*sandbox/);

  const picture = /og:image" content="([^"]+)"/.exec(front.text)?.[1] ?? "";
  expect((await fetch(picture)).headers.get("content-type")).toBe("image/jpeg");
  const day = await read("trip-b-to-b-petra/day1");
  expect(day.text).toContain("&lt;u onclick=&quot;&quot;&gt;</span>");
  expect(day.text).toContain('<html lang="ar" dir="rtl">');
  expect(day.text).not.toContain("spy.example");
  expect((await read("trip-b-to-b-petra/TriptoPetra")).headers.get("location")).toBe("./");
  expect((await read("trip-b-to-b-petra")).headers.get("location")).toBe("/s/trip-b-to-b-petra/");
  for (const none of [
    "trip-b-to-b-petra/other",
    "trip-b-to-b-petra/..%2F..%2Fserver.key",
    "other/",
    "-/x.woff2",
  ]) {
    expect((await read(none)).status).toBe(404);
  }
  expect((await read("-/sans-400.woff2")).headers.get("content-type")).toBe("font/woff2");
});

test("pictures lie beside the page, each one once, and go with it", async () => {
  const bytes = Buffer.from([137, 80, 78, 71, 1, 2, 3]);
  const picture = `data:image/png;base64,${bytes.toString("base64")}`;
  const html = `<p>one</p><img src="${picture}"><img src="${picture}"><p>two</p>`;
  await publish([ready("one", { html, cover: picture })], "photos");
  const { text } = await read("photos/");
  expect(text).toMatch(/one<\/p><img [^>]*><img [^>]*><p dir="auto">two/);
  expect(text).not.toContain("base64");
  const addresses = new Set(Array.from(text.matchAll(/src="([^"]+\.png)"/g), ([, address = ""]) => address));
  expect(addresses.size).toBe(1);
  const [address = ""] = addresses;
  const answer = await fetch(address);
  expect(answer.headers.get("content-type")).toBe("image/png");
  expect(Buffer.from(await answer.arrayBuffer())).toEqual(bytes);
  // However little is in a file, it takes a block of the disk.
  expect(server.context.db.prepare("SELECT size FROM sites").pluck().get()).toBeGreaterThan(2 * 4096);
  await server.ask("member", "DELETE", "sites/photos");
  expect((await fetch(address)).status).toBe(404);
});

test("a site keeps its address until it is given another, which must be free", async () => {
  expect((await publish([ready("one")], "notes")).body.slug).toBe("notes");
  expect((await publish([ready("one", { html: "<p>new</p>" })])).body.slug).toBe("notes");
  expect((await read("notes/")).text).toContain("new");
  expect((await publish([ready("two", { title: "Notes" })])).body.slug).toBe("notes-2");
  expect((await publish([ready("two")], "notes")).body.code).toBe("slug_taken");
  expect((await publish([ready("two")], "admin")).body.code).toBe("slug_taken");
  expect((await publish([ready("two")], "-x")).body.code).toBe("bad_slug");
  expect((await publish([ready("three", { title: "رحلة" })])).body.slug).toMatch(/^page-\w{6}$/);

  expect((await publish([ready("one")], "diary")).status).toBe(200);
  expect([(await read("notes/")).status, (await read("diary/")).status]).toEqual([404, 200]);
  const { sites } = (await server.ask("viewer", "GET", "sites")).body;
  expect(sites.map((site: { slug: string }) => site.slug).sort()).toEqual([
    "diary",
    "notes-2",
    expect.stringMatching("page-"),
  ]);
  expect((await server.ask("viewer", "DELETE", "sites/diary")).status).toBe(403);
  await server.ask("member", "DELETE", "sites/diary");
  expect((await read("diary/")).status).toBe(404);
  expect((await publish([ready("one")], undefined, "viewer")).status).toBe(403);
});

test("a site is away while its first page is in the trash, and gone after a month", async () => {
  const push = (page: object | null, baseVersion: number) =>
    server.ask("member", "POST", "sync", { changes: [{ kind: "page", id: "one", baseVersion, page }] });
  await push(testPage("one"), 0);
  await publish([ready("one")], "notes");
  await push(null, 1);
  expect((await read("notes/")).status).toBe(404);
  await push(testPage("one"), 2);
  expect((await read("notes/")).status).toBe(200);
  await push(null, 3);
  for (const wait of [2, 31]) await server.advance(wait * 86_400_000);
  expect((await server.ask("member", "GET", "sites")).body.sites).toEqual([]);
});

test("pages of a site are away while they are locked with the notes password", async () => {
  const push = (page: object, baseVersion: number) =>
    server.ask("member", "POST", "sync", {
      changes: [{ kind: "page", id: Reflect.get(page, "id"), baseVersion, page }],
    });
  await push(testPage("one"), 0);
  await push({ ...testPage("two"), parentId: "one", passwordLocked: true }, 0);
  await publish([ready("one"), ready("two")], "notes");
  const statuses = async () => [(await read("notes/")).status, (await read("notes/two")).status];
  expect(await statuses()).toEqual([200, 404]);
  await push({ ...testPage("one"), passwordLocked: true }, 1);
  await push({ ...testPage("two"), parentId: "one" }, 1);
  expect(await statuses()).toEqual([404, 404]);
  await push(testPage("one"), 2);
  expect(await statuses()).toEqual([200, 200]);
});

test("of a site made of sealed pages those are away that devices call closed, or that went into the trash", async () => {
  await server.stop();
  server = await startTeamServer({ encrypted: true });
  const site = { rootPageId: "one", slug: "notes", look: plainSiteLook };
  const publish = () =>
    server.ask("owner", "POST", "sites", { ...site, pages: ["one", "two", "three"].map((id) => ready(id)) });
  await publish();
  const tell = (pages: Record<string, PageFate>) =>
    server.ask("owner", "PUT", "/api/published-pages", { teamId: testTeamId, pages });
  const statuses = async () =>
    [await read("notes/"), await read("notes/two"), await read("notes/three")].map(({ status }) => status);
  expect((await tell({})).body.pages.toSorted()).toEqual(["one", "three", "two"]);
  await tell({ two: "closed" });
  const page = { id: "three", parentId: null, title: "", blocks: [], enc: "sealed" };
  const change = { kind: "page", id: "three", baseVersion: 0, page, deleted: true };
  await server.ask("owner", "POST", "sync", { changes: [change] });
  expect(await statuses()).toEqual([200, 404, 404]);
  await tell({ one: "closed", two: "open" });
  expect(await statuses()).toEqual([404, 404, 404]);
  await publish();
  expect(await statuses()).toEqual([200, 200, 404]);
  // A new page with the id of the deleted one has no site.
  await tell({ one: "gone" });
  await tell({ one: "open" });
  expect(await statuses()).toEqual([404, 404, 404]);
  expect((await server.ask("owner", "GET", "sites")).body.sites).toEqual([]);
  await publish();
  expect(await statuses()).toEqual([200, 200, 404]);
});

test("a host of their own answers sites and nothing else", async () => {
  await server.stop();
  server = await startTeamServer({ sitesUrl: "http://sites.test" });
  const { body } = await publish([ready("one")], "notes");
  expect(body.url).toBe("http://sites.test/s/notes/");
  const { port, host } = new URL(server.url);
  const ask = async (at: string, path: string) => {
    const asking = request({ port, path, headers: { Host: at } }).end();
    const [answer] = (await once(asking, "response")) as [IncomingMessage];
    const body = await text(answer);
    return answer.headers.location ?? (answer.statusCode === 421 ? body : answer.statusCode);
  };
  expect(await ask("sites.test", "/s/notes/")).toBe(200);
  expect(await ask("sites.test", "/api/config")).toBe(404);
  expect(await ask("sites.test", "/")).toBe(`${server.url}/`);
  expect(await ask(host, "/api/config")).toBe(200);
  expect(await ask(host, "/s/notes/?a=b")).toBe("http://sites.test/s/notes/?a=b");
  // What comes through a proxy that names the machine behind it.
  for (const path of ["/", "/api/auth/me", "/s/notes/"]) {
    expect(await ask(`127.0.0.1:${port}`, path)).toContain(`the host “127.0.0.1:${port}”`);
  }
  expect(await ask("", "/api/config")).toBe(200);
});

test("a large site comes in several requests, and is up with the last one", async () => {
  const send = (pages: PublishedPage[], rest: object, person: "member" | "admin" = "member") =>
    server.ask(person, "POST", "sites", { rootPageId: "home", look: plainSiteLook, pages, ...rest });
  const { body: begun } = await send([ready("home")], { hasMore: true });
  expect((await read("home/")).status).toBe(404);
  expect((await send([ready("theirs")], begun, "admin")).status).toBe(404);
  const { body: next } = await send([ready("first")], { ...begun, hasMore: true });
  expect((await send([ready("again")], begun)).status).toBe(404);
  expect((await send([ready("last")], next)).body.slug).toBe("home");
  const pages = ["home/", "home/first", "home/last", "home/theirs", "home/again"];
  expect(await Promise.all(pages.map(async (path) => (await read(path)).status))).toEqual([
    200, 200, 200, 404, 404,
  ]);
});
