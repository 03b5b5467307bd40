/*
 * Draws the tiles in a real browser and checks what can be seen of them: that they fit at several
 * widths in both writing directions, and what single kinds say and do. Each test gets a fresh
 * frame and root, and draws through one helper that picks the renderer by kind. The helpers for
 * width and visible text work on that same frame, so a test sets the width, draws and then reads.
 * The date is fixed, which makes days, shares of the day and weeks predictable.
 */
import { flushSync } from "react-dom";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import {
  type ModuleConfig,
  type ModuleOptions,
  moduleKinds,
} from "../../../database/engine/modules/moduleConfig.ts";
import type { DueItem, ModuleResult, RecordCard } from "../../../database/engine/modules/moduleResult.ts";
import { sampleModuleResult } from "../../../database/engine/modules/sampleResult.ts";
import type { ModuleTileProps } from "../tileProps.ts";
import { moduleRenderers } from "./moduleRenderers.ts";

/** A Wednesday. */
const now = new Date(2027, 2, 10, 18);

/**
 * Set anew before each test and read by the helpers below, which therefore only work inside a
 * test.
 */
let frame: HTMLElement;
let root: Root;
beforeEach(() => {
  frame = document.body.appendChild(document.createElement("div"));
  frame.className = "tile";
  root = createRoot(frame);
});
// The direction is set on the whole document, so it has to be put back or it would carry over into
// the next test.
afterEach(() => {
  root.unmount();
  frame.remove();
  document.documentElement.dir = "";
});

/**
 * Made once for the file, so calls to these mocks add up over the tests unless the runner's
 * settings clear them.
 */
const ways = {
  open: vi.fn(),
  openPage: vi.fn(),
  openRecord: vi.fn(),
  // Answers with the reference itself, so a cover such as "data:," becomes the address of the
  // image.
  resolveImage: async (reference: string) => reference,
};

/**
 * Renders before it returns, thanks to flushSync, so the next line of a test can already read the
 * page. What is passed as more comes last and replaces the default ways. A second call in one test
 * updates the same root, so a tile of the same kind keeps its state.
 */
function draw(
  module: ModuleConfig["module"],
  result: ModuleResult,
  options: ModuleOptions = {},
  more: Partial<ModuleTileProps> = {},
): void {
  const Tile = moduleRenderers[module];
  flushSync(() =>
    root.render(<Tile {...{ result, now, label: "Books", data: { module, options } }} {...ways} {...more} />),
  );
}

/**
 * The inline size is the width in both directions of writing.
 */
const widen = (width: number) => {
  frame.style.inlineSize = `${width}px`;
};
/** What can be seen of the tile. */
// biome-ignore lint/performance/useDomNodeTextContent: most of it is hidden at some widths
const shown = () => frame.innerText.replace(/\s+/g, " ").trim();

/**
 * An item that lies some days from the fixed date, at 9:30. With 1 it is due on 11 March and
 * upcoming, with -3 on 7 March and overdue; 0 is today even though 9:30 has passed by 18:00.
 * Whatever is given as more overrides these values.
 */
const due = (name: string, days: number, more: Partial<DueItem> = {}): DueItem => ({
  rowId: `${name} ${days}`,
  databaseId: "database",
  pageId: "page",
  name,
  when: new Date(2027, 2, 10 + days, 9, 30),
  timed: true,
  status: days < 0 ? "overdue" : days === 0 ? "today" : "upcoming",
  days,
  ...more,
});
const long = "Every letter to the harbour office and what they answered";
/**
 * Began on 7 March and runs until 8 July. Its days are replaced by 120, which is the way from 10
 * March to the end, not to the start.
 */
const range = due(long, -3, {
  status: "in-progress",
  days: 120,
  end: new Date(2027, 6, 8),
  cadence: "yearly",
});
/**
 * Six values, each one less than the last: 6 × 98,765.43 less 15 makes 592,577.58, the total given
 * with them below.
 */
const groups = Array.from({ length: 6 }, (_, index) => ({
  key: `${index}`,
  label: long,
  value: 98_765.43 - index,
}));

type Drawn = readonly [ModuleConfig["module"], ModuleResult, ModuleOptions?];
/**
 * Each kind with its sample first, then results that strain the layout: long names, large numbers,
 * shares above the whole and long spans of time.
 */
const crowded: readonly Drawn[] = [
  ...moduleKinds.map((kind): Drawn => [kind, sampleModuleResult(kind, now)]),
  ["countdown", { shape: "list", items: [range, due(long, -20), due(long, 3)] }, { units: "dhm" }],
  ["agenda", { shape: "list", items: [range, due(long, -20)], dailyNoteId: "note" }],
  ["timeline", { shape: "list", items: [range, due(long, 3)] }, { days: 30 }],
  [
    "number",
    { shape: "number", value: 12_345_678.9, previous: 3, format: { format: "SDG" } },
    { compare: "month" },
  ],
  ["progress", { shape: "ratio", done: 1_234_567, total: 1_000_000, overflow: true }],
  ["progress", { shape: "ratio", done: 1_234_567, total: 1_000_000, overflow: true }, { style: "moon" }],
  ["clock", { shape: "none" }, { zone: "America/Argentina/ComodRivadavia" }],
  ["habits", { shape: "days", done: [], streak: 1234, best: 1234, weeks: 104 }],
  ["breakdown", { shape: "groups", groups, total: 592_577.58 }],
  [
    "spotlight",
    {
      shape: "record",
      record: { ...due(long, 0), icon: "🍲", cover: "data:,", props: [{ name: "a", text: long }] },
    },
  ],
  ["launcher", { shape: "pages", pages: [1, 2, 3, 4].map((id) => ({ id: `${id}`, title: long })) }],
];

