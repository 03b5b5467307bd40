/*
 * Checks the date helpers directly, comparing dates as texts, and then the popover in a real
 * browser. The browser tests begin with open, which draws a Picker that holds its own value, and
 * returns a spy for closing and a function for the last reported text. They then click or type and
 * compare that text, the focus or the place on screen. What open draws is taken away after the
 * test through the shared root.
 */
import { useState } from "react";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { formatDateValue, type ParsedDateValue, parseDateValue } from "../../model/dateValues.ts";
import { DatePickerPopover } from "./DatePickerPopover.tsx";
import { moveMonth, pickDay, withTimes } from "./dateEdits.ts";

const value = (text: string) => parseDateValue(text) as ParsedDateValue;

// In the first row an end before the start swaps the two, so May 5 becomes the start and May 10
// the end. In the second a start after the end takes the end along to May 25. In the third the new
// day keeps the time 08:00.
test.each([
  ["2024-05-10_2024-05-20", "end", "2024-05-05", "2024-05-05_2024-05-10"],
  ["2024-05-10_2024-05-20", "start", "2024-05-25", "2024-05-25_2024-05-25"],
  ["2024-05-10T08:00", "start", "2024-05-11", "2024-05-11T08:00"],
] as const)("%s with %s on %s becomes %s", (before, field, day, after) => {
  // Date counts months from 0. The parts are given one by one because a text with only a day would
  // be read as UTC and could land on the day before in local time.
  const [year = 0, month = 0, date = 0] = day.split("-").map(Number);
  expect(formatDateValue(pickDay(value(before), field, new Date(year, month - 1, date)).value)).toBe(after);
});

test("a date that gains a time keeps a reminder that such a date can have", () => {
  expect(formatDateValue(withTimes(value("2024-05-01|r=-900"), true))).toBe("2024-05-01T09:00|r=0");
  // moveMonth caps the day at 28, so January 31 leads to February 28 although 2024 has a 29th.
  // Without the cap Date would roll over to March 2.
  expect(moveMonth(new Date(2024, 0, 31), 1)).toEqual(new Date(2024, 1, 28));
});

let root: Root | undefined;
// The popover stands in document.body, so one left mounted would also be found by the queries of
// the next test. The tests above draw nothing and leave root undefined.
afterEach(() => root?.unmount());

function Picker({
  start,
  onChange,
  onClose,
}: {
  start: ParsedDateValue | null;
  onChange(value: ParsedDateValue | null): void;
  onClose(): void;
}) {
  // The popover shows the value it is given. Without this state a second change, such as the
  // switch after the reminder, would start from the old value.
  const [shown, setShown] = useState(start);
  return (
    <DatePickerPopover
      anchor={{ left: 20, right: 60, top: 20, bottom: 40 }}
      value={shown}
      onChange={(next) => {
        onChange(next);
        setShown(next);
      }}
      onClose={onClose}
      owner="u1"
    />
  );
}

async function open(start: string) {
  const onClose = vi.fn();
  let current: ParsedDateValue | null = value(start);
  root = createRoot(document.body.appendChild(document.createElement("div")));
  const onChange = (next: ParsedDateValue | null) => {
    current = next;
  };
  root.render(<Picker start={current} onChange={onChange} onClose={onClose} />);
  await expect.element(page.getByRole("dialog", { name: "Date" })).toBeVisible();
  // text reads current when it is called, so it gives the latest change and not the value at
  // opening.
  return { onClose, text: () => current && formatDateValue(current) };
}

test("one click on a day is enough for a plain date", async () => {
  const picker = await open("2024-05-10");
  await page.getByRole("button", { name: /May 14/ }).click();
  expect(picker.text()).toBe("2024-05-14");
  expect(picker.onClose).toHaveBeenCalled();
});

test("arrows walk over the days, also into the next month; Enter takes the day", async () => {
  const picker = await open("2024-05-30");
  // The days passed are May 31, June 1 and, a week down, June 8.
  await userEvent.keyboard("{ArrowRight}{ArrowRight}{ArrowDown}{Enter}");
  expect(picker.text()).toBe("2024-06-08");
  expect(picker.onClose).toHaveBeenCalled();
});

test("the Tab key goes round in it", async () => {
  await open("2024-05-30");
  // One Tab leads from Done to May 30, so one step back would already reach Done. Reaching it
  // after five means that the focus went all the way round first.
  await userEvent.keyboard("{Shift>}{Tab}{Tab}{Tab}{Tab}{Tab}{/Shift}");
  await expect.element(page.getByRole("button", { name: "Done" })).toHaveFocus();
  await userEvent.keyboard("{Tab}");
  await expect.element(page.getByRole("button", { name: "May 30, 2024", exact: true })).toHaveFocus();
});

test("Escape closes it and changes nothing", async () => {
  const picker = await open("2024-05-30");
  // The arrow moves only the focused day; the value would change with Enter.
  await userEvent.keyboard("{ArrowRight}{Escape}");
  expect(picker.text()).toBe("2024-05-30");
  expect(picker.onClose).toHaveBeenCalledOnce();
});

test("all of it stays in the window, also when it grows", async () => {
  // Below the anchor the picker starts at 46 and must end by 492, so one higher than 446 pixels
  // moves up to 8. The ResizeObserver places it again when the reminder makes it higher.
  await page.viewport(800, 500);
  await open("2024-05-10T10:00");
  const picker = document.querySelector(".date-popover") as HTMLElement;
  const isInside = () => {
    const { top, bottom } = picker.getBoundingClientRect();
    return top >= 0 && bottom <= window.innerHeight;
  };
  expect(isInside()).toBe(true);
  await page.getByRole("button", { name: /Remind/ }).click();
  await page.getByRole("option", { name: "2 days before" }).click();
  expect(isInside()).toBe(true);
});

test("a reminder belongs to the person who sets it", async () => {
  const picker = await open("2024-05-10T10:00");
  await page.getByRole("button", { name: /Remind/ }).click();
  await page.getByRole("option", { name: "1 hour before" }).click();
  expect(picker.text()).toBe("2024-05-10T10:00|r=-60;o=u1");
  // Without a time the reminder turns from -60 into 540, but its owner must stay.
  await page.getByRole("switch", { name: "Include time" }).click();
  expect(picker.text()).toBe("2024-05-10|r=540;o=u1");
});
