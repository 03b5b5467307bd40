import fc from "fast-check";
import { expect, test } from "vitest";
import { colorPalette } from "../../../model/colors.ts";
import type { Block } from "../../../model/records.ts";
import { deepFreeze } from "../../../model/workspaceFixture.ts";
import type { PrintedLine } from "../../markdown/kinds/markdownKind.ts";
import { printLines } from "../../markdown/printBlockMarkdown.ts";
import { previewChanges } from "../preview/previewChanges.ts";
import { BuildError } from "../tool.ts";
import { blockIds, notes, tasks } from "../toolFixture.ts";
import { walkBlocks } from "../toolRecords.ts";
import { editBlocks } from "./editBlocks.ts";
import { indentOf } from "./sentLines.ts";

const textsOf = (blocks: readonly Block[]) => printLines(blocks).map(({ text }) => text);

/* Pages as people write them, with texts that look like Markdown. */
const line = fc.constantFrom(
  ...[
    "Bring the contract",
    "Call Ann",
    "call ann about rent",
    "2024. A good year",
    "- no item",
    "# no title",
  ],
  ...["[image]", "a | b", "| a | b |", "---", "**All** of it", "> said", "- [ ] no box", "if (a) {", "}"],
);
const content = fc.oneof(
  line,
  fc.array(line, { minLength: 2, maxLength: 3 }).map((lines) => lines.join("\n")),
);
const color = fc.constantFrom(undefined, ...colorPalette.map(({ value }) => value));
const other = fc.constantFrom<object>(
  { type: "divider" },
  { type: "image", caption: "Sea" },
  { type: "image", caption: "" },
  { type: "file", name: "a.pdf" },
  { type: "equation", expression: "a\n+ b" },
  { type: "embed", url: "https://a.example", caption: "A" },
  { type: "page", pageId: "page_a" },
  { type: "view", databaseId: "tasks", layout: { id: "v", name: "Open", view: "table" } },
  tasks,
);
const { blocks: list } = fc.letrec<{ blocks: Block[]; block: Block }>((tie) => {
  const children = fc.option(tie("blocks"), { nil: undefined });
  const texts = fc.constantFrom("paragraph", "heading2", "quote");
  const items = fc.constantFrom("bulleted", "numbered", "toggle", "callout");
  const cell = fc.constantFrom("Pen", "Pen\nblue", "a|b", "**2**", "");
  const made = fc.oneof(
    { depthSize: "small" },
    fc.record({ type: texts, content, textColor: color, backgroundColor: color }),
    fc.record({ type: items, content, textColor: color, backgroundColor: color, children }),
    fc.record({ type: fc.constant("todo"), content, checked: fc.boolean(), children }),
    fc.record({
      type: fc.constant("code"),
      content,
      language: fc.constantFrom("Plain text", "C++", undefined),
    }),
    fc.record({
      type: fc.constant("table"),
      rows: fc.array(fc.tuple(cell, cell), { minLength: 1, maxLength: 3 }),
    }),
    other,
    fc.tuple(tie("blocks"), tie("blocks")).map((lists) => ({
      type: "columns",
      columns: lists.map((blocks, at) => ({ id: `column${at}`, blocks })),
    })),
  );
  return {
    block: made as fc.Arbitrary<Block>,
    blocks: fc.array(tie("block"), { minLength: 1, maxLength: 3, depthIdentifier: "blocks" }),
  };
});
let made = 0;
const withIds = (blocks: readonly Block[]): Block[] =>
  blocks.map((block) => ({
    ...block,
    id: block.id ?? `block${made++}`,
    ...(block.children && { children: withIds(block.children) }),
    ...(block.type === "columns" && {
      columns: block.columns.map((column) => ({ ...column, blocks: withIds(column.blocks) })),
    }),
  })) as Block[];

/** Each printed line of a page, named as it stands there. */
const eachLine = (check: (blocks: Block[], printed: PrintedLine[], at: number, edit: Edit) => void) =>
  fc.assert(
    fc.property(list, (given) => {
      const blocks = deepFreeze(withIds(given));
      const printed = printLines(blocks);
      for (const [at, { text }] of printed.entries()) {
        if (!text.trim()) continue;
        const occurrence = printed.slice(0, at + 1).filter((one) => one.text.trim() === text.trim()).length;
        check(
          blocks,
          printed,
          at,
          (markdown) => editBlocks(blocks, [{ find: text, occurrence, markdown }]).blocks,
        );
      }
    }),
    { numRuns: 60 },
  );
