/*
 * Checks three arguments for an `Exec` line: a plain one, one with a percent sign, one with a
 * space and a dollar.
 */
import { expect, test } from "vitest";
import { quoted } from "./system.ts";

test.each([
  ["/usr/bin/node", "/usr/bin/node"],
  ["/home/ann/100%/ruvel.mjs", "/home/ann/100%%/ruvel.mjs"],
  ["/home/ann/My notes/$x.mjs", String.raw`"/home/ann/My notes/\\$x.mjs"`],
])("the argument %s stands as %s where links are registered", (argument, written) => {
  expect(quoted(argument)).toBe(written);
});
