/*
 * Runs a real test server over a temporary data folder and asks it over HTTP which add-ons it
 * lists and which of their files it serves. One add-on is sound in two versions; each of the
 * others breaks one rule of the manifest check. The folders must be filled before the server
 * starts, because add-ons are read at the start and not again. Both tests share that server and
 * only read from it.
 */
import { createHash } from "node:crypto";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { startTestServer } from "../testing/serverFixture.ts";

const data = mkdtempSync(join(tmpdir(), "ruvel-registry-"));
let server: Awaited<ReturnType<typeof startTestServer>>;

/** Puts an add-on into the data folder; `change` spoils its manifest. */
function put(id: string, version: string, change: (manifest: Record<string, unknown>) => void = () => {}) {
  const folder = join(data, "addons", id, version);
  const code = `export default () => "${version}"`;
  const manifest = {
    id,
    version,
    name: id,
    description: "",
    author: "",
    engines: { addonApi: 1 },
    platforms: ["web"],
    main: "code/main.js",
    contributes: {},
    files: {
      "code/main.js": { sha256: createHash("sha256").update(code).digest("hex"), size: code.length },
    },
    size: { install: code.length, onDemand: 0 },
  };
  // Comes after the digest is taken and before the manifest is written, so the code on disk stays
  // sound and just the manifest is spoiled.
  change(manifest);
  mkdirSync(join(folder, dirname("code/main.js")), { recursive: true });
  writeFileSync(join(folder, "code/main.js"), code);
  // Lies beside the code but not in `files`: the add-on still passes, and asking for this file
  // must give 404.
  writeFileSync(join(folder, "code/secret.js"), "not named");
  writeFileSync(join(folder, "manifest.json"), JSON.stringify(manifest));
}

beforeAll(async () => {
  // As plain text 1.10.0 sorts before 1.9.0, so this pair shows that versions are compared as
  // numbers.
  put("counter", "1.9.0");
  put("counter", "1.10.0");
  // Two characters, where an id needs at least three.
  put("ab", "1.0.0");
  put("suffixed", "1.0.0-beta");
  put("elsewhere", "1.0.0", (manifest) => Object.assign(manifest, { id: "counter" }));
  put("unlisted", "1.0.0", (manifest) => Object.assign(manifest, { icon: "icon.svg" }));
  // The size stays right, so it is the digest that gives this one away.
  put("changed", "1.0.0", ({ files }) => {
    Object.assign((files as Record<string, object>)["code/main.js"] ?? {}, { sha256: "0".repeat(64) });
  });
  // Three folders up from the version is the data folder itself. The pattern for paths refuses the
  // name before any file is read.
  put("outside", "1.0.0", ({ files }) => {
    Object.assign(files as object, { "../../../ruvel.db": { sha256: "0".repeat(64), size: 1 } });
  });
  server = await startTestServer({ dataFolder: data });
});
afterAll(async () => {
  await server.close();
  rmSync(data, { recursive: true, force: true });
});

test("the registry offers the newest version of every add-on that is as its manifest says", async () => {
  const { body } = await server.nobody.get("/api/addons/registry");
  const { issuedAt, addons } = JSON.parse(body.body);
  expect(Number.isNaN(Date.parse(issuedAt))).toBe(false);
  expect(addons.map(({ id, version }: Record<string, string>) => `${id} ${version}`)).toEqual([
    "counter 1.10.0",
  ]);
});

test("files are served where the manifest names them, those of older versions too", async () => {
  const ask = (path: string) => fetch(`${server.url}/addons/${path}`);
  const answer = await ask("counter/1.9.0/code/main.js?v=123");
  expect(await answer.text()).toBe('export default () => "1.9.0"');
  expect(answer.headers.get("content-type")).toContain("text/javascript");
  expect(answer.headers.get("cache-control")).toContain("immutable");
  // The third path encodes its slashes because fetch would resolve a plain `../` before sending.
  // It points at a file that exists, yet no manifest has that name.
  for (const path of [
    "counter/1.10.0/code/secret.js",
    "counter/1.10.0/manifest.json",
    "counter/1.10.0/..%2F1.9.0%2Fcode%2Fmain.js",
    "changed/1.0.0/code/main.js",
    "counter/2.0.0/code/main.js",
  ])
    expect((await ask(path)).status, path).toBe(404);
});