type Edit = (markdown: string) => Block[];

test("a printed line is accepted back, and writing it back changes nothing", () => {
  eachLine((blocks, printed, at, edit) => {
    const { text = "", block } = printed[at] ?? {};
    expect(edit(text)).toBe(blocks);
    const isFirst = printed.findIndex((one) => one.block === block) === at;
    if (block && isFirst) expect(edit(textsOf([block]).join("\n"))).toBe(blocks);
  });
});

test("several blocks are named by all their lines", () => {
  const given = [
    block("heading2", "Plan", { id: "a" }),
    { ...nested, id: "b" } as Block,
    { id: "c", type: "image", caption: "Sea" } as Block,
    block("todo", "Call Ann", { id: "d", checked: true, textColor: "green" }),
  ];
  const find = textsOf(given).slice(1).join("\n");
  const edit = (markdown: string, place = "replace") => editBlocks(given, [{ find, markdown, place }]).blocks;
  expect(edit(find)).toBe(given);
  expect(edit(find.replace("Ann", "Bob"))).toEqual([
    ...given.slice(0, 3),
    { ...given[3], content: "Call Bob" },
  ]);
  expect(edit("[image] Sea\nThat is all")).toMatchObject([given[0], given[2], { content: "That is all" }]);
  expect(textsOf(edit("End", "after")).at(-1)).toBe("End");
  expect(() => edit("That is all")).toThrow("“[image] Sea” isn't text");
});

test("blocks that are rewritten together keep their looks, and none stands there twice", () => {
  const given = [nested, block("bulleted", "Call Ann", { id: "z" })];
  const find = textsOf(given).join("\n");
  const edit = (markdown: string) => editBlocks(given, [{ find, markdown }]).blocks;
  expect(edit(find.replace("Milk", "Tea"))).toMatchObject([
    { id: "x", textColor: "red", children: [{ id: "y", textColor: "blue", content: "Tea" }] },
    given[1] as object,
  ]);
  expect(edit(find.replace("Milk", "Milk\n  - Tea"))).toMatchObject([
    { id: "x", textColor: "red", children: [{ id: "y" }, { content: "Tea" }] },
    given[1] as object,
  ]);
  const [first, second] = edit("- Call Ann\n- Call Bob");
  expect(first).toBe(given[1]);
  expect(second?.id).not.toBe("z");
  const moved = editBlocks([nested], [{ find: "- Shopping", markdown: "- Shopping\n- Later\n  - [x] Milk" }]);
  expect(moved.blocks).toMatchObject([
    { content: "Shopping" },
    { content: "Later", children: [{ id: "y" }] },
  ]);
  expect(moved.blocks[0]).not.toHaveProperty("children");
});

test("whichever lines are named and sent, no block stands there twice", () => {
  const changes: ((lines: string[]) => string[])[] = [
    (lines) => lines.toReversed(),
    (lines) => [...lines.slice(1), "- New"],
    (lines) => [...lines, ...lines],
    (lines) => ["- New", ...lines.map((one) => `  ${one}`)],
  ];
  const count = fc.integer({ min: 1, max: 6 });
  fc.assert(
    fc.property(list, fc.nat(20), count, fc.constantFrom(...changes), (given, from, most, change) => {
      const blocks = deepFreeze(withIds(given));
      // The one database has an id of its own.
      fc.pre(blockIds(blocks).filter((id) => id === tasks.id).length <= 1);
      const named = textsOf(blocks).slice(from, from + most);
      let after = blocks;
      try {
        after = editBlocks(blocks, [{ find: named.join("\n"), markdown: change(named).join("\n") }]).blocks;
      } catch (error) {
        if (!(error instanceof BuildError)) throw error;
      }
      const ids = blockIds(after);
      expect(new Set(ids).size).toBe(ids.length);
    }),
    { numRuns: 2000 },
  );
});

