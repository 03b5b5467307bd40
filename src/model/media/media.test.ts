import { expect, test } from "vitest";
import type { Block, Page, Workspace } from "../records.ts";
import { coverArtList, coverArtPicker, findCoverArt } from "./coverArt.ts";
import { dataUrlToBlob } from "./dataUrls.ts";
import { coverArtUrl, isFileRef, isPictureRef } from "./mediaRefs.ts";
import { collectPageMedia, collectWorkspaceMedia, mapWorkspaceMedia } from "./mediaWalk.ts";

const hash = "0123456789abcdef".repeat(4);
const image = (id: string, dataUrl: string): Block => ({
  id,
  type: "image",
  dataUrl,
  fileName: "",
  caption: "",
  alt: "",
  width: 100,
  alignment: "center",
});
const page = (id: string, blocks: Block[], extra: Partial<Page> = {}): Page => ({
  id,
  parentId: null,
  title: id,
  icon: "",
  blocks,
  createdAt: 1,
  updatedAt: 1,
  ...extra,
});

/** A page with one picture in every place that can hold one, numbered in the order of the walk. */
const everywhere = page(
  "everywhere",
  [
    image("i", "3"),
    { id: "t", type: "toggle", content: "", open: true, children: [image("ti", "4")] },
    { id: "c", type: "columns", columns: [{ id: "c1", blocks: [image("ci", "5")] }] },
    {
      id: "d",
      type: "database",
      title: "",
      view: "table",
      columns: [],
      rows: [{ id: "r", cells: {}, blocks: [image("ri", "6")], icon: "7", cover: "8" }],
      templates: [{ id: "rt", cells: {}, cover: "9" }],
    },
    { id: "b", type: "button", label: "", template: [image("bi", "10")] },
    {
      id: "a",
      type: "addon",
      addon: "x",
      kind: "y",
      schemaVersion: 1,
      data: {},
      preview: "11",
      files: { f: "12" },
    },
    { id: "f", type: "file", fileId: "", ref: "no", name: "", size: 0, accept: "any" },
  ],
  { cover: "1", icon: "2" },
);
const workspace: Workspace = {
  name: "",
  pages: { everywhere, plain: page("plain", [image("p", "1")]) },
  rootPageIds: [],
  trash: [
    { page: page("old", []), descendants: [page("older", [image("o", "13")])], rootIndex: 0, trashedAt: 1 },
  ],
  favorites: [],
  recents: [],
  settings: {},
};

function freeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null) Object.values(Object.freeze(value)).forEach(freeze);
  return value;
}

test("every picture is found once, in every place that can hold one", () => {
  const numbers = Array.from({ length: 13 }, (_, index) => String(index + 1));
  expect(collectPageMedia(everywhere, () => true)).toEqual(numbers.slice(0, 12));
  expect(collectWorkspaceMedia(workspace, () => true)).toEqual(numbers);
});

test("a walk that changes nothing returns the very workspace, and one change copies only its path", () => {
  freeze(workspace);
  expect(mapWorkspaceMedia(workspace, (value) => value)).toBe(workspace);
  const changed = mapWorkspaceMedia(workspace, (value) => (value === "10" ? "new" : undefined));
  expect(collectPageMedia(changed.pages.everywhere as Page, () => true)).toContain("new");
  expect(changed.pages.plain).toBe(workspace.pages.plain);
  expect(changed.pages.everywhere?.blocks[3]).toBe(everywhere.blocks[3]);
  expect(changed.trash).toBe(workspace.trash);
});

test.each([
  [`norvi-file:${hash}`, true, true],
  [`norvi-file:${hash.toUpperCase()}`, false, false],
  [`norvi-file:${hash}0`, false, false],
  [`norvi-file:../../${hash}`, false, false],
  ["norvi-art:anything", false, true],
  ["DATA:image/png;base64,AA==", false, true],
  ["https://images.unsplash.com/photo-1", false, true],
  ["https://images.unsplash.com.example/photo-1", false, false],
  [`norvi-media:${hash}`, false, false],
  [undefined, false, false],
])("%s: stored file %s, picture %s", (value, isFile, isPicture) => {
  expect([isFileRef(value), isPictureRef(value)]).toEqual([isFile, isPicture]);
});

test.each([
  ["data:image/svg+xml;utf8,%3Csvg%3E%C3%BC", "image/svg+xml", "<svg>ü"],
  ["data:image/png;base64,aGk=", "image/png", "hi"],
  ["data:image/png;base64,a*", null, null],
  ["data:image/png,%zz", null, null],
  ["data:text/plain,hi", null, null],
])("the picture in %s", async (text, type, content) => {
  const blob = dataUrlToBlob(text);
  expect([blob?.type ?? null, blob ? await blob.text() : null]).toEqual([type, content]);
});

test("covers are handed out once each before any comes again", () => {
  const pick = coverArtPicker();
  const round = () => coverArtList.map(() => pick() ?? "");
  const first = round();
  expect(coverArtList).toHaveLength(37);
  expect(new Set(first).size).toBe(37);
  expect(round().sort()).toEqual(first.sort());
  expect(findCoverArt("norvi-art:unknown")).toBeUndefined();
  expect(coverArtUrl("norvi-art:../../other")).toBeUndefined();
  expect(coverArtUrl("norvi-art:met-11321-the-sea", true)).toBe(
    "/assets/covers/met-11321-the-sea-thumb.webp",
  );
});
