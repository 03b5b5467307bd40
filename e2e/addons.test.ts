/*
 * Tries add-ons in a real browser against a server program with its own data folder. Two add-ons
 * are made from the same sample code, with manifests written here, and lie in the folder before
 * the server starts. All tests share that server and folder, so a changed file stays changed for
 * the tests after it. Each test signs in as a different seeded person and has to install for
 * itself, since what one person installs is still offered to the next.
 */
import { createHash } from "node:crypto";
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { startServerProgram } from "../server/testing/serverProgram.ts";
import { closeDevices, type Device, eventually, openDevice, seededPerson, signIn } from "./people.ts";

let server: Awaited<ReturnType<typeof startServerProgram>>;
const data = mkdtempSync(join(tmpdir(), "ruvel-addons-"));
/**
 * The version is part of the path and has to be the same as the one in the manifest below.
 */
const folderOf = (id: string) => join(data, "addons", id, "1.0.0");

/** Puts the add-on into the data folder, as whoever runs a server does. */
function offer(id: string, name: string, description: string, gallery: object[] = []): void {
  const folder = folderOf(id);
  cpSync(join(import.meta.dirname, "counterAddon"), folder, { recursive: true });
  // Hashes and sizes are taken from the copied files themselves, so the manifest is true when it
  // is written. The second test relies on this: it changes a file afterwards and leaves the
  // manifest alone.
  const files = Object.fromEntries(
    ["main.js", "style.css"].map((path) => {
      const bytes = readFileSync(join(folder, path));
      return [path, { sha256: createHash("sha256").update(bytes).digest("hex"), size: bytes.length }];
    }),
  );
  const manifest = {
    id,
    name,
    version: "1.0.0",
    description,
    author: "A stranger",
    engines: { norvi: ">=1.15.0", addonApi: 1 },
    platforms: ["web", "desktop"],
    main: "main.js",
    styles: ["style.css"],
    contributes: {
      blocks: [
        { kind: "counter", label: "Counter", description: "Press and count", keywords: "count tally" },
      ],
      gallery,
    },
    files,
    size: { install: 1000, onDemand: 0 },
  };
  writeFileSync(join(folder, "manifest.json"), JSON.stringify(manifest));
}

beforeAll(async () => {
  offer("counter", "Counter", "Counts what you press.");
  // The same code as the counter, but with a gallery entry, which makes it a module that can fill
  // a column.
  offer("tiles", "Tiles", "Brings a module.", [
    { id: "tally", label: "Tally", summary: "Counts.", needs: "nothing", minWidth: 100, keywords: "count" },
  ]);
  server = await startServerProgram(data, {
    RUVEL_WEB: resolve(process.env.E2E_WEB ?? "web"),
    RUVEL_TEST: "on",
  });
});
afterAll(() => {
  // The program goes first, as it works in the folder that is removed next.
  server.program.kill();
  rmSync(data, { recursive: true, force: true });
});
afterEach(closeDevices);

async function openSettings(device: Device): Promise<void> {
  await device.clicks("Settings");
  await device.tab.getByRole("button", { name: "Add-ons", exact: true }).click();
  await device.sees("Counts what you press.");
}
/**
 * Add-ons are told apart by their description; without one, the row of the counter is meant.
 */
const row = (device: Device, description = "Counts what you press.") =>
  device.tab.getByRole("listitem").filter({ hasText: description });
/**
 * 1 while the body carries the mark of the running counter, otherwise 0.
 */
const runs = (device: Device) => device.tab.locator("body[data-counter-runs]").count();