test("of neighbouring lines that are sent back, only what a call changes is changed, and the card shows it", () => {
  const anew = "Something new";
  const changes: ((lines: string[], at: number, words?: string) => string[])[] = [
    (lines, at, words) =>
      words
        ? lines.with(
            at,
            (lines[at] ?? "").replace(words, () => `${words} ${anew}`),
          )
        : lines,
    (lines, at) => lines.toSpliced(at, 1),
    (lines, at) => lines.toSpliced(at, 0, `${" ".repeat(indentOf(lines[at] ?? ""))}${anew}`),
    (lines, at) => [...lines.toSpliced(at, 1), lines[at] ?? ""],
  ];
  const ownOf = ({ children: _children, ...own }: Block) =>
    own.type === "columns" ? own.columns.map(({ id }) => id) : own;
  const blocksOf = (blocks: readonly Block[]) => {
    const found = new Map<string, Block>();
    walkBlocks(blocks, (one) => found.set(one.id, one));
    return found;
  };
  const count = fc.integer({ min: 2, max: 4 });
  fc.assert(
    fc.property(
      list,
      fc.nat(20),
      count,
      fc.nat(3),
      fc.constantFrom(...changes),
      (given, from, most, at, change) => {
        const blocks = deepFreeze(withIds(given));
        const printed = printLines(blocks).slice(from, from + most);
        fc.pre(printed.length > 1 && blockIds(blocks).filter((id) => id === tasks.id).length <= 1);
        const named = printed.map(({ text }) => text);
        const all = `\n${textsOf(blocks)
          .map((one) => one.trim())
          .join("\n")}\n`;
        fc.pre(all.split(`\n${named.map((one) => one.trim()).join("\n")}\n`).length === 2);
        const sent = change(named, at % named.length, printed[at % named.length]?.words);
        let after = blocks;
        try {
          after = editBlocks(blocks, [{ find: named.join("\n"), markdown: sent.join("\n") }]).blocks;
        } catch (error) {
          if (!(error instanceof BuildError)) throw error;
        }
        const [was, now] = [blocksOf(blocks), blocksOf(after)];
        for (const [id, one] of was) {
          const isNamed = printed.some(({ block: other }) => other === one);
          if (!isNamed || !("content" in one || ["table", "columns"].includes(one.type)))
            expect(ownOf(now.get(id) as Block)).toEqual(ownOf(one));
        }
        // In other words, each line stands where it stood.
        if (change === changes[0] && after !== blocks) expect([...now.keys()]).toEqual([...was.keys()]);
        const [shown] = previewChanges(notes(blocks), notes(after));
        if (textsOf(after).join().includes(anew)) expect(JSON.stringify(shown)).toContain(anew);
      },
    ),
    { numRuns: 2000 },
  );
});

test("lines of several lists stay in theirs", () => {
  const given = [
    nested,
    block("bulleted", "Call Ann", { id: "z" }),
    block("bulleted", "Call Bob", { id: "b" }),
  ];
  const find = "- [x] Milk\n- Call Ann";
  const edit = (markdown: string) => editBlocks(given, [{ find, markdown }]).blocks;
  const after = "- Shopping\n  - [x] Tea\n- Call Ann\n- Call Bob";
  expect(textsOf(edit("  - [x] Tea\n- Call Ann")).join("\n")).toBe(after);
  expect(textsOf(edit("- [x] Tea\n- Call Ann")).join("\n")).toBe(after);
  expect(textsOf(edit("- [x] Tea\n\n- Call Ann")).join("\n")).toBe(after);
  expect(textsOf(edit("")).join("\n")).toBe("- Shopping\n- Call Bob");
  expect(() => edit("  - [x] Tea\n- Call Eve\n- Call Ann")).toThrow("reaches from one list into another");
});

test("a call that rewrites a printed line changes that line alone", () => {
  eachLine((blocks, printed, at, edit) => {
    const { text = "", words = "", block } = printed[at] ?? {};
    if (!words.trim()) return;
    const start = text.lastIndexOf(words);
    const next =
      block?.type === "table"
        ? `| Something new |${text
            .split(/(?<!\\)\|/)
            .slice(2)
            .join("|")}`
        : `${text.slice(0, start)}Something new${text.slice(start + words.length)}`;
    const trimmed = (lines: readonly string[]) => lines.map((one) => one.trim());
    expect(trimmed(textsOf(edit(next)))).toEqual(trimmed(textsOf(blocks).with(at, next)));
  });
});

