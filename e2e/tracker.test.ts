/*
 * Builds a small project tracker through the screen and checks that two devices end with the same
 * one. The helpers type and click like a person, and `table` turns the table on screen into plain
 * records, on which the comparisons rest. `tableOf` opens a page before it reads, and `pairs`
 * reads both ends of a relation that way. They all act on the one tab of a device, so calls for
 * the same device have to follow one another.
 */
import { afterEach, expect, test } from "vitest";
import {
  askServer,
  closeDevices,
  type Device,
  eventually,
  openDevice,
  seededPerson,
  signIn,
} from "./people.ts";

afterEach(closeDevices);

/** Makes a page with a database, both of one name, and gives its three rows these titles. */
async function newTable(device: Device, name: string, titles: readonly string[]): Promise<void> {
  await device.newPage(name, "/database");
  // Enter takes the option from the list, so the option has to be there first.
  await device.tab.getByRole("option", { name: "Database" }).first().waitFor();
  await device.press("Enter");
  // The typing goes to whatever has the focus, hence the wait for the focused field and not just
  // for the field.
  await device.tab.locator(".database-title input:focus").waitFor();
  // From the name Enter leads to the first cell.
  await device.write(name, ...titles);
  await device.press("Escape");
  // The titles are compared in order. They have to differ from one another, because `table` uses
  // them as keys and a second row of the same title would replace the first.
  await eventually(async () => Object.keys(await table(device))).toEqual(titles);
}

/**
 * Relies on the name field having the focus after the click. What the type opens stays open, so
 * the caller fills in its settings or closes it with Escape. The exact name keeps a type from
 * matching a longer one that contains it.
 */
async function addProperty(device: Device, name: string, type: string): Promise<void> {
  await device.clicks("Add property");
  await device.write(name);
  await device.tab
    .getByRole("dialog", { name: "Select type" })
    .getByRole("button", { name: type, exact: true })
    .click();
}

/** What the table on screen says: by the title of a row, then by the name of a property. */
const table = (device: Device): Promise<Record<string, Record<string, string>>> =>
  device.tab.locator(".database-table").evaluate((shown) => {
    // This function runs inside the browser page: it can use the document there but nothing from
    // this module, and it must return plain data.
    const names = Array.from(
      shown.querySelectorAll("th .property-heading"),
      (heading) => heading.textContent,
    );
    const lines = Array.from(shown.querySelectorAll("tr[data-row-id]"), (line) => {
      const texts = Array.from(line.querySelectorAll("td[data-live-col]"), (cell) => {
        // A cell that holds a field gives the field's value; otherwise its pieces are joined, so
        // two linked rows read as "Roof, Stairs".
        const field = cell.querySelector<HTMLInputElement>("input:not(.next-title)");
        const parts = cell.querySelectorAll("[data-row-title], .tag, .cell-chip, .cell-date, .cell-computed");
        return field ? field.value : Array.from(parts, (part) => part.textContent).join(", ");
      });
      // Headings and cells are matched by position, and the text of the first cell becomes the key
      // of the row. This holds as long as a row has one cell per heading, in the same order.
      return [texts[0], Object.fromEntries(names.map((name, index) => [name, texts[index]]))];
    });
    return Object.fromEntries(lines);
  });

/**
 * Finds the column by the position of its heading, so the property must exist already. If several
 * rows contain the exact title, the uppermost is taken.
 */
async function cell(device: Device, title: string, property: string) {
  const names = await device.tab.locator("th .property-heading").allTextContents();
  const line = device.tab
    .locator("tr[data-row-id]")
    .filter({ has: device.tab.getByText(title, { exact: true }) });
  return line.first().locator("td[data-live-col]").nth(names.indexOf(property));
}

async function writeCell(device: Device, title: string, property: string, text: string): Promise<void> {
  await (await cell(device, title, property)).locator("input").fill(text);
  await device.press("Tab");
}

/**
 * Choosing adds to what the cell holds: Stairs is linked to Mill and later to Barn, and keeps
 * both.
 */
async function link(device: Device, title: string, property: string, other: string): Promise<void> {
  await (await cell(device, title, property)).locator(".cell-picker").click();
  await device.tab.getByRole("option", { name: other }).click();
  await device.press("Escape");
}

/** Opens the workspace on another device of the same person. */
async function openStudio(): Promise<Device> {
  const device = await openDevice();
  await signIn(device, seededPerson("Owner"));
  await device.chooseWorkspace("Studio");
  return device;
}

const tableOf = async (device: Device, name: string) => {
  await device.openPage(name);
  // Without this wait the table could be read before its rows are there. It also means that a
  // table with no rows makes the call fail.
  await device.tab.locator("tr[data-row-id]").first().waitFor();
  return table(device);
};

/** Which jobs belong to which house, such as "Mill: Roof", as the jobs say it and as the houses do. */
async function pairs(device: Device): Promise<{ jobs: string[]; houses: string[] }> {
  // Takes the joined text apart again: Mill with "Roof, Stairs" gives the pairs Mill and Roof,
  // Mill and Stairs. An empty cell splits into one empty text, which the filter drops. A title
  // must not contain a comma followed by a blank.
  const pairsOf = (rows: Awaited<ReturnType<typeof table>>, property: string) =>
    Object.entries(rows).flatMap(([title, cells]) =>
      (cells[property] ?? "")
        .split(", ")
        .filter(Boolean)
        .map((other) => [title, other] as const),
    );
  // The jobs' side is turned round, so that both lists say "house: job" and can be compared with
  // one expected list. Sorting removes the order in which links were made.
  return {
    jobs: pairsOf(await tableOf(device, "Jobs"), "House")
      .map(([job, house]) => `${house}: ${job}`)
      .sort(),
    houses: pairsOf(await tableOf(device, "Houses"), "Jobs")
      .map(([house, job]) => `${house}: ${job}`)
      .sort(),
  };
}

