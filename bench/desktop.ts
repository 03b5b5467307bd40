/*
 * Starts the desktop program as a process of its own and drives its window through the browser's
 * debugging port. A first run only signs in and leaves its state in a temporary folder; then 5,000
 * pages are written there and a second run is measured. In that run one window after the other is
 * timed: the start, typing, a second window, and its closing with everything to be saved.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { type Browser, chromium, type Page as Tab } from "playwright-core";
import { page, paragraph, workspace } from "../src/model/workspaceFixture.ts";
import { withServer } from "./measuredServer.ts";
import { atMost, type Measurement } from "./measurement.ts";
import { blockSelector, sentence, shortPage, typingTimes, withoutScreenClock } from "./openWorkspace.ts";

const pageCount = 5000;
const link = "norvi://page/short?ws=personal";

function fiveThousandPages() {
  // With the short page these make 5,000. Every tenth page stands at the top and holds the nine
  // after it: page_37 lies in page_30, and page_30 in none.
  const pages = Array.from({ length: pageCount - 1 }, (_, index) => {
    const blocks = Array.from({ length: 20 }, (_, line) => paragraph(`block_${index}_${line}`, sentence));
    return page(`page_${index}`, blocks, { parentId: index % 10 ? `page_${index - (index % 10)}` : null });
  });
  return workspace([shortPage, ...pages]);
}

async function freePort(): Promise<number> {
  // Port 0 lets the system choose a free one. The number has to be read before the server closes,
  // and the port is free again for the program to take.
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { port } = server.address() as AddressInfo;
  server.close();
  return port;
}

async function connect(port: number): Promise<Browser> {
  // Tries again every 20 ms until the program listens, without a limit: if it never does, this
  // waits forever.
  for (;;) {
    try {
      return await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    } catch {
      await new Promise((done) => setTimeout(done, 20));
    }
  }
}

/** After each few letters a pause in which saving begins, so that the next ones meet it. */
const withSaves = (key: number) => (key % 6 === 5 ? 455 : 30);

interface Program {
  browser: Browser;
  tab: Tab;
  /** When it was started, in ms. */
  begun: number;
  end(): Promise<void>;
}

/** Runs the program on a folder of its own; its window shows nothing yet. */
async function startProgram(folder: string, server: string): Promise<Program> {
  const port = await freePort();
  // Taken before the process is spawned, so launching it counts in the start.
  const begun = Date.now();
  const script = resolve(import.meta.dirname, "../e2e/desktopProgram.mjs");
  const given = [script, String(port), "--data", folder, "--server", server, link];
  const program = spawn(process.execPath, given, {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, E2E_CHROMIUM_ARGUMENTS: withoutScreenClock.join(" ") },
  });
  const browser = await connect(port);
  const [context] = browser.contexts();
  if (!context) throw new Error("The browser shows nothing");
  // The window may already be there or still to come; an event that has passed would not be seen
  // again.
  const tab = context.pages()[0] ?? (await context.waitForEvent("page"));
  const end = async () => {
    // Listens before the signal is sent, so that a quick exit is not missed.
    const ended = once(program, "exit");
    program.kill("SIGINT");
    await ended;
  };
  return { browser, tab, begun, end };
}

const words = (tab: Tab) => tab.locator(blockSelector("first")).waitFor();

/** Measures the desktop program with 5,000 pages on the disk. */
export async function benchDesktop(): Promise<Measurement[]> {
  const folder = mkdtempSync(join(tmpdir(), "ruvel-bench-desktop-"));
  const notes = join(folder, "workspaces/usr_owner");
  try {
    return await withServer([], async (url, token) => {
      const first = await startProgram(folder, url);
      await first.tab.waitForFunction("window.norvi");
      // The token is read from the page's storage after the reload, and stays in the folder for
      // the second run.
      await first.tab.evaluate((value) => localStorage.setItem("norvi-token", value), token);
      await first.tab.reload();
      await first.tab.locator(".page-document").waitFor();
      // The program has ended before the notes are written, so it cannot save over them, and the
      // next start has to read them from the disk.
      await first.end();
      mkdirSync(notes, { recursive: true });
      writeFileSync(join(notes, "workspace.json"), JSON.stringify(fiveThousandPages()));

      const { browser, tab, begun, end } = await startProgram(folder, url);
      await words(tab);
      const start = Date.now() - begun;
      // The rest of the interface is fetched once the first screen stands.
      await tab.waitForTimeout(5000);

      await tab.locator(blockSelector("first")).locator("[data-editable]").click();
      // Keys 0 to 4 of each six are followed by 30 ms and key 5 by 455 ms.
      const typing = await typingTimes(tab, ["a"], withSaves);

      // Waiting begins before the window is asked for, as its event could otherwise come too
      // early. The same holds for the close event below.
      const opened = browser.contexts()[0]?.waitForEvent("page");
      const asked = Date.now();
      await tab.evaluate(() => window.norvi?.window?.open?.("short", "personal"));
      const other = (await opened) as Tab;
      await words(other);
      const newWindow = Date.now() - asked;

      // As if nothing of it had been saved yet.
      await other.evaluate(async () => {
        // The notes are loaded before the clock starts, so only saving and closing are timed. They
        // are saved under another user's name, apart from those that the program itself uses.
        const { whole } = (await window.norvi?.loadWorkspace?.("usr_owner")) ?? {};
        window.addEventListener("beforeunload", () =>
          window.norvi?.saveWorkspaceNow?.("usr_other", whole, ["a"]),
        );
      });
      const closed = other.waitForEvent("close");
      const closing = Date.now();
      await other.evaluate(() => window.norvi?.window?.close?.());
      await closed;
      const close = Date.now() - closing;
      await end();
      return [
        atMost("desktop: start until words are on the screen", start, 1500, "ms"),
        atMost("desktop: “New window” until words are on the screen", newWindow, 1000, "ms"),
        atMost("desktop: a letter while everything is saved (95 of 100)", typing.slow, 16, "ms"),
        atMost("desktop: a window closes with all of it unsaved", close, 1000, "ms"),
      ];
    });
  } finally {
    // Runs after a failure too. The retries help where a file is still held for a moment after the
    // program has ended.
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