test("a call that deletes a printed line takes along only what is nested in its block", () => {
  eachLine((_blocks, printed, at, edit) => {
    const { block, words, part } = printed[at] ?? {};
    if (!block || !(words?.trim() || block.type === "code")) return;
    const own = printLines([block]);
    const isAll =
      part === undefined || own.filter((one) => one.block === block && one.words !== undefined).length === 1;
    const gone = new Set(isAll ? own.map((one) => one.block) : []);
    const left = printed.filter((one, index) => index !== at && !gone.has(one.block));
    let after: Block[];
    try {
      after = edit("");
    } catch (error) {
      // Pictures, databases and the like are not for this tool to delete.
      expect((error as Error).message).toMatch(/isn't text|only frames/);
      return;
    }
    const wordsOf = (lines: readonly PrintedLine[]) => lines.flatMap((one) => one.words ?? []);
    expect(wordsOf(printLines(after))).toEqual(wordsOf(left));
  });
});

const block = (type: string, content: string, rest = {}) => ({ id: "x", type, content, ...rest }) as Block;
const lines = block("paragraph", "Bring the contract\nCall Ann\nBook a room");
const todo = block("todo", "Call Ann\nabout rent", { checked: false });
const code = block("code", "if (a) {\n  b();\n}", { language: "Plain text" });
const table = {
  id: "x",
  type: "table",
  rows: [
    ["Item", "No"],
    ["Pen\nblue", "2"],
    ["Ink", "3"],
  ],
} as Block;
const rows = "| Item | No |\n| --- | --- |";
const nested = block("bulleted", "Shopping", {
  textColor: "red",
  children: [block("todo", "Milk", { id: "y", checked: true, textColor: "blue" })],
});
const toggle = block("toggle", "More\nabout it", {
  open: true,
  children: [block("paragraph", "Inside", { id: "y" }), { id: "z", type: "image", caption: "" }],
});
const button = {
  id: "x",
  type: "button",
  label: "Shop",
  template: [todo],
  actions: [{ id: "a", kind: "open", pageId: "", url: "https://a.example" }],
} as Block;
const moreAbout = "<details><summary>More about it</summary>";
const inside = "  Inside\n  [image]\n</details>";

test.each<[Block, find: string, markdown: string, after: string]>([
  [lines, "Call Ann", "Call Bob", "Bring the contract\nCall Bob\nBook a room"],
  [lines, "the CONTRACT", "Bring the papers", "Bring the papers\nCall Ann\nBook a room"],
  [lines, "Bring the contract", "Bring it\nCall Ann\nBook a room", "Bring it\nCall Ann\nBook a room"],
  [
    lines,
    "Call Ann",
    "Bring the contract\nCall Bob\nBook a room",
    "Bring the contract\nCall Bob\nBook a room",
  ],
  [lines, "Bring the contract\nCall Ann", "Bring it", "Bring it\nBook a room"],
  [todo, "- [ ] Call Ann", "- [x] Call Ann", "- [x] Call Ann\nabout rent"],
  [todo, "- [ ] Call Ann", "- Call Ann", "- Call Ann\nabout rent"],
  [todo, "Call Ann", "Call Bob", "- [ ] Call Bob\nabout rent"],
  [code, "b();", "c();", "```Plain text\nif (a) {\n  c();\n}\n```"],
  [code, "  b();", "    b();", "```Plain text\nif (a) {\n    b();\n}\n```"],
  [code, "b();", "```js\nc();\n```", "```Plain text\nif (a) {\n  c();\n}\n```"],
  [code, "```Plain text", "```\nc();\n```", "```Plain text\nc();\n```"],
  [code, "```Plain text", "```C++", "```C++\nif (a) {\n  b();\n}\n```"],
  [table, rows, rows.replace("No", "Count"), `${rows.replace("No", "Count")}\n| Pen blue | 2 |\n| Ink | 3 |`],
  [table, `${rows}\n| Pen blue | 2 |`, `${rows}\n| Pen blue | 5 |`, `${rows}\n| Pen blue | 5 |\n| Ink | 3 |`],
  [table, "Ink", "| Ink | 4 |", `${rows}\n| Pen blue | 2 |\n| Ink | 4 |`],
  [table, "| Ink | 3 |", `${rows}\n| Ink | 4 |`, `${rows}\n| Pen blue | 2 |\n| Ink | 4 |`],
  [block("heading2", "Plan"), "Plan", "New plan", "## New plan"],
  [block("heading2", "Plan"), "## Plan", "New plan", "New plan"],
  [block("paragraph", "2024. A good year"), "2024.", "2025. A good year", "2025. A good year"],
  [nested, "- Shopping", "- [ ] Shopping", "- [ ] Shopping\n  - [x] Milk"],
  [nested, "- Shopping", "## Shopping\nToday", "## Shopping\nToday\n- [x] Milk"],
  [nested, "- Shopping", "- Shopping\n  - Bread\n  - [x] Milk", "- Shopping\n  - Bread\n  - [x] Milk"],
  [toggle, moreAbout, "<details><summary>Less</summary>", `<details><summary>Less</summary>\n${inside}`],
  [toggle, moreAbout, `${moreAbout}\n  First\n${inside}`, `${moreAbout}\n  First\n${inside}`],
])("of %j the line %j alone changes", (before, find, markdown, after) => {
  const { blocks } = editBlocks([before], [{ find, markdown }]);
  expect(textsOf(blocks).join("\n")).toBe(after);
});

test("what Markdown cannot say stays", () => {
  const edit = (given: Block, find: string, markdown: string) =>
    editBlocks([given], [{ find, markdown }]).blocks;
  expect(edit(nested, "- Shopping", "- [ ] Shopping")).toMatchObject([
    { id: "x", textColor: "red", children: [{ id: "y", textColor: "blue" }] },
  ]);
  expect(edit(toggle, moreAbout, `${moreAbout}\n  First\n${inside}`)).toMatchObject([
    { open: true, content: "More\nabout it", children: [{ content: "First" }, { id: "y" }, { id: "z" }] },
  ]);
  const [changed] = edit(table, "| Pen blue | 2 |", "| Pen blue | 5 |");
  expect(changed).toEqual({
    ...table,
    rows: [
      ["Item", "No"],
      ["Pen\nblue", "5"],
      ["Ink", "3"],
    ],
  });
  expect(edit(button, "Shop", "Our shop")).toEqual([{ ...button, label: "Our shop" }]);
});

test("lines go between those of a text, a code or a table", () => {
  const add = (given: Block, find: string, place: string, markdown: string) =>
    textsOf(editBlocks([given], [{ find, place, markdown }]).blocks).join("\n");
  expect(add(lines, "Call Ann", "after", "Call Bob")).toBe(
    "Bring the contract\nCall Ann\nCall Bob\nBook a room",
  );
  expect(add(code, "b();", "before", "a();")).toBe("```Plain text\nif (a) {\n  a();\n  b();\n}\n```");
  expect(add(table, "| --- | --- |", "after", "| Cap | 1 |")).toBe(
    `${rows}\n| Cap | 1 |\n| Pen blue | 2 |\n| Ink | 3 |`,
  );
  expect(add(table, "Ink", "after", "That is all.")).toBe(
    `${rows}\n| Pen blue | 2 |\n| Ink | 3 |\nThat is all.`,
  );
});

test("what would take along lines that nobody named is refused", () => {
  const refused = (given: Block, find: string, markdown: string) => {
    try {
      editBlocks([given], [{ find, markdown }]);
    } catch (error) {
      return (error as Error).message;
    }
    return "";
  };
  expect(refused(table, "Ink", "Inkpot")).toContain("Give rows with 2 cells");
  expect(refused(table, "| Item | No |", `${rows}\n| Ink | 3 |`)).toContain("begins a block with more lines");
  expect(refused(block("code", "}\n}"), "}", "];")).toContain("2 blocks match");
  expect(refused(lines, "Call Ann", "- Call Ann")).toContain("is a line of a longer text");
  expect(refused(toggle, "</details>", "")).toContain("only frames what is around it");
  expect(refused(toggle, moreAbout, `${moreAbout}\n  [image]\n</details>`)).toContain(
    "begins a block with more lines",
  );
  // What came could be all of the block or more for it: nothing goes that only stood below the named line.
  const withButton = { ...toggle, children: [{ ...button, id: "y" }] } as Block;
  expect(refused(withButton, moreAbout, `${moreAbout}\n  Inside`)).toContain(
    "begins a block with more lines",
  );
  expect(refused(nested, "- Shopping", "- Shopping\n  - Bread")).toContain("begins a block with more lines");
  expect(refused(table, "| Item | No |", `${rows}\n| Ink | 3 |\n| Cap | 1 |`)).toContain(
    "begins a block with more lines",
  );
  expect(refused(block("callout", "One\nTwo"), "One", "<callout>1\n2\n</callout>")).toContain(
    "is a line of a longer text",
  );
  expect(refused(lines, "Call Ann\nBook a room", "- x")).toContain("is a line of a longer text");
  expect(refused(toggle, `${moreAbout}\n  Inside`, "x")).toContain("names only parts of several blocks");
  expect(refused(nested, "- Shopping", "<columns>")).toContain("holds no text");
  expect(refused(tasks, "| Write | To do |  | 2 |  |", "| Write | Done |  | 2 |  |")).toContain(
    "Use update_rows",
  );
});
