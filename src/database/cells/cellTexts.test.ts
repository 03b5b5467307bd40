/*
 * Checks how typed text becomes a date and how arriving attachments are folded into a list. The
 * date tests pass in their own “today”, so the results do not depend on the day they run.
 */
import { expect, test } from "vitest";
import { regionOf } from "../engine/reading/region.ts";
import { mergeAttachment } from "./mergeAttachment.ts";
import { readTypedDate } from "./typedDate.ts";

test.each([
  ["24.12.", "2027-12-24"],
  ["Dec 24", "2027-12-24"],
  ["٢٤/١٢/٢٠٢٦", "2026-12-24"],
  ["5.1.26 9:15", "2026-01-05T09:15"],
  ["2026-01-05 14:30", "2026-01-05T14:30"],
  ["31.2.2026", undefined],
  ["3/4 14:30", "2027-03-04T14:30"],
  ["24.12. 9:15", "2027-12-24T09:15"],
  ["tomorrow", "2028-01-01"],
  ["soon", undefined],
])("%s, typed at the end of 2027, is the date %s", (typed, date) => {
  // Today is 31 December 2027, so “tomorrow” crosses into 2028, while 24.12. takes the current
  // year although that day has passed. 31.2. is refused instead of rolling over into March.
  expect(readTypedDate(typed, new Date(2027, 11, 31))).toBe(date);
});

test.each([
  ["en-US", "2027-03-04"],
  ["en-GB", "2027-04-03"],
  ["ar-EG", "2027-04-03"],
])("3/4 typed in %s is %s", (locale, date) => {
  expect(readTypedDate("3/4", new Date(2027, 0), regionOf(locale))).toBe(date);
});

test("a file that is uploaded stays one file, and gains its place in the cloud", () => {
  const plan = { fileId: "f1", name: "Plan.pdf", size: 9 };
  const photo = { fileId: "", ref: "cloud:a", name: "Photo", size: 3 };
  const uploaded = { ...plan, ref: "cloud:b" };
  const arrived = [plan, photo, uploaded, { ...photo, name: "Photo 2" }];
  // The plan and its uploaded version share the file id f1, and the later one takes the earlier
  // one's place. The two photos share the ref cloud:a, and the later name wins.
  expect(arrived.reduce(mergeAttachment, [] as (typeof plan)[])).toEqual([
    uploaded,
    { ...photo, name: "Photo 2" },
  ]);
});
