/*
 * Kills a saving program at random moments, four times over on the same folder, and checks what is
 * left on the disk. `saveAndKill` gives the last save that was reported, `storedIn` opens the
 * notes as a new start would, and the next round goes on from what was found there.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { watch } from "node:fs";
import { mkdtemp, readdir, readFile, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { withChanges } from "../../../src/model/merge/patchBeside.ts";
import type { Host, HostWindow } from "../hostOperations.ts";
import { openNotes } from "./openNotes.ts";

/** Saves until it is killed while it writes a file; answers the last save that was said to be safe. */
async function saveAndKill(folder: string, start: number): Promise<number> {
  const program = fork(join(import.meta.dirname, "saveUntilKilled.ts"), [folder, String(start)], {
    execArgv: ["--import", "tsx"],
  });
  onTestFinished(() => void program.kill("SIGKILL"));
  let safe = start;
  // Between 1 and 4 saves are reported before the killing begins.
  const mostSaves = 1 + Math.floor(Math.random() * 4);
  await new Promise<void>((resolve, reject) => {
    program.on("message", (number) => {
      safe = Number(number);
      if (safe === start + mostSaves) resolve();
    });
    // Once the promise is resolved this reject does nothing, so the kill below is no failure.
    program.once("exit", () => reject(new Error("It ended by itself")));
  });
  const writing = watch(join(folder, "workspaces/ann"));
  // Waits for 1 to 6 changes in the folder, so the kill falls at different steps of a save.
  for (let touches = Math.floor(Math.random() * 6); touches >= 0; touches--) await once(writing, "change");
  program.kill("SIGKILL");
  writing.close();
  // The folder may only be read once nobody writes to it any more.
  await once(program, "close");
  return safe;
}

async function storedIn(folder: string): Promise<{ first: number; last: number }> {
  const room = await openNotes({ folder, log: console.error } as Partial<Host> as Host);
  const window: Partial<HostWindow> = { closed: new AbortController().signal, tell: () => {} };
  const { whole, changes, trail } = await room.connect(window as HostWindow).load("ann", []);
  // Without a whole the path is empty and the reading fails, which fails the test.
  const value = JSON.parse(await readFile(whole?.path ?? "", "utf8"));
  return withChanges(value, trail[0], changes) as { first: number; last: number };
}

test("whenever the program is killed, everything that was said to be safe is there, and every file is whole", async () => {
  const folder = await mkdtemp(join(tmpdir(), "ruvel-kills-"));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  let last = 0;
  for (let kills = 0; kills < 4; kills++) {
    const safe = await saveAndKill(folder, last);
    const stored = await storedIn(folder);
    // It may be more: a save can be on the disk before its message got out.
    expect(stored.first).toBeGreaterThanOrEqual(safe);
    expect(stored.last).toBe(stored.first);
    const files = await readdir(join(folder, "workspaces/ann"));
    for (const name of files) JSON.parse(await readFile(join(folder, "workspaces/ann", name), "utf8"));
    // Opening the notes in `storedIn` has already removed unfinished files, so only the whole, its
    // changes and daily copies may remain.
    expect(files.filter((name) => !/^(workspace(\.changes)?|\d{4}-\d\d-\d\d)\.json$/.test(name))).toEqual([]);
    last = stored.first;
  }
}, 60_000);
