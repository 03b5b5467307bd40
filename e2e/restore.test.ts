/*
 * Runs one long story against real server processes: a server works on a data folder, a copy of
 * that folder is made halfway, the process is killed, and a second one starts from the copy with
 * --restored. What each device did before or after the copy decides what it must see afterwards,
 * so the place of the backUp call among the steps is what the test rests on. The browsers stay
 * open across the change and have to reach the second server at the address of the first. The
 * processes gather in a shared list and are killed after the test, together with the folder they
 * wrote to.
 */
import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { cpSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import Sqlite from "better-sqlite3";
import { afterEach, expect, test } from "vitest";
import { TestClient } from "../server/testing/serverFixture.ts";
import { startServerProgram } from "../server/testing/serverProgram.ts";
import {
  closeDevices,
  type Device,
  eventually,
  newPerson,
  openDevice,
  type Person,
  seededPerson,
  signIn,
} from "./people.ts";

const folder = mkdtempSync(join(tmpdir(), "ruvel-restore-"));
const programs: ChildProcess[] = [];
afterEach(closeDevices);
afterEach(() => {
  // splice(0) empties the list while handing over its entries, so a program is not killed again by
  // a later run of this hook.
  for (const program of programs.splice(0)) program.kill("SIGKILL");
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Port "0" lets the system pick a free one, which the test then reads from the returned url. The
 * second start passes that same port, because the open tabs and what their browsers stored belong
 * to that origin.
 */
async function start(dataFolder: string, port = "0", options: string[] = []) {
  const settings = {
    RUVEL_WEB: resolve(process.env.E2E_WEB ?? "web"),
    RUVEL_TEST: "on",
    RUVEL_MAIL: "",
    RUVEL_PORT: port,
  };
  const started = await startServerProgram(join(folder, dataFolder), settings, { options });
  programs.push(started.program);
  return started;
}

/** What the script in the README puts into its archive. */
function backUp(from: string, to: string): void {
  // Leaves out the database with its side files, such as ruvel.sqlite and ruvel.sqlite-wal, and
  // the folders tmp and reserve with all they hold.
  const left = /ruvel\.\w+(-\w+)?$|\/tmp$|\/reserve$/;
  cpSync(join(folder, from), join(folder, to), { recursive: true, filter: (path) => !left.test(path) });
  const db = new Sqlite(join(folder, from, "ruvel.sqlite"));
  // The server still has the database open, so it is copied through SQLite, which also takes in
  // commits that are still in the -wal file. VACUUM INTO refuses a target that already has
  // content, hence the filter above.
  db.prepare("VACUUM INTO ?").run(join(folder, to, "ruvel.sqlite"));
  db.close();
}

const makeAccount = async (device: Device, { name, email, password }: Person) => {
  await device.fills("Your name", name);
  await device.fills("Email", email);
  await device.fills("Password", password);
  await device.clicks("Create account");
  await device.tab.locator(".app-shell").waitFor();
};

test("whoever began after the backup keeps their notes, and whoever was removed before it stays out", {
  timeout: 120_000,
}, async () => {
  const { url, program } = await start("data");
  // Signs in over the API without a browser. The owner's token dates from before the backup, so
  // the same client goes on asking the restored server.
  const as = async (name: Parameters<typeof seededPerson>[0]) => {
    const { email, password } = seededPerson(name);
    const { body } = await new TestClient(url).post("/api/auth/login", { email, password });
    return Object.assign(new TestClient(url, body.token), { userId: body.user.id as string });
  };
  const openSeeded = async (name: Parameters<typeof seededPerson>[0], workspace: string) => {
    const device = await openDevice({}, url);
    await signIn(device, seededPerson(name));
    await device.chooseWorkspace(workspace);
    return device;
  };
  const owner = await as("Owner");
  const [seedTeam] = (await owner.get("/api/auth/me")).body.teams;

  const removed = await openSeeded("Viewer", "Seed team");
  // Offline before the removal, so this device can't hear of it until the restored server tells it
  // at the end.
  await removed.context.setOffline(true);
  const founder = await openSeeded("Owner", "Seed team");
  const painter = await openSeeded("Admin", "Seed team");
  await owner.delete(`/api/teams/${seedTeam.id}/members/${(await as("Viewer")).userId}`);
  // The copy knows of the removal above and of nothing that follows: the Choir workspace, the
  // picture, the guest's membership and the new account.
  backUp("data", "backup");

  await owner.post("/api/teams", { name: "Choir", kind: "team" });
  await founder.reload();
  await founder.chooseWorkspace("Choir");
  await founder.newPage("Songs", "A round for three");
  await painter.newPage("Poster", "");
  await painter.tab.evaluate(async () => {
    const canvas = new OffscreenCanvas(40, 40);
    canvas.getContext("2d")?.fillRect(0, 0, 20, 20);
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File([await canvas.convertToBlob()], "poster.png", { type: "image/png" }));
    const paste = new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true });
    document.activeElement?.dispatchEvent(paste);
  });
  const storedBytes = async () => (await owner.get(`/api/teams/${seedTeam.id}/storage`)).body.used as number;
  // The picture has reached the first server, whose files are not copied again.
  await eventually(storedBytes).not.toBe(0);
  const invited = { email: seededPerson("Guest").email, role: "member" };
  const { link } = (await owner.post(`/api/teams/${seedTeam.id}/invites`, invited)).body;
  await (await as("Guest")).post(`/api/invites/${new URL(link).searchParams.get("invite")}/accept`);
  const joined = await openSeeded("Guest", "Seed team");
  await joined.newPage("Minutes", "All were there");
  const person = newPerson("Nour");
  const newcomer = await openDevice({}, url);
  await makeAccount(newcomer, person);
  await newcomer.newPage("Diary", "My first day");
  await newcomer.press("Control+s");
  await newcomer.sees("Saved");
  await newcomer.tab.goto("about:blank");

  // Listening starts before the kill, so the exit can't be missed. The port is free for the next
  // server once the process has ended.
  const ended = once(program, "exit");
  program.kill("SIGKILL");
  await ended;
  // No server runs at this moment, so " voices" exists on this device alone and must still be in
  // the text checked below.
  await founder.writeAfter("A round for three");
  await founder.write(" voices");
  await start("backup", new URL(url).port, ["--restored"]);

  for (const [device, workspace, title, text] of [
    [founder, "Choir", "Songs", "A round for three voices"],
    [joined, "Seed team", "Minutes", "All were there"],
  ] as const) {
    await device.sees("The server was restored from a backup");
    await device.clicks("Close");
    await device.reload();
    // The backup doesn't know of this sign-in either.
    if (device === joined) await signIn(device, seededPerson("Guest"));
    await device.chooseWorkspace(workspace);
    await device.openPage(title);
    await eventually(() => device.blocks()).toEqual([`paragraph: ${text}`]);
  }

  // Only this device still has the picture.
  await painter.sees("The server was restored from a backup");
  await eventually(storedBytes).not.toBe(0);

  await newcomer.tab.goto(url);
  await newcomer.sees(/^Sign in again. If the server doesn't know your account/);
  await newcomer.clicks("Close");
  // The same email can be registered a second time because the copy was made before the first
  // registration.
  await makeAccount(newcomer, person);
  await newcomer.sees("Your earlier notes are here");
  await newcomer.clicks("Close");
  await newcomer.chooseWorkspace("Earlier notes");
  await newcomer.openPage("Diary");
  await eventually(() => newcomer.blocks()).toEqual(["paragraph: My first day"]);

  await removed.context.setOffline(false);
  await removed.sees("You no longer have access to Seed team.");
  await removed.tab.locator(".workspace-switcher").click();
  // count() answers at once without waiting, so the message and the opened switcher have to come
  // first.
  expect(await removed.tab.getByRole("menuitemradio", { name: "Seed team" }).count()).toBe(0);
});