test("a project tracker is made from nothing, and two devices keep it equal", {
  timeout: 240_000,
}, async () => {
  await askServer("team", { owner: seededPerson("Owner").email, name: "Studio", members: [] });
  const desk = await openStudio();

  // Two databases, related both ways, one computing from the other.
  await newTable(desk, "Houses", ["Mill", "Barn", "Tower"]);
  await newTable(desk, "Jobs", ["Roof", "Windows", "Stairs"]);
  await addProperty(desk, "Hours", "Number");
  // A number needs no settings, so the dialog is just closed; the formula and the relation are
  // filled in first.
  await desk.press("Escape");
  await addProperty(desk, "Cost", "Formula");
  await desk.fills("Formula", 'prop("Hours") * 50');
  await desk.press("Control+Enter", "Escape");
  await addProperty(desk, "House", "Relation");
  await desk.tab.getByRole("combobox", { name: "Search for a database" }).fill("Houses");
  await desk.press("Enter");
  // The two-way relation also gives Houses a property Jobs, through which the rollup below adds up
  // the costs.
  await desk.tab.getByText("Two-way relation").click();
  await desk.clicks("Add relation");
  await writeCell(desk, "Roof", "Hours", "8");
  await writeCell(desk, "Stairs", "Hours", "3");
  await link(desk, "Roof", "House", "Mill");
  await link(desk, "Stairs", "House", "Mill");

  await desk.openPage("Houses");
  await addProperty(desk, "Total", "Rollup");
  const choose = (label: string, option: string) =>
    desk.tab.getByRole("combobox", { name: label, exact: true }).first().selectOption({ label: option });
  await choose("Relation", "Jobs");
  await choose("Property", "Cost");
  await choose("Calculate", "Sum");
  await desk.press("Escape");
  // Roof costs 8 × 50 = 400 and Stairs 3 × 50 = 150, together 550. Only the cells named here are
  // compared.
  await eventually(() => table(desk)).toMatchObject({ Mill: { Jobs: "Roof, Stairs", Total: "550" } });

  // The same rows as a board and as a calendar.
  await desk.openPage("Jobs");
  await desk.clicks("Board");
  const done = desk.tab.getByRole("region", { name: "Done" });
  await desk.tab.locator(".board-card", { hasText: "Roof" }).dragTo(done);
  await done.locator(".board-card", { hasText: "Roof" }).waitFor();
  await desk.clicks("Calendar");
  const today = desk.tab.locator(".calendar-day[data-today]");
  await today.hover();
  await today.getByRole("button", { name: "Add a page on this day" }).click();
  await desk.tab.locator(".row-peek-scroll .page-title-input:focus").waitFor();
  await desk.write("Paint");
  await desk.press("Escape");
  await today.getByText("Paint").waitFor();
  await desk.clicks("Table");
  // Dropping the card on Done must have changed the property of the row, and the table is where
  // that shows.
  await eventually(async () => (await table(desk)).Roof?.Status).toBe("Done");

  // Both tables as they stand are the measure for the reload and for the second device. They are
  // read one after the other, since reading opens the page.
  const made = [await tableOf(desk, "Houses"), await tableOf(desk, "Jobs")];
  await desk.reload();
  await desk.tab.locator("tr[data-row-id]").first().waitFor();
  await eventually(async () => [await tableOf(desk, "Houses"), await tableOf(desk, "Jobs")]).toEqual(made);
  const phone = await openStudio();
  await eventually(async () => [await tableOf(phone, "Houses"), await tableOf(phone, "Jobs")]).toEqual(made);

  // Each device changes it while the other cannot know.
  await phone.context.setOffline(true);
  await writeCell(phone, "Windows", "Hours", "4");
  await link(phone, "Windows", "House", "Mill");
  await link(phone, "Paint", "House", "Tower");
  // The desk stays online, so its changes are sent while the phone still holds back its own.
  await writeCell(desk, "Roof", "Hours", "10");
  await link(desk, "Windows", "House", "Barn");
  await link(desk, "Stairs", "House", "Barn");
  await phone.context.setOffline(false);
  // Windows was linked to Mill on the phone and to Barn at the desk, and both links must survive,
  // as must the older ones.
  const pairsBoth = [
    "Barn: Stairs",
    "Barn: Windows",
    "Mill: Roof",
    "Mill: Stairs",
    "Mill: Windows",
    "Tower: Paint",
  ];
  for (const device of [desk, phone]) {
    await eventually(() => pairs(device)).toEqual({ jobs: pairsBoth, houses: pairsBoth });
    // Mill has Roof 10, Windows 4 and Stairs 3 hours: 17 × 50 = 850. Barn has Windows and Stairs:
    // 7 × 50 = 350. Paint has no hours, so Tower stays at 0.
    await eventually(() => tableOf(device, "Houses")).toMatchObject({
      Mill: { Total: "850" },
      Barn: { Total: "350" },
      Tower: { Total: "0" },
    });
  }
  // Compares the whole tables, with the properties not checked above. No waiting is needed, as the
  // loop has already waited for both devices.
  expect([await tableOf(phone, "Houses"), await tableOf(phone, "Jobs")]).toEqual([
    await tableOf(desk, "Houses"),
    await tableOf(desk, "Jobs"),
  ]);
});
