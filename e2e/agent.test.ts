import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { startFakeUpstream } from "../server/fakeUpstream.ts";
import { closeDevices, type Device, eventually, newPerson, openDevice, signUp } from "./people.ts";

let model: Awaited<ReturnType<typeof startFakeUpstream>>;
beforeAll(async () => {
  model = await startFakeUpstream();
});
afterAll(() => model.close());
afterEach(closeDevices);

/** Opens the panel, which asks for a key, and gives it one for the stand-in. */
async function setUpAgent({ tab }: Device): Promise<void> {
  await tab.locator(".agent-launcher").click();
  // Counted from 0, so this is the eighth entry. The address field filled next depends on it, and
  // a new entry further up in the list would shift it.
  await tab.locator(".agent-setup select").first().selectOption({ index: 7 });
  await tab.locator('.agent-setup input[type="url"]').fill(`${model.url}/v1`);
  await tab.locator('.agent-setup input[type="password"]').fill("any");
  await tab.locator(".agent-setup [type=submit]").click();
}

/**
 * The names in the page tree, in the order in which they stand there.
 */
const pagesIn = ({ tab }: Device) =>
  tab
    .getByRole("treeitem")
    .evaluateAll((items) => items.map((item) => item.querySelector("[dir=auto]")?.textContent));

test("a tracker is built from one sentence, changed by a second while somebody types, and taken back", async () => {
  const device = await openDevice();
  const { tab } = device;
  await signUp(device, newPerson("Sara"));
  await device.newPage("Diary", "Monday");
  const pagesBefore = await pagesIn(device);
  await setUpAgent(device);
  // The card is looked up anew at each use, so this serves for the first change and for the
  // second.
  const card = tab.getByRole("group", { name: "Approve change" });

  // By keyboard alone.
  await device.write("Build a tracker for my projects", "");
  await card.getByText("Build “Project tracker”").waitFor();
  // While the card waits for approval, nothing may have been built yet.
  expect(await pagesIn(device)).toEqual(pagesBefore);
  await card.getByRole("button", { name: "Apply" }).press("Enter");
  await eventually(() => device.title()).toBe("Project tracker");
  await eventually(() => tab.locator(".page-document").innerText()).toMatch(/\b17\b/);

  // The first change has to be finished and open to undoing before the second is asked for.
  await tab.getByRole("button", { name: "Undo last change" }).waitFor();
  await device.write("Add a priority", "");
  await card.getByText("Priority").waitFor();
  // The person goes elsewhere and types while the second card is still open; its approval comes
  // only afterwards.
  await device.openPage("Diary");
  await device.writeAfter("Monday");
  await device.write(" was long");
  await card.getByRole("button", { name: "Apply" }).click();
  await eventually(() => device.title()).toBe("Tasks");
  await tab.getByText("Choose the pictures").first().click();
  await tab.locator(".row-peek").getByRole("button", { name: "Priority", exact: true }).waitFor();

  await device.openPage("Diary");
  // Undoing goes backwards: the first click takes back the priority, the second the tracker. That
  // is why the tracker must still be there before the first click.
  for (const name of ["Project tracker", "Diary"]) {
    expect(await pagesIn(device)).toContain(name);
    await device.clicks("Undo last change");
  }
  await eventually(() => pagesIn(device)).toEqual(pagesBefore);
  // What the person typed in between is no part of either change and has to outlast both.
  expect(await device.blocks()).toEqual(["paragraph: Monday was long"]);
});

test("the same goes in Arabic on a phone, where the panel lies over the page", async () => {
  const device = await openDevice({ viewport: { width: 390, height: 844 }, hasTouch: true });
  const { tab } = device;
  await signUp(device, newPerson("Ghada"));
  await device.clicks("Settings");
  await tab.getByText("العربية", { exact: true }).click();
  // The rest must not start before the interface has really turned to Arabic.
  await eventually(() => tab.evaluate(() => document.documentElement.dir)).toBe("rtl");
  // Works in any language, since it finds its fields by class and type and not by their labels.
  await setUpAgent(device);

  await tab.locator(".agent-composer textarea").fill("ابنِ لي متابعة لمشاريعي");
  await tab.locator(".agent-send").click();
  const card = tab.locator(".approval-card");
  await card.getByText("إنشاء «متابعة المشاريع»").waitFor();
  // It is read from its beginning: its first line is not behind its head.
  const edgesOf = async (part: string) => {
    // A part without a box counts as 0 for both edges instead of ending the test with an error
    // here.
    const { y = 0, height = 0 } = (await card.locator(part).first().boundingBox()) ?? {};
    return { top: y, end: y + height };
  };
  expect((await edgesOf(".preview-title")).top).toBeGreaterThanOrEqual((await edgesOf("header")).end);
  // Nothing of ours is left in English, and nothing reaches beyond the screen.
  expect((await card.innerText()).match(/[a-z]{3,}/gi)).toBeNull();
  // As wide as the screen set above; a larger number would mean that something sticks out
  // sideways.
  expect(await tab.evaluate(() => document.documentElement.scrollWidth)).toBe(390);
  await card.getByRole("button", { name: "تطبيق" }).click();
  await tab.getByRole("button", { name: "التراجع عن آخر تغيير" }).waitFor();

  await device.press("Escape");
  await tab.locator(".agent-panel").waitFor({ state: "detached" });
  // With the panel gone, the page that was just built is the one that lies open beneath it.
  expect(await device.title()).toBe("متابعة المشاريع");
});
