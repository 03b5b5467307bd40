/*
 * Checks what tiles answer for given notes at a fixed moment, by calling `resolveModule` with
 * small databases written as short texts. `over` and `answer` build the configuration and the
 * notes, and `listed` reduces a result to names, statuses and days that fit in a table. The first
 * groups go through the kinds of tile, the middle ones through sources, problems, row settings and
 * the notes password. The last ones check that answers are reused where nothing relevant changed,
 * and that reuse does not alter what a tile shows after edits.
 */
import fc from "fast-check";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { parseLocalDateTime } from "../../../model/dateValues.ts";
import type { Block, DatabaseBlock, Row } from "../../../model/records.ts";
import { visibleWorkspace } from "../../../model/visibleWorkspace.ts";
import { page, paragraph } from "../../../model/workspaceFixture.ts";
import { databaseCells } from "../computing/databaseCells.ts";
import { database, indexOf, property, row } from "../databaseFixture.ts";
import { shownRows } from "../views/shownRows.ts";
import type { ModuleConfig, ModuleKind } from "./moduleConfig.ts";
import { notesOf, notesWith, tasks } from "./moduleFixture.ts";
import type { ModuleNotes } from "./moduleNotes.ts";
import type { DueItem, ModuleAnswer } from "./moduleResult.ts";
import { resolveModule } from "./resolveModule.ts";
import { guessRoles } from "./sources/moduleRoles.ts";

// A Monday.
const now = parseLocalDateTime("2026-06-15T10:00");

/**
 * `rest` comes last and replaces whole members: passing `roles` discards all guessed roles instead
 * of adding to them. Tests use this to take a role away.
 */
const over = (module: ModuleKind, block: DatabaseBlock, rest: Partial<ModuleConfig> = {}): ModuleConfig => ({
  module,
  source: { kind: "database", databaseId: block.id },
  roles: guessRoles(block),
  ...rest,
});

function answer(module: ModuleKind, block: DatabaseBlock, rest?: Partial<ModuleConfig>): ModuleAnswer {
  return resolveModule(over(module, block, rest), notesWith(block), now);
}

/**
 * Gives texts such as "Soon upcoming 2", where days count from today and are negative for the
 * past. A missing item stays null.
 */
const dueText = (item: DueItem | null) => item && `${item.name} ${item.status} ${item.days}`;

/** The names of what a tile lists, with their status and days. */
function listed({ result }: ModuleAnswer): unknown {
  if (result?.shape === "item") return dueText(result.item);
  return result?.shape === "list" ? result.items.map(dueText) : result;
}

describe("a countdown", () => {
  // Seen from June 15, the weekly bill of May 25 comes round on June 1, 8 and 15 and is due today,
  // while that of May 26 next falls on the 16th. A trip under way counts the days to its end. An
  // unfinished old date goes before a coming one, but a range that has ended, a date that cannot
  // be read and a finished row leave nothing to show.
  test.each([
    [["Later 2026-06-20", "Soon 2026-06-17", "Past 2026-06-01 done"], "Soon upcoming 2"],
    [["Old 2026-06-01", "Soon 2026-06-17"], "Old overdue -14"],
    [["Early 2026-06-15T09:00", "Day 2026-06-15"], "Early today 0"],
    [["Bill 2026-05-25 repeat=Weekly"], "Bill today 0"],
    [["Bill 2026-05-26 repeat=Weekly"], "Bill upcoming 1"],
    [["Trip 2026-06-14_2026-06-16"], "Trip in-progress 1"],
    [["Trip 2026-06-10_2026-06-14", "Lost soon"], null],
    [["Done 2026-06-20 done"], null],
  ])("of %j shows %j", (rows, expected) => {
    expect(listed(answer("countdown", tasks(rows)))).toBe(expected);
  });

  test("without a done property lets go of old dates", () => {
    const block = tasks(["Old 2026-06-07", "Late 2026-06-08"]);
    // Leaves out the done role, which the guess would have filled in, so nothing can tell whether
    // an old date was dealt with. Late, seven days past, is still shown, while Old at eight days
    // does not come up. With `overdueDays: 3`, seven days is too long ago as well.
    const roles = { name: "name", date: "date" };
    expect(listed(answer("countdown", block, { roles }))).toBe("Late overdue -7");
    expect(listed(answer("countdown", block, { roles, options: { overdueDays: 3 } }))).toBeNull();
    // A property that is gone says nothing either.
    expect(listed(answer("countdown", block, { roles: { ...roles, done: "gone" } }))).toBe("Late overdue -7");
  });

  test("moves a range that comes back as a whole", () => {
    // January 30 to February 2 lasts three days. A month later the start falls on February 28, the
    // last day there is, and keeping the length puts the end on March 3, two days after March 1.
    // The next start is March 30 again, counted from the original day and not from the 28th, which
    // is 20 days after March 10.
    const block = tasks(["Trip 2026-01-30_2026-02-02 repeat=Monthly"]);
    const on = (day: string) =>
      listed(resolveModule(over("countdown", block), notesWith(block), parseLocalDateTime(day)));
    expect(on("2026-03-01")).toBe("Trip in-progress 2");
    expect(on("2026-03-10")).toBe("Trip upcoming 20");
  });

  test("of the next few lists as many as it should, in their order", () => {
    // `(place * 7) % 28 + 1` spreads the rows over July 1, 8, 15 and 22 in turn, so T0, T4, T8 and
    // so on share July 1, 16 days ahead. Rows with equal dates must keep their order, and three
    // are listed when no limit is set.
    const rows = Array.from(
      { length: 40 },
      (_, place) => `T${place} 2026-07-${String(((place * 7) % 28) + 1).padStart(2, "0")}`,
    );
    const first = answer("countdown", tasks(rows), { reduce: "each" });
    expect(listed(first)).toEqual(["T0 upcoming 16", "T4 upcoming 16", "T8 upcoming 16"]);
    expect(listed(answer("countdown", tasks(rows), { reduce: "each", narrow: { limit: 5 } }))).toHaveLength(
      5,
    );
  });

  test("of one record shows that one, whatever became of it", () => {
    // The filter hides the trip from the database's view, and it is both done and over. Pinning it
    // as `r1`, the second row, must override all of that, whereas a pinned id that no longer
    // exists shows nothing and not some other row.
    const block = tasks(["Soon 2026-06-17", "Trip 2026-06-10_2026-06-14 done"], {
      filters: [{ id: "f", columnId: "name", operator: "is", value: "Soon" }],
    });
    const source = { kind: "database", databaseId: "tasks", rows: "as-shown" } as const;
    expect(listed(answer("countdown", block, { source, narrow: { pinned: ["r1"] } }))).toBe("Trip ended -1");
    expect(listed(answer("countdown", block, { source, narrow: { pinned: ["gone"] } }))).toBeNull();
  });
});

