import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import type { Page } from "playwright-core";
import { afterEach, beforeEach, expect, test } from "vitest";
import { startServerProgram } from "../server/testing/serverProgram.ts";
import { closeDevices, type Device, eventually, openDevice, seededPerson, signIn } from "./people.ts";

/* Ruvel without a connection. These tests have a server of their own, which they can end, and a website to change. */

let folder: string;
let web: string;
let url: string;
let program: ChildProcess;

async function startServer(port = "0"): Promise<void> {
  const settings = { RUVEL_WEB: web, RUVEL_TEST: "on", RUVEL_MAIL: "folder", RUVEL_PORT: port };
  ({ url, program } = await startServerProgram(join(folder, "data"), settings));
}

async function endServer(): Promise<void> {
  const ended = once(program, "exit");
  program.kill("SIGKILL");
  await ended;
}

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), "ruvel-offline-"));
  web = join(folder, "web");
  cpSync(resolve(process.env.E2E_WEB ?? "web"), web, { recursive: true });
  await startServer();
});

afterEach(async (task) => {
  await closeDevices(task);
  if (program.exitCode === null && program.signalCode === null) await endServer();
  rmSync(folder, { recursive: true, force: true });
});

/** Somebody with a page, as soon as the browser keeps the interface. */
async function openKept(): Promise<Device> {
  const device = await openDevice({ serviceWorkers: "allow" }, url);
  await signIn(device, seededPerson("Owner"));
  await device.newPage("On the train", "Without a connection");
  await isKept(device.tab);
  return device;
}

/** All files are fetched once more, which takes its time on a busy machine. */
const isKept = (tab: Page) =>
  expect
    .poll(
      () =>
        tab.evaluate(async () => {
          const { installing, waiting, active } = (await navigator.serviceWorker.getRegistration()) ?? {};
          return !installing && !waiting && active?.state;
        }),
      { timeout: 120_000 },
    )
    .toBe("activated");

const mainScript = (tab: Page) =>
  tab.locator('script[type="module"]').evaluate((script) => (script as HTMLScriptElement).src);

test("without a server the notes open at every address of the interface", { timeout: 240_000 }, async () => {
  const device = await openKept();
  // Some browsers end a navigation whose request, sent ahead, finds nobody.
  const preload = await device.tab.evaluate(async () =>
    (await navigator.serviceWorker.ready).navigationPreload.getState(),
  );
  expect(preload.enabled).toBe(false);
  // One that says nothing is not waited for.
  program.kill("SIGSTOP");
  await device.reload();
  await device.sees("Without a connection");
  program.kill("SIGCONT");

  await endServer();
  await device.reload();
  await device.writeAfter("Without a connection");
  await device.write(", and writing on");
  await device.press("Control+k");
  await device.tab.getByRole("dialog").waitFor();
  for (const path of ["/page/none", "/?ws=personal"]) {
    await device.tab.goto(url + path);
    await device.sees("On the train");
  }
  // Nothing else is answered in the server's place.
  for (const path of ["/api/config", "/s/site", "/terms"]) {
    await expect(device.tab.goto(url + path)).rejects.toThrow("ERR_CONNECTION_REFUSED");
  }
});

/** Builds the next version, as far as its first script has another name. */
function buildNewer(oldScript: string): void {
  const name = /index-[\w-]{8}/.exec(oldScript)?.[0] ?? "";
  const rename = (path: string) =>
    writeFileSync(join(web, path), readFileSync(join(web, path), "utf8").replaceAll(name, "index-newer000"));
  renameSync(join(web, `assets/${name}.js`), join(web, "assets/index-newer000.js"));
  for (const path of ["index.html", "worker.js"]) rename(path);
}

