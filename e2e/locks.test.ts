/*
 * Lets an owner lock or delete a page while a member has it open, and checks what the member is
 * told and what remains of their words. The tests first wait until the page or its tools are in
 * the expected state on the other side, then make the change, so that it meets somebody in the
 * middle of their work.
 */
import { afterEach, expect, test } from "vitest";
import { closeDevices, eventually, makeTeam, openDevice, openTeam, seededPerson, signIn } from "./people.ts";

afterEach(closeDevices);

const email = seededPerson("Member").email;

test("whoever writes on a page that a colleague locks is told, and keeps the words", async () => {
  await makeTeam("Archive", [{ email, role: "member" }]);
  const owner = await openTeam("Owner", "Archive");
  await owner.newPage("Statutes", "Article one");
  const member = await openTeam("Member", "Archive");
  // The test reads the clipboard itself after pressing Copy, which the browser refuses without
  // this permission.
  await member.context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await member.openPage("Statutes");
  await member.writeAfter("Article one");
  await member.write(" stands");
  // Marks the border between saved and unsaved: " stands" has reached the owner before the lock,
  // so only " for ever" may be reported as lost.
  await eventually(() => owner.blocks()).toEqual(["paragraph: Article one stands"]);

  await owner.clicks("Page");
  await owner.clicks("Lock page", "menuitemcheckbox");
  await member.sees("This page is read-only now");
  await member.write(" for ever");
  await member.sees("What you typed since was not saved.");
  await member.clicks("Copy");
  expect(await member.tab.evaluate(() => navigator.clipboard.readText())).toBe(" for ever");
  // Undo is a change as well, so the lock has to refuse it; the text from before the lock stays
  // whole.
  await member.press("Control+z");
  await member.sees("“Statutes” is locked. Unlock it first.");
  expect(await member.blocks()).toEqual(["paragraph: Article one stands"]);
});

test("a page that a colleague deletes says so, stays deleted when undoing, and comes back by one press", async () => {
  await makeTeam("Garden", [{ email, role: "member" }]);
  const owner = await openTeam("Owner", "Garden");
  await owner.newPage("Weekly sync", "Beds");
  const member = await openTeam("Member", "Garden");
  await member.openPage("Weekly sync");
  await member.writeAfter("Beds");
  await member.write(" and paths");
  await eventually(() => owner.blocks()).toEqual(["paragraph: Beds and paths"]);

  await owner.clicks("Page");
  await owner.clicks("Move to Trash", "menuitem");
  await member.sees("“Weekly sync” was moved to Trash");
  // The member's last step was writing on the deleted page. Undoing it must neither bring the page
  // back nor change it unseen.
  await member.press("Control+z");
  await member.sees("Nothing left to undo");
  expect(await member.tab.getByRole("treeitem", { name: "Weekly sync" }).count()).toBe(0);

  // The owner's own undo does bring the page back, which prepares a second deletion for trying the
  // Restore button.
  await owner.press("Control+z");
  await member.openPage("Weekly sync");
  await owner.openPage("Weekly sync");
  await owner.clicks("Page");
  await owner.clicks("Move to Trash", "menuitem");
  await member.clicks("Restore");
  await eventually(() => member.title()).toBe("Weekly sync");
  await eventually(() => member.blocks()).toEqual(["paragraph: Beds and paths"]);
});

test("a phone puts its keyboard and tools away when somebody may only look", async () => {
  await makeTeam("Harbour", [{ email, role: "member" }]);
  const owner = await openTeam("Owner", "Harbour");
  await owner.newPage("Berths", "North");
  // Opened and signed in step by step, because the device needs touch and the settings of a phone.
  const member = await openDevice({ hasTouch: true, isMobile: true });
  await signIn(member, seededPerson("Member"));
  await member.chooseWorkspace("Harbour");
  await member.openPage("Berths");
  const tools = member.tab.getByRole("toolbar", { name: "Block tools" });
  await member.tab.getByText("North").tap();
  // The tools must be seen first: waiting for `hidden` also succeeds when something was never
  // there.
  await tools.waitFor();
  await owner.clicks("Page");
  await owner.clicks("Lock page", "menuitemcheckbox");
  await tools.waitFor({ state: "hidden" });
  await member.sees("This page is read-only now");
});