test("an agenda gathers what is due from all its databases", () => {
  const home = tasks([
    "Bill 2026-06-13",
    "Paint 2026-06-16",
    "Later 2026-06-18",
    "Trip 2026-06-14_2026-06-20",
  ]);
  // `tasks` gives its database the id "tasks", so the second one needs an id of its own for the
  // two sources to be told apart.
  const work = {
    ...tasks(["Standup 2026-06-15T09:00", "Report 2026-06-15", "Old 2026-06-02 done"]),
    id: "work",
  };
  // Sources name a database by id and give the date and done properties for each one, so databases
  // with different properties can be mixed.
  const items = [home, work].map(({ id }) => ({ databaseId: id, dateId: "date", doneId: "done" }));
  const note = page("today", [], { dailyDate: "2026-06-15" });
  const notes = notesOf([page("a", [home]), page("b", [work]), note]);
  const { result } = resolveModule({ module: "agenda", source: { kind: "databases", items } }, notes, now);
  // Narrows the type for the lines below and fails with a clear message when the shape is another
  // one.
  if (result?.shape !== "list" || !result.groups) throw new Error("An agenda has groups");
  const { overdue, today, tomorrow } = result.groups;
  // Bill was due on the 13th and Paint falls on the 16th. The trip runs across today and so
  // belongs to today, after what is due on the day itself, though its database is named first.
  // Later is beyond tomorrow and Old is done, so neither appears.
  expect([overdue, today, tomorrow].map((group) => group.map(({ name }) => name))).toEqual([
    ["Bill"],
    ["Standup", "Report", "Trip"],
    ["Paint"],
  ]);
  // The flat list has to be the groups joined in this order, so that readers of either see the
  // same items.
  expect(result.items).toEqual([...overdue, ...today, ...tomorrow]);
  expect(result.dailyNoteId).toBe("today");
});

test("a timeline shows the days ahead, and what is under way first", () => {
  const rows = [
    "Next 2026-06-21",
    "Far 2026-06-22",
    "Old 2026-06-14",
    "Trip 2026-06-14_2026-06-16",
    "Now 2026-06-15",
  ];
  // Without a setting the window covers seven days counting today: the 21st, six days ahead, is in
  // and the 22nd is not. The trip leads because it has already begun, and Old is left out because
  // it is over. With 30 days Far joins, which makes four.
  const week = answer("timeline", tasks(rows));
  expect(listed(week)).toEqual(["Trip in-progress 1", "Now today 0", "Next upcoming 6"]);
  expect(listed(answer("timeline", tasks(rows), { options: { days: 30 } }))).toHaveLength(4);
});

/**
 * The dates are placed around the bounds of periods: B and C fall in the week before, D in the
 * month before. E has neither a readable date nor hours, so it counts as a row but not as a value.
 */
