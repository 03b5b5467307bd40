/*
 * Opens whole screens on workspaces of a chosen age and checks when the question stands in place
 * of the page, what ends it and what brings it back. The age, the pages and the entries in local
 * storage decide that together, so the tests vary one of them at a time. The last test is about
 * the banner over a finished build instead, and sets up its record directly.
 */
import { afterEach, expect, test } from "vitest";
import { page as browserPage } from "vitest/browser";
import type { ServerConfig } from "../../../api/contract/records.ts";
import { database, property, row } from "../../../database/engine/databaseFixture.ts";
import { databasesIn } from "../../../model/databaseIndex.ts";
import { createStarterWorkspace } from "../../../model/starter/starterWorkspace.ts";
import { page } from "../../../model/workspaceFixture.ts";
import { testTeam } from "../../shellFixture.tsx";
import { openScreen } from "../screenFixture.tsx";
import { keepFirstBuilt } from "./firstBuiltRecords.ts";

// Answers and waiting prompts are stored under the team's id, so one test would otherwise silence
// the question for the next.
afterEach(() => localStorage.clear());

const hour = 3_600_000;

const starterPages = () => Object.values(createStarterWorkspace().pages);

/** A workspace on a server with hosted AI, so many hours old. */
function openNew(hours: number, pages = starterPages()) {
  // The limit is 24 hours: 1 falls within the first day, 25 lies an hour past it.
  const activeTeam = testTeam("owner", { createdAt: Date.now() - hours * hour });
  return openScreen(pages, { activeTeam, config: { agent: { hosted: true } } as ServerConfig });
}

const question = browserPage.getByRole("heading", { name: "What do you want to manage?" });
const title = browserPage.getByRole("textbox", { name: "Page title" });
/**
 * Text from a sample page, which tells that the page is drawn and not the question.
 */
const sample = browserPage.getByText("Your ideas, in one calm place.").first();

test("a new workspace asks what to build, once", async () => {
  const [screen, close] = await openNew(1);
  await expect.element(question).toBeVisible();
  await browserPage.getByRole("button", { name: "My clinic: patients and appointments" }).click();
  await browserPage.getByRole("button", { name: "Send" }).click();
  expect(screen.memory.state.agent).toMatchObject({
    isOpen: true,
    request: { prompt: "My clinic: patients and appointments", firstBuild: true },
  });
  await expect.element(sample).toBeVisible();
  close();

  // A second screen plays a later visit. Local storage is cleared after the test and not in
  // between, so the answer from the first screen still counts.
  const [, closeAgain] = await openNew(1);
  await expect.element(sample).toBeVisible();
  await expect.element(question).not.toBeInTheDocument();
  closeAgain();
});

test("whoever wants the sample pages gets them at once", async () => {
  const [, close] = await openNew(1);
  await browserPage.getByRole("button", { name: "Start with sample pages" }).click();
  await expect.element(sample).toBeVisible();
  close();
});

test("whoever opens a page sees it, and finds the question on the way back", async () => {
  const [screen, close] = await openNew(1);
  await expect.element(question).toBeVisible();
  screen.actions.selectPage("page_archive");
  await expect.element(title).toHaveValue("Archive");
  // Nothing was answered or written meanwhile, so the question's conditions hold again once the
  // navigation is back at its start.
  screen.actions.goBack();
  await expect.element(question).toBeVisible();
  // The page that the sidebar marks is a page like any other.
  screen.actions.selectPage("page_home");
  await expect.element(sample).toBeVisible();
  close();
});

// Without pages another greeting stands there at first, hence the two texts to wait for below.
test.each([
  ["the first page", []],
  ["one more page", starterPages()],
])("whoever makes %s writes there, and is never asked again", async (_, pages) => {
  const [screen, close] = await openNew(1, pages);
  await expect
    .element(pages.length > 0 ? question : browserPage.getByText("Your space is ready."))
    .toBeVisible();
  screen.actions.createPage();
  await expect.element(title).toBeVisible();
  await title.fill("Shopping");
  expect(screen.memory.state.agent.isOpen).toBe(false);
  // Going back alone would return to the question, as in the test before. The new page is no
  // untouched starter page, and that keeps it away.
  screen.actions.goBack();
  await expect.element(question).not.toBeInTheDocument();
  close();
});

test("what grows under a dialog leaves the keys to it", async () => {
  // Old enough for the page to be drawn at once, since the test needs its title field behind the
  // dialog.
  const [screen, close] = await openNew(25);
  await expect.element(sample).toBeVisible();
  screen.actions.toggleOverlay("shortcuts");
  const dialog = browserPage.getByRole("dialog");
  await expect.element(dialog).toBeVisible();
  const field = document.querySelector<HTMLElement>(".page-title-input");
  // Takes the focus as a field would that appears late. The poll then waits until the focus is
  // inside the dialog again.
  field?.focus();
  await expect.poll(() => document.activeElement?.closest("[role=dialog]")).not.toBeNull();
  close();
});

// Both cases have the same age, so the waiting request alone makes the difference.
test.each([
  { hours: 25, isAsked: false },
  { hours: 25, pending: "My shop", isAsked: true },
])("after $hours hours, with the request $pending: $isAsked", async (given) => {
  // Must match the key that FirstBuild makes for this team, and be there before the screen opens,
  // because it is read at the first render.
  if (given.pending) localStorage.setItem("ruvel.first-build-pending.team_1", given.pending);
  const [, close] = await openNew(given.hours);
  await expect.element(given.isAsked ? question : sample).toBeVisible();
  if (given.pending)
    await expect.element(browserPage.getByLabelText("Message the agent")).toHaveValue(given.pending);
  close();
});

test("samples can be cleared again once undo has brought them back", async () => {
  // The row's id is listed under the same database in the record below, which is what marks it as
  // a sample.
  const tasks = database(
    "tasks",
    [property("Name", "text")],
    [row("one", { name: "Try it" }, { updatedAt: 1 })],
  );
  const record = { pageId: "built", chatId: "c", prompt: "Tasks", builtAt: 2, suggestions: [] };
  // The id has to equal the activeId of the screen, by which the banner looks up its record.
  keepFirstBuilt("here", { ...record, samples: { tasks: ["one"] } });
  const [screen, close] = await openScreen([page("built", [tasks])], { activeId: "here" });
  const clear = browserPage.getByRole("button", { name: "Clear samples" });
  const rows = () => databasesIn(screen.pages().built?.blocks ?? []).flatMap((block) => block.rows);
  await clear.click();
  await expect.element(clear).not.toBeInTheDocument();
  expect(rows()).toEqual([]);
  // Clearing leaves the record alone, so the button can return as soon as the row is back.
  screen.actions.undo();
  await expect.element(clear).toBeVisible();
  expect(rows()).toHaveLength(1);
  // Records are also held in a map of their module, which clearing local storage does not reach.
  keepFirstBuilt("here", null);
  close();
});