// Faults are gathered as texts and compared with an empty list at the end, so one failure names
// each kind and width that is wrong.
test.each(["ltr", "rtl"])("every tile is whole at every width, %s", (direction) => {
  document.documentElement.dir = direction;
  const faults = crowded.flatMap(([kind, result, options]) => {
    draw(kind, result, options);
    return [100, 180, 280, 420, 520, 900].flatMap((width) => {
      widen(width);
      const box = frame.getBoundingClientRect();
      // A tile may do without text at some widths, as long as a drawing, a picture or a list of
      // days remains.
      const isEmpty = !shown() && !frame.querySelector("svg, img, [role=listbox]");
      const outside = Array.from(frame.querySelectorAll("span, p, b, small, button, img")).filter(
        (element) => {
          // Elements without width are hidden at this size and cannot stick out.
          const { width, left, right } = element.getBoundingClientRect();
          // Rings and strips begin a little before texts do.
          return width > 0 && (left < box.left - 9 || right > box.right + 9);
        },
      );
      return [...outside.map(({ textContent }) => textContent), ...(isEmpty ? ["nothing"] : [])].map(
        (text) => `${kind} at ${width}: ${text}`,
      );
    });
  });
  expect(faults).toEqual([]);
});

// 12 of 10 is 120%. The tree starts lower, so its first reading must be below that and the full
// figure is waited for; the ring is read straight after drawing.
test("a drawing grows to its share, and a ring shows it at once", async () => {
  widen(300);
  const result: ModuleResult = { shape: "ratio", done: 12, total: 10, overflow: true };
  draw("progress", result, { style: "tree" });
  expect(Number.parseInt(shown(), 10)).toBeLessThan(120);
  await expect.poll(shown).toBe("120% Books 12 / 10");
  expect(frame.querySelectorAll(".art-pop")).toHaveLength(3);
  draw("progress", result);
  expect(shown()).toBe("Books 12 / 10 120%");
});

// From 302 to 340 is 38 more, or 12.6%, shown as 13%. A previous value of 0 gives nothing to
// divide by, so no change is told, and a missing value is a dash.
test("a number tells how it changed since the period before", async () => {
  widen(300);
  draw("number", { shape: "number", value: 340, previous: 302 }, { compare: "month" });
  expect(shown()).toBe("340 Books ▲ 13% vs last month");
  draw("number", { shape: "number", value: 3, previous: 0 }, { compare: "month" });
  await expect.poll(shown).toBe("3 Books");
  draw("number", { shape: "number", value: null, previous: 4 });
  expect(shown()).toBe("— Books");
});

// 18:00 is three quarters of the day. The date is made in local time, so this holds wherever the
// test runs.
test("the clock leaves out a zone that there is not", () => {
  widen(500);
  draw("clock", { shape: "none" }, { zone: "America/New_York" });
  expect(shown()).toMatch(/75% of the day New York · \d/);
  draw("clock", { shape: "none" }, { zone: "Moon/Sea of Tranquility" });
  expect(shown()).toMatch(/75% of the day$/);
});

// 26 weeks of 7 days are 182 cells. The last seven run from Monday 8 to Sunday 14 March: the 8th
// and 10th are done, the 9th has no mark, and the days after the 10th are still to come.
test("the habit grid ends with the present week", () => {
  draw("habits", { shape: "days", done: ["2027-03-08", "2027-03-10"], streak: 1, best: 9, weeks: 26 });
  const days = Array.from(frame.querySelectorAll<HTMLElement>("[data-tip]"), ({ dataset }) => dataset);
  expect(days).toHaveLength(182);
  expect(days.slice(-7).map(({ day = "-" }) => day)).toEqual([
    "kept",
    "-",
    "kept",
    "later",
    "later",
    "later",
    "later",
  ]);
  expect(days.at(-7)?.tip).toBe("2027-03-08");
});

// The strip opens on Dentist's day, the 11th, so two steps to the right reach Renewal on the 13th.
// Home goes to the first day, which has nothing due, and moves the focus along.
test("days are chosen with the mouse and with the arrow keys", async () => {
  widen(400);
  const items = [due("Dentist", 1), due("Renewal", 3)];
  draw("timeline", { shape: "list", items });
  expect(shown()).toContain("Dentist");
  await page.getByRole("option", { selected: true }).click();
  await userEvent.keyboard("{ArrowRight}{ArrowRight}");
  await expect.poll(shown).toContain("Renewal");
  await expect.element(page.getByRole("option", { selected: true })).toHaveAccessibleName(/13.*, 1 item$/);
  await userEvent.keyboard("{Home}");
  await expect.poll(shown).toContain("Nothing due");
  await expect.element(page.getByRole("option").first()).toHaveFocus();
});

// The place of the picture is there until the promise is rejected, hence the polling. The second
// drawing shows the same record locked, and the count of calls must stay at one after it is
// pressed.
test("a card shows without a picture that cannot be read, and a locked one opens nothing", async () => {
  widen(300);
  const record: RecordCard = {
    rowId: "r",
    databaseId: "d",
    pageId: "p",
    name: "Soup",
    props: [],
    cover: "gone",
  };
  const resolveImage = () => Promise.reject(new Error("gone"));
  draw("spotlight", { shape: "record", record }, {}, { resolveImage });
  await expect.poll(() => frame.querySelector(".spotlight-cover")).toBeNull();
  await page.getByRole("button", { name: "Soup" }).click();
  expect(ways.openRecord).toHaveBeenCalledExactlyOnceWith(record);

  draw("spotlight", { shape: "record", record: { ...record, name: "Locked", locked: true } });
  await page.getByRole("button", { name: "Locked" }).click();
  expect(ways.openRecord).toHaveBeenCalledOnce();
});
