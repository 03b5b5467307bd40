import { expect, test } from "vitest";
import type { Block, DatabaseBlock, Page } from "../records.ts";
import { page, paragraph, workspace } from "../workspaceFixture.ts";
import { givesSameGraph } from "./givesSameGraph.ts";
import { graphNeighbourhood } from "./graphNeighbourhood.ts";
import { buildLinkGraph, defaultGraphFilters, type GraphFilters } from "./linkGraph.ts";

const linkBlock = (pageId: string): Block => ({ id: `to-${pageId}`, type: "page", pageId });
const database = (id: string, rest: Partial<DatabaseBlock> = {}): DatabaseBlock => ({
  id,
  type: "database",
  title: id,
  view: "table",
  columns: [{ id: "name", name: "Name", type: "text" }],
  rows: [],
  ...rest,
});

/** The links as "kind source>target", with the weight where it is more than one. */
function links(pages: Page[], filters: Partial<GraphFilters> = {}) {
  const graph = buildLinkGraph(workspace(pages), [{ id: "u1", name: "Ann" }], {
    ...defaultGraphFilters,
    ...filters,
  });
  return graph.links.map(({ id, weight }) => (weight > 1 ? `${id} ×${weight}` : id));
}

test("a link and a mention of one page are one link of two", () => {
  const blocks = [
    linkBlock("b"),
    paragraph("p", "see @[page:b|B] and @[page:gone|Gone] and @[page:a|me]"),
    linkBlock("kid"),
  ];
  const pages = [page("a", blocks), page("b"), page("kid", [], { parentId: "a" })];
  expect(links(pages)).toEqual(["link:page:a>page:b ×2", "child:page:a>page:kid"]);
  expect(links(pages, { child: false })).toEqual(["link:page:a>page:b ×2", "link:page:a>page:kid"]);
});

test("finds mentions in columns, tables, captions and comments", () => {
  const inner: Block[] = [
    { id: "t", type: "table", rows: [["", "@[page:b]"]] },
    { id: "e", type: "embed", url: "", caption: "@[page:b]" },
    { ...paragraph("p"), children: [paragraph("q", "@[page:b]")] } as Block,
  ];
  const comments = [{ id: "c", authorId: "u", authorName: "U", text: "@[page:b]", createdAt: 1 }];
  const columns: Block = { id: "cols", type: "columns", columns: [{ id: "col", blocks: inner }] };
  expect(links([page("a", [columns], { comments }), page("b")])).toEqual(["link:page:a>page:b ×4"]);
});

test("rows link by themselves, for their database, or for the page", () => {
  const tasks = database("tasks", {
    columns: [
      { id: "name", name: "Name", type: "text" },
      { id: "for", name: "For", type: "relation", relationDatabaseId: "goals" },
    ],
    rows: [
      {
        id: "r1",
        cells: { name: "Ask @[user:u1.x|Ann]", for: ["g1", "gone"] },
        blocks: [paragraph("x", "@[page:b]")],
      },
    ],
  });
  const goals = database("goals", { rows: [{ id: "g1", cells: { name: "@[row:r1|Ask]" } }] });
  const pages = [page("a", [tasks]), page("b", [goals])];
  expect(links(pages)).toEqual([
    "database:page:a>database:tasks",
    "record:database:tasks>record:r1",
    "link:record:r1>page:b",
    "database:page:b>database:goals",
    "record:database:goals>record:g1",
    "relation:record:r1>record:g1",
    "link:record:g1>record:r1",
    "relation:database:tasks>database:goals",
  ]);
  expect(links(pages, { records: false, child: false })).toContain("link:database:tasks>page:b");
  expect(links(pages, { records: false, database: false })).toEqual(["link:page:a>page:b"]);
  const { nodes } = buildLinkGraph(workspace(pages));
  expect(nodes.find(({ id }) => id === "record:r1")).toMatchObject({
    label: "Ask Ann",
    path: ["a", "tasks"],
    pageId: "a",
  });
});

test("what needs the notes password shows its place and nothing else", () => {
  const secret = [paragraph("p", "@[page:b]")];
  const rows = [{ id: "r1", cells: {}, blocks: secret, passwordLocked: true }];
  const pages = [
    page("a", secret, { passwordLocked: true }),
    page("below", secret, { parentId: "a" }),
    page("b", [database("d", { rows })]),
  ];
  expect(links(pages).filter((link) => link.startsWith("link"))).toEqual([]);
  expect(links(pages)).toContain("child:page:a>page:below");
});

