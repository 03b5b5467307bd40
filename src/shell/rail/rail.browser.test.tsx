/*
 * Runs the rail in a real browser page and checks Home, the inbox and the help menu through what a
 * person sees and clicks. Each test calls show, which seeds notifications through localStorage,
 * opens the inbox for the test user and renders the rail with spies as its callbacks. The inbox
 * and the storage are shared between tests, so the teardown has to reset both.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page as screen } from "vitest/browser";
import { ApiClient } from "../../api/apiClient.ts";
import type { NotificationItem } from "../../cloud/notifications/centreState.ts";
import { closeInbox, openInbox } from "../../cloud/notifications/inbox.ts";
import { page, workspace } from "../../model/workspaceFixture.ts";
import { hideShell, showInShell, testUser } from "../shellFixture.tsx";
import { Rail, type RailProps } from "./Rail.tsx";

// The arrow function returns the promise, so Vitest waits for the new size before a test renders.
beforeEach(() => screen.viewport(1200, 800));
// Clearing the storage keeps one test's notifications, and the Arabic set in the last test, from
// reaching another.
afterEach(() => {
  hideShell();
  closeInbox();
  localStorage.clear();
});

/**
 * Renders the rail over a given inbox and returns the spies. The storage has to be filled before
 * openInbox, since the items are not handed over in the call.
 */
function show(items: Partial<NotificationItem>[] = [], given: Partial<RailProps> = {}) {
  // Each item is a millisecond older than the one before, so the first in the array is the newest
  // and the list keeps the array's order. The item is spread last, so a test names just the fields
  // that differ from an unread reminder.
  const stored = items.map((item, index) => ({
    id: `rem_${index}`,
    kind: "reminder",
    workspaceId: "personal",
    pageId: "a",
    createdAt: Date.now() - index,
    read: false,
    ...item,
  }));
  localStorage.setItem(`norvi-notifications:${testUser.id}`, JSON.stringify({ items: stored }));
  openInbox({ userId: testUser.id, api: new ApiClient(null), switchWorkspace: () => true });
  const operations = {
    onSelect: vi.fn(),
    onOpenSearch: vi.fn(),
    onOpenDailyNote: vi.fn(),
    onOpenSettings: vi.fn(),
    onTogglePanel: vi.fn(),
  };
  // What a test passes as given is spread after these and wins over them, as with the workspace
  // and the marked page in the first test.
  const props = { workspace: workspace([page("a")]), marked: "a", panelOpen: true, ...operations };
  showInShell(<Rail {...props} {...given} />);
  return operations;
}

test("home is the first page that is no template, and off when there is none", async () => {
  const template = page("t", [], { template: true });
  // The template stands ahead of "b", so Home reaches "b" only if templates are skipped.
  const { onSelect } = show([], { workspace: workspace([template, page("b")]), marked: "b" });
  const home = screen.getByRole("button", { name: "Home" });
  await expect.element(home).toHaveAttribute("aria-current", "page");
  await home.click();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith("b");
  // Locators look their element up anew at each use, so home also serves for this second
  // rendering.
  show([], { workspace: workspace([template]) });
  await expect.element(home).toBeDisabled();
});

test("the inbox counts what is unread, and empties as it is read", async () => {
  // Empty objects take all the defaults, which makes 150 unread reminders, well past the badge's
  // limit of 99.
  show(Array.from({ length: 150 }, () => ({})));
  await expect.element(screen.getByText("99+")).toBeVisible();
  await expect.element(screen.getByText("150 unread")).toBeInTheDocument();
  await screen.getByRole("button", { name: "Inbox" }).click();
  // Exact, because a loose match ignores case and would also find "150 unread" in the badge.
  await screen.getByText("Unread", { exact: true }).click();
  await screen.getByRole("button", { name: "Mark as read", exact: true }).first().click();
  await expect.element(screen.getByText("149 unread")).toBeInTheDocument();
  await screen.getByRole("button", { name: "Mark all as read" }).click();
  await expect.element(screen.getByText("You're all caught up.")).toBeVisible();
  await expect.element(screen.getByText("99+")).not.toBeInTheDocument();
});

test("an entry says who did what, and where", async () => {
  show([
    { kind: "mention", pageTitle: "Plan", teamName: "Design", read: true },
    { kind: "assign", actorName: "Omar", teamName: "Design" },
  ]);
  await screen.getByRole("button", { name: "Inbox" }).click();
  const texts = () =>
    screen
      .getByRole("listitem")
      .all()
      .map((entry) => entry.element().textContent);
  // Polls because the list's code is loaded on demand; once both entries are there, their texts
  // can be read directly.
  await expect.poll(texts).toHaveLength(2);
  // The place "Plan" does not name the team, so "Design" follows on its own. In the second entry
  // the place already ends in "Design", and the end anchor would fail if the team were repeated.
  expect(texts()[0]).toMatch(/Someone mentioned you.*in Plan.*Design$/);
  expect(texts()[1]).toMatch(/Omar assigned you.*to a page in Design$/);
});

test("the help menu leads to the guide in the language of the interface", async () => {
  // Stubbed so that no real window opens and the address can be read from the first call.
  const open = vi.spyOn(window, "open").mockReturnValue(null);
  localStorage.setItem("norvi.language", "ar");
  show();
  await screen.getByRole("button", { name: "Help and feedback" }).click();
  const guide = screen.getByRole("menuitem", { name: "User guide" });
  await guide.click();
  expect(open.mock.calls[0]?.[0]).toBe(`${location.origin}/guide/ar`);
  await expect.element(guide).toBeVisible();
  open.mockRestore();
});
