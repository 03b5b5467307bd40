/*
 * Runs the program from its arguments to its end. It first takes the data folder, so that one
 * program at a time works there, then reads the settings, starts the browser and perhaps a server,
 * opens the rooms and joins them all in the windows. Links from other starts can arrive at any
 * moment: they wait in a list until the windows exist, and are refused once the end has begun. The
 * end comes with the last window or the browser, and gives the folder free after both rooms and
 * browser are done.
 */
import { mkdirSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join, resolve } from "node:path";
import { interfaceFiles, origin } from "./chromium/interfaceFiles.ts";
import { startChromium } from "./chromium/startChromium.ts";
import { Windows } from "./chromium/windows.ts";
import { dataFolder } from "./dataFolder.ts";
import { becomeOnlyProgram } from "./onlyProgram.ts";
import type { Host, HostOperations, HostRooms } from "./operations/hostOperations.ts";
import { openRooms } from "./operations/openRooms.ts";
import { type OutsideLink, readOutsideLink } from "./outsideLinks.ts";
import { ownServerAddress, startOwnServer } from "./ownServer.ts";
import { readArguments } from "./programArguments.ts";
import { SettingsFile } from "./programSettings.ts";
import { systemPrograms } from "./system.ts";

/**
 * These paths are used after the program has changed into the data folder, so a relative one would
 * count from there.
 */
export interface ProgramPlaces {
  /** The repository, with the server that comes with it. */
  root: string;
  web: string;
  /** The built script for the pages. */
  pageScript: string;
  chromium: string;
  /** For tests, which look into the pages. */
  chromiumArguments?: readonly string[];
}

/**
 * "ar-EG" gives "ar"; a longer language code such as "arn" does not match.
 */
const systemLanguage = () => (/^ar\b/.test(Intl.DateTimeFormat().resolvedOptions().locale) ? "ar" : "en");

const logFailure: Host["log"] = (attempt, error) =>
  console.error(`${attempt}: ${error instanceof Error ? error.message : "failed"}`);

/** A file that one of the rooms offers to the interface's pages. */
async function offeredFile(rooms: HostRooms, path: string) {
  // The first room that has the file wins; rooms that offer no files are passed over.
  for (const room of Object.values(rooms)) {
    const file = await room.fileAt?.(path);
    if (file) return file;
  }
  return null;
}

/**
 * Without a link, the front window comes forward, or a new one opens when there is none.
 */
function follow(windows: Windows, link: OutsideLink | null): Promise<void> {
  if (link?.kind === "page") return windows.tellFront("openPage", link.pageId, link.ws);
  if (link?.kind === "shared") return windows.tellFront("openShared", link.token);
  if (link?.kind === "template") return windows.tellFront("openTemplate", link.id);
  return windows.tellFront();
}

const unwritable = new Set(["EROFS", "EACCES", "EPERM"]);

/** Makes this the one program of a data folder, as `becomeOnlyProgram` does. */
async function takeFolder(folder: string, link: string, takeLink: (link: string) => boolean) {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    process.chdir(folder);
    return await becomeOnlyProgram(folder, link, takeLink);
  } catch (cause) {
    // Other failures, and those without a code, pass on unchanged.
    if (!unwritable.has((cause as NodeJS.ErrnoException).code ?? "")) throw cause;
    throw new Error(`Ruvel cannot write in ${folder}. Choose another folder with --data.`, { cause });
  }
}

/** Runs the desktop program until its last window is closed. */
export async function runDesktop(given: string[], places: ProgramPlaces): Promise<void> {
  const options = readArguments(given);
  // A relative choice is resolved here, before `takeFolder` changes the working directory.
  const folder = dataFolder(options.data);

  let windows: Windows | undefined;
  let isEnding = false;
  const later: string[] = [];
  // An empty link asks for just a new window.
  const openLater = (link: string) => {
    if (!windows) later.push(link);
    else if (link) follow(windows, readOutsideLink(link)).catch((error) => logFailure("a link", error));
    else windows.open().catch((error) => logFailure("a new window", error));
    return true;
  };
  const socket = await takeFolder(folder, options.link, (link) => !isEnding && openLater(link));
  if (!socket) return;

  const file = await SettingsFile.open(folder);
  const { language = systemLanguage(), server } = file.settings;
  // A stored server that is null or not set counts as the own one; a server given as an option
  // rules it out.
  const usesOwnServer = !options.server && (server ?? ownServerAddress) === ownServerAddress;
  // Not awaited yet, so that the browser starts meanwhile.
  const ownServer = usesOwnServer ? startOwnServer(places.root) : Promise.resolve(null);

  const chromium = startChromium({
    program: places.chromium,
    profile: join(folder, "browser"),
    isHeadless: options.isHeadless,
    moreArguments: places.chromiumArguments,
  });
  const host: Host = { folder, system: systemPrograms, log: logFailure };
  const rooms = await openRooms(host);
  windows = new Windows({
    chromium,
    host,
    rooms,
    pageScript: await readFile(places.pageScript, "utf8"),
    page: {
      origin,
      rooms: Object.keys(rooms) as (keyof HostOperations)[],
      language: options.language ?? language,
      server: { address: options.server ?? ownServerAddress, always: options.server !== undefined },
    },
    answer: interfaceFiles(resolve(places.web), (path) => offeredFile(rooms, path)),
    onStart: (news) => file.change(news).catch((error) => logFailure("settings", error)),
  });
  // A program that is only tried, in a folder of its own, does not take the links of the other.
  if (options.data === undefined && !options.isHeadless)
    systemPrograms
      .registerLinks(process.execPath, [join(places.root, "scripts/desktop.mjs")])
      .catch((error) => logFailure("links from other programs", error));
  // Set before any window opens, or the closing of the last could be missed.
  const isOver = new Promise<void>((end) => {
    if (windows) windows.onEmpty = end;
  });
  // If somebody stays in a window, the closing stops there and the program runs on, since these
  // handlers replace the default end by a signal.
  const closeAll = () => void windows?.closeAll();
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.on(signal, closeAll);

  await windows.start().catch(async () => {
    throw new Error(`Chromium did not start. It said:\n${await chromium.lastMessages()}`);
  });
  // Only somebody who never signed in needs the server for the first words.
  if (server === undefined) await ownServer;
  const link = readOutsideLink(options.link);
  // No window is open yet, so the page can stand in the address of the first; other links reach it
  // as an event.
  if (link?.kind === "page") await windows.open(link.pageId, link.ws);
  else await follow(windows, link);
  // `windows` is set by now, so these are opened instead of being queued again.
  for (const missed of later.splice(0)) openLater(missed);

  // The browser can also end by itself, and then `onEmpty` may never be called.
  await Promise.race([isOver, chromium.ended]);
  isEnding = true;
  await Promise.all(Object.values(rooms).map((room) => room.end?.()));
  // Rejects when the browser has already ended, which is just as good here.
  await chromium.pipe.send("Browser.close").catch(() => {});
  await chromium.ended;
  // Only now may another start take the folder.
  socket.close();
  (await ownServer)?.kill();
}
