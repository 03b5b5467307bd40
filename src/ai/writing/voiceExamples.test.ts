/*
 * Checks which pages are picked as writing samples for a letter, in which order, and where a long
 * one is cut.
 */
import { expect, test } from "vitest";
import { page, paragraph, workspace } from "../../model/workspaceFixture.ts";
import { readableNotes } from "../mcp/readableNotes.ts";
import { findVoiceExamples } from "./voiceExamples.ts";

/**
 * One paragraph of the given number of letters, to test the length limits exactly.
 */
const text = (length: number) => [paragraph("text", "x".repeat(length))];

test("examples come from pages that are near, long enough and not secret, the nearest first", () => {
  const letter = page("letter", [], { title: "Letter", parentId: "home" });
  // The keywords are "write", "the", "school" and "letter". School, Old letter and New letter
  // share one each and score 3, so the newest goes first. Sums scores 2 for its parent alone and
  // comes too late for the three places; Letter to parents scores 5 but is one character too
  // short.
  const notes = workspace([
    page("home", text(400), { title: "School", updatedAt: 0 }),
    letter,
    page("old", text(1300), { title: "Old letter", updatedAt: 1 }),
    page("new", text(400), { title: "New letter", updatedAt: 2 }),
    page("sibling", text(400), { title: "Sums", parentId: "home" }),
    page("short", text(299), { title: "Letter to parents", parentId: "home" }),
    page("secret", text(400), { title: "Secret letter", passwordLocked: true }),
    page("below", text(400), { title: "Letter below", parentId: "secret" }),
    page("far", text(400), { title: "Recipes" }),
  ]);
  const examples = findVoiceExamples(readableNotes(notes), letter, "Write to the school");
  expect(examples.split("\n\n").map((example) => example.split("\n")[0])).toEqual([
    "## New letter",
    "## Old letter",
    "## School",
  ]);
  expect(examples).toContain(`${"x".repeat(1200)} […]`);
});
