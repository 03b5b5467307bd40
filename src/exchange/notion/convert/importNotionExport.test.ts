/*
 * Runs whole imports on small made-up exports and checks where their contents end up. Most tests
 * hand `importTexts` a record of paths and file texts, then compare the `outline` of the root
 * page's blocks, parent ids and the lists of missing or unplaced files. The order of the paths
 * matters, because ids, page links and the choice between files of one title follow it. The last
 * test builds random exports instead and checks rules that hold for all of them: nothing lost,
 * nothing doubled, no id twice. No state passes from one test to another.
 */
import fc from "fast-check";
import { expect, test } from "vitest";
import { sampleExport } from "../sampleExportFixture.ts";
import { databaseOn, importTexts, notionId, outline, pageNamed } from "./convertFixture.ts";

const id = notionId;

test("the only page at the top holds the import, and folders tell what is inside what", () => {
  const result = importTexts({
    [`Home ${id(1)}.md`]: "# Home",
    [`Home ${id(1)}/Notes ${id(2)}.md`]: "# Notes",
    [`Home ${id(1)}/Notes ${id(2)}/Deep ${id(3)}.md`]: "# Deep",
  });
  const home = pageNamed(result, "Home");
  expect(home).toMatchObject({ id: result.rootPageId, parentId: null, icon: "📄" });
  expect(pageNamed(result, "Notes").parentId).toBe(home.id);
  expect(pageNamed(result, "Deep").parentId).toBe(pageNamed(result, "Notes").id);
  // The counter is raised before each id is made, and pages are registered before blocks ask for
  // ids, so the first page in the export gets 1. The part before it is the start time in base 36,
  // hence the loose pattern.
  expect(home.id).toMatch(/^page_notion_[a-z\d]+_1$/);
});

test("several pages at the top get a page that holds them", () => {
  const result = importTexts({ "A.md": "a", "B.md": "b", "C.md": "c", "All.csv": "Name\nx" });
  const root = result.pages[result.rootPageId];
  expect(root).toMatchObject({ title: "Notion import", icon: "📥" });
  // The links to the top pages fill the root's blocks before conversion starts; an unlinked
  // database without an owning folder is pushed behind them. The row has no page, so nothing
  // follows its colon.
  expect(outline(root?.blocks)).toBe("page →; page →; page →; database All [x: ]");
});

test("in a flat export pages belong to the first one that links them, and never in a ring", () => {
  const result = importTexts({
    "x/A.md": "# A\n\n[B](B.md)\n\n[C](C.md)",
    "x/B.md": "# B\n\n[A](A.md)\n\n[C](C.md)",
    "x/C.md": "# C",
  });
  // Only the page that holds the import has no parent, so this also says that A was the single
  // page left at the top. A and B link each other, and C is linked by both: the root id expected
  // for B and C is A's.
  expect(pageNamed(result, "A").parentId).toBeNull();
  expect(pageNamed(result, "B").parentId).toBe(result.rootPageId);
  expect(pageNamed(result, "C").parentId).toBe(result.rootPageId);
});

test("pages and databases of one name keep what is their own", () => {
  const result = importTexts({
    [`Notes ${id(1)}.md`]: "# Notes",
    [`Notes ${id(2)}.md`]: "# Notes",
    [`Notes ${id(2)}/Sub ${id(3)}.md`]: "# Sub",
    [`Tasks ${id(4)}.csv`]: "Name\nSame",
    [`Tasks ${id(4)}/Same ${id(5)}.md`]: "# Same\n\nfirst",
    [`Tasks ${id(6)}.csv`]: "Name\nSame",
    [`Tasks ${id(6)}/Same ${id(7)}.md`]: "# Same\n\nsecond",
  });
  // Both pages have the same title, so a search by title can't tell them apart. Pages are added in
  // the order of the files, which makes the second one `id(2)`, whose folder holds Sub.
  const [, second] = Object.values(result.pages).filter((page) => page.title === "Notes");
  expect(pageNamed(result, "Sub").parentId).toBe(second?.id);
  expect(outline(result.pages[result.rootPageId]?.blocks)).toContain(
    "database Tasks [Same: paragraph first]; database Tasks [Same: paragraph second]",
  );
});

