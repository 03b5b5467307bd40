/*
 * Tests the writing help against a fake model that runs beside the tests and answers with what
 * script() gave it. The order is the same each time: the device is pointed at the address of the
 * fake, an answer is laid ready, and only then is the help asked. Slow answers leave room to edit
 * or undo while text is still arriving, which is where the changes of two people and the undo
 * history could get mixed up.
 */
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { startFakeUpstream } from "../server/fakeUpstream.ts";
import { closeDevices, type Device, eventually, makeTeam, openTeam, seededPerson } from "./people.ts";

/**
 * One server serves all tests of the file, so its list of requests grows from test to test, and a
 * test looks at the last entry.
 */
let model: Awaited<ReturnType<typeof startFakeUpstream>>;
beforeAll(async () => {
  model = await startFakeUpstream();
});
// Wrapped in a function because model has no value yet when this line runs.
afterAll(() => model.close());
afterEach(closeDevices);

/**
 * Posts its arguments as a list, also when there is only one. It has to be awaited before the help
 * is asked, or the request could overtake its answer.
 */
const script = (...replies: object[]) =>
  fetch(`${model.url}/script`, { method: "POST", body: JSON.stringify(replies) });

/** Asks for something at the line that is being written. */
async function ask(device: Device, request: string): Promise<void> {
  // Expects the cursor in the line where the answer should go. The empty text at the end of
  // write() adds an Enter, and that is what sends the request.
  await device.press("Control+j");
  await device.tab.getByRole("dialog", { name: "Writing help" }).waitFor();
  await device.write(request, "");
}

test("an answer is written into a page that two people edit, and one undo takes it back", async () => {
  await makeTeam("Letters", [{ email: seededPerson("Member").email, role: "member" }]);
  const owner = await openTeam("Owner", "Letters");
  await owner.tab.locator(".agent-launcher").waitFor();
  await owner.newPage("Letter", "Dear all", "", "See you");
  const member = await openTeam("Member", "Letters");
  await member.openPage("Letter");
  // From "See you" the cursor goes up to the empty line, which is where the answer belongs.
  await owner.press("ArrowUp");

  // Without a key the way leads to where one is entered.
  await ask(owner, "Write the plan");
  await owner.clicks("Open the agent");
  await owner.tab.getByLabel("Provider").selectOption("Other (OpenAI-compatible)");
  await owner.tab.locator('.agent-setup input[type="url"]').fill(`${model.url}/v1`);
  await owner.tab.locator('.agent-setup input[type="password"]').fill("any");
  await owner.clicks("Minimize agent");
  // Setting up the agent took the focus out of the page, so the cursor is brought back to the
  // empty line by way of the line above it.
  await owner.writeAfter("Dear all");
  await owner.press("ArrowDown");

  // The blank lines split the answer into three blocks. The pause stretches it, so that the edits
  // of both people below fall into the time while it is being written.
  await script({ text: "Week one is for the gaps.\n\nWeek two is for sleep.\n\n- Bring tea", pause: 250 });
  await ask(owner, "Write the plan");
  await owner.sees("Week one");
  await owner.writeAfter("See you");
  await owner.write(" soon");
  await member.sees("Week two");
  await member.writeAfter("Week one");
  await member.write(" Really.");
  await member.writeAfter("Dear all");
  await member.write(" of you");

  // Matched exactly, so that no longer name with "Done" in it counts. The button shows that the
  // answer is complete, and the blocks are compared only after that.
  await owner.tab.getByRole("button", { name: "Done", exact: true }).waitFor();
  const plan = [
    "paragraph: Week one is for the gaps. Really.",
    "paragraph: Week two is for sleep.",
    "bulleted: Bring tea",
  ];
  const written = ["paragraph: Dear all of you", ...plan, "paragraph: See you soon"];
  for (const { blocks } of [owner, member].map((device) => ({ blocks: () => device.blocks() })))
    await eventually(blocks).toEqual(written);

  await owner.clicks("Done");
  // The first undo takes back " soon", the owner's own typing, though it was written while the
  // answer came. The second takes the whole answer at once. " of you" and " Really." stay, as the
  // member wrote them.
  await owner.press("Control+z");
  await eventually(() => owner.blocks()).toEqual([...written.slice(0, -1), "paragraph: See you"]);
  await owner.press("Control+z");
  // What somebody else wrote into the answer is theirs.
  const before = ["paragraph: Dear all of you", "paragraph:  Really.", "paragraph: See you"];
  for (const device of [owner, member]) await eventually(() => device.blocks()).toEqual(before);
});

test("a selection is improved in place, and an answer that was undone while it came stays away", async () => {
  await makeTeam("Drafts");
  const device = await openTeam("Owner", "Drafts");
  const { tab } = device;
  await tab.locator(".agent-launcher").click();
  await tab.getByLabel("Provider").selectOption("Other (OpenAI-compatible)");
  await tab.locator('.agent-setup input[type="url"]').fill(`${model.url}/v1`);
  await tab.locator('.agent-setup input[type="password"]').fill("any");
  await device.clicks("Minimize agent");
  await device.newPage("Draft", "Exams begin soon. Be ready.");
  // "Exams begin soon." has 17 characters, so the selection ends right after the full stop and "
  // Be ready." has to survive the replacement.
  await device.press("Home", ...Array<string>(17).fill("Shift+ArrowRight"), "Control+j");

  await script({ text: "Exams begin on Monday." });
  await device.clicks("Improve writing");
  await tab.getByRole("button", { name: "Replace selection" }).waitFor();
  await device.press("Enter");
  await eventually(() => device.blocks()).toEqual(["paragraph: Exams begin on Monday. Be ready."]);

  await device.press("End", "Enter");
  await script({ text: "One two three four five six seven eight nine ten", pause: 300 });
  await ask(device, "Count");
  await device.sees("One two three");
  // The undo comes in the middle of the answer. It has to remove what has arrived and also end the
  // request, which the fake model notices as a connection that was hung up.
  await device.press("Control+z");
  await eventually(() => model.requests.at(-1)?.hungUp).toBe(true);
  await tab.locator(".writing-dock").waitFor({ state: "detached" });
  // The empty paragraph is the one made by Enter before the question. Read once, after the dock is
  // gone, so no late piece of the answer may have come in.
  expect(await device.blocks()).toEqual(["paragraph: Exams begin on Monday. Be ready.", "paragraph:"]);
});
