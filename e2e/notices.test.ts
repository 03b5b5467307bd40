/*
 * Checks where the notices in the inbox lead: to a page made just before in another workspace, or
 * to an explanation when the person has left the workspace.
 */
import { afterEach, expect, test } from "vitest";
import { closeDevices, type Device, eventually, makeTeam, openTeam, seededPerson } from "./people.ts";

afterEach(closeDevices);

const withMember = [{ email: seededPerson("Member").email, role: "member" }];

async function openNotice(device: Device, text: string): Promise<void> {
  await device.clicks(/^Inbox/);
  await device.tab.locator(".inbox-open", { hasText: text }).first().click();
}

test("a mention leads to a page that was made a moment ago, and one undone at once reaches nobody", async () => {
  await makeTeam("Lighthouse", withMember);
  const owner = await openTeam("Owner", "Lighthouse");
  const member = await openTeam("Member", "Lighthouse");
  // From another workspace, the notice has to switch to Lighthouse as well as open the page.
  await member.chooseWorkspace("Seed team");

  await owner.newPage("Tides", "Low at noon, @Memb");
  // Enter accepts the suggested person, and the Backspaces take the mention out again before the
  // next line brings one that stays.
  await owner.press("Enter", "Backspace", "Backspace");
  await owner.write("", "High at six, @Memb");
  await owner.press("Enter");
  await openNotice(member, "Lighthouse");
  await eventually(() => member.title()).toBe("Tides");
  await member.clicks(/^Inbox/);
  // A notice for the mention that was taken back would make this 2.
  expect(await member.tab.locator(".inbox-open", { hasText: "Tides" }).count()).toBe(1);
});

test("a reminder of a workspace that the person left says so", async () => {
  await makeTeam("Vineyard", withMember);
  const member = await openTeam("Member", "Vineyard");
  await member.newPage("Apples", "Pick them ");
  // The day lies in the past, so the reminder is due as soon as it is inserted.
  await member.tab.keyboard.insertText("@[date:2025-01-10|r=0]");
  await member.tab.locator(".inbox-badge").waitFor();

  await member.clicks("Settings");
  await member.clicks("General");
  await member.clicks("Leave workspace");
  // The same words stand on the button that asks and on the one that confirms.
  await member.clicks("Leave workspace");
  await member.tab.locator(".workspace-switcher", { hasText: "My space" }).waitFor();
  await openNotice(member, "Pick them");
  await member.sees("That page is in a workspace you're not in.");
});