const spent = tasks([
  "A 2026-06-15 hours=3",
  "B 2026-06-14 hours=0.1",
  "C 2026-06-09 hours=0.2",
  "D 2026-05-01 hours=8",
  "E soon",
]);

test.each<[Partial<ModuleConfig>, unknown]>([
  [{}, { value: 5 }],
  [{ reduce: "sum" }, { value: 11.3 }],
  [{ reduce: "avg" }, { value: 2.825 }],
  [{ reduce: "min" }, { value: 0.1 }],
  [{ reduce: "max" }, { value: 8 }],
  [{ options: { compare: "week" } }, { value: 1, previous: 2 }],
  [
    { reduce: "sum", options: { compare: "month" } },
    { value: 3.3, previous: 8 },
  ],
  [
    { reduce: "max", options: { compare: "year" } },
    { value: 8, previous: null },
  ],
])("a number with %j is %j", (rest, expected) => {
  expect(answer("number", spent, rest).result).toEqual({ shape: "number", ...(expected as object) });
});

test("a number is written as its property says", () => {
  // Copies the database with a changed column, because `spent` is shared with the table above.
  const money = {
    ...spent,
    columns: spent.columns.map((one) => (one.id === "hours" ? { ...one, number: { format: "EUR" } } : one)),
  };
  expect(answer("number", money, { reduce: "sum" }).result).toMatchObject({ format: { format: "EUR" } });
  // Without `reduce` the tile counts rows, and a count of rows must not be written as an amount of
  // money.
  expect(answer("number", money).result).not.toHaveProperty("format");
});

// Rows count as done by the guessed checkbox, by the last option of a select, or by the options
// chosen in `doneValues`. With a number property the progress is its sum, here 2 + 3 = 5, measured
// against the target: 5 of 4 overflows, while a target of 0 does not count as exceeded.
test.each<[Partial<ModuleConfig>, unknown]>([
  [{}, [1, 3, false]],
  [{ roles: { done: "stage" } }, [1, 3, false]],
  [{ roles: { done: "stage" }, options: { doneValues: ["Done", "In progress"] } }, [2, 3, false]],
  // None of these can be chosen any more: the last option means done, as if nobody had said it.
  [{ roles: { done: "stage" }, options: { doneValues: ["Finished"] } }, [1, 3, false]],
  [{ roles: { value: "hours" }, options: { target: 4 } }, [5, 4, true]],
  [{ roles: { value: "hours" }, options: { target: 0 } }, [5, 0, false]],
])("progress with %j is %j", (rest, expected) => {
  const block = tasks(["A x done stage=Done hours=2", "B x stage=In_progress hours=3", "C x"]);
  const { result } = answer("progress", block, rest);
  expect(result?.shape === "ratio" && [result.done, result.total, result.overflow]).toEqual(expected);
});

// A streak may end yesterday, because today can still be done: with the 14th and 13th it is 2,
// though the 15th is missing. With the 12th alone it is broken, and only the best remains at 1.
test.each([
  [["15", "14", "12"], 2, 2],
  [["14", "13", "10", "09", "08", "07"], 2, 4],
  [["12"], 0, 1],
  [[], 0, 0],
])("days %j of June make a streak of %i and a best of %i", (days, streak, best) => {
  // Row B has a date but is not done. If it counted, the run from the 7th to the 10th would reach
  // the 11th and the best would be 5 instead of 4.
  const block = tasks([...days.map((day) => `A 2026-06-${day} done`), "B 2026-06-11"]);
  const { result } = answer("habits", block, { options: { weeks: 2 } });
  // The result lists its days from oldest to newest. Sorting as text gives that order because the
  // dates are written year first with leading zeros.
  const kept = days.map((day) => `2026-06-${day}`).sort();
  expect(result).toEqual({ shape: "days", done: kept, streak, best, weeks: 2 });
});

