/*
 * Moves a page with a picture, a file, a database and a subpage between workspaces, and checks
 * that it arrives whole or stays recoverable when requests fail. `openTrip` prepares the page
 * partly through the screen and partly through the server's interface, `moveTo` starts the move,
 * and `seesWholeTrip` opens everything that should have come along. Failures are ordered from the
 * server with `askServer("fail", …)`, before the move whose requests they are to hit. `moveTo`
 * does not wait for the end, so a test waits for the message it expects.
 */
import { afterEach, expect, inject, test } from "vitest";
import type { TeamRecord } from "../src/api/contract/records.ts";
import { syncPath } from "../src/api/syncPath.ts";
import {
  askServer,
  chooseNotesPassword,
  closeDevices,
  type Device,
  eventually,
  newPerson,
  openDevice,
  type Person,
  signUp,
} from "./people.ts";

afterEach(closeDevices);

const serverUrl = inject("serverUrl");
const pixel = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==",
  "base64",
);

/** Asks the server as a person's other program would. */
async function askAs({ email, password }: Person) {
  const ask = async (method: string, path: string, body: BodyInit, headers: Record<string, string>) => {
    const answer = await fetch(serverUrl + path, { method, body, headers });
    // A failed request throws here with its path, so that a broken preparation is not mistaken for
    // a failed move later.
    if (!answer.ok) throw new Error(`${path} answered ${answer.status}`);
    return answer.json();
  };
  const json = { "Content-Type": "application/json" };
  // The login comes first because its token goes with the uploads and the push that follow.
  const { token } = await ask("POST", "/api/auth/login", JSON.stringify({ email, password }), json);
  const signedIn = { Authorization: `Bearer ${token}` };
  return {
    // Gives back the hash under which the server keeps the bytes; the blocks of the page refer to
    // the file by it.
    put: async (path: string, bytes: Buffer): Promise<string> =>
      (await ask("PUT", path, new Uint8Array(bytes), signedIn)).file.hash,
    push: (teamId: string, pages: object[]) => {
      const changes = pages.map((page) => ({
        kind: "page",
        id: Reflect.get(page, "id"),
        baseVersion: 0,
        page,
      }));
      const body = JSON.stringify({ connectionId: null, changes });
      return ask("POST", syncPath(teamId), body, { ...signedIn, ...json });
    },
  };
}

/** Somebody with two workspaces; in the first one stands a trip with a picture, a file, guests and a packing list. */
async function openTrip(
  name: string,
  notes: "Private" | "Cloud synced" = "Private",
): Promise<Device & { otherTeamId: string }> {
  const person = newPerson(name);
  const device = await openDevice();
  await signUp(device, person, notes);
  if (notes === "Cloud synced") {
    await device.clicks("Turn on cloud sync");
    await device.clicks("Choose notes password");
    await chooseNotesPassword(device);
  }
  // The workspaces are given to the person by email, so the account has to exist by now. They are
  // made behind the device's back, and the reload lets it find them.
  const { team } = await askServer<{ team: TeamRecord }>("team", { owner: person.email, name: "Studio" });
  const family = await askServer<{ team: TeamRecord }>("team", { owner: person.email, name: "Family" });
  await device.reload();
  await device.chooseWorkspace("Studio");
  await eventually(() => device.title()).toBe("Welcome to Ruvel");

  const other = await askAs(person);
  // Both files go up before the page, because its blocks need their hashes.
  const picture = await other.put(`/api/teams/${team.id}/files`, pixel);
  const file = await other.put(`/api/teams/${team.id}/attachments`, Buffer.from("Gate B 12"));
  const page = (id: string, title: string, parentId: string | null, blocks: object[]) => ({
    ...{ id, title, parentId, blocks, icon: "", createdAt: Date.now(), updatedAt: Date.now() },
  });
  // Trip and its subpage go in one push. The subpage is tied to Trip twice: by its `parentId` and
  // by the page block that links to it. The size 9 is the length of "Gate B 12".
  await other.push(team.id, [
    page("page_trip", "Trip", null, [
      { id: "page-link_1", type: "page", pageId: "page_list" },
      {
        id: "image_1",
        type: "image",
        dataUrl: `norvi-file:${picture}`,
        fileName: "sea.png",
        caption: "",
        alt: "Sea",
        width: 50,
        alignment: "left",
      },
      {
        id: "file_1",
        type: "file",
        fileId: "",
        ref: `norvi-file:${file}`,
        name: "ticket.txt",
        size: 9,
        accept: "any",
      },
      {
        id: "database_1",
        type: "database",
        title: "Guests",
        view: "table",
        columns: [{ id: "col_1", name: "Name", type: "text", width: 200 }],
        rows: [{ id: "row_1", cells: { col_1: "Omar" } }],
      },
    ]),
    page("page_list", "Packing list", "page_trip", [{ id: "todo_1", type: "todo", content: "Passport" }]),
  ]);
  await device.openPage("Trip");
  // Adds the id to the device itself and returns that same object, not a copy.
  return Object.assign(device, { otherTeamId: family.team.id });
}