test("an add-on from outside brings a block and a view, and leaves no trace when it is off", async () => {
  const device = await openDevice({}, server.url);
  await signIn(device, seededPerson("Guest"));
  await device.newPage("Tally", "");
  await openSettings(device);
  await row(device).getByRole("button", { name: "Install" }).click();
  // This switch takes the place of the install button, so it tells that the installation is done.
  await row(device).getByRole("switch", { name: "Turn off" }).waitFor();
  await device.press("Escape");

  await device.tab.locator(".page-document .editable-text").first().click();
  await device.write("/tally");
  await device.press("Enter");
  const button = device.tab.getByRole("button", { name: /^Counted/ });
  for (let count = 0; count < 3; count++) await button.click();
  await eventually(() => button.textContent()).toBe("Counted 3");
  // The count has to come back after loading the page anew, not only live in the running block.
  await device.reload();
  await eventually(() => button.textContent()).toBe("Counted 3");

  await device.press("Control+Shift+k");
  await device.sees(/^Pages: \d+$/);
  await device.clicks("Go to the tally");
  await eventually(() => button.textContent()).toBe("Counted 3");

  await openSettings(device);
  await row(device).getByRole("switch", { name: "Turn off" }).click();
  await row(device).getByRole("switch", { name: "Turn on" }).waitFor();
  await device.press("Escape");
  // The block stays in the page as a placeholder that names its add-on. The lines after it look
  // for what could be left behind: the mark on the body, the stylesheet and the button of the
  // view.
  await device.sees("Made with Counter");
  await eventually(() => runs(device)).toBe(0);
  expect(await device.tab.locator("link[data-addon=counter]").count()).toBe(0);
  expect(await device.tab.getByRole("button", { name: "Counters" }).count()).toBe(0);
  await device.clicks("Turn on Counter");
  // Turning it on again brings back the block with its old count, so being off has not cost any
  // data.
  await eventually(() => button.textContent()).toBe("Counted 3");

  // What it throws stays within its frame, and the page goes on.
  for (let count = 0; count < 10; count++) await button.click();
  // Three presses from before and ten from the loop make thirteen, the count at which the sample
  // add-on throws.
  await device.sees("Counter stopped working: Thirteen is too much");
  await device.tab.locator(".page-title-input").fill("Still here");
  await eventually(() => device.title()).toBe("Still here");
});

test("an update that is not what its manifest says never runs", async () => {
  const device = await openDevice({}, server.url);
  await signIn(device, seededPerson("Member"));
  await openSettings(device);
  await row(device).getByRole("button", { name: "Install" }).click();
  // The true version has to be running here before the file is changed; otherwise the first
  // installation could already meet the changed one.
  await eventually(() => runs(device)).toBe(1);

  // Changed after the server has looked at it.
  writeFileSync(
    join(folderOf("counter"), "main.js"),
    "document.body.dataset.evil = 'yes'; export default () => {};",
  );
  await device.context.clearCookies();
  const other = await openDevice({}, server.url);
  await signIn(other, seededPerson("Owner"));
  await openSettings(other);
  await row(other).getByRole("button", { name: "Install" }).click();
  await other.sees("Could not download Counter");
  // The changed script would set this mark on the body as its first act. That it is missing shows
  // that the script did not run, beyond the message that the download failed.
  expect(await other.tab.locator("body[data-evil]").count()).toBe(0);
});

test("the gallery fills a row of columns with modules of an add-on", async () => {
  const device = await openDevice({}, server.url);
  await signIn(device, seededPerson("Viewer"));
  await openSettings(device);
  await row(device, "Brings a module.").getByRole("button", { name: "Install" }).click();
  await row(device, "Brings a module.").getByRole("switch", { name: "Turn off" }).waitFor();
  await device.press("Escape");
  // The three slashes bring up the choice of layouts and modules that the next steps go through.
  await device.newPage("Dashboard", "", "///");
  const module = device.tab.getByRole("option", { name: /Tally/ });
  // The entry shows the module itself at work, with a fresh count, before anything is inserted.
  await module.getByText("Counted 0").waitFor();
  // A single column is what the page is already: its modules come at once.
  await device.press("Tab", "Enter");
  await module.waitFor();
  // One step to the right leads from the single column to the layout with two, as the names of the
  // columns below confirm.
  await device.press("Tab", "ArrowRight", "Enter");
  // The columns are asked about one after the other; choosing a module for the first leads on to
  // the second.
  for (const column of ["Column 1 of 2", "Column 2 of 2"]) {
    await device.sees(column);
    await device.write("tally");
    await module.waitFor();
    await device.press("Tab", "Enter");
  }
  // One host for each column: both choices were put into the page, and the previews are gone.
  await eventually(() => device.tab.locator('[data-addon-host="tiles"]').count()).toBe(2);
});

test("where no add-on brings modules, the columns of a layout are written in at once", async () => {
  const device = await openDevice({}, server.url);
  await signIn(device, seededPerson("Admin"));
  await openSettings(device);
  // This add-on is already on for the person without being installed here. It has to be turned
  // off, or there would still be modules to offer.
  const modules = row(device, "Live, read-only dashboard tiles");
  await modules.getByRole("switch", { name: "Turn off" }).click();
  await modules.getByRole("switch", { name: "Turn on" }).waitFor();
  await device.press("Escape");
  await device.newPage("Two sides", "", "///");
  await device.tab.getByRole("option", { name: "½ ½", exact: true }).waitFor();
  await device.press("Enter");
  await device.write("Left");
  // The text landed in the first column without a further click, and the second one is there but
  // empty.
  await eventually(() => device.tab.locator(".block-columns .editable-text").allTextContents()).toEqual([
    "Left",
    "",
  ]);
  expect(await device.tab.getByRole("dialog").count()).toBe(0);
});