describe("a breakdown", () => {
  // Puts the total behind the groups, so one comparison covers both. A breakdown without groups
  // comes out as just its total.
  const groups = ({ result }: ModuleAnswer) =>
    result?.shape === "groups" && [
      ...result.groups.map(({ label, value }) => `${label} ${value}`),
      result.total,
    ];

  test("begins with the largest group, and keeps the order of equal ones", () => {
    // Done stands before In progress in the rows but has one row against two, so size decides
    // first, and the order of equals matters only between the two groups of 2.
    const rows = ["Not_started", "Not_started", "Done", "In_progress", "In_progress"].map(
      (stage) => `A x stage=${stage}`,
    );
    const roles = { group: "stage" };
    expect(groups(answer("breakdown", tasks(rows), { roles }))).toEqual([
      "Not started 2",
      "In progress 2",
      "Done 1",
      5,
    ]);
  });

  test("puts what comes after the fifth together, and names people", () => {
    // The first row carries all seven tags and counts once in each, which is why three rows make a
    // total of 9. After g, a, b, c and d, the rest is e, f and the row without a tag, together
    // "Other 3". Grouped by person, ids turn into names and the empty row becomes "None".
    const options = ["a", "b", "c", "d", "e", "f", "g"];
    const many = database(
      "many",
      [property("Name", "text"), property("Tags", "multiselect", { options }), property("Who", "person")],
      [row("1", { tags: options, who: ["ben"] }), row("2", { tags: ["g"], who: ["ada", "ben"] }), row("3")],
    );
    expect(groups(answer("breakdown", many))).toEqual(["g 2", "a 1", "b 1", "c 1", "d 1", "Other 3", 9]);
    expect(groups(answer("breakdown", many, { roles: { group: "who" } }))).toEqual([
      "Ben 2",
      "Ada 1",
      "None 1",
      4,
    ]);
  });

  test("shows nothing where a group is below nothing", () => {
    // The sums are 5 for Done and -1 for the row without a stage. A share of a whole has no
    // meaning with a negative part, so the expected answer has no groups and a total of 0.
    const block = tasks(["A x stage=Done hours=5", "B x hours=-1"]);
    const rest = { reduce: "sum", roles: { group: "stage", value: "hours" } };
    expect(groups(answer("breakdown", block, rest))).toEqual([0]);
  });
});

describe("a spotlight", () => {
  const quotes = tasks(["A 2026-01-05 hours=1200", "B x", "C x"]);
  quotes.columns = quotes.columns.map((one) =>
    one.id === "hours" ? { ...one, number: { format: "commas" } } : one,
  );
  // A and C were created at the same moment and B earlier, so "latest" has to settle a tie, and
  // the later row wins.
  quotes.rows = quotes.rows.map((one, place) => ({ ...one, createdAt: place === 1 ? 5 : 9 }));
  // `seed` stands for the tile and `day` for the moment of asking, the two inputs that decide
  // which row a tile picks when no way of picking is set.
  const picked = (rest: Partial<ModuleConfig>, seed = "", day = now) => {
    const { result } = resolveModule(over("spotlight", quotes, rest), notesWith(quotes), day, { seed });
    return result?.shape === "record" ? result.record : undefined;
  };

  test("shows the newest, and properties as cells do", () => {
    expect(picked({ options: { pick: "latest" } })?.name).toBe("C");
    // Asks for a property that does not exist and one that is empty in this row. Both are left
    // out, and the others keep the order in which they were asked for.
    const card = picked({
      options: { pick: "pinned", props: ["hours", "gone", "who", "date"] },
      narrow: { pinned: ["r0"] },
    });
    // Formats the expected date with the same locale functions, so the test passes whatever locale
    // the machine uses.
    const date = parseLocalDateTime("2026-01-05").toLocaleDateString(undefined, {
      month: "short",
      day: "numeric",
      year: "numeric",
    });
    expect(card?.props).toEqual([
      { name: "Hours", text: (1200).toLocaleString() },
      { name: "Date", text: date },
    ]);
  });

  test("keeps its row for a day, and tiles choose for themselves", () => {
    // Twelve mornings from June 1 on, since months count from 0 and 5 is June. That is enough days
    // for each of the three rows to have its turn.
    const days = Array.from({ length: 12 }, (_, day) => new Date(2026, 5, day + 1, 9));
    const names = (seed: string) => days.map((day) => picked({}, seed, day)?.name).join("");
    // Asking again with the same seed and days must give the same rows, so the choice may not rest
    // on chance or on earlier calls. The other seed shows that two tiles over one database do not
    // move in step.
    expect(names("one")).toBe(names("one"));
    expect(new Set(names("one")).size).toBe(3);
    expect(names("one")).not.toBe(names("two"));
    // The same on every device, of every version.
    expect(names("one")).toMatchInlineSnapshot(`"CCBACCBACCAB"`);
  });

  test("has the first picture of the page as its cover", () => {
    // The image sits inside a column, behind a paragraph, so it is found only if the search goes
    // into nested blocks and passes over other types.
    const image: Block = {
      id: "i",
      type: "image",
      dataUrl: "data:,",
      fileName: "",
      caption: "",
      alt: "",
      width: 100,
      alignment: "left",
    };
    const columns: Block = {
      id: "c",
      type: "columns",
      columns: [{ id: "c1", blocks: [paragraph("p"), image] }],
    };
    const block = database(
      "d",
      [property("Name", "text")],
      [row("r", { name: "A" }, { blocks: [columns], icon: "🌱" })],
    );
    expect(answer("spotlight", block).result).toMatchObject({
      record: { name: "A", icon: "🌱", cover: "data:," },
    });
  });
});

