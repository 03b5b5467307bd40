import { expect, test } from "vitest";
import { agentSystemPrompt } from "./agentSystemPrompt.ts";
import { firstBuildPrompt } from "./firstBuildPrompt.ts";

const notes = { name: "Home" };
const at = (time: string) => new Date(time);

test("the model is told where to work, and each page once", () => {
  const [a, b] = [
    { id: "page_a", title: "" },
    { id: "page_b", title: "Plans" },
  ];
  const nowhere = agentSystemPrompt(notes, undefined, "", undefined, at("2026-03-01T01:00+03:00"));
  expect(nowhere).toContain('Today is 2026-02-28. The workspace is "Home".');
  expect(nowhere).toContain("new top-level page");
  expect(nowhere).not.toMatch(/page_[ab]/);

  const picked = agentSystemPrompt(notes, { ...a, selection: "- One" }, "", a);
  expect(picked.split("page_a")).toHaveLength(2);
  expect(picked).toContain('"Untitled" (id page_a)');
  expect(picked).toContain("<selected>\n- One\n</selected>");
  expect(agentSystemPrompt(notes, a, "", b)).toContain('has the page "Plans" (id page_b) open');
  expect(agentSystemPrompt(notes, undefined, firstBuildPrompt).endsWith(firstBuildPrompt)).toBe(true);
});