test("people, days and web sites", () => {
  const text =
    "@[user:u1.n|A] @[user:u2|Bo] @[date:2026-03-01T09:00] @[date:2026-03-02] HTTPS://ann:pass@word@WWW.Ruvel.test/a?b http://local:80/x";
  const pages = [page("a", [paragraph("p", text)]), page("day", [], { dailyDate: "2026-03-01" })];
  const all = { person: true, date: true, web: true };
  expect(links(pages, all)).toEqual([
    "person:page:a>person:u1",
    "person:page:a>person:u2",
    "date:page:a>page:day",
    "date:page:a>date:2026-03-02",
    "web:page:a>web:ruvel.test",
  ]);
  const { nodes } = buildLinkGraph(workspace(pages), [{ id: "u1", name: "Ann" }], {
    ...defaultGraphFilters,
    ...all,
    dailyNotes: false,
    orphans: false,
  });
  expect(nodes.map(({ label }) => label)).toEqual([
    "a",
    "Ann",
    "Bo",
    "2026-03-01",
    "2026-03-02",
    "ruvel.test",
  ]);
});

test("pages that name each other as parent end the way up", () => {
  const ring = [page("x", [], { parentId: "y" }), page("y", [], { parentId: "x" })];
  expect(buildLinkGraph(workspace(ring)).nodes.map(({ path }) => path)).toEqual([["y"], ["x"]]);
  expect(links(ring)).toEqual(["child:page:y>page:x", "child:page:x>page:y"]);
});

test("the neighbourhood of a page follows links both ways", () => {
  const pages = [page("a", [linkBlock("b")]), page("b"), page("c", [linkBlock("b"), linkBlock("d")])];
  const graph = buildLinkGraph(workspace([...pages, page("d"), page("alone")]));
  const around = (id: string, depth: number) => {
    const { nodes, links } = graphNeighbourhood(graph, id, depth);
    return [nodes.map(({ label }) => label).join(" "), links.length];
  };
  expect(around("page:a", 0)).toEqual(["a", 0]);
  expect(around("page:a", 1)).toEqual(["a b", 1]);
  expect(around("page:a", 2)).toEqual(["a b c", 2]);
  expect(around("page:a", 9)).toEqual(["a b c d", 3]);
  expect(around("page:alone", 3)).toEqual(["alone", 0]);
  expect(around("page:gone", 3)).toEqual(["", 0]);
});

test("only what a graph shows makes a new one", () => {
  const row = { id: "r1", cells: { name: "Row", for: ["g1"], note: "" }, blocks: [paragraph("x", "words")] };
  const columns = [
    { id: "name", name: "Name", type: "text" },
    { id: "for", name: "For", type: "relation" },
    { id: "note", name: "Note", type: "text" },
  ] as DatabaseBlock["columns"];
  const first = page("a", [paragraph("p", "words"), database("d", { columns, rows: [row] })], { title: "A" });
  const withRow = (change: Partial<typeof row>) => ({
    blocks: [first.blocks[0] as Block, database("d", { columns, rows: [{ ...row, ...change }] })],
  });
  const isSame = (change: Partial<Page>) =>
    givesSameGraph(workspace([first, page("b")]), workspace([{ ...first, ...change }, page("b")]));

  const same: Partial<Page>[] = [
    { updatedAt: 9 },
    { blocks: [paragraph("p", "more words"), first.blocks[1] as Block] },
    withRow({ cells: { ...row.cells, note: "more" } }),
    withRow({ blocks: [paragraph("x", "more")] }),
  ];
  expect(same.map(isSame)).toEqual(same.map(() => true));
  const others: Partial<Page>[] = [
    { title: "B" },
    { icon: "🌊" },
    { parentId: "b" },
    { passwordLocked: true },
    { blocks: [paragraph("p", "words @[page:b]"), first.blocks[1] as Block] },
    { blocks: [first.blocks[0] as Block] },
    withRow({ cells: { ...row.cells, name: "Other" } }),
    withRow({ cells: { ...row.cells, for: [] } }),
    withRow({ cells: { ...row.cells, note: "@[page:b]" } }),
    withRow({ blocks: [paragraph("x", "@[page:b]")] }),
  ];
  expect(others.map(isSame)).toEqual(others.map(() => false));
  expect(givesSameGraph(workspace([first]), workspace([first, page("new")]))).toBe(false);
});