// Both tables could claim the folder `Tasks`, and both rows are called Same, so only the State
// decides. The "done" page comes first on purpose: pairing by title in file order would swap the
// two.
test("folders without ids are shared out by the rows of the databases", () => {
  const result = importTexts({
    [`Tasks ${id(1)}.csv`]: "Name,State\nSame,open",
    [`Tasks ${id(2)}.csv`]: "Name,State\nSame,done",
    [`Tasks/Same ${id(3)}.md`]: "# Same\n\nState: done\n\nsecond",
    [`Tasks/Same ${id(4)}.md`]: "# Same\n\nState: open\n\nfirst",
    [`Tasks/Stray ${id(5)}.md`]: "# Stray",
  });
  // Strays are linked after all databases have been placed, so the page link comes last.
  expect(outline(result.pages[result.rootPageId]?.blocks)).toBe(
    "database Tasks [Same: paragraph first]; database Tasks [Same: paragraph second]; page →",
  );
  expect(result.unplaced).toEqual([`Tasks/Stray ${id(5)}.md`]);
});

// Sync has three pages. `2.md` names Kind and On and fits row 1 by both; `1.md` names Kind alone
// and is tried after the groups with more properties, where row 2 finds it by "b". `5.md` names
// none, so it counts as having every property empty and fits row 4. "Untitled" is keyed like an
// empty title, which leads row 3 to `3.md`.
test("rows find their pages by title and properties, also nameless ones", () => {
  const result = importTexts({
    "Log_all.csv": 'Name,Kind,On\nSync,a,"January 5, 2024"\nSync,b,\n,c,\nSync,,',
    "Log.csv": "Name\nSync",
    "Log/1.md": "# Sync\n\nKind: b\n\nKind: of b",
    "Log/2.md": "# Sync\n\nKind: a\nOn: January 5, 2024\n\nof a",
    "Log/3.md": "# Untitled\n\nKind: c\n\nof c",
    "Log/4.md": "# Other\n\nof nobody",
    "Log/5.md": "# Sync\n\nof none",
  });
  expect(outline(result.pages[result.rootPageId]?.blocks)).toBe(
    "database Log [Sync: paragraph of a, Sync: paragraph Kind: of b, : paragraph of c, Sync: paragraph of none, Other: paragraph of nobody]",
  );
  // The table has four rows; the fifth record is Other, a page in the folder that fits no row and
  // gets one of its own.
  expect(result).toMatchObject({ databases: 1, records: 5 });
});

// Nothing in the page marks the line "two" as part of Note. By must still be read as a property
// after it, and the body begins only at "text".
test("properties of several lines stay out of the page", () => {
  const result = importTexts({
    "Log.csv": 'Name,Note,By\nSync,"one\ntwo",Noor',
    "Log/1.md": "# Sync\n\nNote: one\ntwo\nBy: Noor\ntext",
  });
  expect(outline(result.pages[result.rootPageId]?.blocks)).toBe("database Log [Sync: paragraph text]");
});

test("a database stands at the first link to it; unlinked ones and media where their folder belongs", () => {
  const result = importTexts({
    [`Home ${id(1)}.md`]: `# Home\n\n[Tasks](Home%20${id(1)}/Tasks%20${id(2)}.csv)\n\n[Again](Home%20${id(1)}/Tasks%20${id(2)}.csv)\n\nend`,
    [`Home ${id(1)}/Tasks ${id(2)}.csv`]: "Name\nRow",
    [`Home ${id(1)}/Tasks ${id(2)}/Row ${id(3)}.md`]: "# Row",
    [`Home ${id(1)}/Tasks ${id(2)}/Row ${id(3)}/Inner ${id(4)}.csv`]: "Name\nSmall",
    [`Home ${id(1)}/Tasks ${id(2)}/Row ${id(3)}/a.png`]: "",
    [`Home ${id(1)}/b.pdf`]: "",
  });
  // The second link finds the database already placed and stays a paragraph. Inner and the picture
  // go to the row's own blocks, which exist only once Tasks is built; the database precedes the
  // picture because remaining media are placed last. Long ids are shortened to keep the expected
  // text readable.
  expect(outline(result.pages[result.rootPageId]?.blocks).replaceAll(id(3), "3").replaceAll(id(2), "2")).toBe(
    `database Tasks [Row: database Inner [Small: ]; image Home ${id(1)}/Tasks 2/Row 3/a.png]; paragraph Again; paragraph end; file Home ${id(1)}/b.pdf`,
  );
});