describe("sources without a database", () => {
  // Each page carries one trait that a source has to respect: a to-do inside a closed toggle, an
  // empty title, daily notes for today and yesterday, a locked page and a template.
  const pages = [
    page("a", [
      { id: "1", type: "todo", content: "", checked: true },
      {
        id: "2",
        type: "toggle",
        content: "",
        open: false,
        children: [{ id: "3", type: "todo", content: "", checked: false }],
      },
    ]),
    page("b", [], { title: "", updatedAt: now.getTime() }),
    page("c", [], { dailyDate: "2026-06-15", updatedAt: now.getTime() + 5 }),
    page("d", [], { dailyDate: "2026-06-14", passwordLocked: true }),
    page("e", [], { template: true, updatedAt: now.getTime() }),
  ];
  // The lists hold keys that lead to no page here: "gone", the key of a row, and "constructor",
  // which a lookup in a plain object would find as an inherited name.
  const notes = notesOf(pages, { favorites: ["gone", "row:d:r", "b", "a"], recents: ["a", "constructor"] });

  // Favorites and chosen pages keep the order of their list, and an empty title reads "Untitled".
  // For today, c comes before b, which changed five milliseconds earlier, and the template e is
  // left out despite its recent change. Choosing pages without having named any gives an empty
  // list and no problem.
  test.each([
    [{ which: "favorites" }, ["Untitled", "a"]],
    [{ which: "recent" }, ["a"]],
    [{ which: "today" }, ["c", "Untitled"]],
    [{ which: "chosen" }, []],
    [{ which: "chosen", pageIds: ["c", "a"] }, ["c", "a"]],
  ] as const)("a launcher of %j lists %j", (choice, titles) => {
    const source = { kind: "pages", ...choice } as ModuleConfig["source"];
    const { result } = resolveModule({ module: "launcher", ...(source && { source }) }, notes, now);
    expect(result?.shape === "pages" && result.pages.map(({ title }) => title)).toEqual(titles);
  });

  test("to-dos count wherever they stand on the page", () => {
    const of = (pageId: string) =>
      resolveModule({ module: "progress", source: { kind: "todos", pageId } }, notes, now);
    // The second to-do is inside a toggle that is closed. It counts all the same, which makes 1 of
    // 2.
    expect(of("a").result).toEqual({ shape: "ratio", done: 1, total: 2, overflow: false });
    expect(of("gone").problem).toEqual({ kind: "missing-source" });
  });

  test("days with a note are kept, except behind the notes password", () => {
    const config: ModuleConfig = { module: "habits", source: { kind: "daily-notes" } };
    // The notes of June 15 and 14 make a streak of 2. The one of the 14th is locked, so without
    // the password its day must not show as kept and the streak falls to 1.
    expect(resolveModule(config, notes, now).result).toMatchObject({ streak: 2 });
    expect(resolveModule(config, { ...notes, notesUnlocked: false }, now).result).toMatchObject({
      streak: 1,
    });
  });
});

describe("what keeps a tile from working", () => {
  const block = tasks(["A 2026-06-15"]);
  // Has a name and a number but no date, checkbox or select, so guessing finds a value role and
  // little else.
  const plain = database("plain", [property("Name", "text"), property("Sum", "number")], []);
  const items = (...dateIds: string[]) => dateIds.map((dateId) => ({ databaseId: "tasks", dateId }));
  // A problem names the first thing to put right: a source of a kind the tile cannot use counts as
  // unconnected, and one lost or unsuitable database stops an agenda even when the others work. A
  // sum needs a value property. Progress over a number property has its role from the guess, so
  // what it lacks is the target.
  test.each<[ModuleConfig, unknown]>([
    [{ module: "countdown" }, { kind: "unconnected" }],
    [{ module: "launcher", source: { kind: "database", databaseId: "tasks" } }, { kind: "unconnected" }],
    [{ module: "agenda", source: { kind: "databases", items: [] } }, { kind: "unconnected" }],
    [{ module: "number", source: { kind: "database", databaseId: "gone" } }, { kind: "missing-source" }],
    [
      {
        module: "agenda",
        source: { kind: "databases", items: [...items("date"), { databaseId: "gone", dateId: "d" }] },
      },
      { kind: "missing-source" },
    ],
    [
      { module: "agenda", source: { kind: "databases", items: items("date", "name") } },
      { kind: "missing-role", role: "date" },
    ],
    [{ module: "countdown", source: { kind: "record" } }, { kind: "needs-record" }],
    [over("breakdown", plain), { kind: "missing-role", role: "group" }],
    [over("habits", block, { roles: { date: "date" } }), { kind: "missing-role", role: "done" }],
    [over("number", block, { reduce: "sum", roles: {} }), { kind: "missing-role", role: "value" }],
    [over("progress", plain, { roles: {} }), { kind: "missing-role", role: "done" }],
    [over("progress", plain), { kind: "missing-target" }],
  ])("%j: %j", (config, problem) => {
    // `toEqual` on the whole answer also makes sure that no partial result comes along with a
    // problem.
    expect(resolveModule(config, notesWith(block, plain), now)).toEqual({ result: null, problem });
  });

  test("a clock needs nothing", () => {
    expect(resolveModule({ module: "clock" }, notesWith(), now)).toEqual({ result: { shape: "none" } });
  });
});

