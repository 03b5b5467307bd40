import { afterEach, expect, test } from "vitest";
import { page as browserPage } from "vitest/browser";
import type { ServerConfig } from "../../../api/contract/records.ts";
import { page, paragraph } from "../../../model/testWorkspaces.ts";
import { testTeam } from "../../shellFixture.tsx";
import { openScreen } from "../screenFixture.tsx";

afterEach(() => localStorage.clear());

const hour = 3_600_000;

/** A workspace on a server with hosted AI, so many hours old. */
function openNew(hours: number, pageCount = 1) {
  const pages = Array.from({ length: pageCount }, (_, index) =>
    page(`First-${index}`, [paragraph(`text-${index}`, "Sample")]),
  );
  const activeTeam = testTeam("owner", { createdAt: Date.now() - hours * hour });
  return openScreen(pages, { activeTeam, config: { agent: { hosted: true } } as ServerConfig });
}

const question = browserPage.getByRole("heading", { name: "What do you want to manage?" });
const sample = browserPage.getByText("Sample").first();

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
  const [screen, close] = await openNew(1, 2);
  await expect.element(question).toBeVisible();
  screen.actions.createPage(null, "My own");
  await expect.element(browserPage.getByRole("textbox", { name: "Page title" })).toHaveValue("My own");
  screen.actions.goBack();
  await expect.element(question).toBeVisible();
  close();
});

test.each([
  { hours: 25, pages: 1, isAsked: false },
  { hours: 25, pages: 1, pending: "My shop", isAsked: true },
  { hours: 1, pages: 40, isAsked: false },
])("after $hours hours, with $pages pages and the request $pending: $isAsked", async (given) => {
  if (given.pending) localStorage.setItem("ruvel.first-build-pending.team_1", given.pending);
  const [, close] = await openNew(given.hours, given.pages);
  await expect.element(given.isAsked ? question : sample).toBeVisible();
  if (given.pending)
    await expect.element(browserPage.getByLabelText("Message the agent")).toHaveValue(given.pending);
  close();
});
