import dns from "node:dns";
import { mkdtemp, readdir, readFile, rm, stat, writeFile } from "node:fs/promises";
import { createServer, type ServerResponse } from "node:http";
import { syncBuiltinESMExports } from "node:module";
import type { AddressInfo, LookupFunction } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { desktopFailures } from "../../../src/platform/desktopFailures.ts";
import { DiskFile, type Host, type HostWindow } from "../hostOperations.ts";
import { fetchImage, previewPicture } from "./fetchImage.ts";
import { ClosedAddress, lookupPublic } from "./lookupPublic.ts";
import { openFiles } from "./openFiles.ts";
import { openOutside } from "./openOutside.ts";

const folder = await mkdtemp(join(tmpdir(), "ruvel-files-"));
const system = {
  openAddress: vi.fn(async (_address: string) => {}),
  openFile: vi.fn(async (_path: string) => {}),
  showInFolder: vi.fn(async (_path: string) => {}),
  registerLinks: async () => {},
};
const host: Host = { folder, system, log: () => {} };
const window: HostWindow = {
  closed: new AbortController().signal,
  frontAt: 0,
  tell: () => {},
  server: async () => "https://notes.example",
};
const files = openFiles(host).connect(window);
const hash = "0a".repeat(32);

beforeEach(() => vi.clearAllMocks());
afterAll(() => rm(folder, { recursive: true }));

test("a chosen file is copied under its own name, and found by its id alone", async () => {
  const chosen = join(folder, "chosen");
  // Nobody may change it: the copy is the program's own all the same.
  await writeFile(chosen, "report", { mode: 0o444 });
  const { fileId = "", ...kept } = await files.keep("../Report: 1.pdf", new DiskFile(chosen));
  expect(kept).toEqual({ name: "../Report: 1.pdf", size: 6 });
  const { path } = await files.read(fileId);
  expect([path, await readFile(path, "utf8")]).toEqual([
    join(folder, "files", fileId, "Report 1.pdf"),
    "report",
  ]);
  expect((await stat(path)).mode & 0o777).toBe(0o600);
  expect(await files.open(fileId)).toEqual({ ok: true });
  expect(system.openFile).toHaveBeenCalledWith(path);
});

test("a cached file has one id, which outlasts new bytes and another start, and a second name", async () => {
  const first = await files.cache(hash, "Notes.PDF", Buffer.from("one"));
  const second = await openFiles(host).connect(window).cache(hash, "Renamed.pdf", Buffer.from("two"));
  expect(second).toEqual(first);
  for (const id of [first.fileId ?? "", `${hash}.pdf`])
    expect(await readFile((await files.read(id)).path, "utf8")).toBe("two");
  expect(await readdir(join(folder, "files", first.fileId ?? ""))).toEqual(["Renamed.pdf"]);
});

test.each(["run.sh", "setup.exe", "page.html", "drawing.svg", "macro.docm", "no ending"])(
  "%s is shown in its folder and not opened",
  async (name) => {
    const { fileId = "" } = await files.keep(name, Buffer.from("x"));
    expect(await files.open(fileId)).toEqual({ ok: true });
    expect(system.openFile).not.toHaveBeenCalled();
    expect(system.showInFolder).toHaveBeenCalledOnce();
  },
);

test.each([
  "../../etc/passwd",
  "/etc/passwd",
  `file_${"0".repeat(32)}`,
  hash.toUpperCase(),
  hash,
  "cached",
  "",
])("%j is no file of ours", async (id) => {
  const missing = { ok: false, error: desktopFailures.missingFile.message };
  await expect(files.read(id)).rejects.toThrow(missing.error);
  expect([await files.open(id), await files.reveal(id)]).toEqual([missing, missing]);
});