/**
 * Acts on the page that is open at the moment and returns after the last click, while the move may
 * still be running.
 */
async function moveTo(device: Device, workspace: string): Promise<void> {
  await device.clicks("Page");
  await device.clicks("Move to…", "menuitem");
  await device.clicks(workspace);
  await device.clicks("Move");
}

const switcher = (device: Device) => device.tab.locator(".workspace-switcher").innerText();

/** Everything that belongs to the trip is on screen and can be opened. */
async function seesWholeTrip(device: Device): Promise<void> {
  // Begins and ends on Trip, so it can be called again after a reload or another move.
  await eventually(() => device.title()).toBe("Trip");
  const picture = device.tab.getByRole("img", { name: "Sea" });
  // An image has a natural width of 0 until its data is loaded, so 1 shows that the picture itself
  // came along and not just its block.
  await eventually(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1);
  await device.sees("Omar");
  // The wait starts before the click, because a download that begins at once would otherwise go
  // unnoticed.
  const download = device.tab.waitForEvent("download");
  await device.clicks(/ticket\.txt/);
  const stream = await (await download).createReadStream();
  expect(Buffer.concat(await stream.toArray()).toString()).toBe("Gate B 12");
  // The title also stands in the tree at the side; looking inside the document tests the link in
  // the page.
  await device.tab.locator(".page-document").getByText("Packing list").click();
  await eventually(() => device.blocks()).toEqual(["todo: Passport"]);
  await device.openPage("Trip");
}

test("a page moves to another workspace with everything below it, and its old place keeps it in the trash", async () => {
  const device = await openTrip("Mona");
  await moveTo(device, "Family");
  await device.sees("Moved “Trip” here");
  expect(await switcher(device)).toContain("Family");
  // The move is no step that undo takes back in the new workspace, and the check after it shows
  // the page untouched.
  await device.press("Control+z");
  await device.sees("Nothing left to undo");
  await seesWholeTrip(device);
  await device.reload();
  await seesWholeTrip(device);

  await device.chooseWorkspace("Studio");
  await device.clicks(/^Trash/);
  // The one subpage is the packing list, which went to the trash together with Trip.
  await device.sees("· with 1 subpage");
});

test("a page whose picture cannot be fetched stays where it is", async () => {
  const device = await openTrip("Nabil");
  await device.reload();
  await eventually(() => device.title()).toBe("Trip");
  // Set after the page has loaded again, so that it meets the requests of the move. The stars
  // stand for whichever workspace and file are asked for.
  await askServer("fail", { method: "GET", path: "/api/teams/*/files/*", times: 9, drop: "before" });
  await moveTo(device, "Family");
  await device.sees(/so the page was not moved/);
  await askServer("fail", { method: "GET", path: "/api/nothing" });
  // Neither the workspace nor the page on screen may have changed after the failed move.
  expect(await switcher(device)).toContain("Studio");
  expect(await device.title()).toBe("Trip");
});

