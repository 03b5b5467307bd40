/*
 * Checks that two members who type into the same cell, equation or block of code at the same
 * moment end up with one text that holds both contributions. `openTogether` builds a team and a
 * shared page, then `writeWhile` types slowly for one person while the other edits the same text
 * elsewhere. Both carets are placed beforehand, so the merged text is one exact string, and the
 * devices are polled until they show it.
 */
import { afterEach, test } from "vitest";
import { closeDevices, type Device, eventually, makeTeam, openTeam, seededPerson } from "./people.ts";

afterEach(closeDevices);

/** Two members of one workspace, with the same page open. */
async function openTogether(
  team: string,
  write: (owner: Device) => Promise<void>,
): Promise<[Device, Device]> {
  await makeTeam(team, [{ email: seededPerson("Member").email, role: "member" }]);
  const owner = await openTeam("Owner", team);
  await owner.newPage("Shared");
  await owner.press("Enter");
  // The member opens the page only after this, so the content is set up by one person and typing
  // together starts from a finished state.
  await write(owner);
  const member = await openTeam("Member", team);
  await member.openPage("Shared");
  return [owner, member];
}

/** Writes without a pause, as long as the other person needs. */
async function writeWhile(device: Device, words: string, other: () => Promise<void>): Promise<void> {
  // Started but not awaited, so that the other person's steps overlap the typing; awaiting it here
  // would turn two simultaneous edits into two consecutive ones. At 60 ms a key, the 56 characters
  // of the first test take about 3.4 seconds.
  const done = other();
  await device.tab.keyboard.type(words, { delay: 60 });
  await done;
}

const titles = (device: Device) => device.tab.locator("tr[data-row-id] [data-row-title]").allTextContents();

test("what two people write in one cell at once stays whole", async () => {
  const [owner, member] = await openTogether("Orchard", async (device) => {
    await device.write("/database");
    await device.tab.getByRole("option", { name: "Database" }).first().waitFor();
    await device.press("Enter");
    await device.tab.locator("tr[data-row-id]").first().waitFor();
  });
  const cell = (device: Device) => device.tab.locator("tr[data-row-id] td[data-live-col]").first();
  await cell(owner).click({ position: { x: 3, y: 3 } });
  await owner.press("Enter");
  await owner.write("Pears");
  await owner.press("Escape");
  await eventually(() => titles(member)).toContain("Pears");

  await cell(owner).click({ position: { x: 3, y: 3 } });
  // The owner stands behind "Pears" and the member goes in front of it, so neither insertion has
  // to be split or reordered in the expected sentence.
  await owner.press("Enter", "End");
  await writeWhile(owner, " are picked in the second week of September by all of us", async () => {
    await cell(member).click({ position: { x: 3, y: 3 } });
    await member.press("Enter", "Home");
    await member.write("Green ");
    await member.press("Escape");
  });
  await owner.press("Escape");
  const whole = "Green Pears are picked in the second week of September by all of us";
  await eventually(async () => (await titles(owner))[0]).toBe(whole);
  await eventually(async () => (await titles(member))[0]).toBe(whole);
});

test("two people write in one equation and in one block of code, and neither loses a letter", async () => {
  const [owner, member] = await openTogether("Maths", async (device) => {
    await device.write("/block equation");
    await device.tab.getByRole("option", { name: "Block equation" }).first().waitFor();
    await device.press("Enter");
    await device.tab.getByRole("textbox", { name: "TeX" }).waitFor();
    await device.write("a + b = c");
    await device.press("Control+Enter");
    // A script types on sooner than any hand.
    await device.tab.locator(".end-cap:focus").waitFor();
    await device.write("/code");
    await device.tab.getByRole("option", { name: "Code" }).first().waitFor();
    await device.press("Enter");
    // The three words become three lines of code, which the expected text further down counts on.
    await device.write("one", "two", "three");
  });
  const field = (device: Device, name: string) => device.tab.getByRole("textbox", { name });
  await member.clicks("Edit equation");
  await member.press("Control+Home");
  await owner.clicks("Edit equation");
  await owner.press("Control+End");
  await writeWhile(owner, " + d + e + f + g + h", () => member.write("x + "));
  const equation = "x + a + b = c + d + e + f + g + h";
  await eventually(() => field(owner, "TeX").inputValue()).toBe(equation);
  await eventually(() => field(member, "TeX").inputValue()).toBe(equation);

  // Whoever writes stays where they are while others write below.
  await field(member, "Code").click();
  await member.press("Control+End");
  await field(owner, "Code").click();
  // Home and then End stop at the end of the first line. The owner adds 34 characters there, above
  // the member's caret, and " four" must still land behind "three".
  await owner.press("Control+Home", "End");
  await writeWhile(owner, " and a half of everything there is", () => member.write(" four"));
  await eventually(() => field(owner, "Code").inputValue()).toBe(
    "one and a half of everything there is\ntwo\nthree four",
  );
  await owner.clicks("Edit equation");
  // No key places the caret here: the expected text only comes out if opening the equation puts it
  // at the end.
  await owner.write(" + i");
  await owner.reload();
  await owner.clicks("Edit equation");
  await eventually(() => field(owner, "TeX").inputValue()).toBe(`${equation} + i`);
});
