/*
 * Tests the rules for what pages may name: the forms of ids and paths, the cleaning of file names,
 * and the addresses that may be opened outside. Each table pairs input with the result it must
 * have.
 */
import { expect, test } from "vitest";
import { checked, cleanFileName, type FormName, hasForm, outsideAddress } from "./forms.ts";

const hash = "0a".repeat(32);

test.each<[FormName, string[], unknown[]]>([
  [
    "storageKey",
    ["user_1-cloud", "team_A-drafts"],
    ["", "../ann", "a/b", "a.b", "a\n", "a".repeat(201), null],
  ],
  ["hash", [hash], [hash.toUpperCase(), `${hash}0`, `../${hash}`, 7]],
  ["fileId", [`file_${"0a".repeat(16)}`], ["file_1", "/etc/passwd", `file_${"0A".repeat(16)}`]],
  ["cachedName", [hash, `${hash}.pdf`], [`${hash}.`, `${hash}.PDF`, `${hash}./../x`, `${hash}.pdf\n`]],
  ["addonId", ["study-cards"], ["a", "Study", "../x"]],
  ["version", ["1.20.3"], ["1.2", "1.2.3-beta", "1.2.3/.."]],
  [
    "addonPath",
    ["main.js", "assets/a-b_c.1.png", "a/..b"],
    ["../x", "a/../b", "a/./b", "/a", "a//b", "a/..", ".", "a\\b"],
  ],
])("what is a %s", (form, good, bad) => {
  for (const value of good) expect(checked(value, form)).toBe(value);
  // The value is compared along with the result so that a failure shows which one was let through.
  for (const value of bad) expect([value, hasForm(value, form)]).toEqual([value, false]);
  expect(() => checked(bad[0], form)).toThrow();
});

// In the last row the ending `.pdf` takes 4 of the 120 characters, which leaves 116 for the rest.
// `..` loses its dots, nothing remains, and it becomes `file`.
test.each([
  ["report.pdf", "report.pdf"],
  ["../../etc/passwd", "etc passwd"],
  ["C:\\Windows\\a.exe", "C Windows a.exe"],
  ["invoice\u202Efdp.exe", "invoicefdp.exe"],
  ["تقرير.pdf. ", "تقرير.pdf"],
  ["nul.txt", "_nul.txt"],
  ["..", "file"],
  [`${"x".repeat(300)}.pdf`, `${"x".repeat(116)}.pdf`],
])("the file name %j becomes %j", (name, clean) => {
  expect(cleanFileName(name)).toBe(clean);
});

// The result is the address as the parser writes it, with a small scheme and `%20` for the space.
// Without a scheme, `example.org` cannot be parsed at all.
test.each([
  ["HTTPS://example.org/a b", "https://example.org/a%20b"],
  ["mailto:a@example.org", "mailto:a@example.org"],
  ["javascript:alert(1)", null],
  ["file:///etc/passwd", null],
  ["data:text/html,x", null],
  ["example.org", null],
  ["--flag", null],
])("the address %j is opened as %j", (address, opened) => {
  expect(outsideAddress(address)).toBe(opened);
});