test("a new version is kept beside the old one, which older tabs still need", {
  timeout: 240_000,
}, async () => {
  const device = await openKept();
  const oldTab = device.tab;
  const old = await mainScript(oldTab);
  buildNewer(old);

  const newTab = await device.openTab(url);
  await device.sees("On the train");
  expect(await mainScript(newTab)).toContain("index-newer000");
  // Beside the debugger of these tests the old worker never rests, and the new one waits for that.
  await eventually(() =>
    newTab.evaluate(async () => (await navigator.serviceWorker.getRegistration())?.waiting?.state),
  ).toBe("installed");
  await endServer();
  const isReached = (script: string) => oldTab.evaluate(async (path) => (await fetch(path)).ok, script);
  expect(await isReached(old)).toBe(true);
  expect(await isReached(await mainScript(newTab))).toBe(true);
});

test("a page that something on the way answers with is never kept as a script", {
  timeout: 240_000,
}, async () => {
  const device = await openKept();
  const { port } = new URL(url);
  buildNewer(await mainScript(device.tab));
  await endServer();
  const page = "<h1>Sign in to this network</h1>";
  const inTheWay = createServer(({ url: path }, answer) => {
    const isWorker = path === "/worker.js";
    answer.setHeader("content-type", isWorker ? "text/javascript" : "text/html");
    answer.end(isWorker ? readFileSync(join(web, "worker.js")) : page);
  });
  await once(inTheWay.listen(Number(port), "127.0.0.1"), "listening");
  await device.tab.evaluate(async () => {
    const registration = (await navigator.serviceWorker.ready) as ServiceWorkerRegistration;
    const { installing } = await registration.update();
    while (installing?.state === "installing") {
      await new Promise((resolve) => installing.addEventListener("statechange", resolve, { once: true }));
    }
  });
  inTheWay.closeAllConnections();
  await once(inTheWay.close(), "close");
  await startServer(port);
  await device.reload();
  await device.sees("Without a connection");
  expect(await mainScript(device.tab)).toContain("index-newer000");

  // Older workers did keep it.
  await device.tab.evaluate(
    async ([script = "", text]) => {
      const [name = ""] = await caches.keys();
      await (await caches.open(name)).put(
        script,
        new Response(text, { headers: { "content-type": "text/html" } }),
      );
    },
    [await mainScript(device.tab), page],
  );
  await device.reload();
  await device.sees("Without a connection");
});

test.each(["a page that the browser gets and keeps under its name", "an answer that breaks off"])(
  "%s in place of a file does not leave Ruvel blank",
  async (fault) => {
    const start = readFileSync(join(web, "index.html"), "utf8");
    const files = Array.from(start.matchAll(/ (?:src|href)="(\/assets\/[^"]+)"/g), ([, path]) => path);
    expect(files.length).toBeGreaterThan(2);
    const failing = new Set(files);
    const onTheWay = createServer(async ({ url: path = "" }, answer) => {
      // Each comes right when it is asked for again.
      const isFailing = failing.delete(path);
      if (isFailing && fault.startsWith("a page")) {
        answer.setHeader("cache-control", "max-age=86400");
        answer.setHeader("content-type", "text/html").end("<h1>Sign in to this network</h1>");
        return;
      }
      const { headers, body } = await fetch(url + path);
      for (const name of ["content-type", "cache-control"]) answer.setHeader(name, headers.get(name) ?? "");
      const content = Buffer.from(await new Response(body).arrayBuffer());
      if (!isFailing) return void answer.end(content);
      answer.setHeader("content-length", content.length);
      answer.write(content.subarray(0, content.length / 2), () => answer.destroy());
    });
    await once(onTheWay.listen(0, "127.0.0.1"), "listening");
    const { port } = onTheWay.address() as AddressInfo;
    const device = await openDevice({}, `http://127.0.0.1:${port}`);
    await device.tab.getByRole("button").first().waitFor();
    expect(failing.size).toBe(0);

    // Another day in the same tab.
    for (const path of files) failing.add(path);
    const browser = await device.context.newCDPSession(device.tab);
    await browser.send("Network.clearBrowserCache");
    await device.tab.clock.setSystemTime(Date.now() + 86_400_000);
    await device.tab.goto(`http://127.0.0.1:${port}`);
    await device.tab.getByRole("button").first().waitFor();
    expect(failing.size).toBe(0);
    onTheWay.closeAllConnections();
    await once(onTheWay.close(), "close");
  },
);
