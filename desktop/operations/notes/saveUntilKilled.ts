import { rm } from "node:fs/promises";
import { join } from "node:path";
import { changesSince } from "../../../src/model/merge/patchBeside.ts";
import type { Host, HostWindow } from "../hostOperations.ts";
import { openNotes } from "./openNotes.ts";

/* A program of its own for `kills.test.ts`: it saves and saves, and names each save that it was told is safe. */

const [folder = "", start = "0"] = process.argv.slice(2);
/** Long enough to be killed in the middle of writing it. */
const text = "Some words that stay. ".repeat(60_000);
const valueAt = (number: number) => ({ first: number, text, last: number });
const system = { showInFolder: async () => {} } as Partial<Host["system"]>;

const room = await openNotes({ folder, system, log: console.error } as Host);
const window = { closed: new AbortController().signal, tell: () => {} } as Partial<HostWindow>;
const notes = room.connect(window as HostWindow);
// So that a kill can also come while the copy of the day is being made.
await rm(join(folder, "workspaces/ann", `${new Date().toLocaleDateString("sv")}.json`), { force: true });

let { trail } = await notes.load("ann", []);
let whole: { save: string; value: unknown } | null = null;
for (let number = Number(start) + 1; ; number++) {
  const [save, value] = [`save_${number}`, valueAt(number)];
  const next = [save, ...trail].slice(0, 5);
  const changes = whole && changesSince(whole, save, value);
  const isStored = changes !== null && number % 4 > 0 && (await notes.saveChanges("ann", changes, next));
  if (!isStored) {
    if (!(await notes.save("ann", Buffer.from(JSON.stringify(value)), next))) throw new Error("Not stored");
    whole = { save, value };
  }
  trail = next;
  process.send?.(number);
  // Lets the whole take up what changed.
  if (number % 4 === 2) await notes.reveal("ann");
}
