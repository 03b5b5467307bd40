/*
 * Runs the desktop program as a process of its own and steers its windows through the Chrome
 * DevTools protocol. Each test gets a fresh data folder, which stays while the program is ended
 * and started again, so what was kept can be read from disk and seen in the next window. The
 * program, its browser connection and the folder are shared by the helpers: start sets the first
 * two, end clears them. The tests cover quitting, sudden death, two windows at once and an AI app
 * that connects over MCP.
 */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import type { AddressInfo } from "node:net";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { Client } from "@modelcontextprotocol/sdk/client/index.js";
import { StreamableHTTPClientTransport } from "@modelcontextprotocol/sdk/client/streamableHttp.js";
import { type Browser, chromium } from "playwright-core";
import { afterEach, beforeEach, expect, inject, test } from "vitest";
import { Device, eventually, seededPerson, signIn } from "./people.ts";

/**
 * Made anew before each test, and handed to the program at every start, which is how a second
 * start finds the notes of the first.
 */
let folder: string;
let program: ChildProcess | null = null;
let browser: Browser | null = null;

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "ruvel-desktop-"));
});

afterEach(async () => {
  // Ending comes first, also after a failed test, because a living program could still write into
  // the folder being removed.
  await end("SIGKILL");
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
});

/**
 * Lets the system choose a port and gives it back at once. The port must be read before closing,
 * and it must be known before the program starts, since both the program and the browser
 * connection are told it.
 */
async function freePort(): Promise<number> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