describe("the rows of a tile", () => {
  const rows = ["Buy 2026-06-17 hours=2", "Ask 2026-06-16 hours=1", "Call 2026-06-15", "Dig x"];
  const sort = { columnId: "hours", direction: "desc" } as const;
  const filters = [{ id: "f", columnId: "name", operator: "contains", value: "a" }];
  // The filter of the database itself keeps names with an "a", Ask and Call. View two has its own
  // filter instead and keeps the rows with hours above 0, Buy and Ask.
  const block = tasks(rows, {
    view: "table",
    filters,
    views: [
      { id: "one", name: "One", view: "table" },
      {
        id: "two",
        name: "Two",
        view: "table",
        sort,
        filters: [{ id: "g", columnId: "hours", operator: "gt", value: "0" }],
      },
    ],
    activeViewId: "one",
  });
  // Counts the rows a setting lets through, since a number tile without `reduce` counts. The note
  // is returned too, as it tells that the setting could not be followed.
  const newest = (rowsSetting?: unknown) => {
    const source = { kind: "database", databaseId: "tasks", rows: rowsSetting } as ModuleConfig["source"];
    const config = over("number", block, source && { source });
    const { result, note } = resolveModule(config, notesWith(block), now);
    return [result?.shape === "number" && result.value, note];
  };

  test("are those that the database or one of its views shows", () => {
    const shown = shownRows(databaseCells(block, indexOf(block), []));
    // Confirms which rows the database shows by the same functions its views use, before tiles are
    // measured against them.
    expect(shown.map(({ id }) => id)).toEqual(["r1", "r2"]);
    expect(newest()).toEqual([4, undefined]);
    expect(newest("as-shown")).toEqual([2, undefined]);
    // View one is the active view and stores no filter of its own, yet 2 rows are expected and not
    // 4: the active view goes by what the database currently has set.
    expect(newest({ viewId: "one" })).toEqual([2, undefined]);
    expect(newest({ viewId: "two" })).toEqual([2, undefined]);
    // A view that is gone falls back to all four rows and says so, which keeps the tile working.
    expect(newest({ viewId: "gone" })).toEqual([4, "view-removed"]);
  });

  // Counts the rows that pass a single rule. The first row belongs to ada, the second to ben and
  // ada, the third to ben and the fourth to nobody, so rules about people meet shared and empty
  // cells. The source sets no rows, so the database's own filter plays no part.
  const found = (columnId: string, operator: string, value: string, meId = "ada") => {
    const people = block.rows.map((one, place): Row => {
      const cells = {
        ...one.cells,
        who: place === 0 ? ["ada"] : place === 1 ? ["ben", "ada"] : place === 2 ? ["ben"] : [],
      };
      return { ...one, cells };
    });
    const rule = { id: "f", columnId, operator, value };
    const config = over("timeline", block, {
      narrow: { filters: [rule] },
      reduce: "count",
      module: "number",
    });
    const notes: ModuleNotes = { ...notesWith({ ...block, rows: people }), meId };
    const { result } = resolveModule(config, notes, now);
    return result?.shape === "number" && result.value;
  };
  // Dates are the 17th, 16th, 15th and none. "is_not" today therefore gives 3, because a row
  // without a date is not today either, and "not_contains" likewise takes the row without people.
  // Text is compared without regard to case, as "L" finds Call. A rule about a property that is
  // gone is ignored and leaves all 4.
  test.each([
    ["date", "is", "@today", 1],
    ["date", "is_not", "@today", 3],
    ["date", "after", "@today", 2],
    ["date", "before", "@today", 0],
    ["date", "is", "@this-week", 3],
    // The value that was chosen before "is empty" is not meant.
    ["date", "is_empty", "@today", 1],
    ["date", "is_not_empty", "@this-month", 3],
    ["who", "contains", "@me", 2],
    ["who", "not_contains", "@me", 2],
    ["who", "is_empty", "@me", 1],
    ["name", "contains", "L", 1],
    ["gone", "is", "x", 4],
  ])("where %s %s %s are %i", (columnId, operator, value, count) => {
    expect(found(columnId, operator, value)).toBe(count);
  });

  test("belong to nobody while nobody is signed in", () => {
    expect(found("who", "contains", "@me", "")).toBe(0);
  });
});

