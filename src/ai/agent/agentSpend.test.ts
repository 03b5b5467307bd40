/*
 * Adds up the replies of a chat and checks the text shown for the sum, also where prices are
 * lacking.
 */
import { expect, test } from "vitest";
import type { ModelUsage } from "./agentRecords.ts";
import { addUsage, noSpend, spendText } from "./agentSpend.ts";

// In the last case a single unpriced token is enough for "at least".
test.each<[ModelUsage[], string]>([
  [[{ input: 1000, output: 234, cost: 0.0042 }], "1.2K tokens · $0.0042"],
  [[{ input: 5000 }], "5K tokens"],
  [[{ cacheRead: 900, cacheWrite: 50, cost: 0.37 }, { input: 0 }], "950 tokens · $0.37"],
  [[{ input: 3_400_000, cost: 0.37 }, { output: 1 }], "3.4M tokens · at least $0.37"],
])("%j reads %s", (usages, text) => {
  expect(spendText(usages.reduce(addUsage, noSpend))).toBe(text);
});
