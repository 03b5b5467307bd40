import type { BrowserContext, Page as Tab } from "playwright-core";
import { TestClient } from "../server/testing/serverFixture.ts";
import type { Change } from "../src/api/contract/records.ts";
import { DocumentSeals } from "../src/cloud/sync/documentSeals.ts";
import { ServerCopy } from "../src/cloud/sync/serverCopy.ts";
import { createVault } from "../src/cloud/vault/vault.ts";
import type { Workspace } from "../src/model/records.ts";
import { answerTime } from "./yearsBrowser.ts";

const notesPassword = "only-one-person-knows-this";
/** The server takes no longer requests. */
const documentsAtOnce = 500;

/** Puts private notes into somebody's encrypted copy on the server, as a device of theirs would have done. */
export async function sealNotes(url: string, token: string, notes: Workspace): Promise<void> {
  const person = new TestClient(url, token);
  const { key, proof, backupProof, record } = await createVault(notesPassword);
  await person.post("/api/notes-lock", { password: proof, newBackupCode: backupProof, vault: record });
  const { team } = (await person.post("/api/teams", { name: "Notes", kind: "personal" })).body;
  const copy = new ServerCopy();
  const seals = new DocumentSeals(team.id, key, copy, async () => true);
  const changes: Change[] = [];
  for (const change of copy.changes(notes)) changes.push(await seals.seal(change));
  while (changes.length > 0) {
    const part = { connectionId: null, changes: changes.splice(0, documentsAtOnce) };
    const { status } = await person.post(`/api/teams/${team.id}/sync`, part);
    if (status !== 200) throw new Error(`The server answered ${status} to sealed notes`);
  }
}

const fillInPassword = (tab: Tab) => tab.getByRole("textbox", { name: "Notes password" }).fill(notesPassword);

/** Every tab asks for the notes password once. */
export async function unlockNotes(tab: Tab): Promise<void> {
  await fillInPassword(tab);
  await tab.keyboard.press("Enter");
  await tab.getByRole("dialog").waitFor({ state: "hidden", timeout: 120_000 });
}

/** Whether the device has stored the notes, and what it knows of their copy on the server. */
const isAllStored = (tab: Tab): Promise<boolean> =>
  tab.evaluate(async () => {
    const opening = indexedDB.open("norvi");
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const counting = opening.result.transaction("kv").objectStore("kv").count("norvi-save:usr_owner-cloud");
    await new Promise((resolve) => {
      counting.onsuccess = resolve;
    });
    opening.result.close();
    return counting.result > 0;
  });

/** Opens private notes on a device where nobody was before; answers how long it took until all were there. */
export async function bringNotes(context: BrowserContext, url: string): Promise<number> {
  const tab = await context.newPage();
  await tab.goto(`${url}/?ws=personal`);
  await fillInPassword(tab);
  const time = await answerTime(tab, '[data-page-id="page_0"]', () => tab.keyboard.press("Enter"));
  while (!(await isAllStored(tab))) await tab.waitForTimeout(500);
  await tab.close();
  return time;
}