describe("the notes password", () => {
  const secret = tasks(["Secret 2026-06-16 hours=3"]);
  // Here the page is open and just one row is locked, the other way of hiding something besides
  // locking the whole page.
  const half = { ...tasks(["Open 2026-06-18", "Hidden 2026-06-17"]), id: "half" };
  half.rows = half.rows.map((one) => (one.cells.name === "Hidden" ? { ...one, passwordLocked: true } : one));
  const pages = [page("a", [secret], { passwordLocked: true }), page("b", [half])];
  const open = notesOf(pages);
  // Both changes belong together: the workspace loses what is locked, and the flag tells the tiles
  // that something may be hidden.
  const closed: ModuleNotes = {
    ...open,
    workspace: visibleWorkspace(open.workspace, false),
    notesUnlocked: false,
  };

  test("hides rows, and says only that a chosen one is locked", () => {
    expect(listed(resolveModule(over("countdown", secret), open, now))).toBe("Secret upcoming 1");
    expect(listed(resolveModule(over("countdown", secret), closed, now))).toBeNull();
    // Hidden is due a day earlier and would be first, so the answer "Open" shows that the locked
    // row was passed over.
    expect(listed(resolveModule(over("countdown", half), closed, now))).toBe("Open upcoming 3");
    const pinned = { narrow: { pinned: ["r1"] }, options: { pick: "pinned" } };
    const { result } = resolveModule(over("countdown", half, pinned), closed, now);
    // A pinned row differs from an ordinary one: the tile says that it is locked rather than
    // appearing empty. The name is replaced, and days of 0 and empty properties keep its date and
    // contents from showing.
    expect(result).toMatchObject({ item: { name: "Locked", locked: true, days: 0 } });
    const card = resolveModule(over("spotlight", half, pinned), closed, now).result;
    expect(card).toMatchObject({ record: { name: "Locked", locked: true, props: [] } });
  });
});

test("a tile on the page of a row is about that row", () => {
  // The filter shows A alone, while the page is that of B. The tile must follow the row it stands
  // on, whatever the view hides.
  const block = tasks(["A 2026-06-16", "B 2026-06-18"], {
    filters: [{ id: "f", columnId: "name", operator: "is", value: "A" }],
  });
  const config: ModuleConfig = { module: "countdown", source: { kind: "record" }, roles: guessRoles(block) };
  // A source of kind "record" names no database, so the page's database and row have to be passed
  // in with each call.
  const record = { databaseId: "tasks", rowId: "r1" };
  expect(listed(resolveModule(config, notesWith(block), now, { record }))).toBe("B upcoming 3");
  const card = resolveModule({ ...config, module: "spotlight" }, notesWith(block), now, { record });
  expect(card.result).toMatchObject({ record: { name: "B" } });
});

describe("answers that are kept", () => {
  const projects = database(
    "projects",
    [property("Name", "text"), property("Budget", "number")],
    [row("p", { budget: 5 })],
  );
  // Money adds up the budgets of related projects, so its value depends on a second database that
  // the configuration does not name.
  const linked = tasks(["A 2026-06-16"]);
  linked.columns = [
    ...linked.columns,
    property("Project", "relation", { relationDatabaseId: "projects" }),
    property("Money", "rollup", {
      rollup: { relationColumnId: "project", targetColumnId: "budget", fn: "sum" },
    }),
  ];
  linked.rows = linked.rows.map((one) => ({ ...one, cells: { ...one.cells, project: ["p"] } }));
  const config = over("number", linked, { reduce: "sum", roles: { value: "money" } });

  test("are shared by equal tiles, and hold until the next day", () => {
    const notes = notesWith(linked, projects);
    const first = resolveModule(config, notes, now);
    const evening = parseLocalDateTime("2026-06-15T23:59");
    // The copied configuration is a different object with equal content, so answers must be found
    // by content. The evening of the same day shares the answer, and midnight ends it because days
    // are counted anew.
    expect(resolveModule(structuredClone(config), notes, evening)).toBe(first);
    expect(resolveModule(config, notes, parseLocalDateTime("2026-06-16"))).not.toBe(first);
  });

  test("follow related databases", () => {
    // Only the related database is replaced, while `linked` stays the same object. An answer kept
    // on the strength of `linked` alone would still say 5.
    const richer = { ...projects, rows: [row("p", { budget: 7 })] };
    expect(resolveModule(config, notesWith(linked, projects), now).result).toMatchObject({ value: 5 });
    expect(resolveModule(config, notesWith(linked, richer), now).result).toMatchObject({ value: 7 });
  });

  test("follow the names of people", () => {
    const block = tasks(["A x who=ada"]);
    const notes = notesWith(block);
    const people = [{ id: "ada", name: "Countess" }];
    const labelOf = (some: ModuleNotes) =>
      resolveModule(over("breakdown", block, { roles: { group: "who" } }), some, now).result;
    // Names come from the people in the notes, not from the rows, so a new name has to reach the
    // label though the database is unchanged.
    expect(labelOf(notes)).toMatchObject({ groups: [{ label: "Ada" }] });
    expect(labelOf({ ...notes, people })).toMatchObject({ groups: [{ label: "Countess" }] });
  });

  test("leave the result the same object where an edit does not concern it", () => {
    const notes = notesWith(linked, projects);
    // A countdown does not use hours, so this edit makes new rows without changing the answer.
    // `toBe` asks for the same result object, which lets whoever holds it see by identity that
    // nothing changed.
    const edited = {
      ...linked,
      rows: linked.rows.map((one) => ({ ...one, cells: { ...one.cells, hours: 4 } })),
    };
    const countdown = over("countdown", linked);
    const before = resolveModule(countdown, notes, now).result;
    expect(resolveModule(countdown, notesWith(edited, projects), now).result).toBe(before);
  });
});

