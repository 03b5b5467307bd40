/*
 * Reads the prompt as plain text for the places a run can start from: nothing picked, a page
 * picked, another page open, and a database row. It also checks that the date follows the person's
 * time zone.
 */
import { afterEach, expect, test, vi } from "vitest";
import { agentSystemPrompt } from "./agentSystemPrompt.ts";
import { firstBuildPrompt } from "./firstBuildPrompt.ts";

afterEach(() => vi.unstubAllEnvs());

const notes = { name: "Home" };

test("the model is told where to work, and each page once", () => {
  const [a, b] = [
    { id: "page_a", title: "" },
    { id: "page_b", title: "Plans" },
  ];
  const nowhere = agentSystemPrompt(notes);
  expect(nowhere).toContain("new top-level page");
  expect(nowhere).not.toMatch(/page_[ab]/);

  const picked = agentSystemPrompt(notes, { ...a, selection: "- One" }, "", a);
  // Splitting gives two pieces only if the id occurs exactly once, so a page that is both picked
  // and open is not described a second time.
  expect(picked.split("page_a")).toHaveLength(2);
  expect(picked).toContain('"Untitled" (id page_a)');
  expect(picked).toContain("<selected>\n- One\n</selected>");
  expect(agentSystemPrompt(notes, a, "", b)).toContain('has the page "Plans" (id page_b) open');
  expect(agentSystemPrompt(notes, undefined, firstBuildPrompt).endsWith(firstBuildPrompt)).toBe(true);
});

test("of a row it is told what can be done with a row", () => {
  const row = { id: "row_a", title: "Paint", heldBy: { id: "page_b", title: "Tasks" } };
  const open = agentSystemPrompt(notes, undefined, "", row);
  expect(open).toMatch(/database row "Paint" \(id row_a\) open .* the page "Tasks" \(id page_b\)/);
  const picked = agentSystemPrompt(notes, row, "", row);
  expect(picked).toContain('the database row "Paint" (id row_a) for you to work in');
  // Nothing can be built inside a row, so the advice for pages must not show up.
  expect(picked).not.toContain("parentPageId for build_workspace");
});

test.each([
  ["Africa/Khartoum", "2026-03-01"],
  ["America/Los_Angeles", "2026-02-28"],
])("today is the person's day in %s", (zone, day) => {
  // 22:30 UTC is 00:30 of the next day in Khartoum, two hours ahead, and 14:30 of the same day in
  // Los Angeles, eight hours behind.
  vi.stubEnv("TZ", zone);
  const prompt = agentSystemPrompt(notes, undefined, "", undefined, new Date("2026-02-28T22:30Z"));
  expect(prompt).toContain(`Today is ${day}. The workspace is "Home".`);
});
