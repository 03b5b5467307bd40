import { expect, onTestFinished, test, vi } from "vitest";
import { resolveTemplateValue } from "./blocks/databases.ts";
import {
  dateLabel,
  dateValueLabel,
  formatDateValue,
  normalizeReminder,
  parseDateValue,
  parseLocalDateTime,
  relativeDayLabel,
  reminderLabel,
  reminderTime,
} from "./dateValues.ts";
import {
  cellText,
  listAttachments,
  mapAttachments,
  parseFileCells,
  serializeFileCells,
} from "./fileCells.ts";
import {
  chipsToLabels,
  pageMentionToken,
  parseMentionChip,
  splitMentionChips,
  userMentionToken,
} from "./text/mentionChips.ts";

test.each([
  ["2025-03-09", { start: "2025-03-09" }],
  [" 2025-03-09T14:30|r=-15;o=u_1 ", { start: "2025-03-09T14:30", remind: -15, owner: "u_1" }],
  ["2025-03-09_2025-03-12|o=u_1", { start: "2025-03-09", end: "2025-03-12", owner: "u_1" }],
  ["2025-03-09|r=999999", { start: "2025-03-09", remind: 999999 }],
  ["2025-03-09|r=1000000;x=1", { start: "2025-03-09" }],
  ["2025-03-09|r=+5", { start: "2025-03-09" }],
  ["2025-03-09_", null],
  ["2025-3-9", null],
  ["", null],
])("%s is read", (text, value) => expect(parseDateValue(text)).toEqual(value));

test("an owner without a reminder is not written", () => {
  expect(formatDateValue({ start: "2025-03-09", end: "2025-03-12", owner: "u_1" })).toBe(
    "2025-03-09_2025-03-12",
  );
  expect(formatDateValue({ start: "2025-03-09", remind: 540, owner: "u_1" })).toBe("2025-03-09|r=540;o=u_1");
});

test("reminders fire before their date and keep to presets", () => {
  const value = { start: "2025-03-09T14:30", remind: -15 };
  expect(reminderTime(value)).toEqual(new Date(2025, 2, 9, 14, 15));
  expect(reminderTime({ ...value, start: "2025-03-09T24:00" })).toEqual(new Date(2025, 2, 9, 23, 45));
  expect(reminderLabel(value)).toBe("15 minutes before");
  expect(reminderLabel({ start: "2025-03-09", remind: 7 })).toBe("Custom");
  expect(normalizeReminder({ start: "2025-03-09", remind: 7 }, false)).toBe(540);
  expect(normalizeReminder(value, false)).toBe(540);
});

test.each([
  ["2024-02-30", new Date(2024, 2, 1)],
  ["2024-12-31T24:00", new Date(2025, 0, 1)],
])("%s rolls over", (text, date) => expect(parseLocalDateTime(text)).toEqual(date));

test("times follow the interface, as days do", () => {
  // An Arabic interface writes every date that names no locale.
  const write = vi.spyOn(Date.prototype, "toLocaleTimeString").mockReturnValue("3:17 م");
  onTestFinished(() => write.mockRestore());
  expect(dateLabel("2026-04-03T03:17", new Date(), false)).toContain("3:17 م");
});

test("dates read as people say them", () => {
  const now = new Date(2025, 2, 29, 23, 30);
  expect(relativeDayLabel(new Date(2025, 2, 30, 0, 5), now)).toBe("Tomorrow");
  expect(relativeDayLabel(new Date(2024, 2, 30), now)).toContain("2024");
  const sameDay = dateValueLabel({ start: "2025-03-09T09:00", end: "2025-03-09T10:30" }, true, now);
  expect(sameDay.match(/Mar/g)).toHaveLength(1);
  expect(
    dateValueLabel({ start: "2025-03-09T09:00", end: "2025-03-10T10:30" }, true, now).match(/Mar/g),
  ).toHaveLength(2);
});

test.each([
  ["@[page:page_home|Welcome]", { kind: "page", id: "page_home", title: "Welcome" }],
  ["@[page:page_home]", { kind: "page", id: "page_home", title: "Untitled" }],
  ["@[page:page home|x]", null],
  ["@[date:2025-3-9]", null],
  ["@[user:abc.x1y2z3|]", { kind: "user", id: "abc", nonce: "x1y2z3", name: "Someone" }],
  ["@[user:.x|Ann]", null],
  ["@[remind:2025-03-09T14:30|u_1]", { kind: "remind", at: "2025-03-09T14:30", owner: "u_1" }],
  ["@[remind:2025-03-09|u_1]", null],
])("%s", (token, chip) => expect(parseMentionChip(token)).toEqual(chip));

test("mentions are cut out of a text without losing a character", () => {
  const text = `Ask ${userMentionToken("u1", "Ann")} on @[date:2025-3-9] about ${pageMentionToken("p1", "A|B]")}`;
  expect(
    splitMentionChips(text)
      .map((run) => run.text)
      .join(""),
  ).toBe(text);
  expect(chipsToLabels(text)).toBe("Ask @Ann on @[date:2025-3-9] about A B");
  expect(pageMentionToken("p", `${"a".repeat(79)}😀`)).toBe(`@[page:p|${"a".repeat(79)}]`);
});

test("file cells survive bad entries, and references change wherever they stand", () => {
  const good = { fileId: "f1", ref: "norvi-file:1", name: "a.pdf", size: 3 };
  const cell = [
    ...serializeFileCells([good]),
    "{",
    '{"name":"x"}',
    '{"fileId":"f","name":"n","ref":1}',
    '{"fileId":"f","name":"n","size":"9"}',
  ];
  expect(parseFileCells(cell)).toEqual([good, { fileId: "f", name: "n", size: 0 }]);
  expect(cellText("files", cell)).toBe("a.pdf, n");

  const page = {
    cells: { c: serializeFileCells([good]) },
    blocks: [{ type: "file", ...good, accept: "any" }],
  };
  const moved = mapAttachments(page, (file) => ({ ...file, ref: undefined, fileId: "f2" }));
  expect(listAttachments(moved)).toEqual([
    { fileId: "f2", name: "a.pdf", size: 3 },
    { fileId: "f2", name: "a.pdf", size: 3 },
  ]);
  expect(moved.blocks[0]).toEqual({ type: "file", fileId: "f2", name: "a.pdf", size: 3, accept: "any" });
});

test("template words become the day and the person", () => {
  expect(resolveTemplateValue("@today", "2025-03-09", "u_1")).toBe("2025-03-09");
  expect(resolveTemplateValue(["@me", "u_1"], "2025-03-09", "u_1")).toEqual(["u_1"]);
  expect(resolveTemplateValue(["@me", "u_1"], "2025-03-09", "")).toEqual(["u_1"]);
});