test("a page that finds no room in the other workspace can go back as it was", async () => {
  const device = await openTrip("Rana");
  const path = `/api/teams/${device.otherTeamId}/attachments`;
  const body = { error: "The workspace's storage is full.", code: "storage_full" };
  // Fifty refusals are enough to outlast repeated attempts. The text in `body` is what the person
  // reads in the message below.
  await askServer("fail", { method: "PUT", path, times: 50, status: 413, body });
  await moveTo(device, "Family");
  await device.sees("“Trip” could not be brought in. The workspace's storage is full.");
  // The page must not stand half finished in the tree of the workspace that refused it.
  expect(await device.tab.getByRole("treeitem", { name: "Trip" }).count()).toBe(0);
  await device.clicks("Put back");
  await device.sees("Page restored");
  // "Put back" also leads back to the first workspace, where the page must be complete again,
  // files included.
  expect(await switcher(device)).toContain("Studio");
  await seesWholeTrip(device);
});

test("a page arrives although its new workspace was left while it was on the way", async () => {
  const device = await openTrip("Samir");
  const path = `/api/teams/${device.otherTeamId}/attachments`;
  // Holds up the first upload for a minute, so that the move is surely unfinished when the tab is
  // reloaded. Later uploads are not delayed.
  await askServer("fail", { method: "PUT", path, times: 1, delay: 60_000 });
  await moveTo(device, "Family");
  // Without this wait the reload could come before the move has begun, and nothing would be left
  // to resume.
  await device.sees("Moving 1 attached file…");
  await device.reload();
  await device.sees("Moved “Trip” here");
  await seesWholeTrip(device);
});

test("a page whose connection breaks half way arrives whole all the same", async () => {
  const device = await openTrip("Ola");
  const path = `/api/teams/${device.otherTeamId}/attachments`;
  // One upload loses its connection. Nobody clicks anything afterwards, so the app has to try
  // again by itself.
  await askServer("fail", { method: "PUT", path, times: 1, drop: "before" });
  await moveTo(device, "Family");
  await device.sees("Moved “Trip” here");
  await seesWholeTrip(device);
});

test("a page comes into the encrypted notes of a person with its picture and file, and leaves them again", async () => {
  const device = await openTrip("Tariq", "Cloud synced");
  await moveTo(device, "Personal workspace");
  await device.sees("Moved “Trip” here");
  expect(await switcher(device)).toContain("Private");
  await seesWholeTrip(device);
  // The way back takes the files out of the encrypted notes, so the check that follows shows they
  // can be read in an ordinary workspace again.
  await moveTo(device, "Studio");
  await device.sees("Moved “Trip” here");
  await seesWholeTrip(device);
  // The exact text matters: a number behind the word would mean that the trash still counts a page
  // after Trip has come back.
  expect(await device.tab.getByRole("button", { name: /^Trash/ }).innerText()).toBe("Trash");
});

test("a template is copied into another workspace, and stays where it was", async () => {
  const device = await openTrip("Wafa");
  await device.clicks("Page");
  await device.clicks("Save as template", "menuitem");
  await device.sees("Saved “Trip” to Templates");
  await device.clicks("Templates 1");
  await device.clicks("Copy to…");
  await device.clicks("Family");
  await device.sees("Added “Trip” to this workspace's templates");
  expect(await switcher(device)).toContain("Family");
  // The copy is a template and must not turn up as a page in the tree of Family.
  expect(await device.tab.getByRole("treeitem", { name: "Trip" }).count()).toBe(0);
  await device.chooseWorkspace("Studio");
  await device.clicks("Templates 1");
  // Back in Studio the template must still be listed, since copying leaves the first one in place.
  await device.tab.getByRole("button", { name: "Copy to…" }).waitFor();
});