const png = Buffer.from("\x89PNG\r\n\x1a\nrest", "latin1");
const pages: Record<string, (response: ServerResponse) => void> = {
  "/a.png": (response) => response.end(png),
  "/a.svg": (response) => response.setHeader("Content-Type", "image/png").end("<svg/>"),
  "/page": (response) =>
    response
      .setHeader("Content-Type", "text/html")
      .end(`<meta content='/a.png?x=1&amp;y=2' property="og:image">`),
  "/there": (response) => response.writeHead(302, { Location: "/a.png" }).end(),
  "/round": (response) => response.writeHead(302, { Location: "/round" }).end(),
  "/inside": (response) => response.writeHead(302, { Location: "http://127.0.0.1/" }).end(),
  "/large": (response) => response.end(Buffer.alloc(10_000_001)),
};

let web: string;
beforeAll(async () => {
  const server = createServer((request, response) => {
    const page = pages[request.url?.split("?")[0] ?? ""];
    if (page) page(response);
    else response.writeHead(404).end();
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  web = `http://pictures.example:${(server.address() as AddressInfo).port}`;
  return () => server.close();
});
/** Finds every name on this computer. */
const here: LookupFunction = (_name, options, done) =>
  options.all ? done(null, [{ address: "127.0.0.1", family: 4 }]) : done(null, "127.0.0.1", 4);

test.each([
  ["/a.png", "dataUrl"],
  ["/page", "dataUrl"],
  ["/there", "dataUrl"],
  ["/a.svg", "it is no PNG, JPEG, WebP, or GIF image"],
  ["/round", "the address leads in circles"],
  ["/large", "the picture is larger than 10 MB"],
  ["/nothing", "the server answered 404"],
])("the picture behind %s: %s", async (path, result) => {
  const answer = await fetchImage(web + path, window.closed, here);
  expect(answer).toEqual(
    result === "dataUrl" ? { dataUrl: `data:image/png;base64,${png.toString("base64")}` } : { error: result },
  );
});

test("no picture comes from this computer or its network, whoever leads there", async () => {
  for (const address of [
    web.replace("pictures.example", "127.0.0.1"),
    "http://localhost/",
    "http://[::1]/",
    "file:///x",
  ])
    expect(await files.fetchImage(address)).toEqual({ error: expect.any(String) });
  expect(previewPicture(`<meta name="og:title" content="a"><meta property=og:image content=b.png>`)).toBe(
    "b.png",
  );
});

test("a name leads nowhere as soon as one of its addresses is private", () => {
  const found = ["93.184.215.14", "10.0.0.1"].map((address) => ({ address, family: 4 }));
  const lookup = vi.spyOn(dns, "lookup");
  lookup.mockImplementation(((_name, _options, done) => done(null, found)) as LookupFunction as never);
  syncBuiltinESMExports();
  onTestFinished(() => {
    lookup.mockRestore();
    syncBuiltinESMExports();
  });
  const done = vi.fn();
  lookupPublic("both.example", { all: true }, done);
  expect(done).toHaveBeenCalledWith(expect.any(ClosedAddress), "", 0);
});

test("a sign-in with Google begins only at the server on record, and ends with what the browser brings back", async () => {
  const outside = openOutside(host).connect(window);
  const start = "https://notes.example/api/auth/google/start?challenge=c";
  for (const address of [start.replace("notes", "other"), start.replace("start", "done"), "javascript:1"])
    expect(await outside.googleSignIn(address)).toEqual({ error: "failed" });
  expect(system.openAddress).not.toHaveBeenCalled();

  const given = outside.googleSignIn(start);
  const signIn = outside.googleSignIn(start);
  expect(await given).toEqual({ error: "cancelled" });
  await vi.waitFor(() => expect(system.openAddress).toHaveBeenCalled());
  const port = new URL(system.openAddress.mock.lastCall?.[0] ?? "").searchParams.get("port");
  onTestFinished(() => outside.googleSignInCancel());
  expect((await fetch(`http://127.0.0.1:${port}/favicon.ico`)).status).toBe(404);
  expect(await (await fetch(`http://127.0.0.1:${port}/?google=code-1`)).text()).toContain(
    "You can go back to Ruvel.",
  );
  expect(await signIn).toEqual({ code: "code-1" });
  await expect(fetch(`http://127.0.0.1:${port}/?google=code-2`)).rejects.toThrow();
  expect(await outside.openExternal("file:///etc/passwd")).toEqual({ ok: false });
});