/** Starts the program, and answers its first window. */
async function start(): Promise<Device> {
  const port = await freePort();
  const given = [String(port), "--data", folder, "--server", inject("serverUrl")];
  program = spawn(process.execPath, [join(import.meta.dirname, "desktopProgram.mjs"), ...given], {
    stdio: "inherit",
  });
  // Connecting fails until the program listens, and a connection may come before the first window.
  // Both count as no windows, so the attempt is repeated.
  await eventually(async () => {
    browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`).catch(() => null);
    return browser?.contexts()[0]?.pages().length ?? 0;
  }).toBeGreaterThan(0);
  return windowAt(0);
}

/**
 * Windows count from 0 in the order the browser lists them. A missing one throws here, which says
 * more than a failure at some later step.
 */
function windowAt(index: number): Device {
  const context = browser?.contexts()[0];
  const tab = context?.pages()[index];
  if (!context || !tab) throw new Error("There is no such window");
  return new Device(context, tab);
}

/** Ends the program as the terminal does, or as a power cut does. */
async function end(signal: "SIGINT" | "SIGKILL"): Promise<void> {
  // Nothing to do when the test has already ended the program, so the clean-up can call this
  // regardless.
  if (!program) return;
  // Listening starts before the signal, as the exit could otherwise be missed and the wait would
  // never finish.
  const ended = once(program, "exit");
  program.kill(signal);
  await ended;
  program = null;
  browser = null;
}

/** What stands in the file that people can look at and copy. */
async function storedNotes(): Promise<string> {
  // The owner's folder is told from others by having no hyphen in its name.
  const [owner = ""] = (await readdir(join(folder, "workspaces"))).filter((name) => !name.includes("-"));
  return readFile(join(folder, "workspaces", owner, "workspace.json"), "utf8");
}

const picture = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAoAAAAKCAIAAAACUFjqAAAAEklEQVR4nGNgaGDAg0alsUkDAHP/XwGP0iP6AAAAAElFTkSuQmCC",
  "base64",
);

test("what somebody writes and adds is there after the program has ended, or was killed", async () => {
  let device = await start();
  await signIn(device, seededPerson("Owner"));
  await device.newPage("Garden plan", "Beans and peas", "/image");
  await device.sees("Image");
  await device.press("Enter");
  const choosing = device.tab.waitForEvent("filechooser");
  await device.clicks(/Upload|Choose/);
  await (await choosing).setFiles({ name: "garden.png", mimeType: "image/png", buffer: picture });
  await device.tab.locator(".page-document img").waitFor();
  // From then on the notes only name it.
  await eventually(() => readdir(join(folder, "media")).catch(() => [])).not.toEqual([]);
  await device.writeAfter("Beans and peas");
  await device.write(", and the last words");
  // Ended right after typing, with no wait for a save: the program itself has to write the last
  // words before it exits.
  await end("SIGINT");
  const stored = await storedNotes();
  expect(stored).toContain("Beans and peas, and the last words");
  // Exactly one reference to the stored picture, and no copy of its bytes within the notes.
  expect(stored.match(/norvi-media:|data:image/g)).toEqual(["norvi-media:"]);

  device = await start();
  await eventually(() => device.title()).toBe("Garden plan");
  await device.sees("Beans and peas, and the last words");
  // A picture that can't be loaded has a natural width of 0, so 10 shows that its file was found
  // again.
  await eventually(() =>
    device.tab.locator(".page-document img").evaluate((image: HTMLImageElement) => image.naturalWidth),
  ).toBe(10);
  await device.newPage("Before the power cut", "Saved a second ago");
  const changes = async () => JSON.stringify(await readChanges());
  // A killed program can't write anything more. The words must therefore have reached the file of
  // changes before the kill, and the next start has to put them back from there.
  await eventually(changes).toContain("Saved a second ago");
  await end("SIGKILL");

  device = await start();
  await eventually(() => device.title()).toBe("Before the power cut");
  await device.sees("Saved a second ago");
  expect(device.crashes).toEqual([]);
}, 120_000);

/**
 * Names come relative to the folder, at any depth. A file may vanish between listing and reading,
 * and then counts as empty.
 */
async function readChanges(): Promise<string[]> {
  const files = await readdir(join(folder, "workspaces"), { recursive: true });
  const changes = files.filter((name) => name.endsWith("workspace.changes.json"));
  return Promise.all(
    changes.map((name) => readFile(join(folder, "workspaces", name), "utf8").catch(() => "")),
  );
}

test("two windows show each other's words and lose none, also when one closes right after typing", async () => {
  const one = await start();
  await signIn(one, seededPerson("Owner"));
  await one.newPage("Shared by two", "First line", "Second line");
  await one.press("Control+Shift+n");
  await eventually(() => browser?.contexts()[0]?.pages().length).toBe(2);
  const other = windowAt(1);
  // Both windows must show the same page before they write, or the second would have no line to
  // write after.
  await eventually(() => other.title()).toBe("Shared by two");
  await one.writeAfter("First line");
  await other.writeAfter("Second line");
  // Both type at the same time into different paragraphs, and either window must end up with both
  // additions.
  await Promise.all([one.write(" from the one"), other.write(" from the other")]);
  for (const window of [one, other])
    await eventually(() => window.blocks()).toEqual([
      "paragraph: First line from the one",
      "paragraph: Second line from the other",
    ]);
  const closed = other.tab.waitForEvent("close");
  await other.write(", closing");
  // Closes through the program's own interface directly after typing, with no pause in which the
  // words could have been seen to arrive.
  await other.tab.evaluate(() => window.norvi?.window?.close?.());
  await closed;
  await one.sees("Second line from the other, closing");
  await end("SIGINT");
  expect(await storedNotes()).toContain("Second line from the other, closing");
});

// Here the windows stand on different pages, so neither shows the other's words, and the whole
// program ends while both have just been written in. The file is checked first, then a new start,
// which must read both pages from it.
test("a program that is ended with two windows keeps the last words of both", async () => {
  const one = await start();
  await signIn(one, seededPerson("Owner"));
  await one.newPage("Left window", "First line");
  await one.press("Control+Shift+n");
  await eventually(() => browser?.contexts()[0]?.pages().length).toBe(2);
  const other = windowAt(1);
  await eventually(() => other.title()).toBe("Left window");
  await other.newPage("Right window", "Second line");
  await Promise.all([one.write(", last here"), other.write(", last there")]);
  await end("SIGINT");
  const stored = await storedNotes();
  expect(stored).toContain("First line, last here");
  expect(stored).toContain("Second line, last there");

  const again = await start();
  await again.openPage("Left window");
  await again.sees("First line, last here");
  await again.openPage("Right window");
  await again.sees("Second line, last there");
}, 120_000);

/** What the tools of this test answer. */
interface Answer {
  results: { id: string }[];
  databaseIds: { crops: string };
  rowIds: string[];
}

test("an AI app on this computer reads and writes the open notes, and is told what it may not do", async () => {
  const device = await start();
  await signIn(device, seededPerson("Owner"));
  await device.newPage("Garden plan", "Beans and peas");
  // Turning the connection on answers its address and a token, which the app has to send along
  // with its requests.
  const port = await device.tab.evaluate(() => window.norvi?.mcp?.setEnabled?.(true));
  const app = new Client({ name: "test", version: "1.0.0" });
  const headers = { Authorization: `Bearer ${port?.token}` };
  // The window answers as soon as the code of the agent has come.
  await eventually(() =>
    app
      .connect(new StreamableHTTPClientTransport(new URL(port?.url ?? ""), { requestInit: { headers } }))
      .then(() => "connected", String),
  ).toBe("connected");
  const { tools } = await app.listTools();
  expect(tools).toHaveLength(15);

  // A refused call doesn't throw: its answer is marked as an error and carries a list of texts.
  // That list is returned in place of the result, so a test can compare either.
  const call = async (name: string, args: Record<string, unknown>) => {
    const { structuredContent, isError, content } = await app.callTool({ name, arguments: args });
    return (isError ? content : structuredContent) as Answer;
  };
  const [{ id } = { id: "" }] = (await call("search", { query: "beans" })).results;
  expect(await call("fetch", { id })).toMatchObject({ title: "Garden plan", text: "Beans and peas" });

  await device.writeAfter("Beans and peas");
  // The person and the app change the same page at once. The words go into the first block and the
  // task becomes a block after it, with neither overwriting the other.
  await Promise.all([device.write(" and corn"), call("append_to_page", { id, markdown: "- [ ] Dig" })]);
  await eventually(() => device.blocks()).toEqual(["paragraph: Beans and peas and corn", "todo: Dig"]);

  // The key "crops" is the caller's own name for the new table; the answer gives the real id under
  // that same name.
  const { crops } = (
    await call("build_workspace", {
      title: "Harvest",
      parentPageId: id,
      databases: [
        {
          key: "crops",
          title: "Crops",
          properties: [
            { name: "Name", type: "text" },
            { name: "Kilos", type: "number" },
          ],
        },
      ],
    })
  ).databaseIds;
  const rows = [{ Name: "Beans", Kilos: "12 kg" }];
  const { rowIds } = await call("add_rows", { databaseId: crops, rows });
  // A row can be fetched like a page: its name is the title, and the metadata tells which table it
  // belongs to.
  expect(await call("fetch", { id: rowIds[0] })).toMatchObject({
    title: "Beans",
    metadata: { rowOf: crops },
  });
  // The app is told in words why a cover from a link is refused, so this compares the list of
  // texts and not a result.
  expect(await call("edit_page", { id, cover: "https://a.example/b.png" })).toMatchObject([
    { text: expect.stringContaining("Covers from links can't be set") },
  ]);
  await app.close();
  await device.sees("Harvest");
  expect(device.crashes).toEqual([]);
}, 120_000);