test("links find their page by its id, and what the download lacks is listed", () => {
  const result = importTexts({
    [`Home ${id(1)}.md`]: [
      "# Home",
      `[Moved](elsewhere/Moved%20${id(2)}.md)`,
      `See [it](https://notes.example/Moved-${id(2)}?v=1), [gone](Gone.md) and [a list](list.pdf).`,
      "[Old.pdf](Old%20one.pdf)",
      `[Report.pdf](Home%20${id(1)}/Report.pdf)`,
    ].join("\n\n"),
    [`Home ${id(1)}/Moved ${id(2)}.md`]: "# Moved",
    [`Home ${id(1)}/Report.pdf`]: "",
  });
  const moved = pageNamed(result, "Moved").id;
  expect(outline(result.pages[result.rootPageId]?.blocks)).toBe(
    `page →; paragraph See @[page:${moved}|it], gone and a list.; paragraph Old.pdf; file Home ${id(1)}/Report.pdf`,
  );
  // Targets are listed decoded, so `%20` appears as a space. `list.pdf` loses its link as well but
  // is not expected here.
  expect(result.missing).toEqual(["Gone.md", "Old one.pdf"]);
});

test("cells that link rows of one database become a relation; others keep names or addresses", () => {
  const cells = (...names: string[]) => names.map((name) => `"${name}"`).join(",");
  // The folder's id comes first in the path and belongs to no row, so the link resolves only if
  // the last id in the target is taken.
  const page = (name: string, number: number) => `${name} (Other%20${id(90)}/${name}%20${id(number)}.md)`;
  const result = importTexts({
    "Main.csv": [
      "Name,One,Both,Web,Notes",
      cells(
        "r1",
        `${page("A (old)", 1)}, ${page("B", 2)}`,
        page("B", 2),
        `https://x.example/${id(77)}`,
        `Tell ${page("B", 2)} today`,
      ),
      cells("r2", `${page("Gone", 88)}, https://x.example/B-${id(2)}`, page("C", 3), "", ""),
    ].join("\n"),
    "First.csv": "Name\nA (old)\nB",
    [`First/A (old) ${id(1)}.md`]: "# A (old)",
    [`First/B ${id(2)}.md`]: "# B",
    "Second.csv": "Name\nC",
    [`Second/C ${id(3)}.md`]: "# C",
  });
  const [main, first] = (result.pages[result.rootPageId]?.blocks ?? []).filter(
    (block) => block.type === "database",
  );
  const [, one, both, web, notes] = main?.columns ?? [];
  // In "A (old) (Other…)" the first parentheses hold no id, so they stay in the name, which then
  // equals the row's title. The unknown page Gone does not prevent a relation, since the known
  // links all lead to First.
  expect(one).toMatchObject({ type: "relation", relationDatabaseId: first?.id });
  // Both links rows of two databases, and Notes has words besides its link, so a relation would
  // lose something. Web holds an address whose id no page or row has.
  expect([both, web, notes].map((column) => column?.type)).toEqual(["text", "url", "text"]);
  const [a, b] = first?.rows.map((row) => row.id) ?? [];
  const values = main?.rows.map((row) =>
    [one, both, web, notes].map((column) => row.cells[column?.id ?? ""]),
  );
  expect(values).toEqual([
    [[a, b], "B", `https://x.example/${id(77)}`, "Tell B today"],
    [[b], "C", "", ""],
  ]);
  // Gone is reported once, by the relation; cells that become text or addresses report nothing.
  expect(result.missing).toEqual([`Other ${id(90)}/Gone ${id(88)}.md`]);
});

test("a database has the views that its properties allow", () => {
  // The fourth name is empty and is replaced by its position. `__proto__` must act as an ordinary
  // name: on a plain object, assigning a string to that key would be silently ignored.
  const header = "Name,Status,Due,,__proto__";
  const rows = ["January 1, 2024", "February 2, 2024", "March 3, 2024"].map(
    (due, index) => `r${index},Done,"${due}",1,y`,
  );
  const database = databaseOn(
    Object.values(importTexts({ "A.csv": [header, ...rows].join("\n") }).pages)[0] as never,
  );
  expect(database.views?.map((view) => view.name)).toEqual(["Table", "Board", "Calendar"]);
  expect(database.columns.map((column) => `${column.name} ${column.type}`)).toEqual([
    "Name text",
    "Status status",
    "Due date",
    "Property 4 number",
    "__proto__ text",
  ]);
});

test("the whole sample comes in", () => {
  // Content that is not text becomes an empty string; such files count by their path alone.
  const files = Object.fromEntries(
    sampleExport().map(({ path, content }) => [path, typeof content === "string" ? content : ""]),
  );
  const result = importTexts(files);
  expect(result).toMatchObject({ databases: 5, records: 14, images: 2, files: 2, unplaced: [] });
  expect(result.missing).toHaveLength(1);
});

