/*
 * Drives real browser devices through the ways into and out of the app: a link to a trashed page,
 * signing out offline, a changed password, a mailed reset link, and a workspace opened without a
 * connection. Each test opens its own devices through the helpers of people.ts, acts as a person
 * would, and then waits for the message or screen that has to follow. The network is cut and
 * restored on the context of the browser, so what a test loads before the cut decides what it can
 * still do after it.
 */
import { afterEach, expect, test } from "vitest";
import {
  closeDevices,
  eventually,
  mailedLink,
  newPerson,
  openDevice,
  seededPerson,
  signIn,
  signUp,
} from "./people.ts";

// The tests leave their devices open, so this hook cleans up, also when a test fails halfway.
afterEach(closeDevices);

test("a link to a page that is gone says so, also where all notes are on this device", async () => {
  const device = await openDevice();
  await signUp(device, newPerson("Idris"));
  await device.newPage("Here today", "Gone tomorrow");
  // The origin and the id of the page are read while the row still stands in the tree. Once the
  // page is in the Trash the row is hidden, and the link could no longer be put together.
  const { origin } = new URL(device.tab.url());
  const row = device.tab.getByRole("treeitem", { name: "Here today" });
  const pageId = await row.getAttribute("data-page-id");
  await device.clicks("Page");
  await device.clicks("Move to Trash", "menuitem");
  await row.waitFor({ state: "hidden" });
  await device.press("Control+s");
  await device.tab.goto(`${origin}/page/${pageId}?ws=personal`);
  await device.sees("That page is no longer here.");
  // The message and the change of address need not come at the same moment, so the address is
  // polled instead of read once.
  await eventually(() => device.tab.url()).toBe(`${origin}/`);
});

test("people can sign out of a team without a connection, and in again once there is one", async () => {
  const device = await openDevice();
  const member = seededPerson("Member");
  await signIn(device, member);
  await device.chooseWorkspace("Seed team");
  await device.tab.locator(".workspace-switcher").click();
  // The code of the menu has come by then.
  await device.tab.getByRole("menuitem", { name: "Log out" }).waitFor();
  await device.context.setOffline(true);
  await device.clicks("Log out", "menuitem");
  // The first click on "Log out" does not finish the job: it brings up a notice about private
  // notes, and the same item has to be clicked a second time.
  await device.sees(/private notes stay in this browser/);
  await device.clicks("Log out", "menuitem");
  // The code of the sign-in screen may have come before, or not.
  await device.sees(/You are signed out\.|Create a free account/);
  await device.context.setOffline(false);
  await signIn(device, member);
});

test("a changed password ends the sign-in of a device that has private notes alone", async () => {
  const person = newPerson("Jamila");
  // Two separate devices, because the point is what a change on one does to the sign-in on the
  // other. They are opened one after the other, as each await ends before the next begins.
  const [laptop, phone] = [await openDevice(), await openDevice()];
  await signUp(laptop, person);
  await signIn(phone, person);
  await laptop.clicks("Settings");
  await laptop.clicks(/Jamila$/);
  await laptop.tab.locator('[name="current"]').fill(person.password);
  await laptop.tab.locator('[name="next"]').fill("another-key-1");
  await laptop.tab.locator('[name="repeated"]').fill("another-key-1");
  await laptop.clicks("Change password");
  await laptop.sees("Password changed. Other devices will need to sign in again.");
  // As when the person comes back to the device.
  await phone.tab.evaluate(() => document.dispatchEvent(new Event("visibilitychange")));
  // Nobody signed out on the phone. It learns of the new password only when it is told to look
  // again, and the test expects both the notice and the way back in.
  await phone.sees("You were signed out. Sign in again to keep collaborating.");
  await phone.sees("Create a free account, or sign in, to open your workspace.");
});

test("a mailed link gives a new password once, also where its person is signed in", async () => {
  const person = newPerson("Noura");
  const device = await openDevice();
  await signUp(device, person);
  // The request is made inside the page, so the relative address and the cookies are those of the
  // app. The address of the person goes in as an argument because the callback cannot see
  // variables of the test, and only the status comes back because a Response cannot be handed
  // over.
  const asked = device.tab.evaluate(
    (email) =>
      fetch("/api/auth/forgot", {
        method: "POST",
        headers: { "Content-Type": "application/json" },
        body: JSON.stringify({ email }),
      }).then((answer) => answer.status),
    person.email,
  );
  expect(await asked).toBe(200);
  // A status of 200 does not prove that the mail can be read yet, so the link is polled until it
  // holds a reset code.
  await eventually(() => mailedLink(person)).toContain("reset=");
  await device.tab.goto(await mailedLink(person));
  await device.sees("Choose a new password");
  await device.fills("New password", "another-key-2");
  await device.clicks("Change password");
  await device.sees("Password changed. Sign in with the new one.");
  await device.sees("Create a free account, or sign in, to open your workspace.");
  await device.fills("Email", person.email);
  await device.fills("Password", "another-key-2");
  await device.clicks("Sign in");
  await device.tab.locator(".workspace-switcher").waitFor();
  await device.tab.getByRole("dialog").waitFor({ state: "hidden" });
});

test("a workspace that needs a connection opens by itself once there is one", async () => {
  const device = await openDevice();
  await signIn(device, seededPerson("Member"));
  await device.tab.locator(".workspace-switcher").click();
  const team = device.tab.getByRole("menuitemradio", { name: "Seed team" });
  // The menu has to be there before the connection is cut, so that the click fails at opening the
  // team and not at finding the item.
  await team.waitFor();
  await device.context.setOffline(true);
  await team.click();
  await device.sees("Could not open Seed team.");
  await device.context.setOffline(false);
  // Nothing is clicked after the connection returns. The switcher has to take the name of the team
  // by itself, and a new attempt by hand here would make the test prove nothing.
  await device.tab.locator(".workspace-switcher", { hasText: "Seed team" }).waitFor();
});
