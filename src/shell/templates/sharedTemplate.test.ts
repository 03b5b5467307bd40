import { expect, test } from "vitest";
import { cloneBlocks } from "../../model/blocks/cloneBlock.ts";
import { createPageRecord } from "../../model/constructors.ts";
import { createBlock } from "../../model/kinds/textKinds.ts";
import type { AddonBlock, Block, Page } from "../../model/records.ts";
import { readTemplateShare, toSharedTemplate } from "./sharedTemplate.ts";

const paragraph = (content: string): Block => ({ ...createBlock(), content }) as Block;
const link = { id: "link", type: "page", pageId: "elsewhere" } as Block;
const source: Page = {
  ...createPageRecord("Weekly plan", "🗓️", "parent", [
    paragraph("With @[user:u1.abc123|Omar] on @[page:p1|Budget], @[date:2026-03-01]"),
    {
      id: "columns",
      type: "columns",
      columns: [
        { id: "c1", blocks: [{ ...createBlock("toggle"), children: [paragraph("stays"), link] } as Block] },
        { id: "c2", blocks: [] },
      ],
    } as Block,
    link,
  ]),
  cover: "linear-gradient(#fff, #000)",
  coverPosition: { x: 50, y: 20 },
  passwordLocked: true,
  comments: [],
};

const notes = { pages: { [source.id]: source }, trash: [] };

test("a template leaves without people, other pages, comments and locks", () => {
  const shared = toSharedTemplate(source, notes);
  expect(shared).toMatchObject({ title: "Weekly plan", icon: "🗓️", parentId: null, template: true });
  expect(shared).not.toHaveProperty("passwordLocked");
  expect(shared).not.toHaveProperty("comments");
  const text = JSON.stringify(shared.blocks);
  expect(text).toContain("With Omar on Budget, @[date:2026-03-01]");
  expect(text).toContain("stays");
  expect(text).not.toContain('"type":"page"');
  expect(source.blocks).toHaveLength(3);

  const budget = { ...createPageRecord("Budget", "", null, []), id: "p1", passwordLocked: true };
  const pages = { ...notes.pages, p1: budget };
  expect(JSON.stringify(toSharedTemplate(source, { pages, trash: [] }))).toContain("With Omar on Locked,");
});

test("rows of a database leave without comments, people, and what is locked", () => {
  const comments = [{ id: "c", authorId: "u1", authorName: "Omar", text: "psst", createdAt: 1 }];
  const written = { createdBy: "u1", updatedBy: "u1", comments };
  const database: Block = {
    id: "d",
    type: "database",
    title: "Tasks",
    view: "table",
    columns: [
      { id: "name", name: "Name", type: "text" },
      { id: "who", name: "Who", type: "person" },
    ],
    rows: [
      { id: "open", cells: { name: "Tea", who: ["u1"] }, blocks: [paragraph("stays"), link], ...written },
      {
        id: "locked",
        cells: { name: "Gift" },
        passwordLocked: true,
        blocks: [paragraph("psst")],
        ...written,
      },
    ],
  };
  const [shared] = toSharedTemplate({ ...source, blocks: [database] }, notes).blocks;
  expect(shared).toMatchObject({ rows: [{ cells: { name: "Tea" } }, { cells: { name: "Gift" } }] });
  expect(JSON.stringify(shared)).toContain("stays");
  expect(JSON.stringify(shared)).not.toMatch(/psst|u1|elsewhere|passwordLocked/);
});

test("a reminder travels without the one it reminds", () => {
  const shared = toSharedTemplate({ ...source, blocks: [paragraph("@[remind:2026-03-01T09:00|u1]")] }, notes);
  expect(JSON.stringify(shared.blocks)).toContain("@[remind:2026-03-01T09:00]");
});

test("only a whole page is taken from a share", () => {
  const share = readTemplateShare({
    page: JSON.parse(JSON.stringify(toSharedTemplate(source, notes))),
    sharedBy: "Sara",
  });
  expect(share).toMatchObject({
    sharedBy: "Sara",
    page: { title: "Weekly plan", template: true, cover: source.cover, coverPosition: { x: 50, y: 20 } },
  });
  for (const answer of [
    null,
    { page: null },
    { page: { title: 3, blocks: [] } },
    { page: { title: "x", blocks: [{ id: "a", type: "paragraph" }] } },
    { page: { title: "x", blocks: [{ id: "a", type: "script", content: "" }] } },
  ])
    expect(readTemplateShare(answer), JSON.stringify(answer)).toBeNull();
});

test("a study space leaves with its settings alone, and a copy of one's own with its palaces", () => {
  const settings = { v: 1, kind: "book", newPerDay: 9, exam: "2026-06-01" };
  const palaces = [{ id: "home", version: 1, name: "Home", spots: ["Door"] }];
  const memory = {
    cards: [{ id: "b" }],
    days: { "2026-03-01": { n: 1 } },
    hooks: { b: { text: "x" } },
    hl: {},
  };
  const space = {
    ...{ id: "s", type: "addon", addon: "study", kind: "space", schemaVersion: 1 },
    data: { ...settings, ...memory, palaces },
  } as Block;
  const dataIn = (blocks: readonly Block[]) => (blocks[0] as AddonBlock).data;
  expect(dataIn(toSharedTemplate({ ...source, blocks: [space] }, notes).blocks)).toEqual(settings);
  expect(dataIn(cloneBlocks([space]))).toEqual({ ...settings, palaces });
});