test("nothing to import is said in a sentence", () => {
  expect(() => importTexts({ "a.png": "" })).toThrow("No Notion pages or databases found");
});

/** Every `id` of a record, wherever it lies in it. */
function idsIn(value: unknown): string[] {
  // `typeof null` is "object", so null needs its own check. Arrays pass through, as
  // `Object.values` lists their items. Keys such as `pageId` are references and are not collected.
  if (typeof value !== "object" || value === null) return [];
  const own = "id" in value && typeof value.id === "string" ? [value.id] : [];
  return [...own, ...Object.values(value).flatMap(idsIn)];
}

/** A file or folder of a random export: names repeat, with ids and without, and anything may link anything. */
const entry = fc.record({
  kind: fc.constantFrom("page", "page", "row", "table", "picture", "file"),
  name: fc.constantFrom("Notes", "Tasks", "ملف", "A (b)"),
  hasId: fc.boolean(),
  parent: fc.nat(),
  folderHasId: fc.boolean(),
  links: fc.array(fc.nat(), { maxLength: 3 }),
});

test("whatever an export looks like, everything is placed once and no id twice", () => {
  const check = fc.property(fc.array(entry, { minLength: 1, maxLength: 25 }), (entries) => {
    const endings = { page: ".md", row: ".md", table: ".csv", picture: ".png", file: ".pdf" };
    const folders = [""];
    const paths = entries.map(({ kind, name, hasId, parent, folderHasId }, index) => {
      const full = `${name} ${id(index)}`;
      const folder = folders[parent % folders.length] ?? "";
      // The folder is added after this entry has chosen its own place, so an entry can lie only
      // within earlier ones. Two entries of one name without ids share a folder.
      if (endings[kind] === ".md" || kind === "table") folders.push(`${folder}${folderHasId ? full : name}/`);
      // Without an id the index is appended, as in `Notes3.md`, so no path repeats and
      // `Object.fromEntries` drops nothing.
      return `${folder}${hasId ? full : `${name}${index}`}${endings[kind]}`;
    });
    const linked = new Set<number>();
    const files = entries.map(({ kind, links }, index) => {
      if (kind === "table") return [paths[index], `Name,State\nmark${index}.,a\nSame,b`];
      // Each file is linked at most once in the whole export, since a repeated link could show it
      // twice. With 4 paths, links 1 and 5 both mean path 1, and the second is dropped.
      // `linked.add` returns the set, which is truthy, so the filter records and keeps in one
      // step.
      const once = links
        .map((link) => link % paths.length)
        .filter((link) => !linked.has(link) && linked.add(link));
      const targets = once.map(
        (link) =>
          `[x](${"../".repeat(9)}${(paths[link] ?? "").split("/").map(encodeURIComponent).join("/")})`,
      );
      return [
        paths[index],
        [kind === "row" ? "# Same" : `# T${index}`, `mark${index}.`, ...targets].join("\n\n"),
      ];
    });
    // An export without pages or tables makes the import throw, as tested above, so such a case is
    // passed over.
    if (!entries.some(({ kind }) => endings[kind] === ".md" || kind === "table")) return;

    const result = importTexts(Object.fromEntries(files));
    const text = JSON.stringify(result.pages);
    for (const [index, { kind }] of entries.entries()) {
      const placed = { picture: '"dataUrl":', file: '"ref":' }[kind as "file"];
      // The dot ends the number: without it, `mark1` would also be found in `mark12`. Media are
      // sought by key and quoted path together, so a mere mention of the path doesn't count.
      const sign = placed ? placed + JSON.stringify(paths[index]) : `mark${index}.`;
      // Splitting gives one piece more than there are occurrences: 0 means lost, 2 means placed
      // twice.
      expect(text.split(sign).length - 1, `${paths[index]} in ${JSON.stringify(files)}`).toBe(1);
    }
    const ids = idsIn(result.pages);
    expect(new Set(ids).size).toBe(ids.length);
    // A page without a parent is checked against the root's id; for the others, the parent must be
    // among the imported pages.
    for (const page of Object.values(result.pages))
      expect(page.parentId === null ? page.id : Object.keys(result.pages)).toContain(
        page.parentId ?? result.rootPageId,
      );
  });
  // When a case fails, fast-check shrinks it to a smaller export before reporting it.
  fc.assert(check, { numRuns: 500 });
});
