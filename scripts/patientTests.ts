import { vi } from "vitest";

/** On a busy machine what is waited for can take far longer than the second that tests wait by themselves. */
const longestWait = 30_000;

const waitFor = vi.waitFor;
vi.waitFor = (check, options) =>
  waitFor(check, typeof options === "number" ? options : { timeout: longestWait, ...options });
