/*
 * Plays several people, each on a device of their own, in one shared workspace, and checks that
 * what one writes reaches the others. A test first makes the workspace on the server, then opens
 * it by name on a device per person. What comes from another device is awaited with `eventually`,
 * `sees` or `waitFor`, because it arrives some time after the typing. A plain `expect` stands only
 * after such a wait has settled the state. Going offline and online again decides when words may
 * leave a device, so the order of those steps is the point of the tests that use it.
 */
import { afterEach, expect, test } from "vitest";
import {
  closeDevices,
  eventually,
  mailedLink,
  makeTeam,
  newPerson,
  openDevice,
  openTeam,
  seededPerson,
  signIn,
} from "./people.ts";

afterEach(closeDevices);

test("two people write at once, one of them offline for a while, and both end with everything", async () => {
  await makeTeam("Bakery", [{ email: seededPerson("Member").email, role: "member" }]);
  const owner = await openTeam("Owner", "Bakery");
  await owner.newPage("Recipes", "Flour", "Water", "Salt");
  const member = await openTeam("Member", "Bakery");
  await member.openPage("Recipes");
  // The member must show the three lines before anybody goes on, so that both devices write from
  // the same starting state.
  await eventually(() => member.blocks()).toEqual([
    "paragraph: Flour",
    "paragraph: Water",
    "paragraph: Salt",
  ]);

  // Within a chain the caret is placed before the text is typed, while the two chains run against
  // each other. They touch different blocks, so the result is the same whoever comes first.
  await Promise.all([
    owner.writeAfter("Flour").then(() => owner.write(", 500 g")),
    member.writeAfter("Salt").then(() => member.write(", 10 g")),
  ]);
  const together = ["paragraph: Flour, 500 g", "paragraph: Water", "paragraph: Salt, 10 g"];
  await eventually(() => owner.blocks()).toEqual(together);
  await eventually(() => member.blocks()).toEqual(together);

  // Both now write without seeing the other's words. They add blocks in different places, one
  // below Water and one below Salt, which leaves a single right order for the merged page.
  await member.context.setOffline(true);
  await member.writeAfter("Salt");
  await member.write("", "Written on the train");
  await owner.writeAfter("Water");
  // The first text ends the Water line and the second becomes a block of its own below it, as the
  // list in `all` shows.
  await owner.write(", warm", "Written in the office");
  await member.context.setOffline(false);
  const all = [
    "paragraph: Flour, 500 g",
    "paragraph: Water, warm",
    "paragraph: Written in the office",
    "paragraph: Salt, 10 g",
    "paragraph: Written on the train",
  ];
  await eventually(() => owner.blocks()).toEqual(all);
  await eventually(() => member.blocks()).toEqual(all);
  // A reload drops what the tab held in memory, so this last check shows that the merged page also
  // comes back when loaded anew.
  await member.reload();
  await eventually(() => member.blocks()).toEqual(all);
});

test("what was written without a connection goes out although another workspace is open by then", async () => {
  await makeTeam("Orchestra", [{ email: seededPerson("Member").email, role: "member" }]);
  const owner = await openTeam("Owner", "Orchestra");
  await owner.newPage("Programme", "First half");
  const member = await openTeam("Member", "Orchestra");
  await member.openPage("Programme");
  await member.sees("First half");
  // The code that sends for other workspaces comes after the first screen.
  await eventually(() =>
    owner.tab.evaluate(() =>
      performance.getEntriesByType("resource").some(({ name }) => name.includes("/BackgroundWork-")),
    ),
  ).toBe(true);

  // The order matters: the words are typed offline so that they cannot leave while Orchestra is
  // open, and the workspace is changed before the connection returns. What the member then sees
  // can only have been sent for a workspace that is no longer on screen.
  await owner.context.setOffline(true);
  await owner.writeAfter("First half");
  await owner.write(" and second");
  await owner.chooseWorkspace("My space");
  await owner.context.setOffline(false);
  await member.sees("First half and second");
});

test("unsent words wait for their writer while somebody else is logged in on the same computer", async () => {
  await makeTeam("Choir", [{ email: seededPerson("Member").email, role: "member" }]);
  const shared = await openTeam("Owner", "Choir");
  await shared.newPage("Songs", "First verse");
  const member = await openTeam("Member", "Choir");
  await member.openPage("Songs");
  await member.sees("First verse");
  const openMenu = async () => {
    await shared.tab.locator(".workspace-switcher").click();
    await shared.tab.getByRole("menuitem", { name: "Log out" }).waitFor();
  };
  // Logging out takes two clicks on entries of the same name: the first brings up the remark about
  // private notes, the second confirms. Either of two texts on the next screen counts as signed
  // out.
  const logOut = async () => {
    await openMenu();
    await shared.clicks("Log out", "menuitem");
    await shared.sees(/private notes stay in this browser/);
    await shared.clicks("Log out", "menuitem");
    await shared.sees(/You are signed out\.|Create a free account/);
  };
  // The code of the menu must have come before the connection goes.
  await openMenu();
  // Leaves the menu closed again, because `openMenu` begins with a click on the switcher.
  await shared.press("Escape");

  await shared.context.setOffline(true);
  await shared.writeAfter("First verse");
  await shared.write(" and second");
  // Still offline, so the words stay unsent on this computer when their writer leaves it.
  await logOut();
  await shared.context.setOffline(false);
  await signIn(shared, seededPerson("Member"));
  await shared.chooseWorkspace("Choir");
  await shared.newPage("Rehearsals");
  // All that is sent from here has arrived with it.
  await member.tab.getByRole("treeitem", { name: "Rehearsals" }).waitFor();
  // Waiting with `eventually` would prove nothing here, as the old text is on screen from the
  // start. The page Rehearsals, made later on the same computer, is the sign that sending has
  // taken place.
  expect(await member.blocks()).toEqual(["paragraph: First verse"]);

  await logOut();
  // The owner's signing in is enough to send the words; nobody opens the page Songs for it.
  await signIn(shared, seededPerson("Owner"));
  await member.sees("First verse and second");
});

