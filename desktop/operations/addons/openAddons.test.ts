import { createHash } from "node:crypto";
import { mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, test, vi } from "vitest";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import type { Host, HostWindow } from "../hostOperations.ts";
import { openAddons } from "./openAddons.ts";

const server = "https://notes.example";
let folder: string;
/** What the server has, by address. */
let web: Map<string, string>;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvel-addons-"));
  web = new Map();
  vi.stubGlobal(
    "fetch",
    vi.fn(
      async (address: string) => new Response(web.get(address), { status: web.has(address) ? 200 : 404 }),
    ),
  );
  return async () => {
    vi.unstubAllGlobals();
    await rm(folder, { recursive: true });
  };
});

const start = () => openAddons({ folder, log: () => {} } as Partial<Host> as Host);
const window = {
  closed: new AbortController().signal,
  server: async () => `${server}/`,
} as Partial<HostWindow>;
const connect = async () => (await start()).connect(window as HostWindow);

function offer(
  version: string,
  changes: object = {},
  files: Record<string, string> = { "main.js": `"${version}"` },
) {
  const listed = Object.entries(files).map(([path, text]) => {
    web.set(`${server}/addons/counter/${version}/${path}`, text);
    return [path, { sha256: createHash("sha256").update(text).digest("hex"), size: Buffer.byteLength(text) }];
  });
  const manifest = {
    id: "counter",
    version,
    platforms: ["desktop"],
    main: "main.js",
    files: Object.fromEntries(listed),
  };
  const body = JSON.stringify({ addons: [{ ...manifest, ...changes }] });
  web.set(`${server}/api/addons/registry`, JSON.stringify({ body }));
}

test("an add-on is fetched, kept and served; an update leaves one off that was turned off", async () => {
  offer("1.0.0", {}, { "main.js": "1", "art/a.svg": "<svg/>" });
  const addons = await connect();
  expect(await addons.install(server, "counter")).toEqual({ ok: true });
  await addons.setEnabled("counter", false);
  offer("1.1.0");
  expect(await addons.install(server, "counter")).toEqual({ ok: true });
  expect(await addons.list()).toMatchObject({ counter: { version: "1.1.0", enabled: false } });

  const next = await start();
  const served = async (path: string) => (await next.fileAt?.(`/addons/counter/${path}`))?.path;
  expect(await readFile((await served("1.1.0/main.js")) ?? "", "utf8")).toBe('"1.1.0"');
  for (const path of ["1.1.0/../../index.json", "1.1.0/other.js", "1.1.0/constructor", "1.0.0/main.js"])
    expect(await served(path)).toBeUndefined();
  expect(await readdir(join(folder, "addons/counter"))).toEqual(["1.1.0"]);

  await next.connect(window as HostWindow).uninstall("counter");
  expect(await (await connect()).list()).toEqual({});
});

test.each<[string, () => void]>([
  ["one changed byte", () => web.set(`${server}/addons/counter/2.0.0/main.js`, '"2.0.1"')],
  ["more bytes", () => web.set(`${server}/addons/counter/2.0.0/main.js`, '"2.0.0" ')],
  ["a missing file", () => web.delete(`${server}/addons/counter/2.0.0/main.js`)],
  ["a path that leads out", () => offer("2.0.0", {}, { "main.js": "1", "../../x": "2" })],
  ["a version that is none", () => offer("../2.0.0")],
  ["a start that is not listed", () => offer("2.0.0", { main: "other.js" })],
  ["another platform", () => offer("2.0.0", { platforms: ["web"] })],
])("%s: nothing is installed, and the old version stays", async (_name, spoil) => {
  offer("1.0.0");
  const addons = await connect();
  await addons.install(server, "counter");
  offer("2.0.0");
  spoil();
  expect(await addons.install(server, "counter")).toEqual({
    ok: false,
    error: desktopFailures.wrongAddon.message,
  });
  expect(await addons.list()).toMatchObject({ counter: { version: "1.0.0" } });
  expect((await readdir(join(folder, "addons"))).sort()).toEqual(["counter", "index.json"]);
});

test("only the server on record is asked, and only for what it lists", async () => {
  const addons = await connect();
  expect(await addons.install("https://other.example", "counter")).toMatchObject({ ok: false });
  expect(fetch).not.toHaveBeenCalled();
  offer("1.0.0");
  for (const id of ["other-one", "../x", "__proto__"])
    expect(await addons.install(server, id)).toEqual({
      ok: false,
      error: desktopFailures.unknownAddon.message,
    });
  web.clear();
  expect(await addons.install(server, "counter")).toEqual({
    ok: false,
    error: desktopFailures.noCatalog.message,
  });
});
