import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { AxeResults } from "axe-core";
import type { Device } from "./people.ts";

const checker = readFileSync(createRequire(import.meta.url).resolve("axe-core/axe.min.js"), "utf8");

/** Colours are only what they are once nothing fades in any more. What moves without end is not waited for. */
async function stillness(): Promise<void> {
  const passing = document
    .getAnimations()
    .filter((movement) => movement.effect?.getComputedTiming().endTime !== Infinity);
  await Promise.allSettled(passing.map((movement) => movement.finished));
}

/** What people who hear the screen, or use it without a mouse, could not get past. */
export async function barriers({ tab }: Device): Promise<string[]> {
  await tab.evaluate(checker);
  await tab.evaluate(stillness);
  const { violations } = await tab.evaluate(() =>
    (window as unknown as { axe: { run(): Promise<AxeResults> } }).axe.run(),
  );
  return violations
    .filter(({ impact }) => impact === "critical" || impact === "serious")
    .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html.slice(0, 160)}`));
}