describe("after any edits", () => {
  // Sets the system clock to the same moment as `now`, so that anything reading the time by itself
  // agrees with the moment passed in.
  beforeAll(() => void vi.useFakeTimers({ now }));
  afterAll(() => void vi.useRealTimers());

  const day = fc.integer({ min: 1, max: 30 }).map((date) => `2026-06-${String(date).padStart(2, "0")}`);
  // Dates stay within June, on both sides of today. Sorting the two ends of a range puts the
  // earlier first, and empty dates, repeats and stages are mixed in so that edits move rows in and
  // out of every kind of tile.
  const cells = fc.record({
    name: fc.constantFrom("A", "B", "C"),
    date: fc.oneof(
      day,
      fc.tuple(day, day).map((days) => days.sort().join("_")),
      fc.constant(""),
    ),
    done: fc.boolean(),
    repeat: fc.constantFrom("Weekly", ""),
    stage: fc.constantFrom("Not started", "Done", ""),
    hours: fc.integer({ min: 0, max: 5 }),
  });
  // A place may lie beyond the last row, and the loop below brings it into range. Removing and
  // moving get cells as well but ignore them, which gives all edits one shape.
  const edit = fc.oneof(
    fc.record({ kind: fc.constant("set" as const), place: fc.nat(9), cells }),
    fc.record({ kind: fc.constant("add" as const), place: fc.nat(9), cells }),
    fc.record({ kind: fc.constant("remove" as const), place: fc.nat(9), cells }),
    fc.record({ kind: fc.constant("move" as const), place: fc.nat(9), cells }),
  );

  // Covers tiles that read all rows and tiles that follow the database's filter and sorting, with
  // and without rules of their own, since each can become outdated by a different edit.
  const tiles = (block: DatabaseBlock): ModuleConfig[] => {
    const shown = { source: { kind: "database", databaseId: "tasks", rows: "as-shown" } } as const;
    const filters = [{ id: "f", columnId: "date", operator: "after", value: "@today" }];
    return [
      over("countdown", block),
      over("countdown", block, { reduce: "each", narrow: { filters, limit: 4 } }),
      over("timeline", block, shown),
      over("number", block, { reduce: "sum", options: { compare: "week" } }),
      over("number", block, { narrow: { filters } }),
      over("progress", block),
      over("habits", block),
      over("breakdown", block, { reduce: "avg", roles: { group: "stage", value: "hours" } }),
      over("spotlight", block, shown),
      {
        module: "agenda",
        source: { kind: "databases", items: [{ databaseId: "tasks", dateId: "date", doneId: "done" }] },
      },
    ];
  };

  test("tiles show what they would if they saw the notes for the first time", () => {
    const start = tasks(["A 2026-06-12", "B 2026-06-16", "C 2026-06-20"], {
      filters: [{ id: "f", columnId: "hours", operator: "lt", value: "4" }],
      sort: { columnId: "name", direction: "asc" },
    });
    // Lives outside the property, so an id is not used twice, not even by different runs.
    let lastId = 0;
    fc.assert(
      fc.property(fc.array(edit, { maxLength: 8 }), (edits) => {
        // Each run goes back to the same start, which the loop leaves untouched because it copies
        // the rows before changing them.
        let block = start;
        for (const { kind, place, cells: next } of edits) {
          const rows = [...block.rows];
          // Brings the place down to the last row. In an empty database it becomes -1, so `old` is
          // undefined and every edit except adding does nothing.
          const at = Math.min(place, rows.length - 1);
          const old = rows[at];
          if (kind === "add") rows.splice(place, 0, row(`n${lastId++}`, next));
          else if (old && kind === "set") rows[at] = { ...old, cells: next };
          else if (old) rows.splice(at, 1);
          // Moving has already taken the row out in the branch above, and here it goes to the end:
          // with place 0, A B C becomes B C A. The row stays the same object, so only its position
          // is new.
          if (old && kind === "move") rows.push(old);
          block = { ...block, rows };
          // The copy has equal content but new objects throughout, so nothing remembered for the
          // edited rows can be found for it. It stands for notes seen for the first time.
          const fresh = structuredClone(block);
          for (const config of tiles(block)) {
            // Compares after each edit and not just at the end, so answers kept from one step are
            // there to be reused, rightly or wrongly, in the next.
            expect(resolveModule(config, notesWith(block), now)).toEqual(
              resolveModule(config, notesWith(fresh), now),
            );
          }
        }
      }),
      { numRuns: 60 },
    );
  });
});
