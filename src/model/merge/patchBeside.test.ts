import { expect, test, vi } from "vitest";
import type { TrashEntry } from "../records.ts";
import { page, paragraph, workspace } from "../workspaceFixture.ts";
import { changesSince, saveOfWhole, withChanges } from "./patchBeside.ts";

const pages = ["a", "b", "c"].map((id) => page(id, [paragraph(`${id}1`, "Words ".repeat(300))]));
const trashed = (id: string): TrashEntry => ({
  page: page(id, [paragraph(`${id}1`, "Gone ".repeat(300))]),
  descendants: [],
  rootIndex: 0,
  trashedAt: 1,
});
const notes = workspace(pages, { trash: [trashed("old"), trashed("older")] });
const whole = { save: "first", value: notes };

test("what changed makes the new notes of the whole, and leaves all else the very same", () => {
  const next = { ...notes, pages: { ...notes.pages, b: page("b", [paragraph("b1", "New")]) } };
  const changes = changesSince(whole, "second", next) ?? undefined;
  const read = withChanges(notes, "second", changes) as typeof notes;
  expect(read).toEqual(next);
  expect(read.pages.a).toBe(notes.pages.a);
  expect(read.trash).toBe(notes.trash);
  expect(saveOfWhole("second", changes)).toBe("first");
});

test("it counts no more once somebody has stored the whole", () => {
  const changes = changesSince(whole, "second", { ...notes, name: "Mine" }) ?? undefined;
  expect([saveOfWhole("third", changes), withChanges(notes, "third", changes)]).toEqual(["third", notes]);
});

test("where a page was changed in place, the others are read with what changed in them", () => {
  const log = vi.spyOn(console, "error").mockReturnValue();
  const stored = structuredClone(notes);
  notes.pages.a?.blocks.push(paragraph("a2", "In place"));
  const blocks = [...(notes.pages.a?.blocks ?? []), paragraph("a3", "New")];
  const b = page("b", [paragraph("b1", "New")]);
  const next = { ...notes, pages: { ...notes.pages, a: page("a", blocks, { title: "New" }), b } };
  const changes = changesSince(whole, "second", next) ?? undefined;
  notes.pages.a?.blocks.pop();
  const onMisfit = vi.fn();
  const read = withChanges(stored, "second", changes, onMisfit) as typeof notes;
  expect(read.pages).toEqual({ ...stored.pages, a: { ...stored.pages.a, title: "New" }, b });
  expect(onMisfit).toHaveBeenCalledOnce();
  expect(log.mock.calls).toEqual([["What changed in pages.a.blocks does not fit what is stored"]]);
  log.mockRestore();
});

test.each([
  ["a page that joins the trash", { ...notes, trash: [trashed("new"), ...notes.trash] }, 2000],
  ["a trash without its newest page", { ...notes, trash: notes.trash.slice(1) }, 100],
  ["nothing", structuredClone(notes), 10],
])("%s brings no other page along", (_what, next, longest) => {
  expect(changesSince(whole, "second", next)?.patch.length).toBeLessThan(longest);
});

test("where nearly all is new, the whole is stored anew", () => {
  expect(
    changesSince(whole, "second", workspace([page("d", [paragraph("d1", "Other ".repeat(300))])])),
  ).toBeNull();
});
