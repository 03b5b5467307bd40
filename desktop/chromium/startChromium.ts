import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdirSync, openSync, writeFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { Pipe } from "./pipe.ts";

/** What a browser offers by itself, and what has no place in a window of notes. */
const firstPreferences = {
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  translate: { enabled: false },
  browser: { check_default_browser: false },
};

/** Windows that nobody sees have the address bar of a browser; its two menus are pages of their own. */
const withoutScreen = ["--headless=new", "--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup"];

export interface Chromium {
  readonly pipe: Pipe;
  /** Opens an application window. */
  openWindow(address: string): Promise<void>;
  /** Resolves when the browser has ended, for whatever reason. */
  readonly ended: Promise<void>;
  /** The end of what it wrote for the terminal. */
  lastMessages(): Promise<string>;
}

export interface ChromiumSettings {
  program: string;
  /** Where the browser keeps what belongs to it, sign-ins and settings of the interface among them. */
  profile: string;
  isHeadless: boolean;
  /** For tests, which look into the pages. */
  moreArguments?: readonly string[];
}

/** Starts the browser without a window. It ends with this program, since the pipe then closes. */
export function startChromium({
  program,
  profile,
  isHeadless,
  moreArguments = [],
}: ChromiumSettings): Chromium {
  const preferences = join(profile, "Default/Preferences");
  if (!existsSync(preferences)) {
    mkdirSync(join(profile, "Default"), { recursive: true, mode: 0o700 });
    writeFileSync(preferences, JSON.stringify(firstPreferences), { mode: 0o600 });
  }
  const messages = join(profile, "messages.log");
  const isRoot = process.getuid?.() === 0;
  const common = [
    `--user-data-dir=${profile}`,
    // The browser's own walls need an ordinary account; without the second it warns of the first in every window.
    ...(isRoot ? ["--no-sandbox", "--test-type"] : []),
  ];
  const child = spawn(
    program,
    [
      ...common,
      "--remote-debugging-pipe",
      "--no-startup-window",
      "--no-first-run",
      "--no-default-browser-check",
      // After a power cut the notes are whole; the browser's offer to bring pages back would only worry people.
      "--hide-crash-restore-bubble",
      // On Linux the sound of a call is offered only so, when its screen is shared with the notes.
      "--enable-features=PulseaudioLoopbackForScreenShare",
      ...(isHeadless ? withoutScreen : []),
      ...moreArguments,
    ],
    // In a group of its own, or Ctrl+C in the terminal would end it before the last save.
    {
      stdio: ["ignore", "ignore", openSync(messages, "w", 0o600), "pipe", "pipe"],
      detached: true,
    },
  );
  const pipe = new Pipe(child.stdio[3] as Writable, child.stdio[4] as Readable);
  return {
    pipe,
    openWindow: async (address) => {
      // A second process hands the address to the running one, and ends.
      if (isHeadless) await pipe.send("Target.createTarget", { url: address });
      else
        await finished(spawn(program, [...common, `--app=${address}`], { stdio: "ignore", detached: true }));
    },
    ended: finished(child),
    lastMessages: async () => (await readFile(messages, "utf8")).trim().split("\n").slice(-5).join("\n"),
  };
}

function finished(child: ChildProcess): Promise<void> {
  return new Promise((resolve, reject) => {
    child.once("error", reject);
    child.once("exit", () => resolve());
  });
}