test("a viewer reads along and cannot write", async () => {
  await makeTeam("Museum", [{ email: seededPerson("Viewer").email, role: "viewer" }]);
  const owner = await openTeam("Owner", "Museum");
  await owner.newPage("Opening hours", "Nine to five");
  const viewer = await openTeam("Viewer", "Museum");
  await viewer.openPage("Opening hours");
  await viewer.sees("Nine to five");
  // The click goes into the text, so that the typing that follows is aimed at the page and not at
  // nothing.
  await viewer.tab.getByText("Nine to five").click();
  await viewer.write(" or never");
  await viewer.press("Control+n");
  await owner.writeAfter("Nine to five");
  await owner.write(", except Mondays");
  // The whole block is compared, so " or never" on the viewer's screen would fail the test just as
  // the missing words of the owner would.
  await eventually(() => viewer.blocks()).toEqual(["paragraph: Nine to five, except Mondays"]);
  // A page made by Control+n would stand in the viewer's tree alone and make the two counts
  // differ.
  expect(await viewer.tab.getByRole("treeitem").count()).toBe(await owner.tab.getByRole("treeitem").count());
});

test("a link to a page leads there, through signing in too", async () => {
  await makeTeam("Library", [{ email: seededPerson("Viewer").email, role: "viewer" }]);
  const owner = await openTeam("Owner", "Library");
  await owner.newPage("New books", "Two novels");
  await owner.press("Control+s");
  await owner.sees("Saved");
  // Reading the clipboard from a script needs this permission, which holds for the owner's browser
  // context.
  await owner.context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await owner.clicks("Page");
  await owner.clicks("Copy link", "menuitem");
  await owner.sees("Link copied");
  const link = await owner.tab.evaluate(() => navigator.clipboard.readText());

  // The link is opened before signing in, so the page it names has to be remembered through the
  // login.
  const reader = await openDevice({}, link);
  await signIn(reader, seededPerson("Viewer"));
  await eventually(() => reader.title()).toBe("New books");
  // Loaded anew, the address of that link still leads there, and no more once somebody goes elsewhere.
  await reader.reload();
  await eventually(() => reader.title()).toBe("New books");
  await reader.chooseWorkspace("Seed team");
  // The other workspace must have opened a page before the reload, or the reload could come in the
  // middle of the change.
  await reader.tab.locator(".page-title-input").waitFor();
  await reader.reload();
  await reader.tab.locator(".workspace-switcher", { hasText: "Seed team" }).waitFor();
  // Guest is not among the members given to `makeTeam`, so the same link ends in a message instead
  // of the page.
  const stranger = await openDevice({}, link);
  await signIn(stranger, seededPerson("Guest"));
  await stranger.sees("That page is in a workspace you're not in.");
});

test("an invited person comes from the mailed link into the workspace", async () => {
  await makeTeam("Quartet");
  const owner = await openTeam("Owner", "Quartet");
  await owner.newPage("Songs", "Tallis");
  const guest = newPerson("Farah");
  await owner.tab.locator(".workspace-switcher").click();
  await owner.clicks("Invite members", "menuitem");
  await owner.fills("Invite by email", guest.email);
  await owner.clicks("Invite");
  await owner.sees("Pending invitations");

  // `mailedLink` is asked twice for one person and must be asked at the right moment: here it
  // gives the invitation, and after "Confirm your email" the link that confirms the address.
  const device = await openDevice({}, await mailedLink(guest));
  await device.sees("Join Quartet");
  await device.clicks("Create an account to join");
  await device.sees("Create your account");
  await device.fills("Your name", guest.name);
  await device.fills("Password", guest.password);
  await device.clicks("Create account");
  await device.sees("Confirm your email");
  // The invitation is not opened again: after confirming, the same tab offers to join.
  await device.tab.goto(await mailedLink(guest));
  await device.clicks("Join workspace");
  await device.tab.locator(".workspace-switcher", { hasText: "Quartet" }).waitFor();
  await device.openPage("Songs");
  await device.writeAfter("Tallis");
  await device.write(" and Byrd");
  await owner.press("Escape");
  await eventually(() => owner.blocks()).toEqual(["paragraph: Tallis and Byrd"]);
});
